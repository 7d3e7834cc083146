// The debrief lays the last run's track beside this one's, if she was the same and the sea, too.
#include "base/log.h"
#include "base/text.h"
#include "scenes/kit/tracks.h"
#include "scenes/shell/boards/modules.h"
#include "sim/debrief/track_recorder.h"
#include <fmt/format.h>

namespace {

constexpr size_t LINE = 110;  // characters of a summary that the debrief shows

std::string summary(const DebriefRecord& r)
{
    return fmt::format("{}   •   {} engine changes   •   {:.0f}° max rudder   •   {}", clock(r.time),
        r.speed_changes, r.max_rudder, r.scored ? fmt::format("Score {}", r.score) : "Practice");
}

// All that makes one run harder than another.
std::string conditions(const Simulation& sim, Practice traffic)
{
    const WaveField& sea = *sim.sea;
    return fmt::format(
        "{}, wind {:.0f} kn from {:.0f}°, swell {:.1f} m from {:.0f}°, traffic {}, emergency {}",
        TIME_OF_DAY(sim.tod), sim.wind_speed, sim.wind_dir, sea.swell_hs, sea.swell_from, int(traffic),
        sim.emergency.armed() ? "" : EMERGENCY_KIND(sim.emergency.spec.kind));
}

struct PreviousRun : DeskModule {
    using DeskModule::DeskModule;

    void debrief(DebriefRecord& r) override
    {
        const Mode mode = desk.run.mode;
        if (mode == Mode::assessment || mode == Mode::trials || desk.record.daily) return;
        if (!r.track || r.track->count() < 2) return;

        const Simulation& sim = *desk.sim;
        std::filesystem::path path = desk.settings.path;
        const std::string run = fmt::format(
            "{}_{}_{}", r.id, SHIP_TYPE(desk.run.ship.type), CONDITION(desk.run.ship.condition));
        const Practice traffic = mode == Mode::free ? desk.run.traffic : Practice::none;
        auto kept
            = Tracks{path += ".tracks"}.keep(run, {conditions(sim, traffic), sailed(*r.track), summary(r)});
        if (!kept.written) log_warning("Track comparison not saved");
        if (!kept.before) return;
        r.prior_track = std::move(kept.before->points);
        r.prior_text = first_chars(kept.before->summary, LINE);
    }
};

}

std::unique_ptr<ExerciseModule> previous_run(Desk& desk)
{
    return std::make_unique<PreviousRun>(desk);
}
