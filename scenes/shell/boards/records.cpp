// What a run has earned goes on the disk before the debrief shows it: its best score, then the career.
#include "scenes/shell/boards/modules.h"
#include "sim/sky/calendar.h"
#include <fmt/format.h>
#include <utility>

namespace {

std::string today()
{
    return Calendar::key_of(Calendar::today());
}

struct Records : DeskModule {
    using Write = std::function<bool()>;
    std::vector<Write> refused;  // by the disk
    bool tried = false;          // the trial that is done has been recorded

    using DeskModule::DeskModule;

    bool write(Write w)
    {
        const bool written = w();
        if (!written) refused.push_back(std::move(w));
        return written;
    }

    void debrief(DebriefRecord& r) override
    {
        const Mode mode = desk.run.mode;
        if (!r.scored) return;
        if (desk.record.daily)
            r.best = desk.career.read().best(desk.record.daily->date);
        else if (desk.record.diff > 0) {
            if (const auto before = desk.scores.best(r.id)) r.best = before->score;
            const bool written = write([this, id = r.id, n = r.score] {
                return desk.scores.record(id, n) != Scores::Recorded::not_written;
            });
            r.score_lost |= !written;
        }
        if (mode != Mode::trials && mode != Mode::free) {
            // Whoever writes it later needs the run as it was.
            auto outcome = std::make_shared<CareerOutcome>();
            const bool written
                = write([this, outcome, run = r, sc = desk.record, log = desk.sim->watch.bearings.entries] {
                      return desk.career.edit([&](Career& c) {
                          *outcome = c.record_run(run, sc, log, desk.scores.all(), today());
                      });
                  });
            if (written) r.career = std::move(*outcome);
            r.score_lost |= !written;
        }
        const bool kept = desk.record.daily || desk.record.diff > 0;
        r.new_best = kept && !r.score_lost && r.score > r.best.value_or(0);
    }

    void frame(double) override
    {
        const ShellTrials& t = desk.sim->trials;
        if (!t.done) tried = false;
        if (!t.done || std::exchange(tried, true)) return;
        auto outcome = std::make_shared<CareerOutcome>();
        std::string text = "Trial complete";
        const bool written = write([this, outcome, kind = t.kind] {
            return desk.career.edit([&](Career& c) { *outcome = c.record_trial(kind, today()); });
        });
        if (!written)
            text += fmt::format(" · your career {}", UNWRITTEN);
        else {
            const CareerOutcome& o = *outcome;
            if (o.pts > 0) text += fmt::format(" · +{} career points", o.pts);
            if (o.rank_up) text += fmt::format(" · PROMOTED {}", desk.career.read().rank_text());
            for (auto& id : o.new_ach) text += fmt::format(" · {}", achievement_title(id));
        }
        desk.navigator.toast(text, 4);
    }

    // He may have made room meanwhile.
    void screen(Screen to) override
    {
        if (to != Screen::debrief) std::erase_if(refused, [](const Write& w) { return w(); });
        if (to == Screen::play && !refused.empty())  // no debrief has told him
            desk.navigator.toast(fmt::format("Your marks {}", UNWRITTEN), 5);
    }
};

}

std::unique_ptr<ExerciseModule> records(Desk& desk)
{
    return std::make_unique<Records>(desk);
}
