#include "sim/guide/soft_landing.h"
#include "sim/guide/trial.h"

using namespace SimMath;

// Waves may add a twentieth of a knot.
double SoftLanding::landed(double kn)
{
    constexpr double SOFT = 0.1, HARD = 0.3;
    const auto mild = [](double v) { return square(std::max(0., v - SOFT) / 0.043); };
    return kn < HARD ? mild(kn) : mild(HARD) + 90 * (kn - HARD);
}

void SoftLanding::measure(const Simulation& sim, const BerthFace& face)
{
    constexpr double ANSWERS = 12;  // s until a tug gives what she was told
    Trial trial(sim);
    Vessel& ship = trial.ship;
    trial.steady(Telegraph::STOP, 0);
    const dvec2 abeam = right_of(vec_from_course(face.hdg_in, 1));
    const double in = dot(abeam, face.normal) > 0 ? -1 : 1;
    std::array<std::array<double, POWERS>, SPEEDS> gains{};  // kn/s
    for (int v = 0; v < SPEEDS; ++v)
        for (int p = 0; p < POWERS; ++p) {
            ship.hdg = face.hdg_in, ship.stw = ship.rot = ship.rudder = 0;
            const double before = ship.sway = in * (LEAST + STEP * v) - dot(ship.cur, abeam);
            ship.ext_y = in * power_of(p) * 2 * sim.gear.tugs.bp;
            ship.model->update(ship, trial.env, 1);
            gains[v][p] = in * (ship.sway - before);
        }
    runs.clear();
    for (int v = 0; v < SPEEDS; ++v)
        for (int before = 0; before < POWERS; ++before)
            for (int to = 0; to < POWERS; ++to) {
                Run r{{0}, {LEAST + STEP * v}};
                for (double t = DT; t < 1.5 * hand + 2 * ANSWERS; t += DT) {
                    const double x = std::clamp((r.kn.back() - LEAST) / STEP, 0., SPEEDS - 1.001);
                    const int i = int(x), p = t <= ANSWERS ? before : to;
                    r.kn.push_back(r.kn.back() + std::lerp(gains[i][p], gains[i + 1][p], x - i) * DT);
                    r.way.push_back(r.way.back() + r.kn.back() * KN * DT);
                }
                runs.push_back(std::move(r));
            }
}

double SoftLanding::value(double gap, double kn, int power) const
{
    const double g = std::clamp(gap / GAP, 0., GAPS - 1.001),
                 v = std::clamp((kn - LEAST) / STEP, 0., SPEEDS - 1.001);
    const double* at = &marks[size_t((power * GAPS + int(g)) * SPEEDS + int(v))];
    const auto between = [&](const double* m) { return std::lerp(m[0], m[1], v - int(v)); };
    return std::lerp(between(at), between(at + SPEEDS), g - int(g)) + std::max(0., gap - FAR) / 5;
}

// Left alone for so long. The faster she comes near the berth, the less may go wrong.
double SoftLanding::after(const Run& r, double gap, double seconds, int power) const
{
    const size_t end = std::min(size_t(seconds / DT), r.way.size() - 1);
    double ill = 0;
    for (size_t i = 1; i <= end; ++i) {
        const double off = gap - r.way[i];
        if (off <= 0) return ill + landed(r.kn[i]);
        ill += DT / 60 * (MINUTE + square(std::max(0., r.kn[i] - 0.2 - off / 200) / 0.1));
    }
    return ill + value(gap - r.way[end], r.kn[end], power);
}

// With the lines asked for now
double SoftLanding::by_lines(const Run& r, double gap, int power) const
{
    const size_t end = std::min(size_t(hand / DT), r.way.size() - 1);
    for (size_t i = 1; i < end; ++i)
        if (r.way[i] >= gap || gap - r.way[i] > REACH) return after(r, gap, i * DT, power);
    return landed(r.kn[end]) + end * DT / 60 * MINUTE;
}

// The tugs told another power: that must do good late, too.
double SoftLanding::changed(int speed, double gap, int before, int to) const
{
    const Run& waits = run(speed, before, before);
    const size_t i = size_t(late(hand) / DT);
    double later = landed(waits.kn[i]);
    if (const double rest = gap - waits.way[i]; rest > 0) {
        const double v = std::clamp((waits.kn[i] - LEAST) / STEP, 0., SPEEDS - 1.001);
        const auto from = [&](int s) { return after(run(s, before, to), rest, hand, to); };
        later = std::lerp(from(int(v)), from(int(v) + 1), v - int(v)) + i * DT / 60 * MINUTE;
    }
    return 2 * order(hand) + (after(run(speed, before, to), gap, hand, to) + later) / 2;
}

double SoftLanding::best(int speed, double gap, int power) const
{
    constexpr double NEXT = 10, GENTLY = 0.2;  // s, kn
    const double kn = LEAST + STEP * speed;
    if (gap == 0 && kn > 0) return landed(kn);
    const Run& as_it_is = run(speed, power, power);
    double least = after(as_it_is, std::max(gap, 0.1), NEXT, power);
    if (gap < REACH && kn < GENTLY) least = std::min(least, by_lines(as_it_is, std::max(gap, 0.1), power));
    for (int to = 0; to < POWERS; ++to)
        if (to != power && power_of(to) * power_of(power) >= 0)
            least = std::min(least, changed(speed, std::max(gap, 0.1), power, to));
    return least;
}

void SoftLanding::learn(const Simulation& sim, const BerthFace& face, double takes)
{
    constexpr int SWEEPS = 30;
    constexpr double NEVER = 60;  // marks, until it's known better
    if (marks.empty()) marks.assign(POWERS * GAPS * SPEEDS, NEVER);
    if (hand == 0 || std::abs(takes / hand - 1) > 0.25) {
        hand = takes, left = SWEEPS;
        measure(sim, face);
    }
    if (left == 0) return;
    --left;
    for (int gap = 0; gap < GAPS; ++gap)
        for (int power = 0; power < POWERS; ++power)
            for (int speed = 0; speed < SPEEDS; ++speed)
                marks[size_t((power * GAPS + gap) * SPEEDS + speed)] = best(speed, gap * GAP, power);
}

double SoftLanding::costs(double gap, double kn, double power) const
{
    if (gap <= 0) return landed(kn);
    const double p = std::clamp(2 * power + 2, 0., POWERS - 1.);
    const int i = std::min(int(p), POWERS - 2);
    return std::lerp(value(gap, kn, i), value(gap, kn, i + 1), p - i);
}
