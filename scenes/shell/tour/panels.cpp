#include "base/text.h"
#include "scenes/crew/vhf_panel.h"
#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/ship/placing.h"

// Much at once on the bridge: who has no room has a tab, and a tap on it brings him back.

namespace {

void tap(Tour& t, const Control& key)
{
    const dvec2 at = key.on_screen().centre();
    for (auto kind : {Event::Kind::press, Event::Kind::release})
        t.app.engine.input.push({.kind = kind, .pointer = 1, .at = at});
}

// A call to another station, at the third of its five steps.
Task call(Tour& t)
{
    co_await frames(20);  // until the panels stand
    t.app.action(ShellAction::vhf);
    co_await frames(2);
    VhfPanel& panel = t.part<VhfPanel>("vhf");
    panel.choose_station(0);
    for (int step = 0; step < 2; ++step) {
        const Smcp::Options& all = panel.options()[size_t(panel.step())];
        panel.choose(size_t(std::ranges::find(all, true, &Smcp::Option::ok) - all.begin()));
    }
}

Task gear_and_radio(Tour& t, const std::string& name)
{
    Simulation& sim = t.sim();
    Hud& hud = *t.app.hud;
    lay_alongside(sim.own(), sim.waters->faces().front());
    sim.order(LinesOrder{true});
    sim.gear.tugs_make_fast(sim.own(), sim.env(), 1, true);
    sim.order(TugOrder{Tugs::FWD, 1}), sim.order(TugOrder{Tugs::AFT, 0.5});
    t.sail(20);
    co_await call(t);
    co_await t.snap(name, 12);
    for (auto [view, text] : {std::pair(Hud::View::radar, "_radar"), {Hud::View::chart, "_chart"}}) {
        hud.open(view);
        co_await t.snap(name + text, 12);
        for (size_t i = 0; i < hud.tabs.size(); ++i) {
            if (!hud.tabs[i] || !hud.tabs[i]->visible) continue;
            tap(t, *hud.tabs[i]);
            co_await t.snap(name + text + "_tab_" + lower(hud_label(HudPanel(i)).name), 12);
        }
    }
    hud.open(Hud::View::none);
    t.part<VhfPanel>("vhf").closed();
}

Task alarms(Tour& t, const std::string& hour, const Conditions& when)
{
    Random random(1);
    co_await t.start({.exercise = ShellData::index_of("crossing_giveway"), .conditions = when});
    Simulation& sim = t.sim();
    Hud& hud = *t.app.hud;
    t.sail(20);
    hud.open(Hud::View::radar);
    hud.radar_keys.set_folded(true);
    sim.emergency.arm(
        {.kind = EmergencyKind::steering, .cause = EmergencyCause::control}, sim.time() + 0.5, random);
    t.sail(8);
    co_await t.snap("52_radar_steering" + hour, 12);

    co_await t.start({.exercise = ShellData::index_of("crossing_giveway"), .conditions = when});
    t.sail(20);
    hud.strip.enlarge(AnalogGauge::Kind::gyro);
    co_await frames(6);
    t.sim().emergency.arm({.kind = EmergencyKind::fire}, t.sim().time() + 0.5, random);
    t.sail(3);
    co_await t.snap("53_gauge_fire" + hour, 12);
}

}

Task stop_panels(Tour& t)
{
    for (TimeOfDay tod : {TimeOfDay::day, TimeOfDay::night}) {
        const std::string hour = tod == TimeOfDay::day ? "" : "_night";
        const Conditions when{.tod = tod};
        co_await t.start(
            {.exercise = ShellData::index_of("port_manila"), .mode = Mode::free, .conditions = when});
        co_await gear_and_radio(t, "50_alongside" + hour);

        // The pilot's longest message is his first.
        co_await t.start(
            {.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission, .conditions = when});
        t.sail(1);
        t.app.hud->open(Hud::View::radar);
        co_await t.snap("51_pilot_radar" + hour, 12);
        co_await alarms(t, hour, when);
    }
}
