#include "base/text.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "sim/scenario_meta.h"

using namespace ShellUI;

std::unique_ptr<Control> briefing(Desk& desk, const Where& where)
{
    const ScenarioRecord& sc = desk.exercises.at(where.exercise);
    auto start = [&desk, where] {
        desk.navigator.start({.exercise = where.exercise, .mode = where.mode, .ship = desk.ship()});
    };
    auto screen = root();
    auto& column = fill(*screen);
    column.add(header(upper(sc.title), [&desk] { desk.navigator.back(); }));
    column.add(wrap_label(sc.brief, 13, INK));
    column.add(label("WHAT TO DO", 11, GOLD, 2));
    column.add(wrap_label(Scenarios::meta_of(sc).aim, 13, INK));
    column.add(spacer(0, 0, true));
    column.add(button("START", start, Kind::primary, 200, 46)).fill_x = Fill::end;
    return screen;
}
