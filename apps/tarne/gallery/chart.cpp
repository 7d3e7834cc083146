// The electronic chart with the bridge's panels over it: each port at each range, and what is seldom seen.
#include "sim/port/chart.h"
#include "base/text.h"
#include "engine/render/gl.h"
#include "engine/ui/ui.h"
#include "gallery.h"
#include "scenes/shell/shell_data.h"
#include "scenes/world/hud.h"
#include "sim/port/ports.h"
#include "sim/ship/vessels.h"
#include <fmt/format.h>

namespace {

// An exercise without its scene: the simulation and the panels.
struct Bridge : WorldApi {
    Engine& engine;
    const glm::ivec2 pixels;
    PortChart charted;
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    Ui ui;
    Shell shell;
    Input input;
    std::optional<Hud> hud;

    Bridge(Engine& e, std::string_view exercise, TimeOfDay tod = TimeOfDay::day,
        glm::ivec2 size = {1280, 720}, bool phone = false)
        : engine(e)
        , pixels(size)
    {
        const ScenarioRecord& sc = Scenarios::at(ShellData::index_of(exercise));
        Conditions c{.tod = tod};
        if (!sc.port.empty()) c.port = load_port(e.folders, sc.port).port;
        if (c.port) charted = port_chart(e.folders, c.port);
        if (std::string why = sim.load(sc, c); !why.empty()) fmt::print(stderr, "{}: {}\n", exercise, why);
        hud.emplace(ui.layer(0), sim, *this, shell, input, phone);
        const double unit = phone ? size.y / 420. : std::max(1., size.y / 1080.);
        ui.resize(size, unit);
        hud->open(Hud::View::chart);
    }
    const PortChart& chart() const override { return charted; }

    void frame()
    {
        ui.tick(1);
        hud->update(1);
        ui.layout();
    }
    void sail(int seconds)
    {
        for (int i = 0; i < 10 * seconds; ++i) sim.step();
    }
    void show(Gallery& gallery, const std::string& name)
    {
        if (!gallery.wants(name)) return;
        for (int i = 0; i < 3; ++i) sim.advance(0.2), frame();
        gallery.show({.name = name, .size = pixels, .over = [&](View& v) {
                          ui.compose();
                          gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                          ui.draw();
                      }});
        fmt::print("{}: {} triangles\n", name, hud->chart.canvas().indices.size() / 3);
    }
};

void ranges(Gallery& gallery, std::string_view port)
{
    const std::string name = fmt::format("chart-{}", port);
    if (!gallery.wants(name)) return;
    Bridge b(gallery.engine, fmt::format("port_{}", port));
    b.sail(600);
    for (size_t i = 0; i < EcdisView::RANGES.size(); ++i) {
        b.hud->chart.range_idx = int(i);
        b.show(gallery, fmt::format("{}-{}", name, i));
    }
}

void hours(Gallery& gallery)
{
    for (TimeOfDay tod : {TimeOfDay::dusk, TimeOfDay::night}) {
        const std::string name = fmt::format("chart-{}", lower(TIME_OF_DAY(tod)));
        if (!gallery.wants(name)) continue;
        Bridge b(gallery.engine, "port_cebu", tod);
        b.sail(300);
        b.hud->chart.range_idx = 1;
        b.show(gallery, name);
    }
}

void sizes(Gallery& gallery)
{
    const std::tuple<const char*, glm::ivec2, bool> sizes[] = {{"chart-large", {2560, 1440}, false},
        {"chart-phone", {1800, 840}, true}, {"chart-small", {640, 300}, false}};
    for (const auto& [name, size, phone] : sizes) {
        if (!gallery.wants(name)) continue;
        Bridge b(gallery.engine, "port_manila", TimeOfDay::day, size, phone);
        b.sail(300);
        b.hud->chart.range_idx = 1;
        b.show(gallery, name);
    }
}

// Course-up, with a ship selected
void target(Gallery& gallery)
{
    if (!gallery.wants("chart-target")) return;
    Bridge b(gallery.engine, "traffic");
    b.sail(420);
    b.hud->chart.range_idx = 3;
    b.hud->chart.north_up = false, b.hud->chart.selected = std::string("A");
    b.show(gallery, "chart-target");
}

void route(Gallery& gallery)
{
    if (!gallery.wants("chart-route")) return;
    Bridge b(gallery.engine, "port_manila");
    b.sail(60);
    b.hud->chart_keys.new_route();
    for (dvec2 leg : {dvec2(1.2, 0.3), {2.1, 1.4}, {2.2, 2.6}})
        b.sim.order(AddWaypoint{b.sim.own().pos() + leg});
    b.hud->chart.edit_route = true;
    b.show(gallery, "chart-route");
}

void at_anchor(Gallery& gallery)
{
    if (!gallery.wants("chart-anchor")) return;
    Bridge b(gallery.engine, "m_anchor");
    b.sim.own().stw = b.sim.own().sway = 0;
    b.sim.order(TelegraphOrder{Telegraph::STOP});
    b.sim.order(AnchorOrder{});
    b.sail(900);
    b.hud->chart.range_idx = 0;
    b.show(gallery, "chart-anchor");
}

// Half-way through a Williamson turn
void man_overboard(Gallery& gallery)
{
    if (!gallery.wants("chart-mob")) return;
    Bridge b(gallery.engine, "m_mob");
    b.sail(30);
    b.sim.order(EmergencyOrder{EmergencyAct::m_mark});
    b.sim.order(RudderOrder{35}), b.sail(75);
    b.sim.order(RudderOrder{-35}), b.sail(200);
    b.hud->chart.range_idx = 0;
    b.show(gallery, "chart-mob");
}

}

void page_chart(Gallery& gallery)
{
    for (const PortEntry& port : PORTS) ranges(gallery, port.id);
    hours(gallery), sizes(gallery);
    target(gallery), route(gallery), at_anchor(gallery), man_overboard(gallery);
}
