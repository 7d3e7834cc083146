#include "scenes/shell/assessment.h"
#include "scenes/shell/tour/stops.h"

// A new career, one under way, and the highest rank.
Task stop_career(Tour& t)
{
    const CareerFile own = t.app.desk.career;
    CareerFile& file = t.app.desk.career;
    const std::string today = Calendar::key_of(t.app.desk.exercises.today());
    const int day = Calendar::day_number(t.app.desk.exercises.today());
    file.path = t.app.engine.folders.user / "tour_progress.cfg";
    std::error_code error;
    const auto look = [&](const char* menu, const char* screen) -> Task {
        t.app.show({.screen = Screen::menu});
        co_await t.snap(menu, 8);
        co_await t.show(Screen::career);
        co_await t.snap(screen);
    };
    std::filesystem::remove(file.path, error);
    co_await look("27_career_card_new", "27_career_new");

    const auto sail = [&](Career& c) {
        for (int i = 1; i <= 9; ++i)
            c.daily[Calendar::key_of(Calendar::from_day(day - i))] = i == 4 ? 52 : 80;
        c.daily[today] = 74;
        for (auto id : {"first_watch", "tutorial", "daily_first", "night_owl", "fog_bound"})
            c.unlock(id, today);
        c.points = 412;
        c.history = {{today, "Crossing: give way", 10}, {today, "Trial: turn_s", 5},
            {today, "Daily challenge " + today, 22}, {today, "Fog: vessel forward of the beam", 27}};
    };
    if (file.edit(sail)) co_await look("27_career_card", "27_career");
    const auto master = [&](Career& c) {
        c.points = 1874;
        for (auto& a : achievements()) c.unlock(a.id, today);
    };
    if (file.edit(master)) co_await look("27_career_card_master", "27_career_master");
    std::filesystem::remove(file.path, error);
    file = own;
    t.app.show({.screen = Screen::menu});
}

// From set-up to certificate, with a name of the widest letters at the end.
Task stop_assess(Tour& t)
{
    co_await t.show(Screen::scenarios);
    co_await t.snap("42_assessment_list");
    co_await t.show(Screen::assess);
    co_await t.snap("42_assessment_setup");
    begin_assessment(t.app.desk, "Łukasz Žižka-Ñúñez", 3, 246810);
    const std::shared_ptr<Assessment> a = t.app.desk.assessment;
    while (!a->done()) {
        while (!t.app.idle() || t.app.at() != Screen::play) co_await next_frame();
        t.sail(150);
        t.turn(40);
        while (!t.sim().watch.recorder.complete() && !t.sim().paused) t.sail(10);
        if (a->results.empty()) co_await t.snap("43_assessment_play", 12);
        t.app.end_exercise();
        co_await next_frame();
        if (a->results.size() == 1) co_await t.snap("43_assessment_debrief");
        start_leg(t.app.desk);
    }
    co_await t.snap("43_assessment_last_debrief");
    t.app.show({.screen = Screen::assess_result});
    co_await t.snap("44_certificate", 4);
    a->name = std::string(40, 'W');
    t.app.show({.screen = Screen::assess_result});
    co_await t.snap("44_certificate_wide", 4);
    a->saved = DeviceSave::SaveResult{};
    t.app.show({.screen = Screen::assess_result, .still = false});
    co_await t.snap("44_certificate_not_saved", 4);
}
