// Across a traffic separation scheme, at right angles to its lanes.
#include "sim/guide/coaches.h"
#include "sim/guide/steering.h"
#include <fmt/format.h>

using namespace SimMath;
using fmt::format;

namespace {

struct CrossingCoach : Coach {
    static constexpr double STANDS = 120;  // s: a decision that others can see

    CoursePilot course;
    SpeedPilot speed;
    Lasting lasts;
    int crossed = 0;            // of first lane, separation zone, second lane, far side
    double way = 0, aside = 0;  // over the ground; of it to starboard, for another ship
    double since = -STANDS;     // s, when that was decided
    bool narrow = false;        // it isn't enough: she has to slow down, too

    Advice advise(const Simulation& sim, size_t step) override
    {
        const Mission& mission = *sim.mission;
        const PortWorld* port = sim.port();
        if (!port || !port->data.tss) return {};
        if (course.route.empty()) course.route = sim.plan.route;

        const Vessel& own = sim.own();
        const dvec2 at = own.pos() * NM;
        const PortTss& scheme = *port->data.tss;
        const TssPosition where = tss_where(scheme, at);
        const int zone = std::abs(where.zone);
        constexpr int IN_TURN[] = {1, 0, 1, 2};
        if (crossed < 4 && zone == IN_TURN[crossed]) ++crossed;
        Advice a;
        a.done = {crossed > 0, crossed > 1, crossed > 2, crossed > 3, mission.reached};
        step = a.after(step);

        Asks asks{sim};
        if (!mission.done && course.route.size() > 1) {
            // Straight to the waypoint from wherever she is: there is no line to keep.
            const double now = sim.time(), to = course_of(course.route[1] - at);
            if (now - since >= STANDS) {
                constexpr double MOST = 34;  // degrees off the right angle; heading up the stream adds to it
                constexpr double WORTH = 5;  // degrees, an order
                const double slant = std::remainder(to - where.axis - 90, 180);  // to starboard, positive
                const double clears = keep_clear(sim, to, 0.62);
                const double wanted = std::min(clears, std::max(MOST - slant, 0.));
                narrow = clears > wanted;
                if (wanted != aside || std::abs(ang_diff(way, to + wanted)) > WORTH)
                    aside = wanted, way = to + wanted, since = now;
            }
            course.steer(asks, way);
            if (narrow && own.telegraph < Telegraph::SLOW) asks.telegraph(Telegraph::SLOW);
        }

        const double across = line_angle(own.hdg, where.axis);
        const auto goal = feature(port->data, mission.sc.goal);
        std::string seen;
        if (step == 0)
            seen = format("Lane {} ahead · heading {}, {:.0f}° to the traffic flow",
                distance_text(std::max(0., std::abs(where.off) - scheme.sep_hw - scheme.lane_w)),
                direction(own.hdg), across);
        else if (step == 2)
            seen = format("Separation zone · heading {}, {:.0f}° to the axis{}", direction(own.hdg), across,
                across > 45 ? " — keep going" : "");
        else if (step < 4)
            seen = zone == 1 ? format("In the {} lane · crossing at {:.0f}° to the flow (60–90)",
                       TssTrack::lane_name(where.zone, where.axis), across)
                             : format("Heading {} · {:.0f}° to the lane axis", direction(own.hdg), across);
        else if (goal)
            seen = format("Waypoint {}, bearing {}", distance_text(distance(at, *goal)),
                direction(course_of(*goal - at)));

        const Contact* near = closest_ahead(sim, 5);
        const Approach pass = near ? sim.watch.approach(*near) : Approach{};
        const bool close = near && pass.cpa < 0.5 && pass.tcpa < 15;
        if (!close && !narrow && !mission.done) speed.make_up(asks, course.least_speed(sim));
        // Who is led aside reads for whom, not just that she crosses on a slant.
        const bool for_her
            = near && aside > 0 && pass.cpa < 1 && pass.tcpa < 20 && !stands_on_for(sim, *near);
        if ((close || for_her) && !mission.reached) {
            seen = format("Ship {} on your {}: {} · {}", near->id, your_side(sim, *near), pass_text(pass),
                stands_on_for(sim, *near) ? "she gives way: stand on, watch her, Rule 17"
                                          : "you give way, Rule 15: slow down or pass astern");
        }
        a.hint = asks.with(seen);

        const double now = sim.time();
        const bool against = std::abs(ang_diff(own.hdg, tss_flow(where.zone, where.axis))) > 90;
        a.warnings = {
            {"angle",
                format("Only {:.0f}° to the traffic flow — cross as near 90° as you can, Rule 10(c)", across),
                // not of who turns for another ship, or comes back on her course
                lasts("angle", zone == 1 && across > 45 && across < 60 && aside == 0 && now - since >= STANDS,
                    6, now)},
            {"sep", "Going along the separation zone — cross it, don't follow it, Rule 10(b)",
                lasts("sep", zone == 0 && across <= 45, 6, now)},
            {"wrong", "Against the traffic flow in the lane — Rule 10(b)(i)",
                lasts("wrong", zone == 1 && across <= 45 && against, 6, now)},
        };
        if (near)
            a.warnings.push_back({"cq",
                format("Close quarters with {}: {} — act now (slow down / alter to starboard)", near->id,
                    pass_text(pass)),
                zone <= 1 && pass.cpa < 0.25 && pass.tcpa < 6});
        return a;
    }
};

}

std::unique_ptr<Coach> crossing_coach(const ScenarioRecord&)
{
    return std::make_unique<CrossingCoach>();
}
