#include "scenes/shell/overlay.h"
#include "scenes/kit/shell_ui.h"
#include <algorithm>

using namespace ShellUI;

constexpr HudPanel HOMES[] = {HudPanel::end, HudPanel::left_column, HudPanel::right_column};

PlayOverlay::PlayOverlay(Control& sheet)
    : root(sheet.make<Control>())
{
    root.name = "play_overlay";
    root.cover();
    root.hand = Control::Hand::ignore;  // the HUD lies below
    root.visible = false;
    for (Control*& column : columns) {
        column = &root.make<Column>(pxi(6));
        column->hand = Control::Hand::ignore;
    }
    for (int i = 0; i < SLOTS; ++i) {
        const int home = i == int(Slot::end) ? 0 : i < int(Slot::tugs) ? 1 : 2;
        auto& slot = columns[size_t(home)]->make<Column>();
        slot.fill_x = home == 2 ? Fill::all : Fill::begin;  // as pages of one board
        slot.hand = Control::Hand::ignore;
        slots[size_t(i)] = &slot;
    }
}

Control& PlayOverlay::put(Slot slot, std::unique_ptr<Control> panel)
{
    Control& place = *slots[size_t(slot)];
    place.clear();
    panel->visible = false;  // until its module shows it
    return place.add(std::move(panel));
}

void PlayOverlay::tell(HudState& hud)
{
    for (Control* slot : slots)
        slot->visible = std::ranges::any_of(slot->children(), [](auto& panel) { return panel->visible; });
    for (size_t i = 0; i < columns.size(); ++i) hud.need(HOMES[i]) = columns[i]->natural();
}

void PlayOverlay::place(const HudPlan& plan)
{
    for (size_t i = 0; i < columns.size(); ++i) {
        const HudPlace& p = plan[HOMES[i]];
        columns[i]->visible = p.shown;
        columns[i]->place(p.home);
        columns[i]->scale = p.scale, columns[i]->pivot = p.pivot;
    }
}

void PlayOverlay::clear()
{
    for (Control* slot : slots) slot->clear();
}

void PlayOverlay::light(bool red)
{
    for (Control* column : columns) column->tint = panel_light(red);
}
