#include "scenes/kit/draw_plan.h"
#include "base/text.h"
#include "engine/platform/facts.h"
#include "engine/render/gl.h"
#include <algorithm>
#include <cstdlib>
#include <regex>

bool weak_gpu(std::string_view adapter)
{
    std::string name = lower(adapter);
    std::smatch found;
    if (name.find("adreno") != std::string::npos) {
        if (!std::regex_search(name, found, std::regex("adreno[^0-9]*([0-9]{3})(?![0-9])"))) return false;
        int n = std::stoi(found[1]);
        return n < 520 || (n >= 610 && n <= 614);
    }
    return std::regex_search(
        name, std::regex("mali-(g31|g51|g52|g57|g71|g72|t[0-9]+|400|450)(?![0-9])|powervr|img bxm|ge8"));
}

RenderCaps render_caps(bool phone)
{
    RenderCaps caps;
    caps.device = phone ? DeviceClass::phone : light_pc() ? DeviceClass::light_pc : DeviceClass::pc;
    caps.light = caps.device != DeviceClass::pc;
    std::string name = reinterpret_cast<const char*>(gl::GetString(GL_RENDERER));
    caps.software = gl::emulated();
    caps.weak = weak_gpu(name);
    GLint most = 0;
    gl::GetIntegerv(GL_MAX_TEXTURE_SIZE, &most);
    caps.shadow_atlas
        = std::min(int(most), caps.software ? 4096 : 8192);  // emptying it takes a processor long
    return caps;
}

namespace {

// What each preset draws. A value a kind of device, where they differ: light, others.
struct Row {
    double scale;
    int atlas, cascades;
    double shadows;  // m
    int sky_map;
    int cells, light_cells;
    int water;
    WakeDetail wake;
    double blocks, boxes, trees;
    int phone_lines;
};
// clang-format off
constexpr Table<Preset, Row> ROWS{{
    {0.7, 2048, 2, 250,  64, 250, 144, 0, {12, 1.35},  7000, 3500, 2600,  600},
    {1.0, 4096, 2, 400, 128, 400, 200, 1, {14, 1.3},  11000, 6500, 4200,  900},
    {1.0, 8192, 4, 600, 256, 600, 248, 2, {20, 1.2},  16000, 9000, 5500, 1080},
}};
// clang-format on

// Of the 3D picture, before window and device have their say.
double scale_of(const Quality& q, bool light_pc)
{
    constexpr double LEVELS[] = {1, 1, 0.96, 0.93, 0.9, 0.875, 0.85, 0.82, 0.8};
    if (q.scale > 0) return q.scale;
    double scale = LEVELS[std::clamp(q.level, 0, int(std::size(LEVELS)) - 1)];
    if (q.preset == Preset::low)
        scale = std::max(0.5, (!q.saver ? 0.7 : light_pc ? 0.5 : 0.65) - 0.05 * q.level);
    return q.menu ? std::min(scale, q.preset == Preset::high && !q.ultra ? 0.95 : 0.85) : scale;
}

double phone_scale(const Row& r, double scale, int lines)
{
    double ratio = std::clamp(scale / r.scale, 0.3, 1.0);
    double cap = std::clamp(r.phone_lines / std::max(double(lines), 1.0), 0.3, 1.0);
    return std::max(0.3, std::min(r.scale, cap) * ratio);
}

}

DrawPlan draw_plan(const RenderCaps& caps, const Quality& wanted, glm::ivec2 window)
{
    Quality q = wanted;
    if (q.menu) q.preset = std::min(q.preset, Preset::medium), q.ultra = false;
    const Row& r = ROWS[q.preset];
    int shorter = std::min(window.x, window.y), high = std::max(window.y, 1);
    bool light_pc = caps.device == DeviceClass::light_pc;

    DrawPlan p{.detail = q.preset};
    double scale = scale_of(wanted, light_pc);
    if (light_pc)
        scale = std::max(high > 1500 ? 0.33 : 0.5, scale * std::clamp(900.0 / high, 0.33, 1.0));
    else if (caps.device == DeviceClass::phone && (caps.weak || shorter >= 1200))
        scale = phone_scale(r, scale, shorter);
    p.view.scale = scale;

    bool many = q.preset != Preset::low && (q.level == 0 || (q.ultra && q.level == 1));
    if (light_pc && !q.ultra) many = false;
    p.view.samples = !many || caps.software ? 0 : q.ultra && q.level == 0 ? 4 : 2;
    p.view.smooth = p.view.samples == 0 && q.preset != Preset::low && q.level < 5;

    p.sun_shadows = !caps.light && !q.lean;
    const bool plain = q.saver || q.level >= 5;  // one map of the sun's shadows instead of several
    p.view.cascades = r.cascades, p.view.plain_shadows = plain;
    p.view.shadow_distance = std::min(r.shadows, plain ? 220. : q.level ? 300. : 1e9);
    p.view.shadow_atlas = p.sun_shadows ? std::min(r.atlas, caps.shadow_atlas) : 0;
    p.view.sky_map = r.sky_map;
    p.view.plain = q.preset == Preset::low;
    p.glow = !caps.light && !q.lean && q.preset != Preset::low && q.level < 2;

    p.small_sea = caps.light;
    p.sea_span = p.small_sea ? 1500 : 3000;
    p.sea_cells = p.small_sea ? r.light_cells : r.cells;
    // Without a graphics processor small triangles cost more than what they show.
    const bool few = p.small_sea || caps.software;
    p.sea_triangles = few && q.preset == Preset::low ? 10000
        : few || q.preset == Preset::low             ? 40000
                                                     : 160000;
    p.water = q.saver ? 0 : std::max(0, r.water - (q.level >= 1) - (q.level >= 6));
    p.wake = r.wake;
    p.far_pixel = q.preset == Preset::low ? 0.6 : q.preset == Preset::medium ? 1 : 1.6;

    if (caps.device == DeviceClass::phone && q.preset == Preset::low) p.light_pixel = 0.05;

    p.gear = q.preset == Preset::low ? 43 : q.preset == Preset::medium ? 57 : 75;
    p.gear_eased = q.preset != Preset::high;
    p.gear_light = caps.device == DeviceClass::phone && q.preset == Preset::low;
    p.gear_end = caps.device == DeviceClass::phone ? 100 : 0;

    p.screen_period = q.menu ? 1 : q.saver ? 0.15 : q.preset == Preset::low ? 0.125 : 0.1;
    double reach = q.lean ? 0.75 : 1;
    p.blocks = r.blocks * reach, p.boxes = r.boxes * reach, p.trees = r.trees * reach;
    p.port_lights = q.preset != Preset::low;
    return p;
}
