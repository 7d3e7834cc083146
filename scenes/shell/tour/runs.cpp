#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"

// The crossing: she gives way in good time, and comes back when the other is past.
Task stop_play(Tour& t)
{
    co_await t.start({});
    t.sail(150);
    t.turn(40);
    t.sail(200);
    co_await t.snap("12_play", 8);
    t.app.pause();
    co_await t.snap("13_pause");
    t.app.resume();
    t.sail(500);
    t.turn(-40);
    t.sail(420);
    co_await t.snap("12b_past_and_clear", 12);
    t.app.end_exercise();
    co_await t.snap("14_debrief");
}

// What else a run may come to: no action at all, an early end, and a mission failed by night.
Task stop_debrief(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("headon")});
    t.sail(1000);
    t.app.end_exercise();
    co_await t.snap("14_debrief_no_action");
    co_await t.start({.exercise = ShellData::index_of("traffic")});
    t.sail(240);
    t.app.end_exercise();
    co_await t.snap("14_debrief_incomplete");
    co_await t.start({.exercise = ShellData::index_of("e_fire"), .mode = Mode::mission});
    t.sail(240);
    t.app.end_exercise();
    t.app.desk.session.night_debrief = true;
    t.app.show({.screen = Screen::debrief});
    co_await t.snap("14_debrief_night");
    t.app.desk.session.night_debrief.reset();
}

Task stop_trials(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of(ShellData::FREE_ID), .mode = Mode::trials});
    t.sail(20);
    co_await t.snap("15_trials_ready", 10);
    t.sim().order(TrialOrder{TrialKind::turn_s});
    t.sail(420);
    co_await t.snap("15_trials", 10);
}

// A message finds its place among the panels.
Task stop_messages(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("traffic")});
    t.sail(60);
    t.app.toast("Forecastle  —  Anchor party standing by, port anchor ready for letting go.", 4);
    co_await t.snap("17_message", 4);
}

// Missions and emergencies have their boards.
Task stop_boards(Tour& t)
{
    for (auto [name, id, seconds] :
        {std::tuple("18_mission_pilot", "m_pilot", 300.0), std::tuple("18_mission_fire", "e_fire", 120.0),
            std::tuple("18_mission_cebu", "m_ph_cebu", 60.0)}) {
        co_await t.start({.exercise = ShellData::index_of(id), .mode = Mode::mission});
        t.sail(seconds);
        co_await t.snap(name, 12);
    }
}

// Tugs, then lines to a berth, and an anchor.
Task stop_gear(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission});
    t.sail(5);
    co_await t.snap("19_tugs_free", 12);
    t.sim().order(TugsOrder{1});
    t.sim().order(TelegraphOrder{Telegraph::STOP});
    t.sail(420);
    t.sim().order(TugOrder{Tugs::FWD, 1});
    t.sim().order(TugOrder{Tugs::AFT, -0.5});
    t.sail(40);
    co_await t.snap("19_tugs", 12);

    Vessel& own = t.sim().own();
    const BerthFace& face = t.sim().waters->faces().front();
    own.place((face.centre + face.normal * (own.beam_m / 2 + 1)) / SimMath::NM, face.hdg_in);
    own.stw = own.vel_x = own.vel_y = 0;
    t.sim().order(TugsOrder{0});
    t.sim().order(LinesOrder{true});
    t.sail(30);
    co_await t.snap("19_lines", 12);

    co_await t.start({.exercise = ShellData::index_of("port_manila"), .mode = Mode::free});
    t.sim().order(TelegraphOrder{Telegraph::STOP});
    t.sail(1500);
    co_await t.snap("19_anchor_home", 12);
    t.sim().order(AnchorOrder{-1, 6});
    t.sail(60);
    co_await t.snap("19_anchor", 12);
}
