/*
 * Counts how long the mouse has rested, builds a tip on a sheet of its own in the one frame where
 * the patience runs out, and clears it once the count has been set back.
 */
#include "engine/ui/ui.h"
#include "engine/ui/widgets.h"

// What a control says about itself once the mouse has rested on it.
void Ui::show_tip(double dt)
{
    constexpr int ABOVE_ALL = 1000;
    constexpr double PATIENCE = 0.6;  // s
    const double before = rested;
    rested += dt;
    if (rested < PATIENCE) {
        if (auto s = sheets.find(ABOVE_ALL); s != sheets.end()) s->second.root->clear();
        return;
    }
    // Already dealt with in an earlier frame; only the step across 0.6, as from 0.59 to 0.61, goes
    // on.
    if (before >= PATIENCE) return;
    const Control* c = hovered.get();
    while (c && c->tip.empty()) c = c->parent();
    if (!c) return;

    Control& top = layer(ABOVE_ALL);
    auto& panel = top.make<Panel>(tips.box, tips.padding);
    auto& text = panel.make<Label>(c->tip, tips.font, tips.size, tips.color);
    text.wraps = true;
    text.least.x = std::min(tips.widest, std::ceil(tips.font.width(c->tip, tips.size)));
    panel.input_off = true;
    const dvec2 need = panel.natural(), room = size();
    const double x = std::clamp(mouse.x + 10, 4., std::max(4., room.x - need.x - 4));
    const double y = mouse.y + 20 + need.y < room.y ? mouse.y + 20 : mouse.y - need.y - 8;
    panel.place({x, y, need.x, need.y});
}
