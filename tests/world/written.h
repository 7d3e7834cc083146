#pragma once
#include "engine/ui/ui.h"
#include "engine/ui/written.h"
#include "scenes/instruments/ecdis_view.h"
#include <fmt/format.h>

// Panels lie on the chart, and names on its graticule: only its sidebar must be free.
inline std::vector<Written> on_panels(const Control& root, double unit)
{
    std::vector<Written> all;
    collect(root, unit, all);
    std::erase_if(all, [](const Written& w) {
        const auto* chart = dynamic_cast<const EcdisView*>(w.on);
        return chart && chart->to_local(w.box.at()).x < chart->room.sidebar.x;
    });
    return all;
}

// Empty, or the first things that are wrong.
inline std::string unreadable(const Control& root, double unit)
{
    const std::vector<Written> all = on_panels(root, unit);
    std::string wrong;
    for (size_t i = 0; i < all.size(); ++i) {
        const Written& w = all[i];
        if (w.pixels < 7.99) wrong += fmt::format("\"{}\" has {:.1f} px\n", w.text, w.pixels);
        const Rect panel = w.on->on_screen().grown(1.5);
        if (w.box.within(panel).w < w.box.w - 0.01 || w.box.within(panel).h < w.box.h - 0.01)
            wrong += fmt::format("\"{}\" leaves its panel\n", w.text);
        for (size_t j = i + 1; j < all.size(); ++j) {
            const Rect both = w.box.within(all[j].box);
            if (both.w > 0.5 && both.h > 0.5) wrong += fmt::format("\"{}\" on \"{}\"\n", w.text, all[j].text);
        }
    }
    return wrong;
}
