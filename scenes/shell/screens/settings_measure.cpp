// How fast pictures come, and what tries it: rows of the settings screen.
#include "scenes/shell/boards/modules.h"
#include "scenes/shell/screens/settings_rows.h"
#include <fmt/format.h>

using namespace ShellUI;
using namespace SettingsRows;

void SettingsRows::recent_frames(Column& column, Desk& desk)
{
    const Graphics& g = desk.graphics;
    section(column, "RECENT FRAMES");
    auto line = [&](const std::string& text) { column.add(wrap_label(text, 9, DIM)); };
    line(g.home.summary("Home"));
    line(g.bridge.summary("Bridge"));
    if (g.caps.device == DeviceClass::phone) return;
    for (auto [place, at] : {std::pair{"Home", Screen::menu}, {"Bridge", Screen::play}})
        if (const std::string parts = g.timing(at); !parts.empty())
            line(fmt::format("{} · {}", place, parts));
}

// The exercise under way makes room for the test's own.
static void begin_test(Desk& desk, double minutes)
{
    Navigator& to = desk.navigator;
    auto run = [&to, minutes] { to.heat_test(minutes); };
    if (!unfinished(desk) && !desk.assessment) return run();
    to.open(confirm(desk.assessment ? "Leave the assessment for the heat test? It ends without a certificate."
                                    : "Leave this exercise for the heat test? It gets no marks.",
        "RUN", run, [&to] { to.close_dialog(); }));
}

Control& SettingsRows::heat_test(Column& column, Desk& desk)
{
    Control& top = section(column, "HEAT TEST");
    const Graphics& g = desk.graphics;
    column.add(wrap_label(g.heat_text(), 9.5, GOLD_LIGHT)).name = "soak";
    auto& keys = column.add(hbox(6));
    auto key = [&](std::string text, std::function<void()> act, double share) {
        Button& b = keys.add(button(text, std::move(act), Kind::secondary, 60, 36, 10));
        b.name = std::move(text), b.share_x = share;
    };
    if (g.heat.on)
        key(
            "STOP HEAT TEST", [&desk] { desk.navigator.heat_test(0); }, 2);
    else
        key(
            "RUN 20-MIN HEAT TEST", [&desk] { begin_test(desk, 20); }, 2);
    key(
        "BENCHMARK 20 s", [&desk] { desk.navigator.benchmark(); }, 1.5);
    if (!g.heat.on)
        key(
            "2 HOURS", [&desk] { begin_test(desk, 120); }, 1);
    column.add(
        wrap_label("The heat (soak) test plays the three-ship exercise for 20 or 120 minutes and writes the "
                   "FPS of every minute, the average frame time, the 3D scale and the adaptive-quality level "
                   "to a log on this device (soak_log.txt in the app's data folder; nothing is sent). It "
                   "runs only when started here, and its progress and result are shown only here. "
                + (g.benchmark.empty() ? "" : "Last benchmark — " + g.benchmark),
            9, DIM));
    return top;
}
