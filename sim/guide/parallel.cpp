#include "sim/guide/parallel.h"
#include "sim/guide/trial.h"

using namespace SimMath;

// Marks, if she landed like this: one end comes first, and hard.
static double askew_lands(double degrees)
{
    constexpr double FREE = 1.5, WORTH = 2, STEEP = 4;
    const double x = std::max(0., std::abs(degrees) - FREE) / WORTH;
    return x < STEEP ? x * x : STEEP * (2 * x - STEEP);
}

void Parallel::measure(const Simulation& sim, const BerthFace& face)
{
    constexpr double NEXT = 10, COMES = 0.2;  // s until the next look; kn
    Trial trial(sim);
    Vessel& ship = trial.ship;
    trial.steady(Telegraph::STOP, 0);
    const Tugs& tugs = sim.gear.tugs;
    const dvec2 abeam = right_of(vec_from_course(face.hdg_in, 1));
    const double in = dot(abeam, face.normal) > 0 ? -1 : 1,
                 both = std::clamp(-wind_on(sim, face) / tugs.bp, -2., 0.5);  // together they hold the wind
    std::array<std::array<double, POWERS>, RATES> gains{};                    // degrees/s²
    for (int r = 0; r < RATES; ++r)
        for (int p = 0; p < POWERS; ++p) {
            const double rot = RATE * r - FASTEST, more = 0.5 * p - 1, fwd = in * tugs.bp * (both + more) / 2,
                         aft = in * tugs.bp * (both - more) / 2;
            ship.hdg = face.hdg_in, ship.stw = ship.rudder = 0, ship.rot = rot;
            ship.sway = in * COMES - dot(ship.cur, abeam);
            ship.ext_y = fwd + aft;
            ship.ext_n = ship.length_m * (fwd * tugs.tugs[Tugs::FWD].at + aft * tugs.tugs[Tugs::AFT].at);
            ship.model->update(ship, trial.env, 1);
            gains[r][p] = ship.rot - rot;
        }
    const auto sail = [&](int rate, int before, int to, double told, double ends, double until) {
        Run run{{}, RATE * rate - FASTEST};
        double turned = 0;
        for (double t = 0; t < until; t += DT) {
            const double x = std::clamp((run.rot + FASTEST) / RATE, 0., RATES - 1.001);
            const int i = int(x), p = t < told || t >= ends ? before : to;
            run.rot += std::lerp(gains[i][p], gains[i + 1][p], x - i) * DT;
            run.turned.push_back(turned += run.rot * DT);
        }
        return run;
    };
    runs.clear();
    for (int p = 0; p < POWERS; ++p)
        for (int r = 0; r < RATES; ++r) {
            runs.push_back(sail(r, p, p, 0, 0, NEXT));
            for (int to = 0; to < POWERS; ++to)
                for (double lasts : SoftLanding::LASTS)
                    for (auto [starts, late] : hands) {
                        const double told = starts + SoftLanding::ANSWERS,
                                     ends = told + std::max(0., lasts + late);
                        runs.push_back(
                            sail(r, p, to, told, ends, lasts == SoftLanding::LASTS[0] ? told : ends));
                    }
        }
}

double Parallel::value(double askew, double rot, int power) const
{
    return between<ANGLES, RATES>(marks, power, (askew + ASKEW) / ANGLE, (rot + FASTEST) / RATE);
}

double Parallel::after(const Run& run, double askew, int power) const
{
    static const double FADES = std::exp(-DT / SOON);
    double sum = 0, counts = 1;
    for (double turned : run.turned) sum += counts * askew_lands(askew + turned), counts *= FADES;
    return sum * DT / SOON + counts * value(askew + run.turned.back(), run.rot, power);
}

void Parallel::learn(const Simulation& sim, const BerthFace& face, SoftLanding::Hands takes)
{
    constexpr int SWEEPS = 40;
    constexpr double UNKNOWN = 5;  // marks, at first
    const bool first = marks.empty();
    if (first) marks.assign(POWERS * ANGLES * RATES, UNKNOWN);
    if (SoftLanding::differ(takes, hands)) {
        hands = takes, left = std::max(left, first ? SWEEPS : SWEEPS / 4);
        measure(sim, face);
    }
    if (left == 0) return;
    --left;
    const Run* run = runs.data();
    for (int p = 0; p < POWERS; ++p)
        for (int r = 0; r < RATES; ++r) {
            const Run& waits = *run++;
            for (int a = 0; a < ANGLES; ++a) {
                const double askew = ANGLE * a - ASKEW;
                double least = after(waits, askew, p);
                const Run* next = run;
                for (int to = 0; to < POWERS; ++to)
                    for (double lasts : SoftLanding::LASTS) {
                        const bool stays = lasts == SoftLanding::LASTS[0];
                        double sum = SoftLanding::ORDER * std::abs(to - p) * (stays ? 1 : 2);
                        for (size_t k = 0; k < hands.size(); ++k, ++next)
                            if (to != p) sum += after(*next, askew, stays ? to : p) / double(hands.size());
                        if (to != p) least = std::min(least, sum);
                    }
                marks[size_t((p * ANGLES + a) * RATES + r)] = least;
            }
            run += POWERS * SoftLanding::LASTS.size() * hands.size();
        }
}

double Parallel::costs(double askew, double rot, double more) const
{
    const double p = std::clamp(2 * more + 2, 0., POWERS - 1.001);
    return std::lerp(value(askew, rot, int(p)), value(askew, rot, int(p) + 1), p - int(p));
}
