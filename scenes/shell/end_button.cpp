// The way out of an encounter that is over.
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/modules.h"

using namespace ShellUI;

namespace {

// The key is made at the first refresh and from then on only shown or hidden. Its action holds
// `this`, so the module has to outlive it.
struct EndButton : ExerciseModule {
    Desk& desk;
    Handle<Control> key;
    bool told = false;  // once a run

    explicit EndButton(Desk& d)
        : desk(d)
    {
    }
    void start(const ExerciseStart&) override { told = false; }
    void refresh(Overlay& overlay) override
    {
        if (!key) {
            auto end = [this] { desk.navigator.end_exercise(); };
            auto b = button("PAST AND CLEAR  ·  END EXERCISE", end, Kind::primary, 200, 28, 9);
            b->name = "end_exercise";
            key = &overlay.put(Overlay::Slot::end, std::move(b));
        }
        const ShellRecorder& run = desk.sim->watch.recorder;
        key->visible = run.has_traffic() && run.complete() && desk.run.mode != Mode::radar;
        // The flag is touched only while the key is visible, so the sound waits for its first
        // showing and isn't repeated if the key hides and returns.
        if (key->visible && !std::exchange(told, true)) feedback->play("confirm");
    }
};

}

std::unique_ptr<ExerciseModule> end_button(Desk& desk)
{
    return std::make_unique<EndButton>(desk);
}
