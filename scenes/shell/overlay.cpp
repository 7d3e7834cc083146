#include "scenes/shell/overlay.h"
#include "scenes/kit/shell_ui.h"

using namespace ShellUI;

constexpr double TOP = 56, EDGE = 8;  // design pixels

PlayOverlay::PlayOverlay(Control& sheet)
    : root(sheet.make<Control>())
{
    root.name = "play_overlay";
    root.cover();
    root.hand = Control::Hand::pass;
    root.visible = false;
    for (int right : {0, 1}) {
        Column& column = root.make<Column>(pxi(6));
        column.anchor = {double(right), 0, double(right), 0};
        const double x = right ? -px(EDGE) : px(EDGE);
        column.offset = {x, px(TOP), x, px(TOP)};
        if (right) column.grow_x = Grow::back;
        columns[size_t(right)] = &column;
    }
    for (int i = 0; i < SLOTS; ++i) {
        auto& slot = columns[size_t(i >= int(Slot::tugs))]->make<Column>();
        slot.fill_x = i >= int(Slot::tugs) ? Fill::end : Fill::begin;
        slots[size_t(i)] = &slot;
    }
}

Control& PlayOverlay::put(Slot slot, std::unique_ptr<Control> panel)
{
    Control& place = *slots[size_t(slot)];
    place.clear();
    return place.add(std::move(panel));
}

std::vector<Rect> PlayOverlay::taken() const
{
    std::vector<Rect> all;
    for (const Control* slot : slots)
        for (auto& panel : slot->children())
            if (panel->shown()) all.push_back(panel->on_screen());
    return all;
}
