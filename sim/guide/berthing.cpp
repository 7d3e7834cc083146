// Alongside with two tugs: slowly up to the berth, stopped abreast of it, and pushed gently on to the
// fenders.
#include "base/text.h"
#include "sim/guide/alongside.h"
#include "sim/guide/coaches.h"
#include "sim/guide/trial.h"
#include <fmt/format.h>

using namespace SimMath;
using fmt::format;

namespace {

struct BerthingCoach : Coach {
    CoursePilot course;
    Pace pace;
    GlidePilot glide{pace};
    TugPilot tugs_in{pace};
    std::optional<double> stop_at;  // m along the face
    TugPilot::Line line{};
    bool stopped = false;  // off the berth
    bool pushed = false;   // from then on the tugs are hers

    Advice advise(const Simulation& sim, size_t step) override
    {
        const Berthing& task = sim.mission->berthing;
        const PortWorld* port = sim.port();
        if (!port) return {};
        const auto berths = free_berths(port->data);
        if (berths.empty()) return {};
        const BerthFace& face = berths[size_t(std::clamp(task.number, 1, int(berths.size()))) - 1];
        const Vessel& own = sim.own();
        const HullRecord& hull = own.hull();
        if (!stop_at) stop_at = berth_stop_along(*port, face, hull.L, hull.B, std::max(hull.d, hull.dA));

        const dvec2 at = own.pos() * NM, axis = face.along(), from_root = at - face.root;
        const dvec2 target = face.root + axis * *stop_at + face.normal * (own.beam_m / 2);
        const double d = distance(at, target), sog = own.sog(), to_go = dot(from_root, axis) - *stop_at,
                     off = dot(from_root, face.normal) - own.beam_m / 2,
                     closing = -dot(own.vel(), face.normal), slant = line_angle(own.hdg, face.hdg_in);
        const Tugs& tugs = sim.gear.tugs;
        const bool landed = task.landing || task.fast || sim.gear.can_make_fast(own, sim.env());
        const bool abreast = std::abs(to_go) < 50 && sog < 0.5;
        Advice a;
        a.done = {
            d < 926 || landed, tugs.fast || task.tugs_used || landed, abreast || landed, landed, task.fast};
        step = a.after(step);

        Asks asks{sim};
        if (!task.fast) {
            if (landed && closing < 0.2) asks.add("MAKE FAST · LINES");
            if (!tugs.fast && sim.gear.tugs_available(own, sim.env()) && own.stw < 5 && !landed)
                asks.add("MAKE FAST · STBD");
            const Telegraph back = glide.order.value_or(Telegraph::STOP);
            stopped |= tugs.all_fast() && own.stw < 0.3 && std::abs(to_go) < 250 && back <= Telegraph::STOP;
            pushed |= stopped || (tugs.all_fast() && sog < 2 && to_go < 250 && back > Telegraph::STOP);
            if (!stopped) approach(asks, face, target, to_go);
            if (pushed)
                tugs_in.bring(asks, {face, *stop_at, stopped, back, {}});
            else if (tugs.all_fast() && own.stw < Tugs::V_FULL && !course.route.empty())
                tugs_in.bring(asks, {face, *stop_at, stopped, back, line});
        }
        std::string seen = "Moored — lines tended on the winches";
        if (step == 0)
            seen = format("Berth {}, bearing {} · speed {:.1f} kn", distance_text(d),
                direction(course_of(target - at)), sog);
        else if (step == 1)
            seen = format("Berth {} · {:.1f} kn", distance_text(d), sog);
        else if (step == 2)
            seen = to_go >= 0 ? format("Speed {:.1f} kn · abreast the berth in {:.0f} m", sog, to_go)
                              : format("Speed {:.1f} kn · {:.0f} m past the berth{}", sog, -to_go,
                                  glide.order > Telegraph::STOP ? " — touch astern" : "");
        else if (step == 3)
            seen = format("Off the face {} m · closing {} kn · {:.0f}° off parallel", fixed(off),
                fixed(closing, 2), slant);
        else if (step == 4)
            seen = "Alongside";
        a.hint = asks.with(seen);
        const double pressed = wind_on(sim, face) / 9810, held = 2 * tugs.bp / 9810;  // t
        constexpr double IN_HAND = 0.45;  // of their pull: to hold her takes less than to stop her
        a.warnings = {
            {"wind",
                format(
                    "Wind sets her on with {:.0f} t, two tugs hold {:.0f} t — too little to land her gently",
                    pressed, held),
                pressed > IN_HAND * held && d > THREE_CABLES && !landed},
            {"fast", format("Too fast near the berth: {:.1f} kn — under 3 kn inside 3 cables", sog),
                d < THREE_CABLES && sog > 3 && !landed},
            {"land",
                format("Closing the berth at {:.2f} kn — ease the tugs: land at 0.2 kn or less", closing),
                off < 40 && closing > 0.3 && !task.fast},
            {"par", format("{:.0f}° off the line of the berth — land her parallel", slant),
                off > 2 && off < 80 && slant > 8 && !task.fast},
            {"past", format("{:.0f} m past the berth — go astern", -to_go),
                d < 400 && to_go < -60 && !landed},
        };
        return a;
    }

    // N towards the berth, on a ship that lies parallel to it
    static double wind_on(const Simulation& sim, const BerthFace& face)
    {
        const double from = ang_diff(face.hdg_in, sim.wind_dir) * DEG;
        const dvec2 abeam = vec_from_course(face.hdg_in + 90, 1);
        return -dot(abeam, face.normal) * sim.own().model->wind_force(sim.wind_speed * KN, from).y;
    }

    // Metres that the wind sets her on to the berth while the tugs take that way off her
    static double sets_on(const Simulation& sim, const BerthFace& face)
    {
        constexpr double CHECKED = 240, SETTLES = 600;  // s
        Trial trial(sim);
        trial.ship.telegraph = Telegraph::STOP;
        trial.ship.stw = trial.ship.sway = trial.ship.rot = 0;
        for (double t = 0; t < SETTLES; t += Trial::DT) {
            trial.ship.hdg = face.hdg_in, trial.ship.stw = trial.ship.rot = 0;
            trial.sail();
        }
        return -dot(trial.ship.vel(), face.normal) * KN * CHECKED;
    }

    // On a line to a point so far off the berth that she clears the pier, and so near that the wind, which
    // then sets her on, doesn't make her fast
    void approach(Asks& asks, const BerthFace& face, dvec2 target, double to_go)
    {
        constexpr double CLEARS = 45;  // m
        const Vessel& own = asks.sim.own();
        if (course.route.empty()) {
            line.off = std::max(CLEARS, sets_on(asks.sim, face));
            course.route = {own.pos() * NM, target + face.normal * line.off};
            line.slant
                = (dot(own.pos() * NM - target, face.normal) - line.off) / std::max(to_go, THREE_CABLES);
        }
        course.room = 40;
        if (own.stw > 1.2 && to_go > 100) course.follow(asks);
        constexpr double PUSHING = 1400;  // s that the tugs may need
        const Mission& mission = *asks.sim.mission;
        glide.bring(asks, to_go - 10, course_of(-face.along()), mission.sc.time_limit - PUSHING - mission.t);
    }
};

}

std::unique_ptr<Coach> berthing_coach(const ScenarioRecord&)
{
    return std::make_unique<BerthingCoach>();
}
