#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/ship/placing.h"

// Coming alongside by the manoeuvring data, with the view free: what stands where in every state, by day and
// by night.

namespace {

// Her side so many metres off the berth, the bow so many degrees toward it.
void lie_off(Simulation& sim, double off, double bow_in)
{
    Vessel& own = sim.own();
    const BerthFace& face = *sim.mission->berthing.face;
    const dvec2 ahead = SimMath::vec_from_course(face.hdg_in + 1, 1);
    const double toward = dot(ahead, face.normal) < 0 ? 1 : -1;
    stop_at_once(own);
    own.place(
        (face.centre + face.normal * (own.beam_m / 2 + off)) / SimMath::NM, face.hdg_in + toward * bow_in);
    sim.wake.reset(own);
}

int open_side(const Simulation& sim)
{
    return -sample(sim.own(), &*sim.mission->berthing.face).side;
}

Task with_views(Tour& t, const std::string& name)
{
    Hud& hud = *t.app.hud;
    for (auto [view, text] : {std::pair(Hud::View::radar, "_radar"), {Hud::View::chart, "_chart"}}) {
        hud.open(view);
        co_await t.snap(name + text, 12);
        hud.set_focus(true);
        co_await t.snap(name + text + "_focus", 12);
    }
    hud.open(Hud::View::none);
    co_await frames(2);  // until the controls are back
}

}

Task stop_alongside(Tour& t)
{
    t.app.settings.manoeuvre = true;
    for (TimeOfDay tod : {TimeOfDay::day, TimeOfDay::night}) {
        const std::string hour = tod == TimeOfDay::day ? "" : "_night";
        const Conditions when{.tod = tod};
        co_await t.start(
            {.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission, .conditions = when});
        Simulation& sim = t.sim();
        Hud& hud = *t.app.hud;
        t.sail(1);
        lie_off(sim, 40, 3);
        const int open = open_side(sim);
        sim.gear.tugs_make_fast(sim.own(), sim.env(), open, true);
        sim.order(TugOrder{Tugs::FWD, 0.5}), sim.order(TugOrder{Tugs::AFT, 1});
        t.sail(45);
        co_await t.snap("30_berthing" + hour, 12);
        co_await with_views(t, "30_berthing" + hour);

        const dvec2 lever = hud.telegraph.on_screen().at() + hud.telegraph.order_point(Telegraph::STOP);
        t.app.engine.input.push({.kind = Event::Kind::press, .pointer = 1, .at = lever});
        co_await t.snap("30_berthing_lever" + hour, 4);
        t.app.engine.input.push({.kind = Event::Kind::cancel, .pointer = 1, .at = lever});
        co_await next_frame();

        hud.to_wing(-open);
        co_await t.snap("30_berthing_wing" + hour, 12);
        hud.act(ToolKey::bridge);
        hud.strip.enlarge(AnalogGauge::Kind::gyro);
        co_await t.snap("30_berthing_gauge" + hour, 12);
        hud.back();

        lie_off(sim, 1, 0);
        sim.order(LinesOrder{true});
        t.sail(30);
        co_await t.snap("31_lines" + hour, 12);
        co_await with_views(t, "31_lines" + hour);

        co_await t.start({.conditions = when});
        t.turn(60);
        t.sail(40);
        co_await t.snap("32_turning" + hour, 12);
        Control& card = *t.app.overlay.root.find("manoeuvre");
        const dvec2 title = card.on_screen().at() + dvec2(20, 10);
        for (auto kind : {Event::Kind::press, Event::Kind::release})
            t.app.engine.input.push({.kind = kind, .pointer = 1, .at = title});
        co_await t.snap("32_folded" + hour, 12);

        co_await t.start(
            {.exercise = ShellData::index_of("m_anchor"), .mode = Mode::mission, .conditions = when});
        stop_at_once(t.sim().own());
        t.sim().order(AnchorOrder{1, 6});
        t.sail(90);
        co_await t.snap("32_anchored" + hour, 12);
    }
    t.app.settings.manoeuvre = false;
}
