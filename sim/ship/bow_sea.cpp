#include "sim/ship/bow_sea.h"
#include "sim/sea/weather.h"

using namespace SimMath;

constexpr double STEM = 0.47;      // lengths forward of midships
constexpr double SLAM_RATE = 5.2;  // m/s

static double bow_freeboard(const HullRecord& h)
{
    return h.bulwark > 0 ? h.bulwark - h.d + STEM * h.trim : 8;
}

void BowSea::throw_spray(double seconds, double hard, double slow, double fast)
{
    const Burst before = burst.left > 0 ? burst : Burst{};
    burst = {burst.count + 1, std::max(before.left, seconds), std::max(before.strength, hard),
        std::max(before.slow, slow), std::max(before.fast, fast)};
}

void BowSea::step(const Vessel& own, const WaveField& sea, const SimEnv& env, double dt)
{
    const double fwd = STEM * own.length_m;
    const dvec2 stem = own.pos() * NM + vec_from_course(own.hdg, fwd);
    const double was = immersion;
    immersion = sea.height(stem.x, -stem.y, env.time) - own.motion.heave - fwd * std::sin(own.motion.pitch);
    freeboard = bow_freeboard(own.hull());
    rate = fresh ? 0 : (immersion - was) / dt;
    for (double* wait : {&slam_wait, &green_wait, &over_wait, &burst.left}) *wait -= dt;
    if (fresh) {
        fresh = false;
        return;
    }

    const RelativeWind wind = relative_wind(env.wind_dir, env.wind_speed, own.hdg, own.vel());
    const double windy = smoothstep(20, 27, env.wind_speed) * smoothstep(20, 36, wind.speed),
                 ahead = smoothstep(-0.2, 0.5, std::cos(wind.angle * DEG));
    const double hard = std::clamp((rate - 0.9) / 1.8, 0.0, 1.0) * std::clamp((immersion + 1) / 1.5, 0.0, 1.0)
        * windy * ahead;
    if (hard > 0.12 && burst.left <= -0.6) throw_spray(0.7, hard, 5 + 5 * hard, 10 + 10 * hard);

    const double off_bow = ang_diff(own.hdg, sea.wind_from);
    if (double k = Weather::spray_over_bow(sea.beaufort(), off_bow, rate); k > 0.2 && over_wait <= 0) {
        over++, over_strength = k, over_wait = 3.5;
        throw_spray(1, k, 12 + 8 * k, 22 + 12 * k);
    }

    if (rate > SLAM_RATE && immersion > -1 && immersion < 3 && slam_wait <= 0 && own.stw > 5
        && std::cos(off_bow * DEG) > 0.5) {
        slams++, strength = std::clamp((rate - SLAM_RATE) / 2, 0.3, 1.0), slam_wait = 20;
        shock(strength);
    }
    if (immersion > freeboard && green_wait <= 0) {
        greens++, green_wait = 12;
        shock(0.6);
    }
}
