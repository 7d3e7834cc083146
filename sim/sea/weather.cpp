#include "sim/sea/weather.h"

#include <cmath>
#include <glm/geometric.hpp>

using namespace SimMath;

// Visibility is that distance over which 3.912 of extinction add up (Koschmieder).
static double extinction(double vis)
{
    return vis <= 0 ? 0 : 3.912 / vis;
}

static double extinction_of_rain(double rate)
{
    return rate <= 0 ? 0 : extinction(Weather::VIS_HEAVY_RAIN) * std::pow(rate, 1.4);
}

void Weather::setup(
    WeatherKind new_kind, dvec2 own, double wind_from, double wind_kn, uint64_t seed, double base_vis)
{
    *this = {};
    kind = new_kind;
    random = Random(seed);
    dvec2 downwind = vec_from_course(wind_from + 180, 1), left{-downwind.y, downwind.x};
    double drift = std::max(0.6 * wind_kn, 8.0);

    switch (kind) {
    case WeatherKind::clear:
        break;
    case WeatherKind::rain:
        rain_bg = 0.45, cell_rate = 0.4, cell_r = 2.5;
        cell = own - 3.0 * downwind;
        cell_v = drift * downwind;
        break;
    case WeatherKind::squall:
        rain_bg = 0.05, cell_rate = 0.95, cell_r = 1.8;
        cell = own - 4.0 * downwind + 0.4 * left;
        cell_v = std::max(drift, 14.0) * downwind;
        break;
    case WeatherKind::thunder:
        rain_bg = 0.15, cell_rate = 0.7, cell_r = 2.4;
        cell = own - 3.5 * downwind;
        cell_v = drift * downwind;
        storm = true;
        next_strike = random.real(3, 8);
        break;
    case WeatherKind::fog:
        fog_between = 1.15 * base_vis;
        fog_in = base_vis > 0 ? std::clamp(0.4 * base_vis, 0.2, 0.35) : 0.3;
        bank_origin = own;
        bank_v = std::max(0.8 * wind_kn, 4.0) * downwind;
        lay_banks(base_vis > 0 ? dvec2(0) : -2.6 * downwind);  // in fog from the start, or soon
        break;
    }
}

void Weather::lay_banks(dvec2 first)
{
    banks.push_back({first, 1.5, 0.0025, 0});
    for (int i = 0; i < 6; ++i) {
        double angle = 2 * PI * (i + random.real()) / 6, distance = random.real(3.5, 6.2);
        double r = random.real(1, 2.2), w = random.real(0.0015, 0.004), ph = 2 * PI * random.real();
        banks.push_back({distance * dvec2(std::cos(angle), std::sin(angle)), r, w, ph});
    }
}

std::optional<LightningStrike> Weather::step(double dt, dvec2 own)
{
    t += dt;
    if (cell) *cell += cell_v * dt / 3600.;
    // Where one shower has gone by, the next follows on the same track.
    if (cell && distance(*cell, own) > GONE) *cell = own - 0.99 * (*cell - own);
    if (!storm || t < next_strike) return {};
    if (strikes.size() == 40) strikes.erase(strikes.begin());
    strikes.push_back(strike(own));
    next_strike = t + random.real(7, 22);
    return strikes.back();
}

LightningStrike Weather::strike(dvec2 own)
{
    double angle = 2 * PI * random.real(), radius = cell_r * std::sqrt(random.real());
    if (random.real() >= 0.8) radius *= 2.5;  // one in five strikes outside the cell
    dvec2 pos = cell.value_or(own) + radius * dvec2(std::cos(angle), std::sin(angle));
    double d = std::max(distance(pos, own), 0.15);
    return {.t = t,
        .pos = pos,
        .dist_nm = d,
        .flash = std::clamp(1.6 / (0.6 + d), 0.15, 1.0),
        .thunder_at = t + thunder_delay(d),
        .loud = std::clamp(1.2 / (0.4 + d), 0.1, 1.0),
        .strokes = random.range(1, 3)};
}

double Weather::rain_at(dvec2 p) const
{
    double shower = cell ? cell_rate * std::clamp(1 - distance(p, *cell) / cell_r, 0.0, 1.0) : 0;
    return std::clamp(rain_bg + shower, 0.0, 1.0);
}

Weather::Bank Weather::bank_now(const Bank& b, dvec2 from) const
{
    dvec2 off = b.c + bank_origin + bank_v * t / 3600. - from;
    off -= BANK_TILE * dvec2(std::round(off.x / BANK_TILE), std::round(off.y / BANK_TILE));
    return {off, b.r * (1 + 0.25 * std::sin(t * b.w + b.ph)), b.w, b.ph};
}

double Weather::bank_at(dvec2 p) const
{
    double deepest = 0;
    for (const Bank& b : banks) {
        const Bank now = bank_now(b, p);
        deepest = std::max(deepest, 1 - smoothstep(0.55 * now.r, now.r, length(now.c)));
    }
    return deepest;
}

bool Weather::veils(dvec2 p, dvec2 from) const
{
    return !banks.empty() && fog_between <= 0 && distance(p, from) > fog_in && bank_at(p) > 0.5;
}

double Weather::visibility_at(dvec2 p) const
{
    double sigma = extinction_of_rain(rain_at(p));
    if (kind == WeatherKind::fog) sigma += std::lerp(extinction(fog_between), extinction(fog_in), bank_at(p));
    return sigma <= extinction(VIS_CLEAR) ? 0 : 3.912 / sigma;
}

RadarRain Weather::radar_rain() const
{
    double rate = std::clamp(rain_bg + cell_rate, 0.0, 1.0);
    return {rate, rate > 0 ? rain_bg / rate : 0.2, cell, cell_r};
}

double Weather::spray_over_bow(int bf, double rel_sea, double rate)
{
    if (bf < SPRAY) return 0;
    double force = bf == SPRAY ? 0.6 : 1;
    return force * std::clamp((rate - 1.5) / 2.5, 0.0, 1.0) * smoothstep(0, 0.6, std::cos(rel_sea * DEG));
}

dvec2 Weather::glass_flow(double rel_wind, double app_kn)
{
    double speed = app_kn * KN, head = speed * std::cos(rel_wind * DEG),
           side = -speed * std::sin(rel_wind * DEG);
    return {std::clamp(0.03 * side, -0.4, 0.4), std::clamp(0.06 * (head - 9), -0.35, 0.6)};
}
