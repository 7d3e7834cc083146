#include "engine/canvas/layer.h"
#include "engine/platform/window.h"
#include "engine/render/gl.h"
#include "scenes/kit/dial.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>

// Ten dials whose needles move: what the HUD costs in a frame in which everything changes.
static void draw_hud(Canvas& c, double t)
{
    c.begin({1280, 720});
    const Dial d{c, TimeOfDay::day, {}};
    for (int i = 0; i < 10; ++i) {
        const dvec2 o{70. + 125 * i, 640};
        d.shadow(o, 58), d.bezel(o, 58, 52), d.disc(o, 52, Dial::FACE);
        for (int a = 0; a < 360; a += 10) d.tick(o, a + t, a % 30 ? 44 : 40, 50, Dial::INK, a % 30 ? 1 : 2);
        for (int a = 0; a < 360; a += 30)
            d.txt_rot(o + Dial::dirv(a + t) * 33., a + t, {fmt::format("{:02}", a / 10)}, 8, Dial::INK);
        d.txt(o, fmt::format("{:05.1f}", t), 14, Dial::INK);
        d.needle(o, 3 * t, 40, 3, Dial::GOLD, 8);
        d.glass(o, 52);
    }
}

static void hud_triangles(benchmark::State& state)
{
    Canvas c;
    double t = 0;
    for (auto _ : state) draw_hud(c, t += 0.1);
    state.counters["triangles"] = double(c.indices.size() / 3);
}
BENCHMARK(hud_triangles)->Unit(benchmark::kMicrosecond);

static void hud_on_the_screen(benchmark::State& state)
{
    std::string error;
    auto window = Window::open({.size = {1280, 720}, .headless = true}, error);
    if (!window) return state.SkipWithError(error.c_str());
    auto texture = gl::texture({1280, 720}, GL_RGBA8);
    auto target = gl::framebuffer(texture);
    Canvas c;
    Layer layer;
    double t = 0;
    for (auto _ : state) {
        draw_hud(c, t += 0.1);
        layer.clear();
        layer.add(c, {0, 0}, {0, 0, 1280, 720});
        gl::BindFramebuffer(GL_FRAMEBUFFER, target);
        layer.draw({1280, 720});
        gl::Finish();
    }
}
BENCHMARK(hud_on_the_screen)->Unit(benchmark::kMicrosecond);
