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
    static const double FADES = std::exp(-DT / SOON);
    const auto sail = [&](Run run, int power, double until) {
        for (; run.lasts < until; run.lasts += DT) {
            const double x = std::clamp((run.rot + FASTEST) / RATE, 0., RATES - 1.001);
            const int i = int(x);
            run.rot += std::lerp(gains[i][power], gains[i + 1][power], x - i) * DT;
            run.turned += run.rot * DT;
            for (int a = 0; a < ANGLES; ++a)
                run.marks[a] += run.counts * DT / SOON * askew_lands(ANGLE * a - ASKEW + run.turned);
            run.counts *= FADES;
        }
        return run;
    };
    runs.clear();
    for (int p = 0; p < POWERS; ++p)
        for (int r = 0; r < RATES; ++r) {
            const Run now{.rot = RATE * r - FASTEST};
            runs.push_back(sail(now, p, NEXT));
            std::array<Run, 2> before;
            for (size_t k = 0; k < hands.size(); ++k)
                before[k] = sail(now, p, hands[k].starts + SoftLanding::ANSWERS);
            for (int to = 0; to < POWERS; ++to)
                for (double lasts : SoftLanding::LASTS)
                    for (size_t k = 0; k < hands.size(); ++k) {
                        const bool stays = to == p || lasts == SoftLanding::LASTS[0];
                        const double told = hands[k].starts + SoftLanding::ANSWERS,
                                     ends = told + hands[k].ends(lasts);
                        runs.push_back(stays ? before[k] : sail(before[k], to, ends));
                    }
        }
}

double Parallel::value(double askew, double rot, int power) const
{
    return between<ANGLES, RATES>(marks, power, (askew + ASKEW) / ANGLE, (rot + FASTEST) / RATE);
}

double Parallel::after(const Run& run, int angle, int power) const
{
    return run.marks[angle] + run.counts * value(ANGLE * angle - ASKEW + run.turned, run.rot, power);
}

void Parallel::learn(const Simulation& sim, const BerthFace& face, SoftLanding::Hands takes)
{
    constexpr int SWEEPS = 40;
    constexpr double UNKNOWN = 5;  // marks, at first
    if (marks.empty()) marks.assign(POWERS * ANGLES * RATES, UNKNOWN);
    if (SoftLanding::differ(takes, hands)) {
        hands = takes, left = SWEEPS;
        measure(sim, face);
    }
    if (left == 0) return;
    --left;
    const Run* run = runs.data();
    for (int p = 0; p < POWERS; ++p)
        for (int r = 0; r < RATES; ++r) {
            const Run& waits = *run++;
            for (int a = 0; a < ANGLES; ++a) {
                double least = after(waits, a, p);
                const Run* next = run;
                for (int to = 0; to < POWERS; ++to) {
                    const double order = SoftLanding::ORDER * std::abs(to - p);
                    double stays = 0;
                    std::array ended{1e9, 1e9};  // begun soon, and late
                    for (double lasts : SoftLanding::LASTS)
                        for (size_t k = 0; k < hands.size(); ++k, ++next) {
                            if (to == p) continue;
                            if (lasts == SoftLanding::LASTS[0])
                                stays += after(*next, a, to);
                            else
                                ended[k] = std::min(ended[k], after(*next, a, p));
                        }
                    if (to != p)
                        least = std::min({least, order + stays / 2, 2 * order + (ended[0] + ended[1]) / 2});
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
