#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"

using namespace ShellUI;

std::unique_ptr<Control> pause(Desk& desk, const Where&)
{
    auto screen = root();
    auto& column = centre(*screen);
    column.add(label("PAUSED", 17, GOLD_LIGHT, 3, 0.6)).align = Align::centre;
    column.add(label(desk.run_title(), 12, DIM)).align = Align::centre;
    column.add(button(
        "RESUME", [&desk] { desk.navigator.resume(); }, Kind::primary, 230));
    column.add(button(
        "RESTART", [&desk] { desk.navigator.restart(); }, Kind::secondary, 230));
    column.add(button(
        "SETTINGS", [&desk] { desk.navigator.go({.screen = Screen::settings}); }, Kind::secondary, 230));
    column.add(button(
        "EXIT TO MENU", [&desk] { desk.navigator.end_exercise(); }, Kind::secondary, 230));
    return screen;
}
