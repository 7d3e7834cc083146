// A trial counts for the career once it is done; and what the disk has refused is written again.
#include "base/phrase.h"
#include "scenes/shell/boards/modules.h"
#include "sim/sky/calendar.h"
#include <fmt/format.h>
#include <utility>

namespace {

struct Records : DeskModule {
    bool tried = false;  // the trial that is done has been recorded

    using DeskModule::DeskModule;

    void frame(double) override
    {
        const ShellTrials& t = desk.sim->trials;
        if (!t.done) tried = false;
        if (!t.done || std::exchange(tried, true)) return;
        auto outcome = std::make_shared<CareerOutcome>();
        std::string text = "Trial complete";
        const bool written = desk.unwritten.write([this, outcome, kind = t.kind] {
            return desk.career.edit(
                [&](Career& c) { *outcome = c.record_trial(kind, Calendar::key_of(Calendar::today())); });
        });
        if (!written)
            text += fmt::format(" · your career {}", UNWRITTEN);
        else {
            const CareerOutcome& o = *outcome;
            if (o.pts > 0) text += fmt::format(" · +{}", plural(o.pts, "career point"));
            if (o.rank_up) text += fmt::format(" · PROMOTED {}", desk.career.read().rank_text());
            for (auto& id : o.new_ach) text += fmt::format(" · {}", achievement_title(id));
        }
        desk.navigator.toast(text, 4);
    }

    void screen(Screen to) override
    {
        if (to != Screen::debrief) desk.unwritten.again();
        if (to == Screen::play && !desk.unwritten.refused.empty())  // no debrief has told him
            desk.navigator.toast(fmt::format("Your marks {}", UNWRITTEN), 5);
    }
};

}

std::unique_ptr<ExerciseModule> records(Desk& desk)
{
    return std::make_unique<Records>(desk);
}
