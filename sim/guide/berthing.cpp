// Alongside with two tugs: slowly up to the berth, stopped abreast of it, and pushed gently on to the
// fenders.
#include "base/text.h"
#include "sim/guide/alongside.h"
#include "sim/guide/coaches.h"
#include "sim/guide/plans.h"
#include "sim/guide/trial.h"
#include <fmt/format.h>

using namespace SimMath;
using fmt::format;

namespace {

struct BerthingCoach : Coach {
    CoursePilot course;
    Habit pace;
    GlidePilot glide{pace};
    std::optional<TugPilot> tugs_in{std::in_place, pace};
    std::optional<double> stop_at;  // m along the face
    double slant_in = 0;
    bool stopped = false;  // off the berth
    bool bow_out = false;  // turned round there
    bool lines = false;
    std::vector<const char*> plan;

    Advice advise(const Simulation& sim, size_t step) override
    {
        const Berthing& task = sim.mission->berthing;
        const PortWorld* port = sim.port();
        if (!port) return {};
        const auto berths = free_berths(port->data);
        if (berths.empty()) return {};
        BerthFace face = berths[size_t(std::clamp(task.number, 1, int(berths.size()))) - 1];
        const Vessel& own = sim.own();
        const HullRecord& hull = own.hull();
        if (!stop_at) stop_at = berth_stop_along(*port, face, hull.L, hull.B, hull.deepest());

        const dvec2 at = own.pos() * NM, axis = face.along(), from_root = at - face.root;
        const dvec2 target = face.root + axis * *stop_at + face.normal * (own.beam_m / 2);
        const double d = distance(at, target), sog = own.sog(), to_go = dot(from_root, axis) - *stop_at,
                     off = dot(from_root, face.normal) - own.beam_m / 2,
                     closing = -dot(own.vel(), face.normal), slant = line_angle(own.hdg, face.hdg_in);
        if (turned_round(own, face, to_go)) face.hdg_in = norm360(face.hdg_in + 180);
        const Tugs& tugs = sim.gear.tugs;
        const bool landed = task.landing || task.fast || sim.gear.can_make_fast(own, sim.env());
        const bool abreast = std::abs(to_go) < 50 && sog < 0.5;
        const bool inside
            = tugs.fast && tugs.side * dot(face.normal, vec_from_course(own.hdg + 90, 1)) < 0 && !landed;
        Advice a;
        a.done = {
            d < 926 || landed, tugs.fast || task.tugs_used || landed, abreast || landed, landed, task.fast};
        step = a.after(step);

        const bool to_starboard = dot(face.normal, right_of(vec_from_course(face.hdg_in, 1))) > 0;
        plan = step_plan(sim.mission->sc)->steps;
        if (!to_starboard) plan[1] = "Make the two tugs fast on the port side";
        a.steps = plan;

        Asks asks{sim};
        const bool elsewhere = lead_along(asks, face, to_go);
        if (elsewhere) plan[4] = "Shift her abreast the berth, then make fast";
        lines = !task.fast && !elsewhere && sim.gear.can_make_fast(own, sim.env())
            && (task.landing || closing < (lines ? 0.35 : 0.2));
        if (lines) asks.add("MAKE FAST · LINES");
        // On the fenders nothing else matters.
        if (lines && task.landing) {
            tugs_in->rest(asks);
        } else if (!task.fast && !elsewhere) {
            if (!tugs.fast && sim.gear.tugs_available(own, sim.env()) && own.stw < 5 && !landed)
                asks.add(to_starboard ? "MAKE FAST · STBD" : "MAKE FAST · PORT");
            if (inside) asks.add("TUGS · LET GO");
            const Telegraph back = glide.order.value_or(Telegraph::STOP);
            stopped |= tugs.all_fast() && own.stw < 0.3 && std::abs(to_go) < 250 && back <= Telegraph::STOP;
            if (!stopped && !bow_out)
                approach(asks, face, target, to_go);
            else
                keep_along(asks, face, false);
            if (tugs.all_fast() && !inside && own.stw < Tugs::V_WARN && (stopped || !course.route.empty()))
                tugs_in->bring(asks, {face, *stop_at, slant_in, stopped, false, back});
        }
        std::string seen = sim.gear.moorings.fast ? "Moored — lines tended on the winches" : "Alongside";
        if (const double left = bow_out ? -to_go : to_go; elsewhere)
            seen = left > 0 ? format("Alongside · abreast the berth in {:.0f} m", left)
                            : format("Alongside · {:.0f} m past the berth", -left);
        else if (step == 0)
            seen = format("Berth {}, bearing {} · speed {:.1f} kn", distance_text(d),
                direction(course_of(target - at)), sog);
        else if (step == 1)
            seen = format("Berth {} · {:.1f} kn", distance_text(d), sog);
        else if (step == 2)
            seen = to_go >= 0 ? format("Speed {:.1f} kn · abreast the berth in {:.0f} m", sog, to_go)
                              : format("Speed {:.1f} kn · {:.0f} m past the berth{}", sog, -to_go,
                                  glide.order > Telegraph::STOP ? " — touch astern" : "");
        else if (step == 3 || (step == 4 && !Gear::berth_alongside(own, sim.env())))
            seen = format("Off the face {} m · closing {} kn · {:.0f}° off parallel", fixed(off),
                fixed(closing, 2), slant);
        a.hint = asks.with(seen);
        Tugs two;
        two.setup(hull);
        const double pressed = wind_on(sim, face) / 9810, held = 2 * two.bp / 9810;  // t
        const bool pushed
            = std::ranges::any_of(tugs.tugs, [](const Tug& t) { return t.order > 0 || t.now > 0; });
        constexpr double IN_HAND = 0.75;  // of their pull, or they can't stop her
        a.warnings = {
            {"wind",
                format("Wind sets her on with {:.0f} t, two tugs hold {:.0f} t — wait off the port for less "
                       "wind",
                    pressed, held),
                pressed > IN_HAND * held && d > THREE_CABLES && !landed},
            {"inside", "The tugs lie between her and the pier — let them go and take them on the other side",
                inside},
            {"fast", format("Too fast near the berth: {:.1f} kn — under 3 kn inside 3 cables", sog),
                d < THREE_CABLES && sog > 3 && !landed},
            {"land",
                format("Closing the berth at {:.2f} kn — {}land at 0.2 kn or less", closing,
                    pushed ? "ease the tugs: " : ""),
                off < 40 && closing > 0.3 && !task.fast},
            {"par", format("{:.0f}° off the line of the berth — land her parallel", slant),
                off > 2 && off < 80 && to_go < hull.L && slant > 8 && !task.fast},
            {"past", format("{:.0f} m past the berth — go astern", -to_go),
                d < 400 && to_go < -60 && !landed},
        };
        return a;
    }

    // She has come alongside too far from her place: with time left she is taken there along the fenders, as
    // near as her engine does it.
    bool lead_along(Asks& asks, const BerthFace& face, double to_go)
    {
        constexpr double AT_IT = 25, LINES = 240;  // m, s
        const Simulation& sim = asks.sim;
        const Mission& mission = *sim.mission;
        const BerthFace* lies = Gear::berth_alongside(sim.own(), sim.env());
        const bool alongside = lies && lies->pier == face.pier && !mission.berthing.fast
            && (mission.berthing.landing || !sim.gear.tugs.fast);
        const bool there = std::abs(to_go) <= AT_IT && sim.gear.can_make_fast(sim.own(), sim.env());
        if (!alongside || there || mission.sc.time_limit - mission.t < LINES) return false;
        Asks along{sim};
        keep_along(along, face, false);
        tugs_in->bring(along, {face, *stop_at, slant_in, true, true, Telegraph::STOP});
        if (!tugs_in->shifts(sim)) return false;
        asks.text = along.text, asks.count = along.count;
        return true;
    }

    // Then the tugs work on her other side. Nobody backs up to the berth from afar.
    bool turned_round(const Vessel& own, const BerthFace& face, double to_go)
    {
        const bool there = stopped || (std::abs(to_go) < 250 && std::abs(own.stw) < 1);
        const double turned = std::abs(ang_diff(face.hdg_in, own.hdg));
        if (bow_out != (there && turned > (bow_out ? 80 : 100))) bow_out = !bow_out, tugs_in.emplace(pace);
        return bow_out;
    }

    // Whatever her drift. Lying there she needs no course, unless her rudder would turn her at a touch ahead.
    static void keep_along(Asks& asks, const BerthFace& face, bool makes_way)
    {
        const auto to = makes_for(asks.sim);
        const bool turns = !to || std::abs(ang_diff(*to, face.hdg_in)) > 30;
        if (makes_way || turns) asks.course(face.hdg_in);
    }

    // On a line to a point well off the pier, and the last cables along it
    void approach(Asks& asks, const BerthFace& face, dvec2 target, double to_go)
    {
        const Vessel& own = asks.sim.own();
        if (course.route.empty()) {
            const dvec2 place = target + face.normal * TugPilot::Berth::OFF;
            const dvec2 corner = place + face.along() * TugPilot::Berth::CORNER,
                        way = own.pos() * NM - corner;
            course.route = {own.pos() * NM, corner, place};
            slant_in = std::clamp(dot(way, face.normal) / std::max(dot(way, face.along()), 1.), -0.5, 0.5);
        }
        course.room = 25;
        course.turn_corner(asks.sim);
        if (course.leg == 1)
            course.follow(asks);
        else
            keep_along(asks, face, own.stw > 1);
        if (course.took) pace.saw(*std::exchange(course.took, {}));
        constexpr double PUSHING = 1400;  // s that the tugs may need
        glide.bring(asks, to_go + 5, course_of(-face.along()), asks.sim.mission->time_left() - PUSHING);
    }
};

}

std::unique_ptr<Coach> berthing_coach(const ScenarioRecord&)
{
    return std::make_unique<BerthingCoach>();
}
