// The land behind the piers: concrete pads with stacks on them, and freight sheds.
#include "scenes/harbour/yard.h"
#include <algorithm>

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double STRIP = 25, PAD = 300;  // m, across and inland

// A gabled hall of 55 x 110 m; the port's colour runs round its eaves. Its -z looks to the sea.
void shed(Yard& y, dvec3 base, const glm::dmat3& turned, bool middle, Color mark)
{
    Inst& bodies = y.blocks.at({base.x, -base.z});
    bodies.box(base + dvec3(0, 4, 0), {55, 20, 110}, middle ? hex(0xbfbdb5) : hex(0xa9b1b5), turned);
    bodies.list.back().data.x = 1;  // sheet metal
    Batch& b = y.quays;
    Pose before = b.xf;
    b.xf = {turned, base};
    b.key = Key::paint;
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
        b.col = mark, b.box({side * 27.6, 13.65, 0}, {0.8, 1.1, 111.2});
        dvec3 end{0, 0, side * 55.3};
        b.tri(end + dvec3(-28, 14, 0), end + dvec3(28, 14, 0), end + dvec3(0, 17.5, 0), {0, 0, side});
        b.box(end + dvec3(0, 13.5, 0), {56, 1.2, 0.5});
        b.col = hex(0x475058), b.box(end + dvec3(0, 6.65, side * 1.7), {53, 0.42, 3.4});
        for (double x : {-18.0, -6.0, 6.0, 18.0}) b.box(end + dvec3(x, 3, 0), {7, 6, 0.2});
    }
    b.xf = before;
}

}

void build_back_yard(Yard& y, Containers& all, Random& dice)
{
    auto frames = pier_frames(y.port);
    if (frames.empty()) return;
    const PierFrame& first = frames[0];
    auto in_first = [&](dvec3 p) { return inverse(first.pose) * p; };
    auto land = [&](double x, double z) {
        dvec3 p = first.pose * dvec3(x, 0, z);
        return y.port.is_land({p.x, -p.z});
    };
    double low = 1e9, high = -1e9;
    for (const PierFrame& f : frames) {
        double x = in_first(f.pose.position).x;
        low = std::min(low, x - f.width / 2 - 150), high = std::max(high, x + f.width / 2 + 150);
    }

    struct Strip {
        double x, z;
    };
    std::vector<Strip> strips;
    std::vector<double> heights;
    for (double x = low; x < high; x += STRIP)
        for (int i = 0; i < 300; ++i) {
            double z = -first.length / 2 + 5 * i;
            if (!land(x + 12.5, z) || !land(x + 2, z) || !land(x + 23, z)) continue;
            strips.push_back({x, z});
            for (int j = 0; j < 6; ++j)
                if (land(x + 12.5, z + 60 * j)) {
                    dvec3 p = first.pose * dvec3(x + 12.5, 0, z + 60 * j);
                    heights.push_back(y.port.ground_y({p.x, -p.z}));
                }
            break;
        }
    if (strips.empty()) return;
    std::ranges::sort(heights);
    double top
        = std::max(DECK_Y - 0.03, heights[std::min(heights.size() * 85 / 100, heights.size() - 1)] + 0.2);

    Batch& b = y.quays;
    b.xf = first.pose;
    int n = 0;
    for (const Strip& s : strips) {
        b.key = Key::concrete, b.col = {0.34f, 0.34f, 0.35f};
        b.box({s.x + 12.5, top - 4, s.z + PAD / 2}, {STRIP + 0.05, 8, PAD});
        auto across = [&](const PierFrame& f) { return std::abs(in_first(f.pose.position).x - s.x - 12.5); };
        bool near = std::ranges::any_of(frames, [&](auto& f) { return across(f) < 125; });
        bool behind = std::ranges::any_of(frames, [&](auto& f) { return across(f) < f.width / 2 + 40; });
        if (!near || behind) continue;
        int rows = ++n % 2 ? 7 : 6, bay = 0, tiers = 0;
        ContainerBlock stood;
        for (double z = s.z + 30; z < s.z + 200; z += ++bay % 6 ? 13 : 25) {
            if (bay % 6 == 0) tiers = dice.range(2, 4);
            for (int r = 0; r < rows; ++r) {
                if (dice.real() < 0.15) continue;
                int high_up = std::max(1, tiers - (dice.real() < 0.3));
                Color stack = container_colour(dice);
                for (int t = 0; t < high_up; ++t) {
                    Color c = dice.real() < 0.5 ? stack : container_colour(dice);
                    dvec3 foot = first.pose * dvec3(s.x + 3 + 2.8 * r, top, z);
                    Inst one;
                    one.box(foot + dvec3(0, 2.59 * t + 1.3, 0), {2.44, 2.59, 12.19},
                        c.dark(dice.real(0.9, 1.05)), first.pose.basis * turn_y(dice.real() < 0.5 ? PI : 0));
                    one.list[0].data = {0, dice.real(), 0, 0};
                    stood.add(bay + bay / 6, r, foot, 2.59 * (t + 1), one.list[0]);  // a lane after six
                }
            }
        }
        stood.put(all, first.pose.basis);
    }
    b.xf = {};
}

void build_sheds(Yard& y)
{
    for (const PierFrame& f : pier_frames(y.port))
        for (int bay = 0; bay < 3; ++bay) {
            dvec3 at = f.pose * dvec3(70 * bay - 70, 0, f.length / 2 + 90);
            if (!y.port.is_land({at.x, -at.z})) continue;
            at.y = std::max(y.port.ground_y({at.x, -at.z}), DECK_Y);
            shed(y, at, f.pose.basis, bay == 1, crane_colour(y.port.id));
        }
}
