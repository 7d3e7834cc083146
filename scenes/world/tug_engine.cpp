#include "scenes/world/tug_engine.h"
#include "base/random.h"
#include "base/sim_math.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::dvec3;

Stream tug_diesel()
{
    constexpr int RATE = 22050, FIRING = 25;  // Hz
    constexpr double HARMONICS[] = {1, 0.75, 0.55, 0.62, 0.35, 0.3, 0.22, 0.25, 0.14, 0.12, 0.08, 0.07};
    Random random(71);
    double phases[std::size(HARMONICS)];
    for (double& p : phases) p = random.real(0, 2 * PI);
    struct Stroke {
        double tone = 0, gate = 0;
    } cycle[RATE / FIRING];
    for (size_t i = 0; i < std::size(cycle); ++i) {
        const double turn = 2 * PI * double(i) / double(std::size(cycle));
        for (size_t h = 0; h < std::size(HARMONICS); ++h)
            cycle[i].tone += HARMONICS[h] * std::sin(double(h + 1) * turn + phases[h]);
        cycle[i].gate = std::pow(0.5 + 0.5 * std::sin(turn), 4);
    }
    Stream s{.rate = RATE, .looped = true};
    double noise = 0;
    for (int i = 0; i < 11 * RATE; ++i) {  // noise of a second is heard to come again
        const Stroke& now = cycle[size_t(i) % std::size(cycle)];
        noise = 0.82 * noise + 0.18 * random.real(-1, 1);
        s.samples.push_back(int16_t(std::clamp(0.16 * now.tone + 0.9 * now.gate * noise, -1., 1.) * 14000));
    }
    return s;
}

double free_run(const HullForm& h, const Pose& ship, dvec3 from, dvec3 along)
{
    const Pose into = inverse(ship);
    const dvec3 p = into * from, way = into.basis * along;
    const double side = p.x < 0 ? -1 : 1, toward = -side * way.x;
    if (toward <= 0.01) return WaterJet::REACH;
    double run = std::max(0., std::abs(p.x) - h.B / 2) / toward;
    while (run < WaterJet::REACH) {
        const dvec3 q = p + way * run;
        if (side * q.x < 0) break;  // past her ends
        const double keel = std::clamp(h.d + q.y, 0.1, h.D), xl = -q.z,
                     width = xl > h.stern(keel) && xl < h.stem(keel) ? h.half(xl, keel) : 0,
                     gap = side * q.x - width;
        if (width > 0.01 && gap < 0.08) return run;
        run += std::clamp(0.58 * gap, 0.25, 5.);
    }
    return WaterJet::REACH;
}

TugEngine::TugEngine(Mixer& m)
    : voice(m.voice(Bus::outside))
{
    voice->full_within = 22, voice->silent_from = 2500;
}

void TugEngine::drive(const Work& w, const HullForm& hull, const Pose& ship, double span)
{
    const dvec3 aft = w.tug.basis[2], screws = w.tug.position + 0.34 * w.length * aft;
    dvec3 way = w.thrust < 0 ? -aft : aft;
    if (w.toward && glm::distance(*w.toward, screws) > 1) way = *w.toward - screws;
    way.y = 0, way = normalize(way);
    const dvec2 along{way.x, way.z};
    const double wanted = std::abs(w.thrust) < 0.01 ? 0 : std::min(std::abs(w.thrust), 1.);
    // Water that runs the other way has to come to rest first.
    const bool turns = dot(along, jet.along) < 0.5 && jet.power > 0.03;
    const double goal = turns ? 0 : wanted;
    jet.power += (goal - jet.power) * (1 - std::exp(-span / (goal > jet.power ? 2.5 : 5)));
    jet.run += span * (1 + 7 * jet.power);
    jet.from = {screws.x, screws.z};
    if (wanted > 0 && !turns) jet.along = along;
    jet.free = free_run(hull, ship, {screws.x, 0, screws.z}, {jet.along.x, 0, jet.along.y});
    voice->at = w.tug * dvec3(0, 2, 0.2 * w.length);
}

void TugEngine::idle(double span)
{
    jet.power *= std::exp(-span / 5);
    if (jet.power < 0.01) jet.power = 0;
}

void TugEngine::sound(double thrust, bool inside)
{
    static const StreamPtr diesel = std::make_shared<Stream>(tug_diesel());
    const double effort = std::clamp(std::abs(thrust), 0., 1.);
    voice->pitch = 0.85 + 0.55 * effort;
    voice->gain_db = std::lerp(-12, 2, effort) - (inside ? 10 : 0);
    if (!voice->playing()) voice->play(diesel);
}
