// What a mission or an emergency asks of the trainee, beside the bridge's windows: how it stands, what he can
// do, and what others say.
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/modules.h"

using namespace ShellUI;

namespace {

Color colour_of(StatusLine::Mark mark)
{
    switch (mark) {
    case StatusLine::Mark::ok:
        return GOOD;
    case StatusLine::Mark::bad:
        return BAD;
    case StatusLine::Mark::todo:
        return INK;
    default:
        return DIM;
    }
}

// A panel of lines and keys that is built anew when one of its texts has changed.
struct Board {
    static constexpr double WIDE = 232;

    struct Key {
        std::string label;
        Kind kind;
        bool disabled;
        Order order;
    };

    Desk& desk;
    Handle<Control> panel;
    Column* column = nullptr;
    std::string shown;

    void build(Overlay& overlay, Overlay::Slot slot, const char* name)
    {
        auto box = ShellUI::panel(0.82, 9);
        box->name = name;
        column = &box->add(vbox(4));
        panel = &overlay.put(slot, std::move(box));
        shown.clear();
    }

    void show(std::string_view title, const std::vector<StatusLine>& lines, const std::vector<Key>& keys)
    {
        std::string now(title);
        for (auto& l : lines) now += '\n' + l.text + char('0' + int(l.mark));
        for (auto& k : keys) now += '\t' + k.label + char('0' + int(k.kind)) + (k.disabled ? '-' : '+');
        if (std::exchange(shown, now) == now) return;

        column->clear();
        column->add(label(std::string(title), 9.5, GOLD_LIGHT, 0.8, 0.4));
        for (auto& l : lines) column->add(wrap_label(l.text, 8.5, colour_of(l.mark), WIDE));
        if (keys.empty()) return;
        Grid& grid = column->make<Grid>(2, dvec2(px(4), px(4)));
        for (auto& k : keys) {
            auto act = [this, order = k.order] {
                if (std::string why = desk.sim->order(order); !why.empty()) desk.navigator.toast(why);
            };
            Button& b = grid.add(button(k.label, act, k.kind, (WIDE - 4) / 2, 28, 8.5));
            b.disabled = k.disabled, b.share_x = 1;
        }
    }
};

// One board for both: while an emergency lasts it speaks for the mission too.
struct ExerciseBoard : ExerciseModule {
    Board board;
    size_t said = 0, logged = 0;  // of the mission, of the emergency

    explicit ExerciseBoard(Desk& d)
        : board{d}
    {
    }
    void start(const ExerciseStart&) override { said = logged = 0; }

    void refresh(Overlay& overlay) override
    {
        if (!board.panel) board.build(overlay, Overlay::Slot::mission, "board");
        Simulation& sim = *board.desk.sim;
        board.panel->visible = sim.mission || sim.emergency.active();
        logged = std::min(logged, sim.emergency.log.size());  // a drill begins a new log
        if (sim.emergency.active())
            show_emergency(sim);
        else if (sim.mission)
            show_mission(sim);
        if (sim.mission) tell(sim.mission->msgs, said);
        tell(sim.emergency.log, logged);
    }

    void show_mission(Simulation& sim)
    {
        MissionScene scene = sim.mission_scene();
        std::vector<Board::Key> keys;
        for (auto& b : sim.mission->buttons(scene))
            keys.push_back({b.label, Kind::secondary, false, MissionOrder{b.act, b.answer}});
        board.show(sim.mission->sc.title, sim.mission->lines(scene), keys);
    }

    void show_emergency(Simulation& sim)
    {
        using State = EmergencyButton::State;
        std::vector<Board::Key> keys;
        for (auto& b : sim.emergency.buttons())
            keys.push_back({b.label, b.state == State::on ? Kind::primary : Kind::secondary,
                b.state == State::done || b.state == State::off, EmergencyOrder{b.act}});
        board.show(sim.emergency.title(), sim.emergency.status(sim.emergency_scene()), keys);
    }

    void tell(const std::vector<LogLine>& lines, size_t& told) const
    {
        for (; told < lines.size(); ++told)
            board.desk.navigator.toast(lines[told].who + ": " + lines[told].text, 6);
    }
};

// Lookout, helmsman and engine room are read while there is no voice for them.
struct CrewLines : ExerciseModule {
    Desk& desk;
    explicit CrewLines(Desk& d)
        : desk(d)
    {
    }
    void refresh(Overlay&) override
    {
        constexpr const char* NAMES[] = {"Master", "Officer", "Helm", "Engine room", "VHF", "Lookout"};
        BridgeWatch& watch = desk.sim->watch;
        for (const SpokenLine& l : std::exchange(watch.said, {}))
            desk.navigator.toast(std::string(NAMES[size_t(l.who)]) + ": " + l.english, 3.5);
        watch.heard.clear();
    }
};

}

std::unique_ptr<ExerciseModule> crew_lines(Desk& desk)
{
    return std::make_unique<CrewLines>(desk);
}

std::unique_ptr<ExerciseModule> exercise_board(Desk& desk)
{
    return std::make_unique<ExerciseBoard>(desk);
}
