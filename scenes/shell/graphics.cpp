#include "scenes/shell/graphics.h"
#include <algorithm>
#include <fmt/format.h>

Quality quality_of(const ShellSettings& s, const RenderCaps& caps, bool menu)
{
    Quality q{.preset = Preset(std::min(int(s.quality), int(Preset::high))),
        .ultra = s.quality == GraphicsLevel::ultra_4x};
    if (s.battery_saver) q.preset = Preset::low, q.ultra = false;
    if (menu && q.preset == Preset::high) q.preset = Preset::medium, q.ultra = false;

    q.scale = q.preset == Preset::low ? 0.7 : 1;
    if (s.battery_saver) q.scale = caps.device == DeviceClass::light_pc ? 0.5 : 0.65;
    if (menu) q.scale = std::min(q.scale, s.quality == GraphicsLevel::high ? 0.95 : 0.85);
    return q;
}

std::string graphics_text(const ShellSettings& s, const RenderCaps& caps)
{
    const Quality q = quality_of(s, caps, false);
    return fmt::format("{}  ·  3D {:.0f} %  ·  {} FPS", q.ultra ? "ULTRA" : std::string(PRESET(q.preset)),
        q.scale * 100, s.target_fps());
}
