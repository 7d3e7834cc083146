// Container cranes on their rails. Where a ship of the port lies the booms are down, on free piers they are
// up. Axes of a crane: x along the rails, y up from the water, -z over the ship.
#include "scenes/harbour/yard.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double GIRDER = DECK_Y + 44.7, TOP = GIRDER + 3.5, APEX = DECK_Y + 80, HINGE = GIRDER + 1.75;  // m
constexpr double BOOM = 65, BACKREACH = 24, BOOM_UP = 78 * DEG;
constexpr Color DARK{0.15f, 0.15f, 0.16f}, YELLOW{0.88f, 0.72f, 0.10f}, RED{0.75f, 0.08f, 0.06f};

struct Coat {
    std::string_view port;
    Color main, boom, house;
};
constexpr Coat COATS[] = {
    {"manila", {0.91f, 0.31f, 0.075f}, {0.94f, 0.45f, 0.13f}, {0.88f, 0.88f, 0.86f}},
    {"singapore", {0.05f, 0.49f, 0.37f}, {0.36f, 0.66f, 0.54f}, {0.90f, 0.90f, 0.88f}},
    {"cape", {0.84f, 0.40f, 0.10f}, {0.84f, 0.40f, 0.10f}, {0.88f, 0.88f, 0.86f}},
    {"batangas", {0.20f, 0.45f, 0.30f}, {0.86f, 0.86f, 0.84f}, {0.90f, 0.90f, 0.88f}},
    {"subic", {0.88f, 0.70f, 0.12f}, {0.88f, 0.70f, 0.12f}, {0.88f, 0.88f, 0.86f}},
    {"cebu", {0.15f, 0.30f, 0.55f}, {0.85f, 0.85f, 0.83f}, {0.90f, 0.90f, 0.88f}},
};

const Coat& coat_of(std::string_view port)
{
    auto found = std::ranges::find(COATS, port, &Coat::port);
    return found == std::end(COATS) ? COATS[0] : *found;
}

struct CraneBuilder {
    Batch &b, &d;  // what one sees from afar; what only counts near by
    const Coat& coat;
    double G;  // half the gauge
    bool up;

    // What hangs on the hinge is built lying level.
    Pose boom() const
    {
        dvec3 hinge{0, HINGE, -G};
        return Pose{glm::dmat3(1), hinge} * Pose{turn_x(up ? BOOM_UP : 0), {}} * Pose{glm::dmat3(1), -hinge};
    }

    void girders(double z0, double z1)
    {
        double middle = (z0 + z1) / 2, length = z1 - z0;
        b.col = coat.boom;
        for (double x : {-4.6, 4.6}) b.box({x, GIRDER + 1.75, middle}, {1.5, 3.5, length});
        bool left = true;
        for (double z = z0 + 2; z < z1 - 1; z += 8, left = !left) {
            d.col = coat.boom.dark(0.85);
            d.box({0, GIRDER + 0.5, z}, {7.7, 0.5, 0.4});
            double next = std::min(z + 8, z1 - 1);
            d.bar({left ? -3.9 : 3.9, GIRDER + 0.5, z}, {left ? 3.9 : -3.9, GIRDER + 0.5, next}, 0.25);
        }
        for (double side : {-1.0, 1.0}) {
            d.col = {0.4f, 0.41f, 0.42f}, d.box({side * 5.9, GIRDER, middle}, {1, 0.12, length});
            d.col = {0.85f, 0.70f, 0.12f};
            d.box({side * 6.35, GIRDER + 1.35, middle}, {0.08, 0.08, length});
            d.box({side * 6.35, GIRDER + 0.7, middle}, {0.06, 0.06, length});
        }
    }

    void portal()
    {
        for (double x : {-9.0, 9.0}) {
            for (double z : {-G, G}) {
                b.col = coat.main,
                b.box({x, (DECK_Y + 1.5 + GIRDER) / 2, z}, {1.7, GIRDER - DECK_Y - 1.5, 1.7});
                b.col = DARK, b.box({x, DECK_Y + 1.25, z}, {7.2, 0.9, 1.1});
                d.col = DARK;
                for (double w : {-2.7, -0.9, 0.9, 2.7})
                    d.cyl({x + w, DECK_Y + 0.45, z - 0.3}, {x + w, DECK_Y + 0.45, z + 0.3}, 0.45, 0.45, 6);
                d.col = YELLOW;
                for (double end : {-3.8, 3.8}) d.box({x + end, DECK_Y + 1.25, z}, {0.5, 0.5, 0.5});
                for (int band = 0; band < 3; ++band) {
                    d.col = band == 1 ? DARK : YELLOW;
                    d.box({x, DECK_Y + 3.3 + 0.94 * band, z}, {1.78, 0.94, 1.78});
                }
            }
            b.col = coat.main;
            b.box({x, DECK_Y + 15, 0}, {1.4, 2, 2 * G});
            b.box({x, GIRDER - 1.2, 0}, {1.8, 2.4, 2 * G});
            b.bar({x, DECK_Y + 16, -G}, {x, GIRDER - 2.4, G}, 0.9);
        }
        b.col = d.col = coat.main;
        for (double z : {-G, G}) {
            b.box({0, GIRDER - 1.2, z}, {19.7, 2.4, 1.8});
            for (double side : {-1.0, 1.0})
                d.bar({side * 8.6, GIRDER - 8, z}, {side * 4, GIRDER - 2.4, z}, 0.6);
        }
    }

    void frame()  // what holds the boom
    {
        dvec3 apex{0, APEX, -G + 3};
        b.col = coat.main;
        for (double x : {-4.6, 4.6}) {
            b.bar({x, TOP, -G}, apex + dvec3(x, 0, 0), 1.3);
            b.bar({x, TOP, G}, apex + dvec3(x, 0, 0), 1.0);
            b.bar(apex + dvec3(x, 0, 0), {x, TOP, G + BACKREACH - 1}, 0.5);
        }
        b.box(apex, {11.4, 2.3, 2.6});
        if (up) {
            Pose lifted = boom();
            b.col = {0.3f, 0.3f, 0.3f};
            for (double x : {-4.6, 4.6}) b.bar(apex + dvec3(x, 0, 0), lifted * dvec3(x, TOP, -G - 40), 0.24);
        } else {
            for (double x : {-4.6, 4.6})
                for (double out : {30.0, 58.0}) b.bar(apex + dvec3(x, 0, 0), {x, TOP, -G - out}, 0.5);
        }
        d.col = coat.boom, d.box(apex + dvec3(0, 1.7, 0), {5, 1.1, 1.6});
        d.col = RED;
        for (double x : {-5.0, 5.0}) d.box(apex + dvec3(x, 1.45, 0), {0.6, 0.6, 0.6});
    }

    void house()
    {
        b.col = coat.house, b.box({0, TOP + 3.6, G + 16}, {13, 7.2, 14});
        d.col = coat.house, d.box({0, TOP + 1.6, G + 6.5}, {10, 3.2, 5});
        d.col = coat.main, d.box({0, TOP + 6.7, G + 16}, {13.1, 0.9, 14.1});
        d.col = {0.13f, 0.27f, 0.34f}, d.box({0, TOP + 4.2, G + 8.97}, {10.8, 1.85, 0.1});
        d.col = {0.68f, 0.73f, 0.73f};
        for (double z : {11.0, 14.0, 17.0, 20.0})
            for (double x : {-6.53, 6.53}) d.box({x, TOP + 2.6, G + z}, {0.08, 2.2, 1.8});
        d.col = {0.5f, 0.5f, 0.5f};
        for (double z : {12.0, 19.0}) d.box({2.5, TOP + 7.8, G + z}, {3, 1.2, 2.4});
    }

    void stairs()
    {
        d.col = {0.5f, 0.51f, 0.52f};
        dvec3 foot{11.8, DECK_Y, G};
        for (double x : {-1.4, 1.4})
            for (double z : {-1.4, 1.4})
                d.bar(foot + dvec3(x, 0, z), {foot.x + x, GIRDER + 0.4, foot.z + z}, 0.16);
        int way = 1;
        for (double h = 4.5; DECK_Y + h < GIRDER; h += 4.5, way = -way) {
            d.box(foot + dvec3(0, h, 0), {3, 0.08, 3});
            d.bar(foot + dvec3(0.7 * way, h - 4.4, 1.2 * way), foot + dvec3(0.7 * way, h, -1.2 * way), 0.5);
        }
    }

    // At rest near the land, with the spreader under the girders.
    void trolley()
    {
        double z = G - 6;
        d.col = coat.house, d.box({0, TOP + 1.2, z}, {11.4, 2.2, 8});
        d.box({2.9, TOP - 5.6, z - 1.6}, {3, 2.9, 3.4});
        d.col = {0.06f, 0.08f, 0.1f}, d.box({2.9, TOP - 5.5, z - 3.33}, {2.7, 1.8, 0.06});
        d.col = {0.88f, 0.66f, 0.10f}, d.box({0, GIRDER - 6, z}, {12.1, 0.8, 2});
        d.col = {0.18f, 0.18f, 0.18f};
        for (double x : {-1.15, 1.15})
            for (double w : {-0.9, 0.9}) d.bar({x, TOP, z + w}, {x, GIRDER - 5.5, z + w}, 0.075);
    }

    void build()
    {
        Pose crane = b.xf;
        portal(), frame(), house();
        girders(-G, G + BACKREACH);
        b.xf = d.xf = crane * boom();
        girders(-G - BOOM, -G - 0.3);
        b.col = coat.main, b.box({0, GIRDER + 1.8, -G - BOOM}, {10.6, 3.6, 1.2});
        for (int i = 0; i < 5; ++i) {
            d.col = i % 2 ? Color{0.93f, 0.91f, 0.86f} : Color{0.90f, 0.26f, 0.16f};
            for (double x : {-5.4, 5.4})
                d.box({x, GIRDER + 1.75, -G - BOOM + 2.4 + 3.3 * i}, {0.1, 3.4, 3.3});
        }
        d.col = RED, d.box({0, GIRDER + 4.1, -G - BOOM + 0.6}, {0.6, 0.6, 0.6});
        b.xf = d.xf = crane;
        stairs(), trolley();
    }
};

}

Color crane_colour(std::string_view port)
{
    return coat_of(port).main;
}

void build_cranes(Yard& y)
{
    const Coat& coat = coat_of(y.port.id);
    Inst numbers;
    int number = 0;
    auto frames = pier_frames(y.port);
    std::vector<Inst> places(frames.size());
    for (const Crane& crane : structures_of<Crane>(y.port.data))
        for (const PierFrame& f : frames) {
            dvec3 at = inverse(f.pose) * y.at(crane.c);
            if (std::abs(at.x) >= f.width || std::abs(at.z) >= 0.6 * f.length) continue;
            double z = std::clamp(at.z, -f.length / 2 + 12, f.last_station());
            Pose xf{f.pose.basis * turn_y(-f.side * PI / 2), f.at(f.crane_line(), 0, z)};
            places[size_t(f.number - 1)].add(xf, {1, 1, 1});
            dvec3 out = f.out();
            number_board(numbers, xf * dvec3(0, GIRDER - 1.2, -f.gauge - 0.95), out, ++number, 1.9, 0);
            number_board(numbers, xf * dvec3(-9, DECK_Y + 9.8, -f.gauge - 0.9), out, number, 2.36, 0);
            for (dvec3 lamp : {dvec3(5, APEX + 1.7, -f.gauge + 3), dvec3(-5, APEX + 1.7, -f.gauge + 3)})
                y.warnings.push_back(xf * lamp);
            y.floods.push_back(xf * dvec3(0, GIRDER - 0.4, -2));
            break;
        }
    for (const PierFrame& f : frames) {
        const Inst& inst = places[size_t(f.number - 1)];
        if (inst.list.empty()) continue;
        Batch body, parts;
        CraneBuilder{body, parts, coat, f.gauge, !f.berthed()}.build();
        Boxes each = in_squares(inst, 60);
        const MaterialPtr& paint = y.looks.solid[Key::paint];
        for (Node* n : place(y.root, "Cranes", each, mesh(body.data()), paint, {})) n->casts_shadow = true;
        place(y.root, "CraneParts", each, mesh(parts.data()), paint, {.end = 450});
    }
    place(y.root, "CraneNumbers", in_squares(numbers, 300), y.looks.card, y.looks.numbers, {.end = 3000});
}
