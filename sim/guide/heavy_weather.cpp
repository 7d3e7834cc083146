// Hove-to: the sea fine on the bow, and just enough speed to steer.
#include "base/text.h"
#include "sim/guide/coaches.h"
#include "sim/guide/steering.h"
#include "sim/guide/trial.h"
#include <fmt/format.h>

using namespace SimMath;
using fmt::format;

namespace {

struct HeavyWeatherCoach : Coach {
    SpeedPilot speed;
    Lasting lasts;
    Pace pace;
    std::string asked;  // what he hasn't done yet
    double since = 0;   // s
    std::optional<double> course;
    bool by_hand = false, gaining = false, easing = false;

    // Judged by how she'll be once he has done what he is told now
    void steer(Asks& asks, bool in_step)
    {
        const Simulation& sim = asks.sim;
        pace.run(sim.speed, !asked.empty());
        Trial then(sim);
        for (double t = 0; t < pace.seconds; t += Trial::DT) then.sail();
        const double lies = std::abs(ang_diff(then.ship.hdg, sim.wind_dir)), kn = then.ship.stw;
        // Where she would roll by herself nearer to the sea, the autopilot hasn't rudder enough to keep her
        // off it: the wheel has, with a kick ahead.
        const bool near = in_step && lies < 42;
        by_hand = lies < 50 && (by_hand || near);
        if (by_hand)
            asks.hard_over(ang_diff(sim.wind_dir, *course) > 0);
        else
            asks.course(*course);
        // She doesn't slam at 5 knots and less. At STOP her engine doesn't wait for its load programme, as it
        // does at any order ahead.
        easing = kn > (easing ? 5 : 7);
        gaining = kn < (gaining ? 4.2 : 3.2);
        if (easing)
            speed.give(asks, Telegraph::STOP, 20);
        else if (near)
            speed.give(asks, Telegraph::SLOW, 20);
        else
            speed.keep(asks, gaining ? 9 : 4);
        if (asks.text != asked) {
            if (!asked.empty() && !asks.any()) pace.saw(sim.time() - since);
            asked = asks.text, since = sim.time();
        }
    }

    Advice advise(const Simulation& sim, size_t step) override
    {
        const HeaveTo& task = sim.mission->heave;
        const Vessel& own = sim.own();
        const double to = ang_diff(own.hdg, sim.wind_dir), off = std::abs(to);
        const std::string sea
            = format("{:.0f}° on the {} {}", off, side_word(to), off <= 90 ? "bow" : "quarter");
        Advice a;
        a.done = {own.stw <= 8 || (own.telegraph >= Telegraph::SLOW && own.telegraph <= Telegraph::STOP),
            off >= 10 && off <= 50, task.in_band_t >= task.want};
        step = a.after(step);

        // The nearer of the two, and she keeps that side. The sea turns her up to it: she lies nearer to it
        // than she is told to.
        if (!course) course = norm360(std::round(sim.wind_dir + (to > 0 ? -50 : 50)));
        Asks asks{sim};
        steer(asks, task.in_step);

        const double roll = own.motion.roll / DEG;
        std::string seen = format("Sea {} · {} kn · roll {:.0f}°", sea, fixed(own.stw, 1), std::abs(roll));
        if (step == 0) seen = format("Speed {:.1f} kn → 8 kn or less · sea {}", own.stw, sea);
        if (step == 1)
            seen = format("Sea {} → steer about {} (sea {:.0f}° on the bow)", sea, direction(*course),
                std::abs(ang_diff(*course, sim.wind_dir)));
        if (step >= 2 && !sim.mission->done) {
            const std::string so_long = step == 2
                ? format("Hove-to {:.0f} / {:.0f} s", std::floor(task.in_band_t), std::floor(task.want))
                : "Stay hove-to for another " + clock(sim.mission->time_left());
            seen = format("{} · roll {:.0f}° · {} kn · sea {}", so_long,
                std::max(task.max_roll, std::abs(roll)), fixed(own.stw, 1), sea);
        }
        a.hint = sim.mission->done ? seen : asks.with(seen);
        const auto ordered = makes_for(sim);
        const bool heads_up
            = ordered && std::abs(ang_diff(*ordered, sim.wind_dir)) <= 65 && own.telegraph >= Telegraph::SLOW;
        a.warnings = {
            {"beam", format("Beam-on to the sea at {:.1f} kn — head her up and ease the speed", own.stw),
                off > 65 && off < 115 && own.stw > 8 && !heads_up && sim.time() > 60},
            {"pr",
                format("Parametric roll risk — Te {:.1f} s ≈ half the roll period: change speed or course",
                    task.Te),
                task.risk},
            {"pound", format("Head-on to the sea at {:.1f} kn — she will pound: ease her", own.stw),
                off < 10 && own.stw > 6},
            {"slow", format("Only {} kn — she is losing steerage way", fixed(own.stw, 1)),
                step > 0 && lasts("slow", own.stw < 2.5, 10, sim.time())},
        };
        return a;
    }
};

}

std::unique_ptr<Coach> heavy_weather_coach(const ScenarioRecord&)
{
    return std::make_unique<HeavyWeatherCoach>();
}
