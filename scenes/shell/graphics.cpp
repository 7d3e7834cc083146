/*
 * Decides how the 3D view is rendered and measures what that costs. quality() makes a Quality of
 * the settings in force and the adaptive level, and draw_plan() derives the scale from it. Frame
 * times enter through frame(), which sums them, feeds the heat test, the sparing of a slow PC and
 * the adaptive controller, and returns true when one of the latter two has changed the quality.
 * pace() supplies the window and the frame period that the heat test's picture and the
 * controller's target rest on.
 */
#include "scenes/shell/graphics.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/render/video_memory.h"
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
    // The top level has no preset of its own: ultra_4x is cut down to high and told apart by the
    // `ultra` flag.
    Quality q{.preset = Preset(std::min(int(s.quality), int(Preset::high))),
        .ultra = s.quality == GraphicsLevel::ultra_4x,
        .saver = s.battery_saver,
        .lean = session.lean(),
        .menu = menu};
    if (s.adaptive) q.level = perf.level;
    // Last, so that the battery saver wins over the chosen level; the adaptive level stays as it
    // is.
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
    if (at == Screen::menu) end_heat_test();
    // An unsteady frame counts as boot, so the first steady one afterwards looks like a new screen
    // and clears the measurements once more.
    const Screen here = steady ? at : Screen::boot;
    if (std::exchange(last, here) != here || !steady) {
        settled = 0, perf.clear_window(), pc_tune.clear();
        return false;
    }
    // Frame times are in ms, `settled` in s. Frames in this first second enter no sum and no
    // controller.
    if ((settled += took.whole / 1000) < SETTLES) return false;

    const double ms = std::min(took.whole, 10000.);
    count(took, at);
    // Before tune(), which holds back while a heat test is on. A test therefore runs at the
    // quality it was started with, but for the adaptive steps, which picture() reports.
    if (at == Screen::play && heat.feed(ms, picture())) end_heat_test();
    if (tune(ms)) return true;
    if (at != Screen::play || !in_force().adaptive || !perf.feed(ms / 1000)) return false;
    ++changes;
    return true;
}

void Graphics::count(const FrameTimes& took, Screen at)
{
    (at == Screen::play ? bridge : home).record(took.whole);
    FrameTimes& sum = now.sum;
    sum.whole += took.whole, sum.update += took.update, sum.drawing += took.drawing;
    // The GPU's part stays empty until a frame brings one, so that timing() can tell "n/a" from
    // zero.
    if (took.gpu) sum.gpu = sum.gpu.value_or(0) + *took.gpu;
    ++now.frames;
    if (sum.whole < 1000) return;
    // The mean of one second: 50 frames with 400 ms of drawing and 300 ms of GPU time give 14 ms.
    // A mean of 0.05 ms or less is handed on as -1.
    const double drawing = (sum.drawing + sum.gpu.value_or(0)) / now.frames;
    perf.render_ms = drawing > 0.05 ? drawing : -1;
    (at == Screen::play ? of_bridge : of_menu) = std::exchange(now, {});
}

std::string Graphics::timing(Screen at) const
{
    const Second& s = at == Screen::play ? of_bridge : of_menu;
    if (!s.frames) return "";
    const FrameTimes& t = s.sum;
    // GPU work may overlap that of the CPU, so the rest can turn negative: 16 - 4 - 6 - 10 = -4,
    // which is printed as 0.
    const double n = s.frames, rest = t.whole - t.update - t.drawing - t.gpu.value_or(0);
    const auto video = video_memory();
    return fmt::format("frame {:.0f} ms = sim {:.0f} · render CPU {:.0f} · GPU {} · other/idle {:.0f} ms · "
                       "{}step {} · re-applied {}",
        t.whole / n, t.update / n, t.drawing / n, t.gpu ? fmt::format("{:.0f}", *t.gpu / n) : "n/a",
        std::max(rest, 0.) / n, video ? fmt::format("video {:.0f} MB · ", *video) : "", perf.level, changes);
}

void Graphics::pace(glm::ivec2 window, double period)
{
    size = window;
    perf.set_target(fps(), period);
    perf.min_gap = caps.device == DeviceClass::phone ? 0 : 20;
    if (!in_force().adaptive) perf.reset(fps(), period);
    unsettle();
}

// A slow PC is spared by itself, until the trainee chooses for himself.
bool Graphics::tune(double ms)
{
    using enum PcTune::Verdict;
    if (!caps.spared() || !settings.pc_tune || heat.on) return false;
    const PcTune::Verdict found = pc_tune.feed(ms);
    if (found == fine || settings.battery_saver) return false;
    // A slow PC goes to LOW first and gets the battery saver if it's still slow there; any worse
    // verdict turns the saver on at once. With the saver on there is no further step.
    const bool lower = found == slow && settings.quality != GraphicsLevel::low;
    if (lower)
        settings.quality = GraphicsLevel::low;
    else
        settings.battery_saver = true;
    news = pc_note = lower
        ? "This PC runs slowly at this graphics level. Switched to LOW. You can change it in Settings."
        : "This PC is slow for the 3D view. Battery saver is on: lighter waves, lower resolution, 30 FPS. "
          "You can change it in Settings.";
    return true;
}

// ---- the heat test

HeatTest::Picture Graphics::picture() const
{
    return {draw_plan(caps, quality(false), size).view.scale, quality(false).level, perf.steps_down};
}

void Graphics::start_heat_test(double minutes)
{
    const SystemFacts facts = system_facts();
    // Counted from zero, so that the result holds only the steps taken during the test.
    perf.steps_down = 0;
    heat.start(
        minutes, fmt::format("{} · {}", summary(size), facts.model.empty() ? facts.system : facts.model));
}

void Graphics::end_heat_test()
{
    // frame() calls this for every frame of the menu, so without a running test it must leave the
    // last result alone.
    if (!heat.on) return;
    settings.soak = heat.finish(picture());
    log_info("SOAK {}", soak_text(settings.soak));
    news = fmt::format("Heat test {} — result in Settings → Heat test{}",
        heat.complete() ? "finished" : "stopped", heat.logged ? "" : ". Its log could not be written.");
}

std::string Graphics::heat_text() const
{
    if (!heat.on) return soak_text(settings.soak);
    return fmt::format(
        "Heat test running — {} of {}. Resume the exercise and leave the app on that screen; the result "
        "will appear here.",
        clock(heat.t), clock(heat.length));
}
