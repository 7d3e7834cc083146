#include "scenes/shell/graphics.h"
#include "engine/engine.h"
#include "scenes/shell/shell_data.h"
#include <algorithm>
#include <fmt/format.h>
#include <utility>

Graphics::Graphics(ShellSettings& s, const RenderCaps& c, MobileSession phone, PcEngine* p)
    : caps(c)
    , session(std::move(phone))
    , pc(p)
    , settings(s)
{
}

Quality Graphics::quality(bool menu) const
{
    const ShellSettings& s = in_force();
    Quality q{.preset = Preset(std::min(int(s.quality), int(Preset::high))),
        .ultra = s.quality == GraphicsLevel::ultra_4x,
        .saver = s.battery_saver,
        .lean = session.lean(),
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

std::string Graphics::report(const Engine& engine, Screen at, bool menu) const
{
    const glm::ivec2 window = engine.view.size;
    return session.report({.version = ShellData::VERSION,
        .system = system_facts(),
        .es = engine.window->es,
        .window = window,
        .graphics = summary(window),
        .screen = SCREEN(at),
        .scale = draw_plan(caps, quality(menu), window).view.scale,
        .battery_saver = in_force().battery_saver,
        .adaptive = in_force().adaptive,
        .bridge_frames = bridge.summary("Bridge"),
        .menu_frames = home.summary("Menu")});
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
