#pragma once
#include "scenes/world/hud.h"
#include <fmt/format.h>

// Which panels lie on each other, handles and tabs included; a line each.
inline std::string overlaps(const Hud& hud)
{
    std::vector<std::pair<std::string, Rect>> all;
    for (int i = 0; i < HUD_PANELS; ++i) {
        const HudPlace& p = hud.places.places[i];
        const std::string name(hud_label(HudPanel(i)).name);
        if (p.shown && !hud.autohide.is_hidden(HudPanel(i))) all.emplace_back(name, p.drawn());
        if (p.tab) all.emplace_back("the tab " + name, p.home);
    }
    for (const Rect& r : hud.autohide.handles()) all.emplace_back("a handle", r);
    std::string wrong;
    for (size_t i = 0; i < all.size(); ++i)
        for (size_t j = i + 1; j < all.size(); ++j) {
            const Rect both = all[i].second.within(all[j].second);
            if (both.w > 0.5 && both.h > 0.5)
                wrong += fmt::format(
                    "{} on {} by {:.0f} x {:.0f}\n", all[i].first, all[j].first, both.w, both.h);
        }
    return wrong;
}
