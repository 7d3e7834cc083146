#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"

using namespace ShellUI;

// A bar below the view; the hand goes past it to the world, which it turns.
std::unique_ptr<Control> photo(Desk& desk, const Where&)
{
    Navigator& to = desk.navigator;
    auto screen = root(false);
    auto& column = fill(*screen, 0, {12, 12, 12, 12});
    column.add(spacer(0, 0, true));
    auto bar = std::make_unique<Panel>(box(NAVY_DEEP.at(0.72), GOLD.at(0.4), 14), px(8));
    bar->fill_x = Fill::middle, bar->name = "photo_bar";
    auto& row = bar->add(hbox(8));
    row.add(dlabel("PHOTO", 8, GOLD, 700, 2.4));
    row.add(segmented<PhotoView>(
                {{PhotoView::orbit, "ORBIT"}, {PhotoView::drone, "DRONE"}, {PhotoView::top, "TOP"},
                    {PhotoView::bridge, "BRIDGE"}, {PhotoView::wing, "WING"}},
                PhotoView::orbit, [&to](PhotoView view) { to.look_from(view); }, 60, 34))
        .name
        = "photo_view";
    row.add(button(
                "CAPTURE", [&to] { to.take_photo(); }, Kind::primary, 110, 34, 11))
        .name
        = "capture";
    row.add(button(
        "BACK", [&to] { to.back(); }, Kind::secondary, 70, 34, 11));
    column.add(std::move(bar));
    return screen;
}
