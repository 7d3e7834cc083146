#include "solo_panels.h"
#include "base/names.h"
#include "base/text.h"
#include "engine/ui/ui.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/shell_data.h"
#include "sim/sea/beaufort.h"
#include <fmt/format.h>

using namespace ShellUI;

SoloPanels::SoloPanels(Control& l, World& w, Hud& h, Load start, std::function<void()> leave)
    : layer(l)
    , world(w)
    , hud(h)
    , load(std::move(start))
    , quit(std::move(leave))
{
}

Column& SoloPanels::open(std::string_view title, double width)
{
    close();
    Middle& middle = layer.make<Middle>();
    middle.cover();
    shown = &middle;
    Panel& face = middle.add(panel(0.94, 14));
    face.least.x = width;
    Column& column = face.add(vbox(8));
    column.add(dlabel(std::string(title), 15, GOLD_LIGHT));
    return column;
}

bool SoloPanels::close()
{
    if (!shown) return false;
    if (Ui* ui = layer.ui()) ui->free_later(layer.take(*shown));
    shown = {};
    return true;
}

void SoloPanels::settings()
{
    Column& column = open("SETTINGS", 360);
    Row& graphics = column.add(hbox());
    graphics.add(label("GRAPHICS", 11, DIM)).least.x = 90;
    graphics.add(segmented<Preset>({{Preset::low, "LOW"}, {Preset::medium, "MEDIUM"}, {Preset::high, "HIGH"}},
        world.preset(), [this](const Preset& p) { world.set_quality({.preset = p}); }));

    Row& shows = column.add(hbox());
    Row& runs = column.add(hbox());
    const auto toggle = [](Row& row, const char* name, bool on, std::function<void()> flip) {
        Button& b = row.add(segment(name, 84, 34));
        b.toggles = true, b.selected = on, b.pressed = std::move(flip);
    };
    const bool compact = hud.state.layout == HudLayout::compact;
    toggle(shows, "SHOW FPS", hud.frame_rate.visible,
        [this] { hud.frame_rate.visible = !hud.frame_rate.visible; });
    toggle(shows, "DATA", hud.data_on, [this] { hud.data_on = !hud.data_on; });
    toggle(shows, "COMPACT", compact,
        [this, compact] { hud.set_layout(compact ? HudLayout::full : HudLayout::compact); });
    runs.add(button("BENCHMARK 20 s", [this] { close(), world.benchmark.start(); }));
    toggle(runs, "AUTO RES", world.adapts, [this] { world.adapts = !world.adapts; });
    toggle(runs, "RED NIGHT", hud.mode().red, [this] { hud.set_red(!hud.mode().red); });
    if (!world.benchmark.result.empty()) column.add(wrap_label(world.benchmark.result, 11, Dial::GREEN, 360));
    column.add(wrap_label(fmt::format("{} {}\n{} Offline · no tracking · no data uploaded · fictional "
                                      "training areas.",
                              Names::APP, ShellData::VERSION, Names::NOTICE),
        10, DIM, 360));
    column.add(button("CLOSE", [this] { close(); }));
}

void SoloPanels::exercises(int loaded)
{
    scenario = loaded;
    pick(loaded);
}

// The list, with what the chosen one is about.
void SoloPanels::pick(int chosen)
{
    const ScenarioRecord& sc = Scenarios::at(chosen);
    if (!shown || chosen != scenario) tod = sc.tod, bf = sc.bf;
    scenario = chosen;
    Column& column = open("SCENARIOS", 726);
    Grid& grid = column.make<Grid>(3, dvec2(4, 4));
    int i = 0;
    for (const ScenarioRecord& each : Scenarios::list()) {
        Button& b = grid.add(segment(fmt::format("{}  {}", i + 1, each.title), 238, 30));
        b.align = Align::left, b.text_size = 10, b.selected = i == chosen;
        b.pressed = [this, i] { pick(i); };
        ++i;
    }
    column.add(wrap_label(sc.brief + (sc.rules.empty() ? "" : "\n" + sc.rules), 11, INK, 700)).least.y = 62;
    Row& row = column.add(hbox());
    row.add(segmented<TimeOfDay>(
        {{TimeOfDay::day, "DAY"}, {TimeOfDay::dusk, "DUSK"}, {TimeOfDay::night, "NIGHT"}}, tod,
        [this](const TimeOfDay& t) { tod = t; }));
    Label* sea = nullptr;
    const auto wind = [this, &row, &sea](const char* sign, int by) {
        row.add(segment(sign, 34, 34)).pressed = [this, by, &text = *sea] {
            bf = std::clamp(bf + by, 0, 9);
            text.text = Beaufort::sea_text(bf);
        };
    };
    auto text = label(Beaufort::sea_text(bf), 12);
    text->least.x = 200, text->align = Align::centre;
    sea = text.get();
    wind("−", -1);
    row.add(std::move(text));
    wind("+", 1);
    Row& keys = column.add(hbox());
    keys.add(button(
        "START", [this] { begin(scenario, {.tod = tod, .bf = bf}); }, Kind::primary));
    keys.add(button("CLOSE", [this] { close(); }));
}

void SoloPanels::begin(int which, const Conditions& conditions)
{
    close();
    const std::string why = load(which, conditions);
    if (why.empty()) return;
    Column& column = open("THIS CAN'T BE SAILED", 420);
    column.add(wrap_label(why, 12, INK, 390));
    column.add(button("CLOSE", [this] { close(); }));
}

// How both ships came to it, as the log would have it.
static std::vector<std::string> collision_log(const Simulation& sim, std::string_view id)
{
    auto hours = [](double s) { return fmt::format("{:02}:{:02}", int(s / 3600) % 24, int(s / 60) % 60); };
    auto ship = [](std::string_view who, double hdg, double kn) {
        return fmt::format("{}: heading {}°, speed {:.1f} kn", who, three_figures(hdg), std::abs(kn));
    };
    std::vector<std::string> lines{fmt::format("Own ship has collided with vessel {}.", id),
        fmt::format("Exercise time {}:{:02}  ·  ship's time {}", hours(sim.time()), int(sim.time()) % 60,
            hours(3600 * sim.clock())),
        ship("Own ship", sim.own().hdg, sim.own().stw)};
    if (const Contact* other = sim.watch.find(std::string(id)))
        lines.push_back(ship(fmt::format("Vessel {}", id), other->hdg, other->stw));
    lines.emplace_back("The simulation is paused.");
    return lines;
}

void SoloPanels::collided(std::string_view id)
{
    Column& column = open("COLLISION", 470);
    for (const std::string& line : collision_log(world.sim, id))
        column.add(wrap_label(line, 12, INK, 440)).align = Align::centre;
    Row& keys = column.add(hbox());
    const Conditions same{.tod = world.sim.tod, .bf = world.sim.sea ? world.sim.sea->beaufort() : 5};
    keys.add(button(
        "RESTART SCENARIO", [this, same] { begin(-1, same); }, Kind::danger, 180));
    keys.add(button("CONTINUE", [this] { close(), world.sim.paused.set(Pause::collision, false); }));
}

void SoloPanels::ask_quit()
{
    Column& column = open(fmt::format("Quit {}?", Names::APP), 300);
    Row& keys = column.add(hbox());
    keys.add(button(
        "QUIT", [this] { quit(); }, Kind::danger));
    keys.add(button("CANCEL", [this] { close(); }));
}
