// Where the trainee is in an assessment, and how long this leg still lasts.
#include "base/text.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/assessment.h"
#include "scenes/shell/boards/modules.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

struct AssessmentClock : DeskModule {
    Handle<Control> chip;
    Label* line = nullptr;

    using DeskModule::DeskModule;

    bool runs() const { return desk.assessment && desk.run.mode == Mode::assessment; }

    void start(const ExerciseStart&) override
    {
        if (!runs()) return desk.assessment.reset();
        const Assessment& a = *desk.assessment;
        if (!a.done()) desk.sim->ends = a.chain[a.results.size()].limit;
    }

    void frame(double) override
    {
        if (!desk.sim->paused.has(Pause::time_up)) return;
        desk.engine.frame.later([&to = desk.navigator] {
            to.end_exercise();
            to.toast("Time is up for this scenario", 3);
        });
    }

    void refresh(Overlay& overlay) override
    {
        if (!chip) {
            auto face = std::make_unique<Panel>(
                box(Color{0.027f, 0.075f, 0.155f, 0.62f}, ShellUI::GOLD.at(0.35f), 8), px(5));
            face->name = "assess_chip";
            line = &face->add(dlabel("", 7.6, GOLD_LIGHT, 700));
            chip = &overlay.put(Overlay::Slot::assessment, std::move(face));
        }
        chip->visible = runs();
        if (!runs()) return;
        const Assessment& a = *desk.assessment;
        line->text = fmt::format("ASSESSMENT  {} / {}  ·  {} left  ·  no guide, hints or predictor",
            std::min(a.results.size() + 1, a.chain.size()), a.chain.size(),
            clock(std::max(0., desk.sim->ends.value_or(0) - desk.sim->time())));
    }

    // Who leaves it for the menu or another exercise has given it up.
    void screen(Screen to) override
    {
        if (to == Screen::menu || to == Screen::scenarios || to == Screen::boot) desk.assessment.reset();
    }
};

}

std::unique_ptr<ExerciseModule> assessment_clock(Desk& desk)
{
    return std::make_unique<AssessmentClock>(desk);
}
