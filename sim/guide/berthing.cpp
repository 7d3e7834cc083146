// Alongside with two tugs: slowly up to the berth, stopped abreast of it, and pushed gently on to the
// fenders.
#include "sim/guide/coaches.h"
#include "sim/guide/steering.h"
#include <fmt/format.h>

using namespace SimMath;
using fmt::format;

namespace {

struct BerthingCoach : Coach {
    CoursePilot course;
    StopPilot stop;
    SpeedPilot speed;
    std::optional<double> stop_at;   // m along the face
    std::array<double, 2> pushed{};  // what the tugs were last asked for
    double since = 0;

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
            if (landed) asks.add("MAKE FAST · LINES");
            if (!tugs.fast && sim.gear.tugs_available(own, sim.env()) && own.stw < 5 && !landed)
                asks.add("MAKE FAST · STBD");
            approach(asks, face, target, to_go, off, step);
            if (tugs.all_fast() && step >= 2) push(asks, face, off);
        }
        std::string seen = "Moored — lines tended on the winches";
        if (step == 0)
            seen = format("Berth {}, bearing {} · speed {:.1f} kn", distance_text(d),
                direction(course_of(target - at)), sog);
        else if (step == 1)
            seen = format("Berth {} · {:.1f} kn", distance_text(d), sog);
        else if (step == 2)
            seen = to_go >= 0
                ? format("Speed {:.1f} kn · abreast the berth in {:.0f} m", sog, to_go)
                : format("Speed {:.1f} kn · {:.0f} m past the berth — touch astern", sog, -to_go);
        else if (step == 3)
            seen = format("Off the face {:.0f} m · closing {:.2f} kn · {:.0f}° off parallel · {:.0f} m {}",
                off, closing, slant, std::abs(to_go), to_go >= 0 ? "to go" : "past");
        else if (step == 4)
            seen = "Alongside";
        a.hint = asks.with(seen);
        a.warnings = {
            {"fast", format("Too fast near the berth: {:.1f} kn — under 3 kn inside 3 cables", sog),
                d < 556 && sog > 3 && !landed},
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

    // Up to a point off the berth, on a line beside the pier; there the engine only holds her abreast.
    void approach(Asks& asks, const BerthFace& face, dvec2 target, double to_go, double off, size_t step)
    {
        const Vessel& own = asks.sim.own();
        const dvec2 at = own.pos() * NM, beside = target + face.normal * std::max(1.5 * own.beam_m, 45.);
        if (step >= 3) {
            const double way = -dot(own.vel(), face.along()), wanted = std::clamp(to_go / 150, -0.3, 0.3);
            const bool apart = off > 8 && std::abs(to_go) > 15;
            speed.give(asks,
                apart && way < wanted - 0.15       ? Telegraph::DSLOW
                    : apart && way > wanted + 0.15 ? Telegraph::DSLOW_AST
                                                   : Telegraph::STOP);
            return;
        }
        if (course.route.empty()) course.route = {at, beside + face.along() * 600., beside};
        if (own.stw > 0.8 && to_go > 30) course.follow(asks);
        stop.bring(asks, to_go - 30, Telegraph::SLOW);
    }

    // Each tug for her end of the ship: in together, the end that lies farther off a little faster, and the
    // last metres at a crawl.
    void push(Asks& asks, const BerthFace& face, double off)
    {
        const Simulation& sim = asks.sim;
        const Vessel& own = sim.own();
        if (own.sog() > 1.5) return;
        const dvec2 ahead = vec_from_course(own.hdg, 1);
        const bool due = sim.time() - since >= 30, straight = line_angle(own.hdg, face.hdg_in) < 5;
        const double in = own.sog() < 0.6 && straight ? std::clamp(off / 150, 0.08, 0.3) : 0;
        for (size_t end : {0u, 1u}) {
            const double forward = (end ? -0.4 : 0.4) * own.length_m;  // m, from midships to the tug
            const double farther = dot(ahead * forward, face.normal);
            const dvec2 moves = own.vel() + right_of(ahead) * (own.rot * DEG * forward / KN);
            const double speed_in = -dot(moves, face.normal);
            const double goal = in + std::clamp(farther / 60, -0.2, 0.2);
            constexpr double COMES = 0.2;  // kn that half power brings until the next order
            if (due) pushed[end] = speed_in < goal - COMES / 2 ? 0.5 : speed_in > goal + COMES / 2 ? -0.5 : 0;
            const double power = pushed[end];
            if (sim.gear.tugs.tugs[end].order != power)
                asks.add(format("{} tug {}", end ? "AFT" : "FWD",
                    power > 0       ? "PUSH"
                        : power < 0 ? "PULL"
                                    : "STOP"));
        }
        if (due) since = sim.time();
    }
};

}

std::unique_ptr<Coach> berthing_coach(const ScenarioRecord&)
{
    return std::make_unique<BerthingCoach>();
}
