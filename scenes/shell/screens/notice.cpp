#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"

using namespace ShellUI;

std::unique_ptr<Control> notice(Desk& desk, const Where&)
{
    auto screen = root();
    shade(*screen, {0, 0}, {1, 1}, hex(0x07142A), hex(0x07142A));
    auto& column = centre(*screen, 12);
    column.add(logo(92));
    column.add(label("TRAINING NOTICE", 15, GOLD_LIGHT, 2.4, 0.5)).align = Align::centre;
    column.add(label("Training and familiarisation aid only.", 12)).align = Align::centre;
    column.add(label("Not an approved STCW simulator and not for navigation.", 12)).align = Align::centre;
    column.add(spacer(0, 4));
    column
        .add(button(
            "CONTINUE", [&desk] { desk.navigator.accept_notice(); }, Kind::primary, 170, 42))
        .fill_x
        = Fill::middle;
    return screen;
}
