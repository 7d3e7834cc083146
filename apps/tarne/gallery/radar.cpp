// The radar at work: each port at several ranges, as it is and with the chart's lines over it, and a rough
// sea under different settings.
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "pages.h"
#include "scenes/instruments/displays.h"
#include "scenes/instruments/page.h"
#include "sim/port/chart.h"
#include "sim/ship/vessels.h"
#include "sim/simulation.h"
#include <fmt/format.h>

using SimMath::NM;

namespace {

// Page drawn in both halves of every picture; its size also sets the canvas in show().
constexpr Console MAIN = Console::radar;
constexpr double SHARP = 1.7;  // pixels a unit

// What one set of pictures works on. draw() reads all three members, so a caller loads the
// simulation, fills the chart if there is one and begins the displays before it sails.
struct Scope {
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    BridgeDisplays displays;
    PortChart chart;

    // A range_idx set on this radar takes effect at the next draw(), because the overlay and the
    // page both read displays.radars.
    RadarDisplay& screen() { return displays.radars[0]; }
    Arpa& arpa() { return sim.watch.arpa; }

    // Runs simulation and displays in step. The loop goes on while t is below the time asked for,
    // so a part step at the end is run as a whole one.
    void sail(double seconds)
    {
        for (double t = 0; t < seconds; t += Simulation::DT) {
            sim.step();
            // Comes after sim.step(), so the displays get the time and contacts of the step just
            // made.
            displays.step(sim.time(), arpa(), sim.watch.now.others);
        }
    }
    void draw(Canvas& c, bool lines) const
    {
        const Readings own = sim.readings();
        const BridgeWatch& w = sim.watch;
        instrument_page(MAIN).draw(c, {own, w.now.others, w.arpa, w.chart, chart, {sim.tod}, displays});
        if (!lines) return;
        // Built from the same page size, radar, own position and heading as the page above, so
        // that the lines fall on the echoes they belong to.
        const RadarPlot at(
            instrument_page(MAIN).size, c.pixel(), displays.radars[0], w.arpa, own.pos, own.hdg);
        auto part = [&](dvec2 a, dvec2 b, Color ink) {
            // A stretch with either end outside the plot is dropped whole, not cut at the edge.
            if (at.inside(a) && at.inside(b)) c.line(a, b, ink, 0.8);
        };
        // Land is a closed outline: the modulo joins the last point to the first, so four points
        // give 0-1, 1-2, 2-3 and 3-0.
        for (const Polyline& land : chart.land)
            for (size_t i = 0; i < land.size(); ++i)
                part(at.s(land[i]), at.s(land[(i + 1) % land.size()]), hex(0x40D0FF, 0.8));
        // Bridge points are in metres and the plot takes nautical miles, hence the division. A
        // bridge is an open line, so the loop starts at 1 and nothing joins its ends.
        if (chart.port)
            for (const Bridge& b : structures_of<Bridge>(chart.port->data))
                for (size_t i = 1; i < b.pts.size(); ++i)
                    part(at.s(b.pts[i - 1] / NM), at.s(b.pts[i] / NM), hex(0xFF60FF));
        for (const ChartAid& a : chart.aids)
            if (const dvec2 q = at.s(a.p); at.inside(q, 4)) c.circle(q, 4, hex(0x60FF80), 0.8);
    }
};

// Two pages beside each other
void show(Gallery& gallery, const std::string& name, std::function<void(Canvas&, int)> draw)
{
    // Calls draw with 0 for the left page and 1 for the right, on one canvas. Callers use that
    // number to choose what differs between the two.
    const dvec2 page = instrument_page(MAIN).size;
    const glm::ivec2 px{dvec2(2 * page.x, page.y) * SHARP};
    Canvas c;
    c.begin({2 * page.x, page.y}, SHARP);
    for (int i = 0; i < 2; ++i) {
        const auto beside = c.move({i * page.x, 0});
        draw(c, i);
    }
    Layer layer;
    layer.add(c, {0, 0}, {0, 0, double(px.x), double(px.y)});
    // The callback holds layer by reference, and layer ends with this function, so it may only be
    // called while gallery.show() is running.
    gallery.show({.name = name, .size = px, .over = [&](View& v) {
                      gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                      layer.draw(v.size);
                  }});
}

// Makes one picture for each of four ranges and one off a pier, with the plain radar on the left
// and the chart's lines on the right.
void port(Gallery& gallery, const ScenarioRecord& sc)
{
    const std::string name = "radar-" + sc.port;
    // Asked before anything is loaded, so a port that is not wanted costs nothing.
    if (!gallery.wants(name)) return;
    const Loaded loaded = load_port(gallery.engine.folders, sc.port);
    if (!loaded.port) return fmt::print(stderr, "{}\n", loaded.why);
    Scope s;
    s.sim.load(sc, {.port = loaded.port});
    s.chart = port_chart(gallery.engine.folders, loaded.port);
    // Must follow sim.load() and port_chart(): it takes the start ranges from the one and the land
    // from the other.
    s.displays.begin(std::make_shared<RadarLand>(s.chart), s.sim.radar_start_ranges());
    s.sail(240);
    // No step is made between these pictures, so they show the same moment at four ranges.
    for (int i : {4, 3, 2, 1}) {
        s.screen().range_idx = i;
        show(gallery, fmt::format("{}-{:g}", name, s.screen().range()),
            [&](Canvas& c, int right) { s.draw(c, right); });
    }
    // Off the first pier, on the shortest range
    const Pier pier = structures_of<Pier>(loaded.port->data).front();
    // Puts the ship on the line of the pier, 350 m beyond its end, and turns her to face it. A
    // pier 200 m long gives 100 + 350 = 450 m from its centre. The port must have at least one
    // pier.
    s.sim.own().place((pier.c + SimMath::vec_from_course(pier.hdg, pier.len / 2 + 350)) / NM, pier.hdg + 180);
    // Three seconds of steps let the displays follow the jump to the new place.
    s.sail(3);
    s.screen().range_idx = 0;
    show(gallery, name + "-berth", [&](Canvas& c, int right) { s.draw(c, right); });
}

void rough_sea(Gallery& gallery)
{
    if (!gallery.wants("radar-sea")) return;
    ScenarioRecord sc = Scenarios::at(6);
    sc.bf = 6;
    Scope s;
    s.sim.load(sc);
    s.displays.begin(nullptr, {2, 2});
    struct Setting {
        const char* name;
        double gain, sea;
    };
    // Each sheet pairs a left and a right setting, and the picture takes the left one's name:
    // radar-sea-usual shows "usual" beside "off".
    const std::array<Setting, 2> sheets[] = {{{{"usual", 0.8, 0.3}, {"off", 0.8, 0}}},
        {{{"cleared", 0.8, 0.7}, {"full", 0.8, 1}}}, {{{"gain", 1, 0.3}, {"low", 0.4, 0.3}}}};
    s.sail(240);
    // Small craft close by and far off, and a ship
    const struct {
        const char* id;
        double L, brg, nm;
    } others[] = {{"boat 12 m", 12, 20, 0.6}, {"boat 12 m", 12, 330, 1.4}, {"cutter 25 m", 25, 100, 1},
        {"cutter 25 m", 25, 240, 2.5}, {"ship 180 m", 180, 300, 2}, {"ship 180 m", 180, 160, 2.7}};
    for (const auto& o : others) {
        Contact c;
        // The letter follows the number of contacts already held, so two boats of the same name
        // still get different ids.
        c.id = o.id + std::string(1, char('a' + s.sim.watch.now.others.size())), c.length_m = o.L,
        c.beam_m = o.L / 5, c.hdg = 70;
        c.pos = s.sim.own().pos() + SimMath::vec_from_course(o.brg, o.nm);
        s.sim.watch.now.others.push_back(c);
    }
    // Hands the new contacts to the displays at a time 2 s on. The simulation itself is not
    // stepped again after they are added.
    s.displays.step(s.sim.time() + 2, s.arpa(), s.sim.watch.now.others);
    for (const auto& sheet : sheets)
        show(gallery, std::string("radar-sea-") + sheet[0].name, [&](Canvas& c, int i) {
            // Set just before drawing: draw() passes the Arpa as it stands, so both pages come
            // from one state of the sea.
            s.arpa().gain = sheet[size_t(i)].gain, s.arpa().sea = sheet[size_t(i)].sea;
            s.draw(c, false);
        });
    Arpa& arpa = s.arpa();
    // The last sheet left the gain at 0.4, so gain and sea are put back to the usual values before
    // the rain picture.
    arpa.gain = 0.8, arpa.sea = 0.3, arpa.rain_rate = 0.85;
    arpa.rain_cell = s.sim.own().pos() + SimMath::vec_from_course(80, 2);
    // Multiplying by the page number gives no rain on the left and 0.7 on the right.
    show(gallery, "radar-sea-rain", [&](Canvas& c, int right) { arpa.rain = 0.7 * right, s.draw(c, false); });
}

}

void page_radar(Gallery& gallery)
{
    for (int i = 7; i <= 12; ++i) port(gallery, Scenarios::at(i));
    rough_sea(gallery);
}
