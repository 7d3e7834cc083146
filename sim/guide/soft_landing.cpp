#include "sim/guide/soft_landing.h"
#include "sim/guide/trial.h"

using namespace SimMath;

double wind_on(const Simulation& sim, const BerthFace& face)
{
    const double from = ang_diff(face.hdg_in, sim.wind_dir) * DEG;
    const dvec2 abeam = right_of(vec_from_course(face.hdg_in, 1));
    return -dot(abeam, face.normal) * sim.own().model->wind_force(sim.wind_speed * KN, from).y;
}

// Waves may add a twentieth of a knot.
double SoftLanding::landed(double kn) const
{
    constexpr double SOFT = 0.1, HARD = 0.3;
    const auto mild = [](double v) { return square(std::max(0., v - SOFT) / 0.05); };
    kn = std::abs(kn) + rocks;
    return kn < HARD ? mild(kn) : mild(HARD) + 90 * (kn - HARD);
}

void SoftLanding::measure(const Simulation& sim, const BerthFace& face)
{
    constexpr double NEXT = 10;  // s until the next look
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
    const auto sail = [&](Run r, int power, double until) {
        r.way.reserve(size_t(until / DT) + 2), r.kn.reserve(r.way.capacity());
        for (double t = double(r.way.size() - 1) * DT; t < until; t += DT) {
            const double x = std::clamp((r.kn.back() - LEAST) / STEP, 0., SPEEDS - 1.001);
            const int i = int(x);
            r.kn.push_back(r.kn.back() + std::lerp(gains[i][power], gains[i + 1][power], x - i) * DT);
            r.way.push_back(r.way.back() + r.kn.back() * KN * DT);
            r.most = std::max(r.most, r.way.back());
        }
        r.end = r.way.back(), r.then = r.kn.back(), r.minutes = double(r.way.size() - 1) * DT / 60;
        return r;
    };
    runs.clear();
    for (int p = 0; p < POWERS; ++p)
        for (int v = 0; v < SPEEDS; ++v) {
            const Run now{.way = {0}, .kn = {LEAST + STEP * v}};
            From from{sail(now, p, NEXT), {}};
            for (size_t k = 0; k < hands.size(); ++k) {
                from.orders[p][0][k] = sail(now, p, hands[k].starts);
                const double told = hands[k].starts + ANSWERS;
                const Run before = sail(now, p, told);
                for (int to = 0; to < POWERS; ++to)
                    for (size_t way = 0; may(p, to) && way < LASTS.size(); ++way)
                        from.orders[to][way][k]
                            = way ? sail(before, to, told + hands[k].ends(LASTS[way])) : before;
            }
            runs.push_back(std::move(from));
        }
}

double SoftLanding::value(double gap, double kn, int power) const
{
    return between<GAPS, SPEEDS>(marks, power, gap / GAP, (kn - LEAST) / STEP) + std::max(0., gap - FAR) / 5;
}

double SoftLanding::after(const Run& r, double gap, int power) const
{
    if (r.most >= gap)
        for (size_t i = 1; i < r.way.size(); ++i)
            if (r.way[i] >= gap) return landed(r.kn[i]) + i * DT / 60 * minute;
    return r.minutes * minute + value(gap - r.end, r.then, power);
}

// With the lines asked for now
double SoftLanding::by_lines(const Run& r, double gap, int power) const
{
    if (r.most >= gap || gap - r.end > REACH) return after(r, gap, power);
    return landed(r.then) + r.minutes * minute;
}

double SoftLanding::best(int speed, double gap, int power) const
{
    constexpr double SLOW = 0.35;  // kn
    const double kn = LEAST + STEP * speed;
    if (gap == 0 && kn > 0) return landed(kn);
    gap = std::max(gap, 0.1);
    const From& from = runs[size_t(power * SPEEDS + speed)];
    const auto mean = [&](int to, size_t way, auto&& cost) {
        double sum = 0;
        for (const Run& r : from.orders[to][way]) sum += cost(r);
        return sum / double(hands.size());
    };
    double least = after(from.waits, gap, power);
    if (gap < REACH && std::abs(kn) < SLOW)
        least = std::min(least, mean(power, 0, [&](const Run& r) { return by_lines(r, gap, power); }));
    for (int to = 0; to < POWERS; ++to) {
        if (!may(power, to)) continue;
        least = std::min(least, 2 * ORDER + mean(to, 0, [&](const Run& r) { return after(r, gap, to); }));
        // When a tug is to end is said once she has begun, be that soon or late.
        double ended = 0;
        for (size_t k = 0; k < hands.size(); ++k) {
            double best = 1e9;
            for (size_t way = 1; way < LASTS.size(); ++way)
                best = std::min(best, after(from.orders[to][way][k], gap, power));
            ended += best;
        }
        least = std::min(least, 4 * ORDER + ended / double(hands.size()));
    }
    return least;
}

bool SoftLanding::differ(const Hands& a, const Hands& b)
{
    const auto far = [](double x, double y) { return std::abs(x - y) > 0.15 * std::abs(y) + 1; };
    return !std::ranges::equal(a, b, [&](Hand x, Hand y) {
        return !far(x.starts, y.starts) && !far(x.finds, y.finds) && !far(x.late, y.late);
    });
}

void SoftLanding::learn(const Simulation& sim, const BerthFace& face, Hands takes, double worth)
{
    constexpr int SWEEPS = 60;
    constexpr double NEVER = 60;  // marks, until it's known better
    if (marks.empty()) marks.assign(POWERS * GAPS * SPEEDS, NEVER);
    if (differ(takes, hands)) {
        hands = takes, left = SWEEPS;
        measure(sim, face);
    }
    if (worth > 1.25 * minute) minute = worth, left = SWEEPS;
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
