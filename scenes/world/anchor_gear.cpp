#include "scenes/world/anchor_gear.h"
#include "engine/mesh/batch.h"
#include "engine/scene/shapes.h"
#include "scenes/ships/detail/crew.h"
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

using namespace SimMath;
using glm::dvec3, glm::dmat3;

namespace {

constexpr size_t MOST_LINKS = 200;
constexpr dvec3 SHACKLE{0, 1.2, 0.3};  // in the anchor's frame: y along the shank, z away from the shell
constexpr double CROWN = 2.76;         // m from there to its lowest point
constexpr double UNSEEN = 2.5;         // m under water
constexpr double SINKS = 4.5;          // m/s

constexpr ParticleKind SPLASH{.count = 40,
    .life = 1.6,
    .radius = 0.8f,
    .spread = 30,
    .slow = 4,
    .fast = 9,
    .small = 0.5f,
    .large = 1.3f,
    .size_from = 0.4f,
    .alpha_from = 0.75f,
    .alpha_to = 0,
    .at_once = 0.85f};

MaterialPtr paint(float roughness, float metallic)
{
    auto m = std::make_shared<Material>();
    m->roughness = roughness, m->metallic = metallic;
    return m;
}

// With a stud. Its steel is 1 thick, and the next one follows after 4 along z.
MeshPtr stud_link()
{
    Batch b;
    b.col = {0.16f, 0.15f, 0.14f};
    dvec3 way[8];
    for (int i = 0; i < 8; ++i) {
        const double a = (i % 4) * PI / 3, end = i < 4 ? 1 : -1;
        way[i] = dvec3(1.3 * std::cos(a), 0, 1.2 + 1.3 * std::sin(a)) * end;
    }
    for (int i = 0; i < 8; ++i) b.cyl(way[i], way[(i + 1) % 8], 0.5, 0.5, 5, false);
    b.cyl({-1, 0, 0}, {1, 0, 0}, 0.32, 0.32, 5, false);
    return mesh(b.data());
}

// The nth link: each stands across the one before.
glm::mat4x3 lie(int n, dvec3 at, dvec3 along, double size)
{
    const dvec3 level = normalize(cross(along, std::abs(along.y) < 0.99 ? dvec3(0, 1, 0) : dvec3(1, 0, 0))),
                x = n % 2 ? level : cross(along, level);
    return {glm::vec3(x * size), glm::vec3(cross(along, x) * size), glm::vec3(along * size), glm::vec3(at)};
}

// Where she lies over her cable, it rubs along the shell.
void keep_outside(Instances& links, dvec3 origin, const HullForm& h, const Pose& ship, int side, double size)
{
    const Pose into = inverse(ship);
    auto place = [&](int i) { return dvec3(links.list[size_t(i)].transform[3]); };
    for (int i = 0; i < links.drawn; ++i)
        links.list[size_t(i)].transform[3]
            = glm::vec3(ship * h.outside(into * (origin + place(i)), side, 0.15) - origin);
    for (int i = 0; i < links.drawn && links.drawn > 1; ++i) {
        const int before = std::max(i - 1, 0), after = std::min(i + 1, links.drawn - 1);
        const dvec3 along = place(after) - place(before);
        const double length = glm::length(along);
        glm::mat4x3& link = links.list[size_t(i)].transform;
        link = lie(i, place(i), along / length, size);
        link[2] *= float(length / (after - before) / (4 * size));  // the way along the shell is longer
    }
}

MeshPtr card()
{
    MeshData d;
    add_card(d.surface(), 2.6f, 4.2f);
    return mesh(std::move(d));
}

MaterialPtr water()
{
    auto m = std::make_shared<Material>();
    m->program = std::make_shared<Program>("ships/spray");
    m->blend = Material::Blend::alpha, m->two_sided = true;
    return m;
}

MeshPtr man(bool radio)
{
    Batch b;
    rating(b, radio);
    return mesh(b.data());
}

}

AnchorGear::AnchorGear(Node& parent)
    : cable(parent.add("Cable", stud_link()))
    , men{&parent.add("Man", man(false)), &parent.add("Man", man(true))}
    , splash(parent, SPLASH, card(), water())
{
    cable.material = paint(0.55f, 0.55f);
    cable.range.end = 900, cable.visible = false;
    cable.instances = std::make_shared<Instances>();
    cable.instances->list.resize(MOST_LINKS), cable.instances->drawn = 0;
    cable.instances->bounds = Box{{-70, -30, -70}, {70, 5, 70}};
    int i = 0;
    for (Instance& one : splash.node.instances->list)  // sheets and mist, each torn in its own way
        one.data = {i % 3 ? 0 : 0.5f, 0.023f * float(i), 0.3f + 0.01f * float(i), 1}, ++i;
    for (Node* m : men) m->material = paint(0.74f, 0), m->range.end = 390, m->visible = false;
}

void AnchorGear::link(dvec3 at, dvec3 along, double size)
{
    Instances& links = *cable.instances;
    const int i = links.drawn++;
    links.list[size_t(i)].transform = lie(i, at - cable.pose.position, along, size);
}

// Tight between hawse and anchor, which hangs on it.
void AnchorGear::lay(dvec3 from, dvec3 to, double size)
{
    const double length = glm::distance(from, to), pitch = 4 * size;
    for (size_t i = 0; i < MOST_LINKS && double(i) * pitch < length; ++i) {
        const dvec3 at
            = to + (from - to) * ((double(i) + 0.5) * pitch / length);  // they come out of the hawse
        if (at.y > -UNSEEN) link(at, (from - to) / length, size);
    }
}

// A catenary to where it touches the bottom, as far as one sees it.
void AnchorGear::lay_out(const Anchor& a, dvec3 from, double size)
{
    const double stiff = std::max(a.tension / std::max(a.w, 1.0), 0.35), high = from.y + a.depth,
                 hangs = std::sqrt(high * high + 2 * high * stiff), reach = stiff * std::asinh(hangs / stiff);
    const dvec2 way = a.pos * NM - dvec2(from.x, -from.z);
    const double X = glm::length(way);
    const dvec3 toward = X > 0.05 ? dvec3(way.x, 0, -way.y) / X : dvec3(0);
    auto at = [&](double along) {
        const double rest = std::max(hangs - along, 0.0);
        return from + toward * std::min(reach - stiff * std::asinh(rest / stiff), X)
            + dvec3(0, std::hypot(stiff, rest) - stiff - high, 0);
    };
    const double pitch = 4 * size;
    for (size_t i = 0; i < MOST_LINKS; ++i) {
        const double middle = (double(i) + 0.5) * pitch;
        const dvec3 p = at(middle);
        if (p.y < -UNSEEN || middle > hangs) break;
        link(p, normalize(at(middle + pitch / 2) - at(middle - pitch / 2)), size);
    }
}

// It swings out of its mouth until it hangs upright, and flare and bulb hold it off.
AnchorGear::Hanging AnchorGear::hang(ShipView& own, const Pose& ship, int side, double length)
{
    const HullForm& h = own.model().hull;
    const Hawse& mouth = *own.model().hawse;
    const dvec3 n = h.nrm(mouth.xl, mouth.yk, side), out = normalize(dvec3(n.x, 0, n.z));
    const Pose housed{look({}, -n), h.pt(mouth.xl, mouth.yk, side)};
    const dvec3 lip = housed * dvec3(0, 0.3, 0.3);
    const double swung = smoothstep(0, 2.5, length);
    Pose now;
    now.basis
        = glm::mat3_cast(glm::slerp(glm::quat_cast(housed.basis), glm::quat_cast(look({}, -out)), swung));
    now.position = mix(housed * SHACKLE, lip + out * 0.3, swung) - dvec3(0, length, 0) - now.basis * SHACKLE;

    double held = 0;
    for (dvec3 corner : {dvec3(1.15, -1.56, 0.09), dvec3(1.15, -0.94, 0.09), dvec3(1.06, 0.75, 0.1),
             dvec3(0, 1.2, 0.11), dvec3(1.15, -1.25, 0.75)})
        for (double s : {-1.0, 1.0}) {
            const dvec3 p = now * (corner * dvec3(s, 1, 1));
            if (const double keel = p.y + h.d; keel > 0 && keel < h.D + h.fc_h)
                if (const double half = h.half(-p.z, keel); half > 0)
                    held = std::max(held, half + 0.08 - side * p.x);
        }
    now.position.x += side * held * smoothstep(0, 0.3, length);

    const dvec3 shackle = ship * (now * SHACKLE);
    if (Node* anchor = own.part(PartId::anchor, side > 0)) {
        anchor->pose = length > 0 ? now * inverse(housed) : Pose{};
        anchor->visible = shackle.y > -UNSEEN;
    }
    return {ship * lip, shackle};
}

// One at the windlass's stand, the other with the radio where he sees the cable.
void AnchorGear::call_party(const ShipModel& own, const Pose& ship, int side, double now)
{
    const Hawse& h = *own.hawse;
    const double deck = h.deck.y - 0.1;
    const dvec3 places[]
        = {{h.gypsy.x - 2.3, deck, h.gypsy.z + 2.6}, {h.gypsy.x - 1.45, deck, h.gypsy.z - 2.7}};
    for (int i : {0, 1}) {
        men[i]->visible = side != 0;
        men[i]->pose = ship
            * Pose{turn_y(-side * (0.1 + 0.4 * i + 0.2 * std::sin(0.65 * now + 2 * i))),
                places[i] * dvec3(side, 1, 1)};
    }
}

void AnchorGear::update(
    const Simulation& sim, ShipView& own, const OwnFrames& frames, double now, double span)
{
    const ShipModel& model = own.model();
    if (!model.hawse) return;
    const Anchor& a = sim.gear.anchor;
    const Anchoring* mission = sim.mission ? &sim.mission->anchoring : nullptr;
    const int called = a.down                                  ? a.side
        : mission && mission->party.called && !mission->anchor ? mission->party.side
                                                               : 0;
    const Pose& ship = frames.moving;
    const bool stations = sim.gear.tugs.fast || sim.gear.moorings.fast;
    call_party(model, ship, called ? called : stations, now);
    for (int side : {-1, 1})
        if (side != called) hang(own, ship, side, 0);
    Instances& links = *cable.instances;
    links.drawn = 0;

    if (called) {
        const dvec3 hawse = ship * model.hull.pt(model.hawse->xl, model.hawse->yk, called);
        const double high = std::max(hawse.y - CROWN, 0.5);  // m of cable out when it meets the water
        double length = 0;
        bool lies = false;
        if (!a.down) {
            const auto& ready = mission->party.ready_at;
            walked = length
                = ready ? high * std::clamp(1 - (*ready - now) / Anchoring::Party::WALK, 0.0, 1.0) : 0;
        } else if (a.aweigh) {
            length = a.paid * (hawse.y + a.depth) / std::max(a.depth + a.hawse_h, 1.0);
        } else {
            const double since = a.since + std::max(now - sim.time(), 0.0),
                         air = std::sqrt(2 * std::max(high - walked, 0.0) / WaveField::G);
            length = since < air ? walked + WaveField::G / 2 * since * since : high + SINKS * (since - air);
            lies = length > hawse.y + a.depth;
            if (since >= air && !std::exchange(wet, true) && since < air + 2) {
                const dvec3 shackle = hang(own, ship, called, length).shackle;
                splash.place = {
                    shackle.x, (sim.sea ? sim.sea->height(shackle.x, shackle.z, now) : 0) + 0.3, shackle.z};
                splash.burst();
            }
        }
        const Hanging hanging = hang(own, ship, called, length);
        const HullRecord& hull = sim.own().hull();
        const double size = 0.08 * std::pow((hull.vol_load > 0 ? hull.vol_load : hull.vol) / 52030, 0.15);
        cable.pose.position = hanging.hawse;
        if (lies) {
            lay_out(a, hanging.hawse, size);
            keep_outside(links, hanging.hawse, model.hull, ship, called, size);
        } else if (length > 0)
            lay(hanging.hawse, hanging.shackle, size);
    }
    if (!a.down) wet = false;
    if (!called) walked = 0;
    if (cable.visible || links.drawn) ++links.version;
    cable.visible = links.drawn > 0;
    splash.step(span);
}
