#include "scenes/shell/graphics.h"
#include <algorithm>
#include <fmt/format.h>
#include <utility>

Graphics::Graphics(ShellSettings& s, const RenderCaps& c)
    : caps(c)
    , settings(s)
{
}

Quality Graphics::quality(bool menu) const
{
    const ShellSettings& s = in_force();
    Quality q{.preset = Preset(std::min(int(s.quality), int(Preset::high))),
        .ultra = s.quality == GraphicsLevel::ultra_4x,
        .saver = s.battery_saver,
        .menu = menu};
    if (q.saver) q.preset = Preset::low, q.ultra = false;
    return q;
}

std::string Graphics::summary(glm::ivec2 window) const
{
    const Quality q = quality(false);
    return fmt::format("{}{} · {:.0f}% · {} FPS cap{}", q.ultra ? "ULTRA" : std::string(PRESET(q.preset)),
        q.saver ? " (battery saver)" : "", 100 * draw_plan(caps, q, window).view.scale, fps(),
        q.level ? fmt::format(" · adaptive −{}", q.level) : "");
}

bool Graphics::frame(const FrameTimes& took, Screen at, bool steady)
{
    constexpr double SETTLES = 1;  // s, until what a new screen brought up is through
    const Screen now = steady ? at : Screen::boot;
    if (std::exchange(last, now) != now || !steady) return settled = 0, false;
    if ((settled += took.whole / 1000) < SETTLES) return false;
    if (at == Screen::menu) home.record(took.whole);
    if (at == Screen::play) bridge.record(took.whole);
    return false;
}
