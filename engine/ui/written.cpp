#include "engine/ui/written.h"

void collect(const Control& c, double unit, std::vector<Written>& all)
{
    if (!c.visible || c.tint.a < 0.05f) return;
    const Rect here = c.on_screen();
    const double k = c.size().x > 0 ? here.w / c.size().x : 1;
    if (c.opacity > 0.05)
        for (const Canvas::Text& t : c.canvas().texts()) {
            // Without the room that a line keeps for accents
            const Rect b = t.box;
            const double cut = b.h < 1.6 * t.size ? 0.24 * b.h : 0;
            all.push_back({t.text, {here.x + b.x * k, here.y + (b.y + cut) * k, b.w * k, (b.h - 2 * cut) * k},
                t.size * k * unit, &c});
        }
    for (const auto& below : c.children()) collect(*below, unit, all);
}
