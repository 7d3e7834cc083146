#include "scenes/harbour/lifts.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double CYCLE = 48, AHEAD = 16.73;   // s: of one box; of a crane before the one numbered below it
constexpr double RAILS = DECK_Y + 48.2;       // the trolley's, m over the water
constexpr double LORRY = DECK_Y + 1.42;       // under a box on a trailer
constexpr double HANGS = 4.795;               // m from a spreader's head to the bottom of its box
constexpr double LIFTED = DECK_Y + 38.8;      // of the head, clear of all that a ship carries
constexpr double BOX = 2.59;                  // m high
constexpr double REACH = 2500, RANGE = 4200;  // m from the eye: they move; they are drawn
constexpr double OVER_SHIP = 12;              // m from the rail at the quay's edge
constexpr Color STEEL{0.3f, 0.3f, 0.31f}, YELLOW{0.88f, 0.66f, 0.10f}, DARK{0.12f, 0.12f, 0.13f};

// On the rails; the driver sits below, looking at the ship.
void trolley_body(Batch& b, const CraneCoat& coat)
{
    b.col = coat.house;
    for (double x : {-5.2, 5.2}) b.box({x, 1.0, 0}, {0.9, 1.3, 8});
    for (double z : {-3.4, 3.4}) b.box({0, 1.0, z}, {9.5, 1.1, 1.0});
    b.box({-1, 1.9, 0.4}, {5, 1.8, 4.4});  // hoisting gear
    b.col = DARK;
    for (double x : {-4.6, 4.6})
        for (double z : {-3.2, 3.2}) b.cyl({x - 0.15, 0.35, z}, {x + 0.15, 0.35, z}, 0.35, 0.35, 8);
    b.col = STEEL;
    for (double z : {-2.8, -0.4}) b.box({2.9, -1.8, z}, {0.25, 4.8, 0.25});
    b.col = coat.house, b.box({2.9, -5.6, -1.6}, {3, 2.9, 3.4});
    b.col = {0.05f, 0.07f, 0.09f};
    b.box({2.9, -5.5, -3.32}, {2.7, 2.1, 0.06});
    b.box({2.9, -7.06, -2.3}, {2.4, 0.04, 1.6});
    for (double side : {-1.0, 1.0}) b.box({2.9 + 1.51 * side, -5.3, -1.9}, {0.04, 1.5, 2.4});
}

// Under its head; as long as a box, along the rails.
void spreader_body(Batch& b)
{
    b.col = STEEL, b.box({0, -0.6, 0}, {3.2, 1.2, 2.4});
    b.col = DARK;
    for (double x : {-1.15, 1.15}) b.cyl({x, 0.15, -0.9}, {x, 0.15, 0.9}, 0.4, 0.4, 8);
    b.col = YELLOW;
    for (double z : {-0.55, 0.55}) b.box({0, -1.6, z}, {12.1, 0.6, 0.45});
    b.box({0, -1.5, 0}, {3.4, 0.9, 1.8});
    for (double x : {-5.9, 5.9}) b.box({x, -1.65, 0}, {0.4, 0.6, 2.44});
    b.col = DARK;
    for (double x : {-5.95, 5.95})
        for (double z : {-1.1, 1.1}) b.box({x, -2.05, z}, {0.3, 0.3, 0.3});
}

// Of 1 m; the crane makes them as long as they are.
void rope_body(Batch& b)
{
    b.col = {0.08f, 0.08f, 0.085f};
    for (double x : {-1.15, 1.15})
        for (double z : {-0.9, 0.9}) b.line({x, 0, z}, {x, -1, z}, 0.09);
}

}

Stroke stroke(double t, double phase)
{
    double s = std::fmod(t + phase, CYCLE);
    if (s < 0) s += CYCLE;
    auto between = [&](double a, double b) { return smoothstep(a, b, s); };
    double lift = between(1, 14) - between(34, 47), dip = between(22.95, 24) - between(24, 25.05);
    return {between(14, 23) - between(25, 34), std::lerp(LORRY + HANGS, LIFTED, lift) - 0.32 * dip};
}

// Its parts, in the crane's frame.
void Lifts::Hook::hang(double out, double height) const
{
    const double z = station - run * out;
    auto put = [&](Part part, dvec3 size, dvec3 at, const glm::dmat3& turned = glm::dmat3(1)) {
        if (!parts[part]) return;
        const glm::dmat3 b = crane.basis * turned;
        parts[part]->list[0].transform = {b[0] * size.x, b[1] * size.y, b[2] * size.z, crane * at};
    };
    put(trolley, dvec3(1), {0, RAILS, z});
    put(spreader, dvec3(1), {0, height, z});
    put(box, {2.44, BOX, 12.19}, {0, height - HANGS + BOX / 2, z}, turn_y(PI / 2));
    put(ropes, {1, RAILS + 0.2 - height, 1}, {0, RAILS + 0.2, z});
}

void Lifts::update(double t, dvec3 eye)
{
    for (const Hook& h : hooks) {
        if (distance(h.crane.position, eye) > REACH) continue;
        const Stroke s = stroke(t, h.phase);
        h.hang(s.out, s.height);
    }
}

Lifts build_lifts(Yard& y)
{
    Batch trolley, spreader, ropes;
    trolley_body(trolley, port_looks(y.port.id).cranes), spreader_body(spreader), rope_body(ropes);
    struct Kind {
        const char* name;
        MeshPtr shape;
        MaterialPtr material;
        float range;
        bool shadow;
    };
    const Kind kinds[Lifts::PARTS] = {
        {"Trolleys", mesh(trolley.data()), y.looks.solid[Key::paint], RANGE, true},
        {"Spreaders", mesh(spreader.data()), y.looks.solid[Key::paint], RANGE, false},
        {"Lifted", unit_box(), y.looks.box, RANGE, true},
        {"Hoists", mesh(ropes.data()), y.looks.solid[Key::wire], 2500, false},
    };
    Lifts lifts;
    for (const CraneRecord& c : y.cranes) {
        Lifts::Hook hook{.crane = c.at,
            .phase = AHEAD * c.number,
            .station = c.trolley,
            .run = c.trolley + c.gauge + OVER_SHIP};
        for (int part = 0; part < Lifts::PARTS; ++part) {
            if (part == Lifts::box && !c.works) continue;
            const Kind& k = kinds[part];
            Node& n = y.root.add(k.name, k.shape);
            n.material = k.material, n.range.end = k.range, n.casts_shadow = k.shadow;
            hook.parts[part] = n.instances = std::make_shared<Instances>();
            n.instances->loose = true, n.instances->list.resize(1), n.instances->bounds.emplace();
            if (part == Lifts::box) {
                n.instances->list[0].color = rgba8(container_colour(5 * c.number));
                n.instances->list[0].data = {0, 0.32f, 0, 0};
            }
        }
        auto reaches = [&](double out, double height) {
            hook.hang(out, height);
            for (int part = 0; part < Lifts::PARTS; ++part)
                if (const auto& p = hook.parts[part])
                    p->bounds->add(kinds[part].shape->bounds.moved(p->list[0].transform));
        };
        if (c.works)
            for (double out : {0.0, 1.0})
                for (double height : {LORRY + HANGS, LIFTED}) reaches(out, height);
        reaches(0, c.spreader);
        if (c.works) lifts.hooks.push_back(std::move(hook));
    }
    return lifts;
}
