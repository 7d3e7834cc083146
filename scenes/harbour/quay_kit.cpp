// What ships lie against and make fast to: fenders, bollards, ladders and the numbers painted beside them.
#include "scenes/harbour/yard.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double FENDER_PITCH = 16;  // m
constexpr double BOLLARD_IN = 1.3;   // m from the edge of the quay
constexpr Color YELLOW{0.85f, 0.66f, 0.10f}, RUBBER{0.045f, 0.045f, 0.045f};

// The parts' own axes: x out of the quay, y up from the water, z along it.

void fender(Batch& b)
{
    b.col = {0.10f, 0.10f, 0.11f}, b.box({1.53, 0.45, 0}, {0.42, 4.6, 3.4});
}

void fender_parts(Batch& b)
{
    b.key = Key::rubber, b.col = RUBBER;
    for (double y : {DECK_Y - 1.15, -0.35}) b.cyl({0.1, y, 0}, {1.32, y, 0}, 0.95, 0.68, 10, false);
    for (double z : {-0.8, 0.8}) b.box({1.77, 0.45, z}, {0.08, 4.3, 1.45});
    b.key = Key::paint, b.col = {0.17f, 0.17f, 0.17f};
    for (double y : {DECK_Y - 1.15, -0.35}) b.box({0.06, y, 0}, {0.12, 1.9, 1.9});
    b.col = YELLOW, b.box({1.53, 2.79, 0}, {0.43, 0.12, 3.42});
    b.col = {0.25f, 0.25f, 0.26f};
    for (double z : {-1.5, 1.5}) b.cyl({1.4, 2.7, z}, {0.1, DECK_Y - 0.6, z * 0.8}, 0.05, 0.05, 4, false);
}

void bollard(Batch& b)
{
    b.col = {0.2f, 0.2f, 0.21f}, b.cyl({0, 0, 0}, {0, 0.6, 0}, 0.32, 0.27, 6, false);
    b.col = {0.86f, 0.67f, 0.10f}, b.cyl({0, 0.56, 0}, {0, 0.8, 0}, 0.4, 0.3, 6);
}

void bollard_parts(Batch& b)
{
    b.col = {0.2f, 0.2f, 0.21f};
    b.box({0, 0.03, 0}, {1, 0.06, 1});
    b.col = {0.86f, 0.67f, 0.10f};
    b.cyl({0, 0.56, 0}, {0, 0.76, 0}, 0.43, 0.43, 10);
    b.cyl({0, 0.76, 0}, {0, 0.86, 0}, 0.43, 0.18, 10);
    b.box({-0.45, 0.66, 0}, {0.4, 0.18, 0.3});
}

void ladder(Batch& b)
{
    b.col = {0.16f, 0.17f, 0.17f}, b.box({0.12, 0, 0}, {0.06, 5.2, 1});
    b.col = {0.78f, 0.62f, 0.12f};
    for (double z : {-0.24, 0.24}) {
        b.bar({0.3, -2.6, z}, {0.3, DECK_Y - 0.4, z}, 0.06);
        b.bar({0.15, DECK_Y, z * 1.4}, {0.15, DECK_Y + 1, z * 1.4}, 0.06);
        b.bar({0.15, DECK_Y + 1, z * 1.4}, {-0.35, DECK_Y + 1, z * 1.4}, 0.06);
        b.bar({-0.35, DECK_Y + 1, z * 1.4}, {-0.35, DECK_Y, z * 1.4}, 0.06);
    }
    for (int i = 0; i < 17; ++i) {  // their front and top
        const double y = -2.4 + 0.3 * i, x = 0.328;
        b.quad({x, y - 0.028, -0.24}, {x, y - 0.028, 0.24}, {x, y + 0.028, 0.24}, {x, y + 0.028, -0.24},
            {1, 0, 0});
        b.quad({x - 0.056, y + 0.028, -0.24}, {x - 0.056, y + 0.028, 0.24}, {x, y + 0.028, 0.24},
            {x, y + 0.028, -0.24}, {0, 1, 0});
    }
    // a lifebuoy beside it, toward the water
    b.col = {0.31f, 0.35f, 0.38f}, b.bar({-0.6, DECK_Y, 1.6}, {-0.6, DECK_Y + 1.38, 1.6}, 0.1);
    b.col = {0.98f, 0.31f, 0.10f};
    b.torus({-0.45, DECK_Y + 1.26, 1.6}, {1, 0, 0}, 0.345, 0.085, 12, 4);
    b.col = {0.95f, 0.93f, 0.89f};
    for (int i = 0; i < 4; ++i) {
        double a = i * PI / 2;
        b.box({-0.45, DECK_Y + 1.26 + 0.345 * std::cos(a), 1.6 + 0.345 * std::sin(a)}, {0.19, 0.19, 0.19},
            turn_x(a));
    }
}

// Turned so that its x looks along `out`.
Pose facing(dvec3 at, dvec3 out)
{
    return {turn_y(std::atan2(-out.z, out.x)), at};
}

}

std::vector<PierFrame> pier_frames(const PortWorld& port)
{
    std::vector<PierFrame> frames;
    int number = 0;
    for (const Pier& p : structures_of<Pier>(port.data))
        frames.push_back({++number, {turn_y(-p.hdg * DEG), {p.c.x, 0, -p.c.y}}, p.len, p.w,
            double(crane_side_of(port.data, p)), p.w >= 65 ? 15.0 : 12.0});
    return frames;
}

void build_quay_kit(Yard& y)
{
    Inst fenders, ladders, bollards, numbers;
    auto on_land = [&](dvec3 p) { return y.port.is_land({p.x, -p.z}); };
    for (const PierFrame& f : pier_frames(y.port)) {
        for (double side : {1.0, -1.0}) {
            int n = 0;
            dvec3 out = f.out() * side;
            for (double z = -f.length / 2 + 9; z < f.last_station() - 4; z += FENDER_PITCH, ++n) {
                dvec3 at = f.at(side * (f.width / 2 + 0.15), 0, z);
                if (on_land(at + out * 5.0)) continue;  // that face lies against the shore
                fenders.add(facing(at, out), WHITE);
                if (n % 3 == 1 && z + 8 < f.last_station() - 4)
                    ladders.add(facing(f.at(side * (f.width / 2 + 0.15), 0, z + 8), out), WHITE);
            }
            // berth number: two posts and a board near the head
            Batch& b = y.quays;
            dvec3 sign = f.at(side * (f.width / 2 - 7), DECK_Y + 6, -f.length / 2 + 7);
            b.xf = {facing(sign, out)};
            b.key = Key::paint, b.col = {0.55f, 0.56f, 0.57f};
            for (double z : {-1.2, 1.2}) b.cyl({-0.13, -6, z}, {-0.13, 1.4, z}, 0.12, 0.12, 6);
            b.key = Key::paint, b.col = {0.25f, 0.25f, 0.26f};
            b.box({0.05, 0, 0}, {0.1, 2.7, 3.5});
            b.xf = {};
            number_board(numbers, sign + out * 0.13, out, 2 * f.number - (side > 0), 2.6, 1);
        }
        dvec3 head = f.pose.basis * dvec3(0, 0, -1);
        for (double u = -f.width / 2 + 8; u <= f.width / 2 - 7; u += FENDER_PITCH)
            fenders.add(facing(f.at(u, 0, -f.length / 2 - 0.15), head), WHITE);
    }
    for (const BollardRecord& r : y.port.bollards) {
        dvec3 out{r.out.x, 0, -r.out.y}, at = y.at(r.p, DECK_Y);
        bollards.add(facing(at, out), WHITE);
        number_board(numbers, at + out * (BOLLARD_IN + 0.17) - dvec3(0, 0.5, 0), out, r.n, 0.55, 2);
    }
    auto shape = [](void part(Batch&)) {
        Batch b;
        part(b);
        return mesh(b.data());
    };
    struct Kind {
        const char* name;
        const Inst& places;
        void (*part)(Batch&);
        float range;  // m
    };
    for (const Kind& k : {Kind{"QuayFenders", fenders, fender, 2600},
             {"FenderParts", fenders, fender_parts, 250}, {"QuayLadders", ladders, ladder, 280},
             {"QuayBollards", bollards, bollard, 900}, {"BollardParts", bollards, bollard_parts, 180}})
        place(y.root, k.name, in_squares(k.places, 60), shape(k.part), y.looks.solid[Key::paint],
            {.end = k.range});
    place(y.root, "QuayNumbers", in_squares(numbers, 100), y.looks.card, y.looks.numbers, {.end = 900});
}

void number_board(Inst& boards, dvec3 at, dvec3 out, int number, double h, int style)
{
    int digits = number < 10 ? 1 : number < 100 ? 2 : 3;
    dvec3 across = normalize(cross(dvec3(0, 1, 0), out)) * ((4 * digits + 1) / 7.0 * h);
    boards.add({glm::dmat3(across, dvec3(0, h, 0), out), at}, WHITE);
    boards.list.back().data = {number, style, 0, 0};
}
