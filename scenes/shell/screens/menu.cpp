#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"

using namespace ShellUI;

std::unique_ptr<Control> menu(Desk& desk, const Where&)
{
    auto screen = root();
    shade(*screen, {0, 0}, {0.56, 0}, NAVY_DEEP.at(0.99), NAVY_DEEP.at(0));
    auto& column = fill(*screen);
    column.add(label("TARNE VARIVAZOD", 20, GOLD_LIGHT, 3, 0.6));
    auto brief = [&desk] { desk.navigator.go({.screen = Screen::briefing}); };
    column.add(button("START SCENARIO", brief, Kind::primary, 246, 46)).fill_x = Fill::begin;
    column.add(spacer(0, 0, true));
    if (desk.caps.device != DeviceClass::phone)
        column
            .add(button(
                "QUIT", [&desk] { desk.navigator.ask_quit(); }, Kind::ghost, 80, 30))
            .fill_x
            = Fill::begin;
    return screen;
}
