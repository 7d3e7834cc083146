#pragma once
#include "scenes/world/hud.h"
#include <fmt/format.h>

// Which panels lie on each other, handles included; a line each.
inline std::string overlaps(const Hud& hud)
{
    std::vector<std::pair<std::string, Rect>> all;
    static constexpr const char* names[] = {"toolbar", "conning", "telegraph", "helm", "strip", "signals",
        "radar", "radar keys", "chart keys", "sidebar", "wing keys", "bearing log", "wing note", "sight log",
        "readouts", "close quarters", "radar alarm", "emergency", "left column", "right column", "toast",
        "orders", "order keys", "mic", "order row", "vhf", "subtitle"};
    for (int i = 0; i < HUD_PANELS; ++i) {
        const HudPlace& p = hud.places.places[i];
        if (p.shown && !hud.autohide.is_hidden(HudPanel(i))) all.emplace_back(names[i], p.drawn());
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
