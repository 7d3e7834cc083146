// Every widget of the HUD and every page of the wheelhouse, from made-up readings, by day, dusk and night.
#include "engine/render/gl.h"
#include "engine/ui/ui.h"
#include "engine/ui/widgets.h"
#include "gallery.h"
#include "scenes/instruments/bridge_texts.h"
#include "scenes/instruments/conning_bar.h"
#include "scenes/instruments/displays.h"
#include "scenes/instruments/gauge_strip.h"
#include "scenes/instruments/page.h"
#include "scenes/instruments/radar_controls.h"
#include "scenes/instruments/signals_panel.h"
#include "scenes/instruments/ui_helm.h"
#include "scenes/instruments/ui_telegraph.h"
#include "scenes/instruments/ui_toolbar.h"

namespace {

Readings turning_to_starboard()
{
    Readings r;
    r.hdg = 47.3, r.rot = 18, r.sog = 12.4, r.cog = {49.1}, r.stw = {12.1};
    r.set = {215}, r.drift = {0.8}, r.depth = {23.6}, r.ukc = {9.4};
    r.wind_from = 290, r.wind_kn = 17, r.beaufort = 5, r.wind = {236, 14};
    r.helm = HelmMode::hand, r.rudder_ordered = 15, r.rudder_demand = 15, r.rudder = 11;
    r.telegraph = Telegraph::HALF, r.rpm = 71, r.rpm_full = 105, r.rpm_target = 67;
    r.service_kn = 14, r.L = 225, r.B = 32, r.dF = 12, r.dA = 12;
    return r;
}

Readings on_autopilot()
{
    Readings r = turning_to_starboard();
    r.helm = HelmMode::autopilot, r.course = 45, r.rot = -4, r.rudder = -3.2;
    r.telegraph = Telegraph::NAV, r.rpm = 88, r.rpm_target = 105, r.programme_min = 18;
    return r;
}

struct Sheet {
    Ui ui;
    explicit Sheet(glm::ivec2 pixels, double unit = 1) { ui.resize(pixels, unit); }

    template <class T, class... Args> T& put(const Rect& r, TimeOfDay mode, Args... args)
    {
        T& w = ui.layer(0).make<T>(args...);
        w.set_day_night(mode);
        w.place(r);
        return w;
    }
    void show(Gallery& gallery, const std::string& name)
    {
        gallery.show({.name = name, .over = [&](View& v) {
                          ui.layout(), ui.compose();
                          gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                          ui.draw();
                      }});
    }
    void ground(Color c)
    {
        ui.layer(-1)
            .make<Drawing>([c](Canvas& canvas) {
                canvas.rect({0, 0, canvas.size().x, canvas.size().y}, c);
            })
            .cover();
    }
};

constexpr Table<TimeOfDay, const char*> HOURS{{"day", "dusk", "night"}};
constexpr Table<TimeOfDay, Color> SEAS{{hex(0x7FA3B8), hex(0x4A4E63), hex(0x05070A)}};

void controls(Gallery& gallery, TimeOfDay mode)
{
    Sheet s({1280, 720});
    s.ground(SEAS[mode]);
    const Rect pc{0, 0, 392, 193}, phone{0, 0, 284, 140};
    double y = 30;
    for (const Readings& r : {turning_to_starboard(), on_autopilot()}) {
        s.put<HelmControl>(pc.moved({20, y}), mode).show(r);
        s.put<HelmControl>(phone.moved({430, y}), mode).show(r);
        y += 220;
    }
    double x = 740;
    for (const Readings& r : {turning_to_starboard(), on_autopilot()}) {
        auto& t = s.put<TelegraphDial>({x, 60, 254, 480}, mode);
        t.reset(r.telegraph), t.show(r);
        x += 270;
    }
    auto& small = s.put<TelegraphDial>({440, 460, 134, 253}, mode);
    small.reset(Telegraph::STOP), small.show(turning_to_starboard());
    s.show(gallery, std::string("instruments-controls-") + HOURS[mode]);
}

// Under the hand: the lever shows what letting go would order, wheel and knob light up.
void held(Gallery& gallery, TimeOfDay mode)
{
    Sheet s({1280, 720});
    s.ground(SEAS[mode]);
    auto& dial = s.put<TelegraphDial>({330, 40, 254, 480}, mode);
    dial.reset(Telegraph::STOP), dial.show(turning_to_starboard());
    auto& wheel = s.put<HelmControl>({640, 40, 392, 193}, mode);
    auto& knob = s.put<HelmControl>({640, 260, 392, 193}, mode);
    wheel.show(turning_to_starboard()), knob.show(on_autopilot());
    auto& key = s.put<SignalsPanel>({640, 480, 240, 56}, mode);
    auto& readouts = s.put<DataReadouts>({900, 480, DataReadouts::NEEDS.x, DataReadouts::NEEDS.y}, mode);
    readouts.show(turning_to_starboard(), KeyTarget{"MV2", 1.84, 72.4, 0.31, 8.6});
    double x = 40;
    for (size_t form : {0, 1, 2}) {
        auto& near = s.put<CloseQuartersBanner>({x, 600, 1, 1}, mode);
        near.show(KeyTarget{"MV2", 1.84, 72.4, 0.31, 8.6});
        const dvec2 size = near.forms[form];
        near.place({x, 600, size.x, size.y});
        x += size.x + 10;
    }
    key.fog.lit = true;
    s.ui.layout();
    const auto press = [&](int finger, dvec2 from, dvec2 to) {
        s.ui.event({.kind = Event::Kind::press, .pointer = finger, .at = from});
        s.ui.event({.kind = Event::Kind::drag, .pointer = finger, .at = to});
    };
    const dvec2 lever = dvec2(330, 40) + dial.order_point(Telegraph::STOP);
    press(1, lever, dvec2(330, 40) + dial.order_point(Telegraph::HALF_AST));
    press(2, {840, 90}, {880, 120});
    press(3, {840, 310}, {870, 320}), knob.tick(0.01), knob.tick(0.01);
    press(4, {680, 510}, {680, 510});
    s.show(gallery, std::string("instruments-held-") + HOURS[mode]);
}

// Three times as large, to see how the parts are made
void close_up(Gallery& gallery, TimeOfDay mode)
{
    Sheet s({1280, 720}, 3);
    s.ground(SEAS[mode]);
    s.put<HelmControl>({4, 4, 284, 140}, mode).show(turning_to_starboard());
    s.put<GaugeStrip>({4, 150, GaugeStrip::width_for(86), 86}, mode).show(turning_to_starboard());
    auto& t = s.put<TelegraphDial>({292, 6, 130, 246}, mode);
    t.reset(Telegraph::NAV), t.show(on_autopilot());
    s.show(gallery, std::string("instruments-close-") + HOURS[mode]);
}

void readouts(Gallery& gallery, TimeOfDay mode)
{
    Sheet s({1280, 720});
    s.ground(SEAS[mode]);
    Readings live = turning_to_starboard();
    live.ukc = {1.4};
    Readings dead = on_autopilot();
    dead.stw = dead.ukc = dead.set = dead.drift = {0, Reading::State::dead};
    dead.anemometer = Reading::State::dead;

    s.put<PremiumToolbar>({20, 10, 728, 51.52}, mode)
        .show({.radar = true, .clear = ToolbarState::Clear::focus, .tod = mode});
    s.put<PremiumToolbar>({20, 70, 650, 46}, mode)
        .show(
            {.view = ToolKey::orbit, .bino = true, .cleared = true, .tod = mode, .speed = 4, .paused = true});
    double y = 130;
    for (bool clear : {false, true})
        for (bool folded : {false, true}) {
            auto& c = s.put<ConningBar>({}, mode);
            c.clear_mode = clear, c.folded = folded;
            c.show(clear ? dead : live);
            const dvec2 need = c.needs(clear ? 1 : 1.12);
            c.place({20, y, need.x, need.y});
            y += 50;
        }
    y = 340;
    for (double h : {76., 76 * 1.38, 160.}) {
        s.put<GaugeStrip>({20, y, GaugeStrip::width_for(h), h}, mode).show(live);
        s.put<GaugeStrip>({540, y, GaugeStrip::width_for(h), h}, mode).show(dead);
        y += h + 10;
    }
    for (int k = 0; k < 3; ++k)
        s.put<AnalogGauge>({800 + 160. * k, 130, 150, 150}, mode, AnalogGauge::Kind(k)).show(live);
    s.show(gallery, std::string("instruments-readouts-") + HOURS[mode]);

    Sheet zoom({1280, 720});
    zoom.put<GaugeZoom>({0, 0, 1280, 720}, mode, AnalogGauge::Kind(int(mode))).show(live);
    zoom.show(gallery, std::string("instruments-zoom-") + HOURS[mode]);
}

// The radar's four pages of keys, with most of them lit
void radar_keys(Gallery& gallery)
{
    Sheet s({1280, 720});
    s.ground(SEAS[TimeOfDay::day]);
    BridgeWatch watch;
    RadarDisplay display;
    watch.arpa.ais_on = watch.arpa.trial_on = watch.arpa.fine = watch.arpa.auto_acq = true;
    watch.arpa.ebl_on = watch.arpa.vrm_on = watch.arpa.pi_on = {true, false};
    for (int hour = 0; hour < 3; ++hour)
        for (int page = 0; page < 4; ++page) {
            const dvec2 need = RadarControls::OPEN;
            auto& keys = s.ui.layer(0).make<RadarControls>(watch, display);
            keys.set_day_night(TimeOfDay(hour));
            keys.show_page(RadarControls::Page(page));
            keys.place({10 + page * 315., 20 + hour * 230., need.x * 1.08, need.y * 1.08});
        }
    s.show(gallery, "instruments-radarkeys");
}

void pages_of_the_wheelhouse(Gallery& gallery, TimeOfDay mode)
{
    const Readings own = turning_to_starboard();
    const Arpa arpa;
    const RouteMonitor route;
    const PortChart chart;
    const BridgeDisplays kept;
    const Picture picture{own, {}, arpa, route, chart, {mode}, kept};
    for (const InstrumentPage& page : instrument_pages()) {
        if (!page.draw) continue;
        Canvas c;
        c.begin(page.size, 1.5);
        page.draw(c, picture);
        Layer layer;
        const dvec2 px = page.size * 1.5;
        layer.add(c, {0, 0}, {0, 0, px.x, px.y});
        gallery.show({.name = std::string("instruments-") + page.name + "-" + HOURS[mode],
            .size = glm::ivec2(px),
            .over = [&](View& v) {
                gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                layer.draw(v.size);
            }});
    }
}

}

void page_instruments(Gallery& gallery)
{
    radar_keys(gallery);
    for (TimeOfDay mode : {TimeOfDay::day, TimeOfDay::dusk, TimeOfDay::night}) {
        controls(gallery, mode);
        close_up(gallery, mode);
        held(gallery, mode);
        readouts(gallery, mode);
        pages_of_the_wheelhouse(gallery, mode);
    }
}
