#pragma once
#include "engine/ui/ui.h"
#include "scenes/instruments/ecdis_view.h"
#include <fmt/format.h>

// What stands written on the screen, for tests that nothing is covered, cut off or too small.
struct Written {
    std::string text;
    Rect box;           // the letters themselves, in view units
    double pixels;      // type size
    const Control* on;  // what it is written on
};

inline void collect(const Control& c, double unit, std::vector<Written>& all)
{
    if (!c.visible || c.tint.a < 0.05f) return;
    const Rect here = c.on_screen();
    const double k = c.size().x > 0 ? here.w / c.size().x : 1;
    // Panels lie on the chart, and names on its graticule: only its sidebar must be free.
    const auto* chart = dynamic_cast<const EcdisView*>(&c);
    if (c.opacity > 0.05)
        for (const Canvas::Text& t : c.canvas().texts()) {
            if (chart && t.box.x < chart->room.sidebar.x) continue;
            // Without the room that a line keeps for accents
            const Rect b = t.box;
            const double cut = b.h < 1.6 * t.size ? 0.24 * b.h : 0;
            all.push_back({t.text, {here.x + b.x * k, here.y + (b.y + cut) * k, b.w * k, (b.h - 2 * cut) * k},
                t.size * k * unit, &c});
        }
    for (const auto& below : c.children()) collect(*below, unit, all);
}

// Empty, or the first things that are wrong.
inline std::string unreadable(const Control& root, double unit)
{
    std::vector<Written> all;
    collect(root, unit, all);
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
