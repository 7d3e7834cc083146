// What is drawn, and on what: rows of the settings screen.
#include "engine/platform/facts.h"
#include "scenes/shell/screens/settings_rows.h"
#include <fmt/format.h>

using namespace ShellUI;
using namespace SettingsRows;

// In place of what he could choose: why it isn't in force, and the way back to it.
static void overridden(Column& column, Desk& desk)
{
    const ShellSettings& saved = desk.settings;
    column.add(wrap_label(std::string(desk.graphics.session.reason()), 10.5, GOLD_LIGHT));
    column.add(
        wrap_label(fmt::format("Saved choice • {} • {} FPS • Battery saver {}", GRAPHICS_LEVEL(saved.quality),
                       saved.fps_limit, saved.battery_saver ? "on" : "off"),
            9.5, DIM));
    auto restore = [&desk] {
        MobileSession& phone = desk.graphics.session;
        phone.restore();
        desk.graphics.perf.reset(desk.graphics.fps());
        desk.settings.gpu_note = false;
        desk.navigator.apply();
        desk.navigator.show({.screen = Screen::settings});
        if (!phone.writable)
            desk.navigator.toast(
                "Saved graphics restored for this session only: the phone storage could not be "
                "written. Try again after freeing space.",
                6);
        else
            desk.navigator.toast(
                phone.pressure ? "Saved graphics will apply after restart." : "Saved graphics restored.", 4);
    };
    column.add(button("RESTORE GRAPHICS", restore, Kind::primary, 200, 36, 11.5)).name = "restore_graphics";
}

static void choices(Column& column, const Fields& f)
{
    using enum GraphicsLevel;
    const Options<GraphicsLevel> levels
        = {{low, "LOW"}, {medium, "MEDIUM"}, {high, "HIGH"}, {ultra_4x, "ULTRA"}};
    // What he chooses himself stays, however slow it is.
    auto chosen = [&f](auto field) {
        return [f, field](const auto& value) {
            f.desk.settings.*field = value;
            f.desk.settings.pc_tune = false, f.desk.graphics.pc_note.clear();
            f.changed();
        };
    };
    const S& now = f.desk.settings;
    const bool light = f.desk.graphics.caps.device == DeviceClass::light_pc;
    const std::string& note = f.desk.graphics.pc_note;
    if (!note.empty()) column.add(wrap_label(note, 9.5, GOLD_LIGHT));
    row(column, "Graphics quality",
        light ? "On a PC the 3D view is drawn at up to 900 lines. A slow PC is lowered on its own until you "
                "choose a level here."
              : "3D resolution depends on the GPU and screen size. Ultra adds 4× MSAA.",
        segmented<GraphicsLevel>(levels, now.quality, chosen(&S::quality), 56, 32));
    row(column, "FPS limit", "30 saves power. 60 gives smoother motion.",
        f.choice(&S::fps_limit, {{30, "30"}, {45, "45"}, {60, "60"}}));
    row(column, "Battery saver",
        light ? "30 FPS, lower resolution and simpler waves and shadows."
              : "30 FPS, lower 3D resolution and simpler effects.",
        segmented<bool>(OFF_ON, now.battery_saver, chosen(&S::battery_saver), 52, 32));
    row(column, "Adaptive quality",
        light ? "Lowers detail and resolution a step at a time when frames run late."
              : "Adjusts 3D detail and resolution as frame times change.",
        f.on_off(&S::adaptive));
}

Control& SettingsRows::graphics(Column& column, const Fields& f)
{
    Control& top = section(column, "GRAPHICS");
    if (f.desk.graphics.session.overriding())
        overridden(column, f.desk);
    else
        choices(column, f);
    row(column, "Show FPS", "", f.on_off(&S::show_fps));
    return top;
}

void SettingsRows::device_support(Column& column, Desk& desk)
{
    if (!desk.graphics.session.enabled) return;
    section(column, "DEVICE SUPPORT");
    column.add(
        wrap_label("Copy device, graphics, memory, frame times and last session details. The report holds no "
                   "name and no audio. Nothing is sent automatically.",
            9, DIM));
    auto copy = [&desk] {
        const bool copied
            = set_clipboard(desk.graphics.report(desk.engine, Screen::settings, !desk.navigator.in_run()));
        desk.navigator.toast(
            copied ? "Report copied. Share it only if you choose." : "Clipboard unavailable.", 4);
    };
    column.add(button("COPY REPORT", copy, Kind::secondary, 200, 36, 11.5)).name = "copy_report";
}

void SettingsRows::engine_choice(Column& column, Desk& desk)
{
    using Api = PcEngine::Api;
    PcEngine* pc = desk.graphics.pc;
    if (!pc) return;
    column.add(wrap_label(pc->info(system_facts(), desk.engine.view.size), 9, DIM));
    auto note = wrap_label(pc->hint(), 9, GOLD_LIGHT);
    auto choose = [pc, note = note.get()](
                      Api api) { note->text = pc->choose(api) ? pc->hint() : "Could not save the choice."; };
    const Options<Api> apis{{Api::gl, "OPENGL"}, {Api::es, "OPENGL ES"}};
    row(column, "Graphics engine (PC)",
        "If the PC lags, try another engine. The simulator uses it the next time it opens.",
        segmented<Api>(apis, pc->selected(), choose, 76, 32));
    column.add(std::move(note));
}
