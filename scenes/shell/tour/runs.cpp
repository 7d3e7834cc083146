#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/ship/placing.h"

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

// What else a run may come to.
Task stop_debrief(Tour& t)
{
    auto end = [&t](std::string_view id, double seconds, Mode mode = Mode::scenario) -> Task {
        co_await t.start({.exercise = ShellData::index_of(id), .mode = mode});
        t.sail(seconds);
        t.app.end_exercise();
    };
    WholeDebrief& record = t.app.desk.debrief;
    auto again = [&t](std::optional<bool> night = {}) {
        t.app.desk.session.night_debrief = night;
        t.app.show({.screen = Screen::debrief, .still = false});
    };
    co_await end("headon", 1000);
    co_await t.snap("14_debrief_no_action");
    // The crossing twice, and once more by night
    for (auto [name, tod, waits] : {std::tuple("14_debrief_first", TimeOfDay::dusk, 150.),
             {"14_debrief_previous", TimeOfDay::dusk, 330.},
             {"14_debrief_other_hour", TimeOfDay::night, 150.}}) {
        co_await t.start({.conditions = {.tod = tod}});
        t.sail(waits);
        t.turn(40);
        t.sail(700);
        t.turn(-40);
        t.sail(420);
        t.app.end_exercise();
        co_await t.snap(name);
        if (record.prior_text.empty()) continue;
        static_cast<Scroll&>(*t.app.sheet(Sheet::screen).find("lines")).offset = 1e4;
        co_await t.snap(std::string(name) + "_end");
    }
    record.track.reset(), record.prior_track.clear();
    again();
    co_await t.snap("14_debrief_no_track");

    co_await end("traffic", 240);
    co_await t.snap("14_debrief_incomplete");
    co_await end(ShellData::FREE_ID, 240, Mode::free);
    co_await t.snap("14_debrief_no_traffic");
    co_await end("e_fire", 240, Mode::mission);
    again(true);
    co_await t.snap("14_debrief_night");
    again();
    co_await end("m_anchor", 600, Mode::mission);
    co_await t.snap("14_debrief_mission");

    // Across another ship's bows
    co_await t.start({});
    Simulation& sim = t.sim();
    t.sail(120);
    const Vessel& other = sim.ships[1];
    sim.own().place(other.pos() + SimMath::vec_from_course(other.hdg, 0.1), other.hdg + 90);
    t.sail(60);
    while (t.app.at() != Screen::debrief) co_await next_frame();
    co_await t.snap("14_debrief_collision");
}

// The pause of an instructor, and photos from there.
Task stop_photo(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("port_manila")});
    t.sail(60);
    t.app.pause();
    co_await t.snap("13_pause_instructor");
    t.app.photo();
    for (auto [name, view] : {std::pair("19_photo_orbit", PhotoView::orbit),
             {"19_photo_drone", PhotoView::drone}, {"19_photo_wing", PhotoView::wing}}) {
        t.app.look_from(view);
        co_await t.snap(name, 4);
    }
    t.app.take_photo();
    while (!t.app.idle()) co_await next_frame();
    co_await t.snap("19_photo_taken", 2);
    t.app.back();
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
        if (Control* fold = t.app.overlay.root.find("fold"))
            static_cast<Press*>(fold->find("tap"))->pressed();
        co_await t.snap(std::string(name) + "_open", 12);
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

    lay_alongside(t.sim().own(), t.sim().waters->faces().front());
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
