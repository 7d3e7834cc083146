#include "sim/ship/bow_sea.h"
#include <algorithm>

constexpr double SLAM_RATE = 5.2;  // m/s

static double bow_freeboard(ShipType type)
{
    return type == ShipType::bulk     ? 9
        : type == ShipType::tanker    ? 12
        : type == ShipType::container ? 11.5
                                      : 8;
}

void BowSea::step(const Vessel& own, const WaveField& sea, double t, double dt)
{
    const double fwd = 0.47 * own.length_m;
    const dvec2 stem = own.pos() * SimMath::NM + SimMath::vec_from_course(own.hdg, fwd);
    const double was = immersion;
    immersion = sea.height(stem.x, -stem.y, t) - own.motion.heave - fwd * std::sin(own.motion.pitch);
    rate = fresh ? 0 : (immersion - was) / dt;
    slam_wait -= dt;
    green_wait -= dt;
    if (fresh) {
        fresh = false;
        return;
    }
    const double head = std::cos(SimMath::ang_diff(own.hdg, sea.wind_from) * SimMath::DEG);
    if (rate > SLAM_RATE && immersion > -1 && immersion < 3 && slam_wait <= 0 && own.stw > 5 && head > 0.5) {
        slams++;
        strength = std::clamp((rate - SLAM_RATE) / 2, 0.3, 1.0);
        slam_wait = 20;
    }
    if (immersion > bow_freeboard(own.ship_type) && green_wait <= 0) {
        greens++;
        green_wait = 12;
    }
}
