#include "scenes/kit/shell_ui.h"
#include "scenes/shell/app.h"
#include "scenes/shell/pictures/debrief_plot.h"
#include "scenes/shell/shell_data.h"
#include "tests/temp_folder.h"
#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// Notes all that it is told.
struct Witness : ExerciseModule {
    std::string log;
    int frames = 0;
    Handle<Control> panel;

    void start(const ExerciseStart&) override { log += "start "; }
    void frame(double) override { ++frames; }
    void refresh(Overlay& overlay) override
    {
        if (!panel) panel = &overlay.put(Overlay::Slot::guide, ShellUI::label("Guide", 10));
    }
    void screen(Screen s) override { log += std::string(SCREEN(s)) + " "; }
    void settings(const ShellSettings&) override { log += "settings "; }
    void debrief(DebriefRecord& r) override { log += "debrief ", r.prior_text = "witnessed"; }
};

// The whole program without a display. Nothing of the scene is drawn: that has pictures of its own.
struct ShellApp : testing::Test {
    static inline std::unique_ptr<TempFolder> folder;
    static inline std::unique_ptr<Engine> engine;
    static inline std::unique_ptr<App> app;

    static void SetUpTestSuite()
    {
        ShellUI::instant = true;
        folder = std::make_unique<TempFolder>();
        Engine::Settings s{.window = {.title = "test", .headless = true}};
        s.folders.user = folder->path;
        std::string error;
        engine = Engine::start(s, error);
        ASSERT_TRUE(engine) << error;
        engine->frame.fixed_dt = 1 / 30.0;
        engine->draws_3d = false;
        app = std::make_unique<App>(*engine);
        for (int i = 0; i < 3000 && app->at() != Screen::intro; ++i) frame();
        ASSERT_EQ(app->at(), Screen::intro);
    }
    static void TearDownTestSuite() { app.reset(), engine.reset(), folder.reset(); }

    static void frame(int n = 1)
    {
        for (int i = 0; i < n; ++i) engine->run_frame(*app);
    }
    static void escape()
    {
        engine->input.push({.kind = Event::Kind::key, .key = SDLK_ESCAPE});
        frame(2);
    }
    static void menu()
    {
        while (!app->idle()) frame();
        app->show({.screen = Screen::menu});
        frame(2);
    }
    static void sail(ExerciseStart s = {})
    {
        menu();
        app->start(s);
        while (!app->idle()) frame();
        frame(2);
    }
    static void run(double seconds)
    {
        for (double t = 0; t < seconds; t += Simulation::DT) app->world->sim.step();
    }
    static int controls(const Control& c)
    {
        int n = 1;
        for (auto& below : c.children()) n += controls(*below);
        return n;
    }
    static int controls()
    {
        int n = 0;
        for (Sheet s : {Sheet::hud, Sheet::overlay, Sheet::backdrop, Sheet::screen, Sheet::dialog,
                 Sheet::note, Sheet::card})
            n += controls(app->sheet(s));
        return n;
    }
};

}

TEST_F(ShellApp, EscapeLeadsBack)
{
    const struct {
        const char* from;
        std::function<void()> go;
        Screen to;
    } cases[] = {
        {"notice", [] { app->show({.screen = Screen::notice}); }, Screen::menu},
        {"menu, asks to quit", [] { menu(); }, Screen::menu},
        {"menu, with that question", [] { menu(), escape(); }, Screen::menu},
        {"cinema", [] { menu(), app->cinema(true); }, Screen::menu},
        {"briefing", [] { menu(), app->go({.screen = Screen::briefing}); }, Screen::menu},
        {"bridge", [] { sail(); }, Screen::pause},
        {"bridge, a gauge enlarged", [] { sail(), app->hud->strip.enlarge(AnalogGauge::Kind::gyro), frame(2); }, Screen::play},
        {"pause", [] { sail(), app->pause(); }, Screen::play},
        {"settings, from the pause", [] { sail(), app->pause(), frame(), app->go({.screen = Screen::settings}); }, Screen::pause},
        {"debrief", [] { sail(), run(40), app->end_exercise(); }, Screen::menu},
    };
    for (auto& c : cases) {
        c.go();
        frame(2);
        escape();
        fmt::print("{:28} {}\n", c.from, SCREEN(app->at()));
        EXPECT_EQ(app->at(), c.to) << c.from;
        EXPECT_FALSE(app->menu_sea.cinema);
    }
    // Behind the loading card it does nothing.
    menu();
    app->start({.ship = {ShipType::tanker}});
    escape();
    while (!app->idle()) frame();
    EXPECT_EQ(app->at(), Screen::play);
}

TEST_F(ShellApp, AModuleTakesPartInARun)
{
    auto made = std::make_unique<Witness>();
    Witness& witness = *made;
    app->modules.insert(app->modules.begin(), std::move(made));
    sail();
    run(40);
    frame(10);
    EXPECT_TRUE(witness.panel && witness.panel->shown());
    app->end_exercise();
    frame(2);
    EXPECT_EQ(witness.log, "menu start play debrief debrief ");
    EXPECT_GE(witness.frames, 10);
    EXPECT_EQ(app->desk.debrief.prior_text, "witnessed");
    EXPECT_TRUE(app->desk.debrief.report);
    app->modules.erase(app->modules.begin());
}

TEST_F(ShellApp, ARunIsScoredOnceItIsWorthIt)
{
    sail();
    run(20);
    app->end_exercise();
    EXPECT_EQ(app->at(), Screen::menu);
    EXPECT_FALSE(app->desk.scores.best("crossing_giveway"));

    sail();
    run(150);
    app->world->sim.order(CourseOrder{85});
    run(700);
    app->world->sim.order(CourseOrder{45});
    run(420);
    frame(10);
    Control* end = app->overlay.root.find("end_exercise");
    ASSERT_TRUE(end && end->shown());
    app->end_exercise();
    EXPECT_EQ(app->at(), Screen::debrief);
    EXPECT_TRUE(app->desk.debrief.new_best);
    EXPECT_EQ(app->desk.scores.best("crossing_giveway")->score, app->desk.debrief.score);

    // Its plot goes to the closest approach, and plays the run from its start.
    frame(2);
    Control& debrief = app->sheet(Sheet::screen);
    auto& time = dynamic_cast<Slider&>(*debrief.find("scrub"));
    auto& plot = dynamic_cast<DebriefPlot&>(*debrief.find("plot"));
    EXPECT_EQ(plot.cursor_time(), app->desk.debrief.track->t_last());
    EXPECT_EQ(plot.ticks().size(), 11u);  // every 2 min of 21
    dynamic_cast<Button&>(*debrief.find("to_cpa")).pressed();
    EXPECT_NEAR(plot.cursor_time(), app->desk.debrief.report->closest.t, time.step);
    dynamic_cast<Button&>(*debrief.find("play_track")).pressed();
    frame(120);
    EXPECT_NEAR(plot.cursor_time(), std::lerp(time.low, time.high, 0.5), 10);

    app->restart();
    frame(3);
    EXPECT_EQ(app->at(), Screen::play);
    EXPECT_LT(app->world->sim.time(), 1);
}

// START says what is missing, and the briefing stays.
TEST_F(ShellApp, APortWithoutDataIsSaid)
{
    menu();
    const int exercise = ShellData::index_of("port_cebu");
    app->go({.screen = Screen::briefing, .exercise = exercise});
    const auto data = std::exchange(engine->folders.data, folder->path / "nowhere");
    app->start({.exercise = exercise});
    app->start({.exercise = exercise});  // pressed twice
    while (!app->idle()) frame();
    frame(2);
    engine->folders.data = data;
    EXPECT_EQ(app->at(), Screen::briefing);
    const Control* note = app->sheet(Sheet::note).children().at(0).get();
    EXPECT_TRUE(note->shown());
    EXPECT_FALSE(note->children().at(0)->canvas().texts().empty());
}

TEST_F(ShellApp, ASettingActsAtOnceAndIsSavedWhenTheScreenIsLeft)
{
    menu();
    app->go({.screen = Screen::settings});
    frame(2);
    auto* light = dynamic_cast<Slider*>(app->sheet(Sheet::screen).find("radar_light"));
    ASSERT_TRUE(light);
    light->set(0);
    EXPECT_EQ(app->hud->radar_light, 0.3);  // never dark
    escape();
    ShellSettings stored(false, app->settings.path);
    stored.load();
    EXPECT_EQ(stored.radar_light, 0.3);
}

TEST_F(ShellApp, NothingIsLeftBehind)
{
    auto round = [] {
        sail();
        app->pause(), frame(2);
        menu();
        for (int i = 0; i < 8; ++i) app->go({.screen = Screen::briefing}), frame(), app->back(), frame();
    };
    round();
    const int before = controls();
    for (int i = 0; i < 3; ++i) round();
    EXPECT_EQ(controls(), before);
}

// From every side she stands in the part of the view that the menu leaves free.
TEST(MenuWorld, ShowsTheWholeShip)
{
    const double half = std::tan(20 * SimMath::DEG);
    for (ShipSize ship : {ShipSize{225, 32.26, false}, {320, 60, false}, {230, 32.2, true}})
        for (double aspect : {0.55, 1., 1.78, 2.22, 2.65})
            for (double wide : {0., 1.})
                for (int step = 0; step < 24; ++step) {
                    const dvec2 orbit = orbit_at(step * SimMath::PI / 12);
                    const OrbitShot shot = frame_ship(ship, orbit.x, orbit.y, aspect, wide);
                    const double a = shot.yaw * SimMath::DEG, p = shot.pitch * SimMath::DEG;
                    const glm::dvec3 z{std::sin(a) * std::cos(p), std::sin(p), std::cos(a) * std::cos(p)};
                    const glm::dvec3 x = glm::normalize(glm::cross(glm::dvec3(0, 1, 0), z));
                    const glm::dvec3 eye = z * shot.dist + x * shot.shift.x + glm::cross(z, x) * shot.shift.y;
                    for (const glm::dvec3& point : outline(ship)) {
                        const glm::dvec3 d = point - eye;
                        const double depth = -dot(d, z), across = dot(d, x) / depth / half / aspect,
                                     up = dot(d, glm::cross(z, x)) / depth / half;
                        ASSERT_GT(depth, 20);
                        ASSERT_TRUE(across > (wide ? -0.91 : -0.28) && across < 0.95) << across;
                        ASSERT_TRUE(std::abs(up) < 0.78) << up;
                    }
                }
}
