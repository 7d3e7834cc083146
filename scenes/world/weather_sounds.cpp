#include "scenes/world/weather_sounds.h"

using namespace SimMath;

namespace {

constexpr int RATE = 11025;   // Hz
constexpr double NEAR = 1.2;  // nm, within which one hears the crack

}

Stream thunder_sound(bool near, uint64_t seed)
{
    Random random(seed);
    const int n = int(RATE * 4.2);
    struct Bump {
        double at, wide, weight;
    };
    Bump bumps[5];
    for (Bump& b : bumps)
        b.at = random.real(0.1, 2.6), b.wide = random.real(0.25, 0.8), b.weight = random.real(0.4, 1);
    std::vector<double> wave(size_t(n), 0.);
    double brown = 0, low = 0, peak = 0.001;
    for (int i = 0; i < n; ++i) {
        const double t = double(i) / RATE, white = random.real(-1, 1);
        brown = (brown + 0.06 * white) * 0.995, low += 0.25 * (brown - low);
        double loud = 0;
        for (const Bump& b : bumps) loud += b.weight * std::exp(-std::pow((t - b.at) / b.wide, 2));
        double& v = wave[size_t(i)];
        v = low * loud * std::exp(-0.45 * t) * smoothstep(0, 0.08, t);
        if (near && t < 0.35) v += 0.5 * white * std::exp(-t / 0.06);
        peak = std::max(peak, std::abs(v));
    }
    Stream s{.rate = RATE};
    for (int i = 0; i < n; ++i) {
        const double fade = 1 - smoothstep(0.85 * n, n, i);
        s.samples.push_back(int16_t(std::clamp(wave[size_t(i)] / peak * 0.9 * fade, -1., 1.) * 32767));
    }
    return s;
}

Stream rain_sound(uint64_t seed)
{
    Random random(seed);
    const size_t n = 2 * RATE, over = RATE / 10;
    std::vector<double> wave(n);
    double last = 0, drop = 0;
    for (double& v : wave) {
        const double white = random.real(-1, 1), hiss = white - 0.6 * last;
        last = white;
        if (random.real() < 0.004) drop = random.real(0.4, 1);
        drop *= 0.985;
        v = 0.22 * hiss + 0.5 * white * drop;
    }
    for (size_t i = 0; i < over; ++i)  // the end flows over into the beginning
        wave[i] = std::lerp(wave[n - over + i], wave[i], double(i) / double(over));
    Stream s{.rate = RATE, .looped = true, .wanders = true};
    for (size_t i = 0; i < n - over; ++i) s.samples.push_back(int16_t(std::clamp(wave[i], -1., 1.) * 26000));
    return s;
}

WeatherSounds::WeatherSounds(Mixer& m)
    : claps{m.voice(Bus::sim), m.voice(Bus::sim)}
    , rain(m.voice(Bus::sim))
{
}

void WeatherSounds::thunder(const LightningStrike& s, bool inside)
{
    Player& p = *(claps[0]->playing() ? claps[1] : claps[0]);
    p.gain_db = to_db(std::clamp(s.loud, 0.05, 1.) * (inside ? 0.8 : 1));
    p.pitch = 0.85 + 0.2 * std::abs(std::sin(s.t * 12.9898));  // no two alike
    p.play(s.dist_nm < NEAR ? near : far);
}

void WeatherSounds::update(const Weather& w, double falls, bool inside, bool heard)
{
    if (w.storm && !near)
        near = std::make_shared<Stream>(thunder_sound(true, 7)),
        far = std::make_shared<Stream>(thunder_sound(false, 13));
    if (w.t < heard_to) heard_to = w.t;  // another weather
    for (const LightningStrike& s : w.strikes)
        if (heard && s.thunder_at > heard_to && s.thunder_at <= w.t) thunder(s, inside);
    heard_to = w.t;

    const double gain = heard ? falls * (inside ? 0.55 : 0.4) : 0;
    if (gain > 0.005 && !rain->playing()) {
        if (!shower) shower = std::make_shared<Stream>(rain_sound(3));
        rain->play(shower);
    }
    rain->gain_db = to_db(std::max(gain, 0.0001));
}
