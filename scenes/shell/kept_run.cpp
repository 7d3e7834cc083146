// What the disk adds to a debrief, and what it keeps of the run.
#include "scenes/shell/kept_run.h"
#include "base/log.h"
#include "base/phrase.h"
#include "base/text.h"
#include "scenes/kit/tracks.h"
#include "scenes/shell/assessment.h"
#include "sim/debrief/track_recorder.h"
#include <fmt/format.h>

namespace {

std::string summary(const DebriefRecord& r)
{
    return fmt::format("{}   •   {}   •   {:.0f}° max rudder   •   {}", clock(r.time),
        plural(r.speed_changes, "engine change"), r.max_rudder,
        r.scored ? fmt::format("Score {}", r.score) : "Practice");
}

// All that makes one run harder than another.
std::string conditions(const Simulation& sim, TimeOfDay began, Practice traffic)
{
    const WaveField& sea = *sim.sea;
    return fmt::format(
        "{}, wind {:.0f} kn from {:.0f}°, swell {:.1f} m from {:.0f}°, traffic {}, emergency {}",
        TIME_OF_DAY(began), sim.wind_speed, sim.wind_dir, sea.swell_hs, sea.swell_from, int(traffic),
        sim.emergency.armed() ? "" : EMERGENCY_KIND(sim.emergency.spec.kind));
}

// Her last run takes its place beside this one, if she was the same and the sea, too.
std::optional<SailedTrack> last_run(const Desk& desk, const DebriefRecord& r)
{
    const Mode mode = desk.run.mode;
    if (mode == Mode::assessment || mode == Mode::trials || desk.record.daily) return {};
    if (!r.track || r.track->count() < 2) return {};

    std::filesystem::path path = desk.settings.path;
    const std::string run
        = fmt::format("{}_{}_{}", r.id, SHIP_TYPE(desk.run.ship.type), CONDITION(desk.run.ship.condition));
    const Practice traffic = mode == Mode::free ? desk.run.traffic : Practice::none;
    auto kept = Tracks{path += ".tracks"}.keep(
        run, {conditions(*desk.sim, r.tod, traffic), sailed(*r.track), summary(r)});
    if (!kept.written) log_warning("Track comparison not saved");
    return kept.before;
}

std::optional<int> best_before(const Desk& desk, const DebriefRecord& r)
{
    if (desk.record.daily) return desk.career.read().best(desk.record.daily->date);
    const auto best = desk.record.diff > 0 ? desk.scores.best(r.id) : std::nullopt;
    return best ? std::optional(best->score) : std::nullopt;
}

bool write_score(Desk& desk, const DebriefRecord& r)
{
    return desk.unwritten.write([&scores = desk.scores, id = r.id, n = r.score] {
        return scores.record(id, n) != Scores::Recorded::not_written;
    });
}

// None: it couldn't be written. Whoever writes it later needs the run as it was.
std::optional<CareerOutcome> write_career(Desk& desk, const DebriefRecord& r)
{
    const auto outcome = std::make_shared<CareerOutcome>();
    const bool written = desk.unwritten.write(
        [&desk, outcome, run = r, sc = desk.record, log = desk.sim->watch.bearings.entries] {
            return desk.career.edit([&](Career& c) {
                *outcome = c.record_run(run, sc, log, desk.scores.all(), Calendar::key_of(Calendar::today()));
            });
        });
    return written ? std::optional(std::move(*outcome)) : std::nullopt;
}

void keep_marks(Desk& desk, const DebriefRecord& r, KeptRun& kept)
{
    const bool daily = desk.record.daily.has_value(), has_best = daily || desk.record.diff > 0;
    kept.best = best_before(desk, r);
    if (has_best && !daily) kept.score_lost = !write_score(desk, r);
    if (desk.run.mode != Mode::trials && desk.run.mode != Mode::free) {
        kept.career = write_career(desk, r);
        kept.score_lost |= !kept.career;
    }
    kept.new_best = has_best && !kept.score_lost && r.score > kept.best.value_or(0);
}

}

// The marks first: the machine may go off at any moment.
KeptRun keep_run(Desk& desk, const DebriefRecord& r)
{
    KeptRun kept{.assess_leg = end_leg(desk, r)};
    if (r.scored) keep_marks(desk, r, kept);
    if (desk.assessment && desk.assessment->done()) keep_result(desk);  // before anybody asks for it
    if (const auto before = last_run(desk, r)) {
        constexpr size_t LINE = 110;  // characters of a summary that the debrief shows
        kept.prior_track = before->points, kept.prior_text = first_chars(before->summary, LINE);
    }
    return kept;
}
