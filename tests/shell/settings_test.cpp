#include "base/file.h"
#include "base/key_file.h"
#include "engine/platform/facts.h"
#include "tests/shell/shell_app.h"
#include <fmt/format.h>
#include <map>

// Every row of the settings changes something that can be seen or heard, and is there again after a restart.
TEST_F(ShellApp, EverySettingActsAndIsKept)
{
    const auto turn = [](const char* name, size_t option) {
        return [=] {
            Control* row = app->sheet(Sheet::screen).find(name);
            ASSERT_TRUE(row) << name;
            static_cast<Button&>(*row->children().at(option)).pressed();
        };
    };
    const auto slide = [](const char* name, double to) {
        return [=] {
            auto* slider = dynamic_cast<Slider*>(app->sheet(Sheet::screen).find(name));
            ASSERT_TRUE(slider) << name;
            slider->set(to);
        };
    };
    const auto effect = [] {  // all that settings may change, in a text
        Hud& hud = *app->hud;
        Mixer& m = engine->mixer;
        return fmt::format("{} {} {} | {} {} {} | {} {} {} {} | {} {} | {} {} {}",
            int(app->world->plan.water), int(engine->frame.cap), hud.frame_rate.visible,
            m[Bus::master].gain_db, m[Bus::master].mute, m[Bus::sim].gain_db, int(hud.state.layout),
            hud.radar_light, hud.chart_light, hud.toolbar.auto_hide_sec, app->world->swipe_invert,
            app->world->track_aid, app->world->sim.watch.fog_auto, app->world->sim.emergency.armed(),
            m[Bus::music].gain_db);
    };
    const auto at_sea = [&](const char* exercise) {
        sail({.exercise = ShellData::index_of(exercise), .mode = Mode::free});
        return effect();
    };
    enum Place { open_sea, in_fog, on_menu, in_debrief, nowhere };
    const auto look = [&](Place place) -> std::string {
        switch (place) {
        case open_sea:
            return at_sea("free");
        case in_fog:
            return at_sea("fog");
        case on_menu:
            menu();
            return effect() + (app->sheet(Sheet::screen).find("daily_bread") ? " verse" : "");
        case in_debrief:
            sail({.exercise = ShellData::index_of("traffic")});
            run(40);
            app->end_exercise();
            return app->desk.debrief.report->closest.text;
        default:
            return "";
        }
    };
    std::map<Place, std::string> usual;

    const struct {
        const char* name;
        std::function<void()> change;
        Place place;
    } cases[] = {
        {"Graphics quality", turn("Graphics quality", 0), open_sea},
        {"FPS limit", turn("FPS limit", 0), open_sea}, {"Battery saver", turn("Battery saver", 1), open_sea},
        {"Show FPS", turn("Show FPS", 1), open_sea}, {"Mute", turn("Mute", 1), open_sea},
        {"Master volume", slide("master_vol", 0.4), open_sea},
        {"Effects volume", slide("effects_vol", 0.4), open_sea},
        {"Menu music", slide("music_vol", 0.2), on_menu},
        {"Bridge layout", turn("Bridge layout", 2), open_sea}, {"Auto-hide", turn("Auto-hide", 1), open_sea},
        {"Radar brightness", slide("radar_light", 0), open_sea},
        {"Chart brightness", slide("chart_light", 0), open_sea},
        {"Track & turn predictor", turn("Track & turn predictor", 2), open_sea},
        {"Auto fog signal", turn("Auto fog signal", 1), in_fog},
        {"Emergency drills", turn("Emergency drills", 1), open_sea},
        {"Invert swipe", turn("Invert swipe", 1), open_sea}, {"Units", turn("Units", 1), in_debrief},
        {"Daily Bread at Sea", turn("Daily Bread at Sea", 0), on_menu},
        {"Skip intro", turn("Skip intro", 1), nowhere},  // which acts at the next start
    };
    for (auto& c : cases) {
        const ShellSettings fresh(false, app->settings.path);
        app->settings = fresh;
        app->apply(false);
        if (!usual.contains(c.place)) usual[c.place] = look(c.place);
        const std::string file = *read_file(app->settings.path);
        menu();
        app->go({.screen = Screen::settings});
        frame(2);
        c.change();
        escape();
        EXPECT_NE(*read_file(app->settings.path), file) << c.name;
        if (c.place != nowhere) {
            EXPECT_NE(look(c.place), usual[c.place]) << c.name;
        }
    }
    app->settings = ShellSettings(false, app->settings.path);
    app->apply(false);
}

TEST_F(ShellApp, TheFogSignalThatIsSwitchedOnInFogSounds)
{
    for (const char* exercise : {"fog", "headon"}) {
        sail({.exercise = ShellData::index_of(exercise)});
        app->pause(), app->go({.screen = Screen::settings}), frame();
        const auto turn = [](size_t option) {
            auto& row = *app->sheet(Sheet::screen).find("Auto fog signal");
            static_cast<Button&>(*row.children().at(option)).pressed();
        };
        EXPECT_FALSE(app->world->sim.watch.fog_auto);
        turn(1);
        EXPECT_EQ(app->world->sim.watch.fog_auto, exercise == std::string_view("fog"));
        for (double vis : {1., 0.}) {  // fog that comes later, and passes
            app->world->sim.weather = {}, app->world->sim.base_vis = vis, run(1);
            EXPECT_EQ(app->world->sim.watch.fog_auto, vis > 0);
        }
        app->world->sim.base_vis = 1, run(1), turn(0);
        EXPECT_FALSE(app->world->sim.watch.fog_auto);
        app->world->sim.order(FogSignalOrder{true}), turn(0);  // by hand it is his own
        EXPECT_TRUE(app->world->sim.watch.fog_auto);
    }
}

TEST_F(ShellApp, DrillsAreSwitchedInMidExercise)
{
    for (const char* exercise : {"free", "headon"}) {
        const bool free = exercise == std::string_view("free");
        sail({.exercise = ShellData::index_of(exercise), .mode = free ? Mode::free : Mode::scenario});
        app->pause(), app->go({.screen = Screen::settings}), frame();
        for (size_t option : {1, 0}) {
            auto& row = *app->sheet(Sheet::screen).find("Emergency drills");
            static_cast<Button&>(*row.children().at(option)).pressed();
            EXPECT_EQ(app->world->sim.emergency.armed(), free && option);
        }
    }
}

// After two interrupted sessions a phone draws what it can bear, and its owner can change that.
TEST_F(ShellApp, APhoneComesBackFromSafeMode)
{
    MobileSession& phone = app->graphics.session;
    const auto settings = [] {
        app->show({.screen = Screen::settings});
        frame(2);
        return &app->sheet(Sheet::screen);
    };
    const auto press = [](const char* name) {
        auto* key = dynamic_cast<Button*>(app->sheet(Sheet::screen).find(name));
        ASSERT_TRUE(key) << name;
        key->pressed();
        frame(2);
    };
    menu();
    EXPECT_FALSE(settings()->find("copy_report"));
    app->settings.quality = GraphicsLevel::high;
    phone.start(false, {}, engine->view.size);
    phone.safe = true;
    app->apply(false);
    EXPECT_EQ(app->world->plan.water, 0);
    EXPECT_FALSE(settings()->find("Graphics quality"));
    press("copy_report");
    EXPECT_EQ(std::ranges::count(clipboard(), '\n'), 14);
    EXPECT_NE(clipboard().find("Safe Mode: true"), std::string::npos);

    press("restore_graphics");
    EXPECT_GT(app->world->plan.water, 0);
    EXPECT_TRUE(app->sheet(Sheet::screen).find("Graphics quality"));

    engine->input.low_memory();
    frame(2);
    EXPECT_EQ(app->world->plan.water, 0);
    press("restore_graphics");  // but only after a restart
    EXPECT_TRUE(app->sheet(Sheet::screen).find("restore_graphics"));

    phone = MobileSession(phone.path);
    app->settings = ShellSettings(false, app->settings.path);
    app->apply(false);
}

// What can be read of it takes its place, so that the next start has nothing to tell.
TEST_F(ShellApp, ADamagedFileIsPutRightAtTheStart)
{
    TempFolder other;
    const auto before = std::exchange(engine->folders.user, other.path);
    const auto heard = ShellUI::feedback;
    for (const char* file : {"settings.cfg", "scores.cfg", "progress.cfg"}) {
        ASSERT_TRUE(write_file(other / file, "[headon]\nscore=80\nda"));
        const App next(*engine, nullptr, true);
        EXPECT_EQ(KeyFile().load(other / file), KeyFile::Loaded::read) << file;
        EXPECT_TRUE(std::filesystem::exists((other / file) += ".bad")) << file;
    }
    EXPECT_EQ(Scores{other / "scores.cfg"}.best("headon")->score, 80);
    engine->folders.user = before, ShellUI::feedback = heard;
}
