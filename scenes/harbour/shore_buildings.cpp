// What stands on the land behind the piers: freight sheds, the terminal's office and gate, the pilots' house.
#include "base/text.h"
#include "engine/mesh/painted.h"
#include "scenes/harbour/yard.h"
#include <algorithm>
#include <utility>

using namespace SimMath;
using Key = HarbourLooks;

namespace {

const glm::dmat3 STRAIGHT(1);
constexpr Color ENAMEL{0.92f, 0.92f, 0.92f}, BLACK_RUBBER{0.045f, 0.045f, 0.05f}, GLASS{0.06f, 0.09f, 0.11f};

// Building in a frame of its own: x across, y up from its floor, z inland. Takes the frame back at its end.
struct Site {
    Yard& yard;
    Pose at;
    Batch& b = yard.quays;

    Site(Yard& y, const Pose& pose)
        : yard(y)
        , at(pose)
    {
        b.xf = at, b.key = Key::paint;
    }
    Site(const Site&) = delete;
    ~Site() { b.xf = {}; }

    // With windows, unless it is of sheet metal; 6 m of it stand in the ground.
    void body(dvec2 middle, dvec3 size, Color c, bool sheets = false) const
    {
        Inst& bodies = yard.blocks.at({at.position.x, -at.position.z});
        bodies.box(at * dvec3(middle.x, size.y / 2 - 3, middle.y), size + dvec3(0, 6, 0), c, at.basis);
        bodies.list.back().data.x = sheets;
    }
};

// A gabled hall of 55 x 110 m; the port's colour runs round its eaves. Its -z looks to the sea.
void shed(Yard& y, const Pose& at, bool middle, std::string name)
{
    const Site site(y, at);
    site.body({}, {55, 14, 110}, middle ? hex(0xbfbdb5) : hex(0xa9b1b5), true);
    Batch& b = site.b;
    for (double side : {-1.0, 1.0}) {
        auto on_roof = [&](double share, double z, double up) {  // 0 at the ridge, 1 at the eaves
            return dvec3(side * 28 * share, std::lerp(17.5, 14.1, share) + up, z);
        };
        auto sheet = [&](double from, double to, double z0, double z1, double up) {
            b.quad(on_roof(from, z0, up), on_roof(to, z0, up), on_roof(to, z1, up), on_roof(from, z1, up),
                {side * 0.12, 1, 0});
        };
        b.col = middle ? hex(0x7a858c) : hex(0x899498), sheet(0, 1, -55.6, 55.6, 0);
        b.col = hex(0xb8c9cd);
        for (int i = 0; i < 6; ++i) sheet(0.2, 0.8, -48.2 + 17 * i, -43.8 + 17 * i, 0.08);
        b.col = port_looks(y.port.id).cranes.main, b.box({side * 27.6, 13.65, 0}, {0.8, 1.1, 111.2});
        dvec3 end{0, 0, side * 55.3};
        b.tri(end + dvec3(-28, 14, 0), end + dvec3(28, 14, 0), end + dvec3(0, 17.5, 0), {0, 0, side});
        b.box(end + dvec3(0, 13.5, 0), {56, 1.2, 0.5});
        b.col = hex(0x475058), b.box(end + dvec3(0, 6.65, side * 1.7), {53, 0.42, 3.4});
        for (double x : {-18.0, -6.0, 6.0, 18.0}) b.box(end + dvec3(x, 3, 0), {7, 6, 0.2});
    }
    if (name.empty()) return;
    constexpr double WIDE = 40, LETTERS = 2.5;  // m
    b.col = hex(0x233546), b.box({0, 10.1, -55.9}, {WIDE, 5.3, 0.6});
    const Lettering text = lettering({.weight = 700}, upper(name) + "   •   CARGO", 1);
    const double capital = std::min(LETTERS, (WIDE - 3) / text.width);
    b.col = hex(0xf5f1de);
    paint(b, text, capital, on_wall({turn_y(PI), {0, 10.1 - capital / 2, -56.25}}));
}

// On the roof of the office: a shaft, a cab with glass all round, and what a harbour's radio and radar need.
void control_tower(Batch& b, Color mark)
{
    b.col = hex(0xb7b7ad), b.box({0, 5, 0}, {9, 10, 8}, STRAIGHT, false);
    b.col = mark, b.box({0, 10.4, 0}, {18, 1, 13});
    b.col = hex(0x223e4d), b.box({0, 12.7, 0}, {16, 3.6, 11});
    b.col = ENAMEL;
    for (int i = -3; i <= 3; ++i)
        for (double z : {-5.55, 5.55}) b.box({2.62 * i, 12.7, z}, {0.16, 3.6, 0.16});
    b.col = hex(0xd7d8d2), b.box({0, 14.9, 0}, {19, 0.9, 14});
    b.cyl({0, 15.3, 0}, {0, 21, 0}, 0.18, 0.1, 6), b.box({0, 21.2, 0}, {5.6, 0.16, 0.16});
    b.col = ENAMEL, b.ball({5, 15.9, 0}, 1.25, 10, 6);
}

void office(Yard& y, const Pose& at)
{
    const Site site(y, at);
    const dvec2 main{-6, -4}, wing{30, 0};
    site.body(main, {62, 20, 18}, {0.80f, 0.82f, 0.83f});
    site.body(wing, {14, 8, 26}, {0.72f, 0.70f, 0.66f});
    Batch& b = site.b;
    b.key = Key::metal, b.col = {0.75f, 0.76f, 0.77f};
    b.cyl({main.x - 25, 20, main.y}, {main.x - 25, 30, main.y}, 0.2, 0.08, 6, false);
    b.key = Key::paint, b.xf = at * Pose{STRAIGHT, {main.x, 20, main.y}};
    control_tower(b, port_looks(y.port.id).cranes.main);
}

// Lanes under a roof, each with its booth and barrier.
void gate(Yard& y, const Pose& at)
{
    const Site site(y, at);
    Batch& b = site.b;
    b.col = {0.27f, 0.27f, 0.28f}, b.box({0, -0.97, 0}, {56, 2, 126}, STRAIGHT, false);  // asphalt
    b.col = {0.88f, 0.89f, 0.90f}, b.box({0, 8, 0}, {48, 1.2, 16});
    b.col = {0.15f, 0.32f, 0.55f}, b.box({0, 8.85, 0}, {48.4, 0.5, 16.4});
    for (int i = -4; i <= 4; ++i) {
        const double x = 6 * i;
        b.col = {0.80f, 0.81f, 0.82f};
        for (double z : {-5.0, 5.0}) b.cyl({x, 0, z}, {x, 7.4, z}, 0.25, 0.25, 6, false);
        if (std::abs(i) == 4) continue;
        b.col = {0.86f, 0.86f, 0.86f}, b.box({x, 1.4, 0}, {1.4, 2.8, 2.6}, STRAIGHT, false);
        b.col = GLASS, b.box({x, 1.9, 0}, {1.44, 0.9, 2.1});
        b.col = {0.85f, 0.12f, 0.10f}, b.box({x + 2.3, 1.1, -4}, {3, 0.12, 0.12});
    }
    b.col = ENAMEL;
    for (int i = -4; i <= 4; ++i)
        for (double x : {-27.0, 27.0})
            b.quad({x - 0.08, 0.05, 15 * i - 4}, {x + 0.08, 0.05, 15 * i - 4}, {x + 0.08, 0.05, 15 * i + 4},
                {x - 0.08, 0.05, 15 * i + 4}, {0, 1, 0});
}

// 15 m long, bow toward -z, y up from the water.
void pilot_launch(Batch& b)
{
    auto ring = [](double wide, double y, double long_by) {
        Ring r;
        for (dvec2 p :
            {dvec2(-1, 1), {-1, -0.35}, {-0.72, -0.75}, {0, -1.18}, {0.72, -0.75}, {1, -0.35}, {1, 1}})
            r.push_back({p.x * wide, y - 0.5 * std::min(p.y + 0.35, 0.0), p.y * long_by});
        return r;
    };
    const Ring edge = ring(2.3, 1.4, 7.5);
    b.col = {0.92f, 0.42f, 0.08f}, b.loft(std::vector{ring(1.7, -0.6, 6.6), ring(2.15, 0.4, 7.3), edge});
    b.col = {0.36f, 0.37f, 0.38f}, b.cap(edge, {0, 1, 0});
    b.col = BLACK_RUBBER;
    b.loft(
        std::vector{ring(2.25, 0.85, 7.4), ring(2.5, 0.9, 7.7), ring(2.5, 1.25, 7.7), ring(2.3, 1.3, 7.5)});
    b.col = ENAMEL, b.bbox({0, 2.4, 0.5}, {3.4, 1.9, 6}, 0.2);
    b.col = GLASS, b.box({0, 2.75, 0.5}, {3.44, 0.8, 5}), b.box({0, 2.75, 0.5}, {3, 0.8, 6.04});
    b.col = ENAMEL, b.cyl({0, 3.3, 1.5}, {0, 6.5, 1.5}, 0.09, 0.05, 6, false);
    b.box({0, 5.2, 1.5}, {1.6, 0.08, 0.1});
}

bool on_land(const Yard& y, const Plot& p)
{
    for (double x : {-1.0, 0.0, 1.0})
        for (double z : {-1.0, 0.0, 1.0}) {
            const dvec3 at = p.at * dvec3(x * p.half.x, 0, z * p.half.y);
            if (!y.port.is_land({at.x, -at.z})) return false;
        }
    return true;
}

// Ground for a building, m to the right of a pier's root and inland of it: the first that is free from there
// on.
std::optional<Pose> find_room(Yard& y, const PierFrame& f, dvec2 wanted, dvec2 half)
{
    for (int step = 0; step <= 20; ++step) {
        Plot p{f.pose * Pose{STRAIGHT, {wanted.x, 0, f.length / 2 + wanted.y + 10 * step}}, half};
        if (!on_land(y, p) || !y.room_for(p)) continue;
        p.at.position.y = y.floor(p.at.position);
        y.plots.push_back(p);
        return p.at;
    }
    return {};
}

// On the shore beside the last pier: the house with its flag, a pontoon and two launches.
void pilot_station(Yard& y, const PierFrame& last, const PierFrame& before)
{
    const dvec3 seaward = -last.pose.basis[2];
    dvec3 shore = last.pose.position + 0.55 * (last.pose.position - before.pose.position)
        - seaward * (0.6 * last.length);
    auto land = [&](dvec3 p) { return y.port.is_land({p.x, -p.z}); };
    for (int i = 0; i < 1200 && land(shore); ++i) shore += seaward;
    if (land(shore)) return;

    Plot house{{last.pose.basis, shore - seaward * 45.0}, {15, 8}};
    if (on_land(y, house) && y.room_for(house)) {
        house.at.position.y = y.floor(house.at.position);
        y.plots.push_back(house);
        const Site site(y, house.at);
        site.body({}, {22, 10, 14}, {0.90f, 0.90f, 0.88f});
        Batch& b = site.b;
        b.col = {0.75f, 0.15f, 0.10f}, b.box({0, 10.4, 0}, {23, 0.8, 15});
        b.key = Key::metal, b.col = {0.85f, 0.85f, 0.85f};
        b.cyl({14, 0, -4}, {14, 16, -4}, 0.14, 0.07, 6, false), b.box({14, 13, -4}, {4, 0.1, 0.1});
        b.key = Key::paint;  // code flag H: pilot
        b.col = {0.95f, 0.95f, 0.95f}, b.box({14.6, 14.6, -4}, {1, 1.4, 0.03});
        b.col = {0.82f, 0.10f, 0.08f}, b.box({15.6, 14.6, -4}, {1, 1.4, 0.03});
    }
    const Site pontoon(y, {last.pose.basis, shore + seaward * 22.0});
    Batch& b = pontoon.b;
    b.key = Key::concrete, b.col = {0.55f, 0.55f, 0.53f}, b.box({0, 0.3, 0}, {40, 1.6, 6});
    const double steep = std::atan2(DECK_Y - 1.1, 20);
    b.key = Key::metal, b.col = {0.6f, 0.6f, 0.6f};
    b.box({0, (DECK_Y + 1.3) / 2, 13}, {1.6, 0.2, 20.5}, turn_x(-steep));
    for (double x : {-0.8, 0.8}) b.box({x, (DECK_Y + 1.3) / 2 + 0.9, 13}, {0.06, 0.06, 20.5}, turn_x(-steep));
    b.key = Key::paint;
    for (double side : {-9.0, 9.0}) {
        b.xf = pontoon.at * Pose{turn_y(PI / 2), {side, 0, -5.5}};
        pilot_launch(b);
    }
}

}

void build_shore_buildings(Yard& y)
{
    const auto frames = pier_frames(y.port);
    std::string name = y.port.id;  // for the first shed
    for (const PierFrame& f : frames)
        for (int bay = 0; bay < 3; ++bay) {
            dvec3 at = f.pose * dvec3(70 * bay - 70, 0, f.length / 2 + 90);
            if (!y.port.is_land({at.x, -at.z})) continue;
            at.y = y.floor(at);
            y.plots.push_back({{f.pose.basis, at}, {28.5, 59}});
            shed(y, {f.pose.basis, at}, bay == 1, std::exchange(name, ""));
        }
    if (frames.empty()) return;
    const PierFrame& second = frames[std::min<size_t>(1, frames.size() - 1)];
    if (auto at = find_room(y, second, {-second.width / 2 - 109, 74}, {37, 13})) office(y, *at);
    if (auto at = find_room(y, second, {second.width / 2 + 60, 200}, {28, 63})) gate(y, *at);
    if (frames.size() > 1) pilot_station(y, frames.back(), frames[frames.size() - 2]);
}
