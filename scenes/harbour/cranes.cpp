// Container cranes on their rails. Where a ship of the port lies the booms are down, on free piers they are
// up. Axes of a crane: x along the rails, y up from the water, -z over the ship.
#include "scenes/harbour/yard.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double GIRDER = DECK_Y + 44.7, TOP = GIRDER + 3.5, APEX = DECK_Y + 80, HINGE = GIRDER + 1.75;  // m
constexpr double BOOM = 65, BACKREACH = 24, BOOM_UP = 78 * DEG;
constexpr Color DARK{0.15f, 0.15f, 0.16f}, YELLOW{0.88f, 0.72f, 0.10f}, RED{0.75f, 0.08f, 0.06f};

// What hangs on the hinge is built lying level.
Pose boom(double gauge, bool up)
{
    dvec3 hinge{0, HINGE, -gauge};
    return Pose{glm::dmat3(1), hinge} * Pose{turn_x(up ? BOOM_UP : 0), {}} * Pose{glm::dmat3(1), -hinge};
}

struct CraneBuilder {
    Batch &b, &d;  // what one sees from afar; what only counts near by
    const CraneCoat& coat;
    double G;  // half the gauge
    bool up;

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
            d.key = Key::wire, d.col = {0.85f, 0.70f, 0.12f};
            for (double up_to : {0.7, 1.35})
                d.line({side * 6.35, GIRDER + up_to, z0}, {side * 6.35, GIRDER + up_to, z1}, 0.08);
            d.key = Key::paint;
        }
    }

    // Slanted stripes along a bogie, on the face that looks to `side`.
    void hazard(dvec3 at, double side)
    {
        auto strip = [&](double x, double w, double lean, double out, Color c) {
            d.col = c;
            auto p = [&](double along, double high) { return at + dvec3(along, high, out * side); };
            d.quad(p(x, -0.3), p(x + w, -0.3), p(x + w + lean, 0.3), p(x + lean, 0.3), {0, 0, side});
        };
        strip(-3.5, 7, 0, 0, hex(0xe5a523));
        for (int i = 0; i < 9; ++i) strip(-3.42 + 0.76 * i, 0.36, 0.4, 0.015, hex(0x20272b));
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
                for (double side : {-1.0, 1.0}) hazard({x, DECK_Y + 1.4, z + 0.57 * side}, side);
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
        d.col = hex(0x243340), d.box({-9, DECK_Y + 9.8, -G - 0.94}, {3.37, 3.23, 0.1});
        d.col = hex(0xe2b041);
        for (double up_to : {8.35, 11.25}) d.box({-9, DECK_Y + up_to, -G - 0.97}, {3.37, 0.2, 0.12});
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
            Pose lifted = boom(G, up);
            b.col = {0.3f, 0.3f, 0.3f};
            for (double x : {-4.6, 4.6}) b.bar(apex + dvec3(x, 0, 0), lifted * dvec3(x, TOP, -G - 40), 0.24);
        } else {
            for (double x : {-4.6, 4.6})
                for (double out : {30.0, 58.0}) b.bar(apex + dvec3(x, 0, 0), {x, TOP, -G - out}, 0.5);
        }
        d.col = coat.boom, d.box(apex + dvec3(0, 1.7, 0), {5, 1.1, 1.6});
        d.col = RED;
        for (double x : {-5.0, 5.0}) d.box(apex + dvec3(x, 1.45, 0), {0.6, 0.6, 0.6});
        d.col = hex(0xefeae0), d.box(apex - dvec3(0, 0, 1.33), {10.6, 1.5, 0.06});
        d.col = hex(0xd44732);
        for (int i = 0; i < 6; ++i) d.box(apex + dvec3(1.8 * i - 4.5, 0, -1.37), {0.8, 1.5, 0.06});
    }

    void house()
    {
        b.col = coat.house, b.box({0, TOP + 3.6, G + 16}, {13, 7.2, 14});
        d.col = coat.house, d.box({0, TOP + 1.6, G + 6.5}, {10, 3.2, 5});
        d.col = coat.main, d.box({0, TOP + 6.7, G + 16}, {13.1, 0.9, 14.1});
        d.col = {0.13f, 0.27f, 0.34f}, d.box({0, TOP + 4.2, G + 8.97}, {10.8, 1.85, 0.1});
        d.col = coat.house;
        for (double x = -3.6; x < 4; x += 1.8) d.box({x, TOP + 4.2, G + 8.94}, {0.12, 1.85, 0.12});
        d.col = {0.68f, 0.73f, 0.73f};
        for (double z : {11.0, 14.0, 17.0, 20.0})
            for (double x : {-6.53, 6.53}) d.box({x, TOP + 2.6, G + z}, {0.08, 2.2, 1.8});
        d.col = {0.5f, 0.5f, 0.5f};
        for (double z : {12.0, 19.0}) d.box({2.5, TOP + 7.8, G + z}, {3, 1.2, 2.4});
    }

    // A floodlight that looks down from `at`.
    void flood(dvec3 at)
    {
        d.col = hex(0x38424b), d.box(at + dvec3(0, 0.25, 0), {3.4, 0.44, 0.9});
        d.key = Key::lens, d.col = hex(0xcee6ff);
        for (double x : {-1.04, 0.0, 1.04}) d.box(at + dvec3(x, -0.01, 0), {0.91, 0.09, 0.75});
        d.key = Key::paint;
    }

    // The trolley's cables hang in loops beside the girders; the crane's own comes up from the quay to a
    // reel.
    void cables()
    {
        constexpr int LOOPS = 8, PIECES = 6;
        const double loop = (2 * G + BACKREACH) / LOOPS;
        d.key = Key::wire, d.col = hex(0x293137);
        auto at = [&](double x, int i) {
            const double u = double(i % PIECES) / PIECES;
            return dvec3(x, GIRDER - 0.3 - 4 * 2.88 * u * (1 - u), -G + loop * i / PIECES);
        };
        for (double x : {-6.29, 6.29})
            for (int i = 0; i < LOOPS * PIECES; ++i) d.line(at(x, i), at(x, i + 1), 0.12);
        d.line({-11.4, DECK_Y + 3.9, G + 2.7}, {-11.4, DECK_Y, G + 1.6}, 0.1);
        d.key = Key::paint, d.col = hex(0xd8862a);
        const dvec3 reel{-11.4, DECK_Y + 6.5, G};
        for (double side : {-0.7, 0.7})
            d.cyl(reel + dvec3(side - 0.08, 0, 0), reel + dvec3(side + 0.08, 0, 0), 2.7, 2.7, 16);
        d.col = DARK, d.cyl(reel - dvec3(0.6, 0, 0), reel + dvec3(0.6, 0, 0), 2.2, 2.2, 16, false);
        d.col = coat.main, d.box(reel + dvec3(1.3, 0, 0), {1.4, 0.9, 0.9});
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

    void build()
    {
        Pose crane = b.xf;
        portal(), frame(), house();
        girders(-G, G + BACKREACH);
        b.xf = d.xf = crane * boom(G, up);
        girders(-G - BOOM, -G - 0.3);
        b.col = coat.main, b.box({0, GIRDER + 1.8, -G - BOOM}, {10.6, 3.6, 1.2});
        for (int i = 0; i < 5; ++i) {
            d.col = i % 2 ? Color{0.93f, 0.91f, 0.86f} : Color{0.90f, 0.26f, 0.16f};
            for (double x : {-5.4, 5.4})
                d.box({x, GIRDER + 1.75, -G - BOOM + 2.4 + 3.3 * i}, {0.1, 3.4, 3.3});
        }
        d.col = RED, d.box({0, GIRDER + 4.1, -G - BOOM + 0.6}, {0.6, 0.6, 0.6});
        for (double x : {-5.37, 5.37}) {
            d.col = hex(0x344559), d.box({x, GIRDER + 1.75, -G - BOOM / 2 - 8}, {0.05, 2.4, 48});
            d.col = hex(0xe4ac34);
            d.cyl({0.9 * x, HINGE, -G}, {1.12 * x, HINGE, -G}, 0.9, 0.9, 12);
            d.key = Key::wire, d.col = hex(0xe7b129);
            for (double z = 4; z < BOOM; z += 4)
                d.line({1.183 * x, GIRDER, -G - z}, {1.183 * x, GIRDER + 1.35, -G - z}, 0.08);
            d.key = Key::paint;
        }
        d.col = DARK, d.cyl({-6.2, HINGE, -G}, {6.2, HINGE, -G}, 0.4, 0.4, 8);
        if (!up) flood({0, GIRDER - 0.4, -G - 30});
        b.xf = d.xf = crane;
        stairs(), cables(), flood({0, GIRDER - 0.4, -2});
    }
};

}

std::vector<Node*> build_cranes(Yard& y)
{
    std::vector<Node*> fine;
    Inst numbers;
    std::map<std::pair<double, bool>, Inst> kinds;  // by gauge and boom
    for (const CraneRecord& c : y.cranes) {
        kinds[{c.gauge, c.up}].add(c.at, WHITE);
        dvec3 out = c.at.basis * dvec3(0, 0, -1);
        number_board(numbers, c.at * dvec3(0, GIRDER - 1.2, -c.gauge - 0.95), out, c.number, 1.9, 0);
        number_board(numbers, c.at * dvec3(-9, DECK_Y + 9.8, -c.gauge - 1.05), out, c.number, 2.36, 0);
        for (double x : {-5.0, 5.0}) y.beacons.push_back(c.at * dvec3(x, APEX + 1.7, -c.gauge + 3));
        y.beacons.push_back(c.at * (boom(c.gauge, c.up) * dvec3(0, GIRDER + 4.5, -c.gauge - BOOM + 0.6)));
        y.floods.push_back(c.at * dvec3(0, GIRDER - 0.4, -2));
        if (c.works) y.floods.push_back(c.at * dvec3(0, GIRDER - 0.4, -c.gauge - 30));
    }
    for (const auto& [kind, places] : kinds) {
        Batch body, parts;
        CraneBuilder{body, parts, port_looks(y.port.id).cranes, kind.first, kind.second}.build();
        Boxes each = in_squares(places, 60);
        const MaterialPtr& paint = y.looks.solid[Key::paint];
        for (Node* n : place(y.root, "Cranes", each, mesh(body.data()), paint, {})) n->casts_shadow = true;
        std::ranges::copy(
            place(y.root, "CraneParts", each, mesh(parts.data(y.looks.solid)), nullptr, {.end = 4200}),
            std::back_inserter(fine));
    }
    place(y.root, "CraneNumbers", in_squares(numbers, 300), y.looks.card, y.looks.numbers, {.end = 3000});
    return fine;
}
