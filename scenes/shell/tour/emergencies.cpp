#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"

// An emergency of each kind, and how it is worked.

namespace {

using enum EmergencyAct;

void act(Tour& t, std::initializer_list<EmergencyAct> acts)
{
    for (EmergencyAct a : acts) t.sim().order(EmergencyOrder{a});
}

Task begin(Tour& t, std::string_view exercise, double seconds)
{
    co_await t.start({.exercise = ShellData::index_of(exercise), .mode = Mode::mission});
    t.sail(seconds);
}

Task fold(Tour& t, bool folded)
{
    co_await frames(10);  // until the panel has noticed
    Control* panel = t.app.overlay.root.find("emergency");
    if (panel->find("emergency_keys")->visible == folded) static_cast<Press*>(panel->find("tap"))->pressed();
}

// Hard over until she has turned so far from the first course.
void turn_until(Tour& t, double rudder, double at_most, auto done)
{
    t.sim().order(RudderOrder{rudder});
    for (double s = 0; s < at_most && !done(); ++s) t.sail(1);
}

}

Task stop_steering(Tour& t)
{
    co_await begin(t, "e_steering", 20);
    t.turn(15);
    t.sail(6);
    Random random(1);
    t.sim().emergency.arm(
        {.kind = EmergencyKind::steering, .cause = EmergencyCause::control}, t.sim().time() + 0.5, random);
    t.sail(8);
    act(t, {ack, hand, pump2});
    t.sail(8);
    co_await fold(t, false);
    co_await t.snap("e01_steering_alarm", 12);
    act(t, {nfu, nuc});
    t.sim().order(TelegraphOrder{Telegraph::HALF});
    t.sail(5);
    co_await t.snap("e02_steering_nfu", 12);
}

Task stop_blackout(Tour& t)
{
    co_await begin(t, "e_blackout", 125);
    co_await fold(t, false);
    co_await t.snap("e10_blackout_dark", 12);
    act(t, {ack, master, er});
    t.sim().order(TelegraphOrder{Telegraph::STOP});
    t.sail(50);
    act(t, {nuc});
    co_await t.snap("e11_blackout_emergency_light", 12);
    co_await fold(t, true);
    t.app.world->look(from_orbit(330, 6, 160));
    co_await t.snap("e12_blackout_nuc_orbit", 12);
}

Task stop_fire(Tour& t)
{
    co_await begin(t, "e_fire", 65);
    act(t, {ack, check, master});
    t.sail(55);
    co_await fold(t, false);
    co_await t.snap("e20_fire_panel", 12);
}

// The turn that brings her back on her own track, then the search on the chart.
Task stop_overboard(Tour& t)
{
    co_await begin(t, "m_mob", 16);
    act(t, {m_alarm, m_buoy, m_mark, m_look, m_williamson});
    co_await fold(t, false);
    co_await t.snap("e30_mob_bridge", 12);
    const double first = t.sim().own().hdg;
    const auto turned = [&] { return std::abs(SimMath::ang_diff(first, t.sim().own().hdg)); };
    turn_until(t, 35, 400, [&] { return turned() >= 60; });
    turn_until(t, -35, 900, [&] { return turned() >= 160; });
    t.sim().order(RudderOrder{0});
    t.sim().order(TelegraphOrder{Telegraph::HALF});
    t.sail(90);
    t.app.toasts.leave_bridge();
    t.app.hud->chart.range_idx = 1;
    t.app.hud->open(Hud::View::chart);
    co_await t.snap("e31_mob_williamson_ecdis", 60);
}
