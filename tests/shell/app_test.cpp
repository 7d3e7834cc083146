/*
 * Runs the whole program headless, frame by frame, and checks what a trainee meets in it: the way
 * back from its screens, runs and their scores, photos, settings, the keys of the boards, and that
 * no controls or graphics objects pile up. ShellApp starts one engine and one app for the suite in
 * a temporary folder, so what a test changes is met by the next unless it is put back. Events wait
 * in the engine's queue until frame() runs, while run() steps the simulation alone. The last test
 * needs no program: it checks the geometry of the menu's view of a ship.
 */
#include "base/file.h"
#include "base/image.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/app.h"
#include "scenes/shell/pictures/debrief_plot.h"
#include "scenes/shell/shell_data.h"
#include "scenes/world/arguments.h"
#include "tests/temp_folder.h"
#include <SDL2/SDL_video.h>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <map>

namespace {

// Notes all that it is told.
struct Witness : ExerciseModule {
    // The calls in the order they come, each word followed by a blank. Frames are only counted, as
    // they would swamp the text.
    std::string log;
    int frames = 0;
    Handle<Control> panel;

    void start(const ExerciseStart&) override { log += "start "; }
    void frame(double) override { ++frames; }
    void refresh(Overlay& overlay) override
    {
        // Put into the slot only while the handle is empty, so further calls do not stack more
        // labels.
        if (!panel) panel = &overlay.put(Overlay::Slot::guide, ShellUI::label("Guide", 10));
    }
    void screen(Screen s) override { log += std::string(SCREEN(s)) + " "; }
    void settings(const ShellSettings&) override { log += "settings "; }
    // Writes into the record too, so a test can see whether a module's change reaches the debrief
    // that the desk keeps.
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
        // What the program keeps for its user goes to the temporary folder, away from the folder
        // of whoever runs the tests.
        s.folders.user = folder->path;
        std::string error;
        engine = Engine::start(s, error);
        ASSERT_TRUE(engine) << error;
        // Each frame counts as 1/30 s however long it really takes, so frame(30) is one second for
        // whatever moves by frames.
        engine->frame.fixed_dt = 1 / 30.0;
        engine->draws_3d = false;
        app = std::make_unique<App>(*engine);
        // Loading is waited for, but for no more than 3000 frames, 100 s by the fixed step, so a
        // start that hangs ends at the ASSERT.
        for (int i = 0; i < 3000 && app->at() != Screen::intro; ++i) frame();
        ASSERT_EQ(app->at(), Screen::intro);
    }
    // The app was built on the engine and goes before it; the folder goes last, when neither can
    // need it any more.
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
    // Waits for idle first, so that work still under way cannot change the screen after the menu
    // has been shown.
    static void menu()
    {
        while (!app->idle()) frame();
        app->show({.screen = Screen::menu});
        frame(2);
    }
    // Goes through the menu each time, so a test need not care where the last one ended, and
    // returns once loading is over. Without arguments it sails the exercise that is scored as
    // crossing_giveway.
    static void sail(ExerciseStart s = {})
    {
        menu();
        app->start(s);
        while (!app->idle()) frame();
        frame(2);
    }
    // Steps the simulation with no frame between. The boards have not looked yet when it returns,
    // which is why tests call frame() before they seek a key that depends on the time passed.
    static void run(double seconds)
    {
        for (double t = 0; t < seconds; t += Simulation::DT) app->world->sim.step();
    }
    // Counts the control itself and all below it: a leaf is 1, a parent with two leaves is 3.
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
    // Each go leads to one place, and to is where a single Escape must lead from there. The way in
    // matters as well as the screen: a briefing goes back to the menu, but to the list if it was
    // opened from the list.
    const struct {
        const char* from;
        std::function<void()> go;
        Screen to;
    } cases[] = {
        {"notice", [] { app->show({.screen = Screen::notice}); }, Screen::menu},
        {"menu, asks to quit", [] { menu(); }, Screen::menu},
        {"menu, with that question", [] { menu(), escape(); }, Screen::menu},
        {"cinema", [] { menu(), app->cinema(true); }, Screen::menu},
        {"list", [] { menu(), app->go({.screen = Screen::scenarios}); }, Screen::menu},
        {"briefing", [] { menu(), app->go({.screen = Screen::briefing}); }, Screen::menu},
        {"briefing, from the list",
            [] {
                menu(), app->go({.screen = Screen::scenarios}), frame(),
                    app->go({.screen = Screen::briefing});
            },
            Screen::scenarios},
        {"settings", [] { menu(), app->go({.screen = Screen::settings}); }, Screen::menu},
        {"about", [] { menu(), app->go({.screen = Screen::about}); }, Screen::menu},
        {"licences",
            [] {
                menu(), app->go({.screen = Screen::about}), frame(), app->go({.screen = Screen::licenses});
            },
            Screen::about},
        {"bridge", [] { sail(); }, Screen::pause},
        {"bridge, a gauge enlarged",
            [] { sail(), app->hud->strip.enlarge(AnalogGauge::Kind::gyro), frame(2); }, Screen::play},
        {"pause", [] { sail(), app->pause(); }, Screen::play},
        {"photo", [] { sail(), app->pause(), frame(), app->photo(); }, Screen::pause},
        {"settings, from the pause",
            [] { sail(), app->pause(), frame(), app->go({.screen = Screen::settings}); }, Screen::pause},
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
    // Not sail(), which would wait until loading is over: here Escape has to come while it lasts.
    app->start({.ship = {ShipType::tanker}});
    escape();
    while (!app->idle()) frame();
    EXPECT_EQ(app->at(), Screen::play);
}

TEST_F(ShellApp, AModuleTakesPartInARun)
{
    auto made = std::make_unique<Witness>();
    // The reference stays good after the move, as only the pointer changes hands. It ends with the
    // erase at the bottom of the test.
    Witness& witness = *made;
    app->modules.insert(app->modules.begin(), std::move(made));
    sail();
    run(40);
    frame(10);
    EXPECT_TRUE(witness.panel && witness.panel->shown());
    app->end_exercise();
    frame(2);
    // The menu stands first because sail() passes through it. The last two words are alike: one
    // comes from debrief(), the other from screen() with the name of the debrief screen.
    EXPECT_EQ(witness.log, "menu start play debrief debrief ");
    EXPECT_GE(witness.frames, 10);
    EXPECT_EQ(app->desk.debrief.prior_text, "witnessed");
    EXPECT_TRUE(app->desk.debrief.report);
    // The app is shared, so the witness, still first in the list, is taken out again.
    app->modules.erase(app->modules.begin());
}

TEST_F(ShellApp, ARunIsScoredOnceItIsWorthIt)
{
    sail();
    // 20 s are too few to be judged and lead back to the menu without a score; in the test above
    // 40 s were enough for a debrief with a report.
    run(20);
    app->end_exercise();
    EXPECT_EQ(app->at(), Screen::menu);
    EXPECT_FALSE(app->desk.scores.best("crossing_giveway"));

    sail();
    // The run lasts 150 + 700 + 420 = 1270 s. Ticks at 0, 120, 240 and so on up to 1200 make the
    // eleven that are counted below.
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
    // 120 frames are 4 s, in which the cursor must come from the start to the middle. So these
    // 1270 s play in about 8 s, and 10 s of track are allowed either way.
    frame(120);
    EXPECT_NEAR(plot.cursor_time(), std::lerp(time.low, time.high, 0.5), 10);

    // Until a hand takes the slider.
    const dvec2 middle = time.on_screen().at() + time.size() / 2.;
    engine->input.push({.kind = Event::Kind::press, .at = middle});
    frame();
    // The drag begins at the middle, where the cursor stands by now, and goes 40 to the left, so
    // the time must end below the half.
    engine->input.push({.kind = Event::Kind::drag, .at = middle - dvec2(40, 0)});
    frame();
    engine->input.push({.kind = Event::Kind::release, .at = middle - dvec2(40, 0)});
    frame();
    const double left_at = plot.cursor_time();
    EXPECT_LT(left_at, std::lerp(time.low, time.high, 0.5));
    // One more second would carry a playing cursor on by some 160 s of track. It must not move at
    // all.
    frame(30);
    EXPECT_EQ(plot.cursor_time(), left_at);

    app->restart();
    frame(3);
    EXPECT_EQ(app->at(), Screen::play);
    // Less than 1 s shows that a new run has begun: the old one stood at more than 21 minutes.
    EXPECT_LT(app->world->sim.time(), 1);
}

// Music under the menus, and none on the bridge.
TEST_F(ShellApp, TheMenusHaveMusic)
{
    const auto loudest = [] {
        frame(2);
        // Room for one second of sound: RATE moments with two channels each.
        std::vector<float> sound(2 * Mixer::RATE);
        // After some seconds the opening has rung out, and all has faded.
        for (int i = 0; i < 6; ++i) engine->mixer.mix(sound.data(), Mixer::RATE);
        return *std::ranges::max_element(sound);
    };
    menu();
    const float music = loudest();
    EXPECT_GT(music, 0.02);
    EXPECT_LT(music, 0.4);
    sail();
    EXPECT_LT(loudest(), 0.001);
}

TEST_F(ShellApp, TheInstructorStartsADrill)
{
    sail({.exercise = ShellData::index_of(ShellData::FREE_ID), .mode = Mode::free});
    app->pause(), frame(2);
    // Looks the button up at each use. A name that is not found stays null through the cast, which
    // the last check of this test relies on.
    auto key = [](const char* name) { return static_cast<Button*>(app->sheet(Sheet::screen).find(name)); };
    for (int i = 0; i < 5; ++i) key("drill_kind")->pressed();  // once round
    EXPECT_EQ(app->desk.session.drill, EmergencyKind::steering);
    // The sixth press goes one past the full round, from steering to blackout, so the drill that
    // starts must be the one chosen and not the one preset.
    key("drill_kind")->pressed();
    key("start_drill")->pressed();
    frame(2);
    EXPECT_EQ(app->at(), Screen::play);
    run(4);
    const Emergencies& emergency = app->world->sim.emergency;
    EXPECT_TRUE(emergency.active());
    EXPECT_EQ(emergency.spec.kind, EmergencyKind::blackout);
    app->pause(), frame(2);
    EXPECT_FALSE(key("start_drill"));  // one at a time
}

// A first score of nothing is counted, but it is no best.
TEST_F(ShellApp, AMissionNotBegunIsNoBest)
{
    sail({.exercise = ShellData::index_of("e_fire"), .mode = Mode::mission});
    run(240);
    frame(10);
    static_cast<Button*>(app->overlay.root.find("end_early"))->pressed();
    frame(2);
    ASSERT_EQ(app->at(), Screen::debrief);
    EXPECT_EQ(app->desk.debrief.score, 0);
    EXPECT_FALSE(app->desk.debrief.new_best);
    // An entry is there although no best was made: its count of runs shows that the try was noted.
    EXPECT_EQ(app->desk.scores.best("e_fire")->runs, 1);
}

// A photo of the paused exercise goes to the program's folder and to the trainee's pictures.
TEST_F(ShellApp, PhotosAreSaved)
{
    sail();
    app->pause(), frame(2);
    app->photo(), frame(2);
    // The second place for photos, set only here and inside the temporary folder, so the test
    // leaves nothing among real pictures.
    engine->folders.pictures = folder->path / "Pictures";
    app->take_photo();
    app->take_photo();  // pressed twice
    while (!app->idle()) frame();
    for (auto& place : {engine->folders.user / "photos", *engine->folders.pictures / "TARNE VARIVAZOD"}) {
        ASSERT_TRUE(std::filesystem::exists(place)) << place;
        const std::filesystem::directory_iterator photos(place);
        // Read before the count below: copies of a directory_iterator share their position, so
        // std::distance runs this one to its end as well.
        const auto photo = read_png(*read_file(photos->path()));
        ASSERT_TRUE(photo);
        EXPECT_EQ(photo->width, engine->view.size.x);
        // Two presses, one file: the second came before the program was idle again.
        EXPECT_EQ(std::distance(photos, {}), 1);
    }
}

// START says what is missing, and the briefing stays.
TEST_F(ShellApp, APortWithoutDataIsSaid)
{
    menu();
    const int exercise = ShellData::index_of("port_cebu");
    app->go({.screen = Screen::briefing, .exercise = exercise});
    // Swapped for a folder that does not exist, once the briefing is open. It is put back before
    // the first check, as the engine serves the later tests too.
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

// Every row of the settings changes something that can be seen or heard, and is there again after a restart.
TEST_F(ShellApp, EverySettingActsAndIsKept)
{
    // Gives back a function to be run later, because the table of cases is built before the
    // settings screen is open. The options of a row are its children, counted from 0.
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
    // Two such texts are compared, so one changed field is enough to tell them apart. A new
    // setting needs its effect added here or in look(), or its case fails.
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
    // Where the effect of a case shows. With nowhere, only the saved file is compared.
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
            // The wording is taken and not the number, as it changes with the units.
            return app->desk.debrief.report->closest.text;
        default:
            return "";
        }
    };
    // How each place looks with fresh settings. A look at sea means a whole new start, so it is
    // taken once for each place and then kept.
    std::map<Place, std::string> usual;

    // The option or value must differ from the default, or neither the file nor the effect changes
    // and the case fails.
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
        // Fresh settings at the same path for each case, so that the change of the last one cannot
        // pass for the effect of this one.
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
        // No key for saving was pressed: the change itself or leaving the screen by Escape must
        // have written the file.
        EXPECT_NE(*read_file(app->settings.path), file) << c.name;
        if (c.place != nowhere) {
            // look() goes to the place anew, so the setting has to hold through a start and not
            // just at the moment it is changed.
            EXPECT_NE(look(c.place), usual[c.place]) << c.name;
        }
    }
    app->settings = ShellSettings(false, app->settings.path);
    app->apply(false);
}

// As a hand does it, from the first key to the last.
TEST_F(ShellApp, TheBoardsWorkTheGear)
{
    // Presses a key by its words, with press and release at its middle. It takes the first button,
    // depth first, whose text matches exactly and which is shown and not disabled; a disabled one
    // counts as missing. The ASSERT then leaves only this lambda, and the test goes on with its
    // next line.
    const auto tap = [](std::string_view text) {
        frame(10);  // the boards look again
        // A std::function, since the search calls itself for the children.
        std::function<Control*(Control&)> seek = [&](Control& c) -> Control* {
            auto* key = dynamic_cast<Button*>(&c);
            if (key && key->text == text && key->shown() && !key->disabled) return key;
            for (auto& below : c.children())
                if (Control* found = seek(*below)) return found;
            return nullptr;
        };
        const Control* key = seek(app->overlay.root);
        ASSERT_TRUE(key) << text;
        const Rect r = key->on_screen();
        for (auto kind : {Event::Kind::press, Event::Kind::release})
            engine->input.push({.kind = kind, .at = r.at() + r.size() / 2.});
        frame(2);
    };
    // Takes the way off her at once, where the telegraph alone would leave her coasting.
    const auto stop = [] {
        Vessel& own = app->world->sim.own();
        own.telegraph = Telegraph::STOP, own.engine.run(Telegraph::STOP);
        own.stw = own.sway = own.vel_x = own.vel_y = 0;
    };
    Gear& gear = app->world->sim.gear;

    // Tugs, which push and pull, then lines to the quay, whose winches answer.
    sail({.exercise = ShellData::index_of("port_manila"), .mode = Mode::free});
    stop();
    tap("MAKE FAST · STBD");
    EXPECT_EQ(gear.tugs.side, 1);
    gear.tugs_make_fast(
        app->world->sim.own(), app->world->sim.env(), 1, true);  // without the minutes of waiting
    tap("◀\nPUSH");                                              // the first of them: the forward tug
    EXPECT_EQ(gear.tugs.tugs[Tugs::FWD].order, 0.5);
    tap("▶\nPULL");
    // PULL takes back the half that PUSH gave, so one press each way leaves the tug at 0 and not
    // yet pulling.
    EXPECT_EQ(gear.tugs.tugs[Tugs::FWD].order, 0);
    tap("LET\nGO");
    EXPECT_FALSE(gear.tugs.fast);

    // The anchor with a shackle more than advised, and home again.
    tap("▶");
    // The depth is taken where she stands. The tap before has already added the one shackle, hence
    // advised + 1 below.
    const int advised = Anchor::shackles_for(app->world->sim.env().depth(app->world->sim.own().pos()));
    tap("LET GO PORT");
    EXPECT_TRUE(gear.anchor.down);
    // Port is -1, as starboard was 1 for the tugs.
    EXPECT_EQ(gear.anchor.side, -1);
    EXPECT_NEAR(gear.anchor.target, (advised + 1) * Anchor::SHACKLE, 0.1);
    tap("HEAVE UP");
    EXPECT_TRUE(gear.anchor.heaving);
    gear.anchor.weigh();

    Vessel& own = app->world->sim.own();
    const BerthFace& face = app->world->sim.waters->faces().front();
    // Her middle goes half her beam and 1 m more out from the face: with a beam of 32 m that is 17
    // m, which leaves 1 m between side and quay. The face is in metres and place() takes nautical
    // miles, hence the division.
    own.place((face.centre + face.normal * (own.beam_m / 2 + 1)) / SimMath::NM, face.hdg_in);
    stop();
    tap("MAKE FAST · LINES");
    ASSERT_TRUE(gear.moorings.fast);
    tap("HV");  // all forward
    EXPECT_EQ(gear.moorings.lines[0].winch, Winch::heave);
    tap("LET GO ALL LINES");
    EXPECT_FALSE(gear.moorings.fast);

    // The anchor party, step by step.
    sail({.exercise = ShellData::index_of("m_anchor"), .mode = Mode::mission});
    // The order counts: each key has to be shown and enabled once the one before it was pressed,
    // or tap() does not find it.
    for (const char* key : {"STAND BY  •  ANCHOR", "BOWER  •  STBD", "WALK BACK"}) tap(key);
    run(9);
    tap("CHECK APPROACH");  // she is miles away
    EXPECT_FALSE(gear.anchor.down);
}

TEST_F(ShellApp, BuildsAheadWhileTheTraineeReads)
{
    menu();
    app->go({.screen = Screen::about});
    const size_t before = app->shelf->size();
    // Nobody asks for anything here, yet the shelf must grow. The sleep gives real time to work
    // done beside the frames, and 60000 rounds bound the wait at a minute or somewhat more.
    for (int i = 0; i < 60000 && app->shelf->size() == before; ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_GT(app->shelf->size(), before);
    app->back();
}

// How many textures and buffers there are on the graphics processor.
static int held_by_gl()
{
    using IsName = GLboolean (*)(GLuint);
    const auto is_texture = IsName(SDL_GL_GetProcAddress("glIsTexture"));
    const auto is_buffer = IsName(SDL_GL_GetProcAddress("glIsBuffer"));
    int n = 0;
    // Asks the driver about each name and not the engine, so an object the engine has lost track
    // of counts too. Textures and buffers are numbered apart, so one number can count twice. Names
    // from 20000 on are not seen.
    for (GLuint name = 1; name < 20000; ++name) n += is_texture(name) + is_buffer(name);
    return n;
}

// The wing is far from the middle of her: at four cables that makes degrees.
TEST_F(ShellApp, BearingsFromTheWingAreTrue)
{
    using namespace SimMath;
    sail();
    World& world = *app->world;
    Simulation& sim = world.sim;
    const Vessel& own = sim.own();
    for (int side : {1, -1}) {
        Vessel& other = sim.ships[1];
        // 0.4 miles are 741 m, 80 degrees off the bow on the side whose wing is to be used.
        other.place(own.pos() + vec_from_course(own.hdg + 80 * side, 0.4), own.hdg);
        sim.step();
        take_bearings(world, *app->hud, 1);
        EXPECT_EQ(world.outlook().wing, side);
        ASSERT_FALSE(sim.watch.bearings.entries.empty());

        const dvec3 eye = world.own_ship()->model().bridge->wing_eye;  // x to starboard, z aft
        // Her position is in miles, the eye in metres from her middle. To port, side makes the
        // distance along heading + 90 negative; z is subtracted because it counts aft while the
        // course vector points ahead.
        const dvec2 at = own.pos()
            + (vec_from_course(own.hdg + 90, side * eye.x) - vec_from_course(own.hdg, eye.z)) / NM;
        const double taken = sim.watch.bearings.entries.back().brg;
        EXPECT_NEAR(ang_diff(course_of(other.pos() - at), taken), 0, 0.3);
        // Shows that the place of the eye really counts: at 741 m, 3 degrees are some 39 m across
        // the line of sight, while the 0.3 allowed above are about 4 m.
        EXPECT_GT(std::abs(ang_diff(course_of(other.pos() - own.pos()), taken)), 3);
    }
}

TEST_F(ShellApp, NothingIsLeftBehind)
{
    auto round = [] {
        sail();
        app->pause(), frame(2);
        menu();
        for (int i = 0; i < 8; ++i) app->go({.screen = Screen::briefing}), frame(), app->back(), frame();
    };
    // Two rounds before the count, so that what is built once and then kept is already there.
    // After that the numbers must not change at all.
    round(), round();
    const int before = controls(), on_card = held_by_gl();
    // One control left behind in each round would show as 3, one for each briefing as 24.
    for (int i = 0; i < 3; ++i) round();
    EXPECT_EQ(controls(), before);
    EXPECT_EQ(held_by_gl(), on_card);
}

TEST_F(ShellApp, AHeldScreenIsDrawnOnceAndAgainWhenTheWindowHasLostIt)
{
    menu();
    for (Screen s : {Screen::scenarios, Screen::briefing, Screen::settings, Screen::about}) {
        app->go({.screen = s});
        // After a second in which nothing happens the engine must have stopped drawing.
        // uncovered() then tells it that the window has lost its picture, and it has to draw
        // again.
        frame(30);
        EXPECT_FALSE(engine->frame.draws()) << SCREEN(s);
        engine->input.uncovered();
        EXPECT_TRUE(engine->frame.draws());
        app->back();
    }
}

// From every side she stands in the part of the view that the menu leaves free.
TEST(MenuWorld, ShowsTheWholeShip)
{
    // Half of a view 40 degrees high, as a slope: a point at this slope from the line of sight
    // lies on the upper edge.
    const double half = std::tan(20 * SimMath::DEG);
    for (ShipSize ship : {ShipSize{225, 32.26, false}, {320, 60, false}, {230, 32.2, true}})
        for (double aspect : {0.55, 1., 1.78, 2.22, 2.65})
            for (double wide : {0., 1.})
                for (int step = 0; step < 24; ++step) {
                    const dvec2 orbit = orbit_at(step * SimMath::PI / 12);
                    const OrbitShot shot = frame_ship(ship, orbit.x, orbit.y, aspect, wide);
                    const double a = shot.yaw * SimMath::DEG, p = shot.pitch * SimMath::DEG;
                    // z points from the ship to the eye, so yaw and pitch of 0 give (0, 0, 1).
                    // With x to the right and cross(z, x) upward these are the axes of the
                    // picture.
                    const glm::dvec3 z{std::sin(a) * std::cos(p), std::sin(p), std::cos(a) * std::cos(p)};
                    const glm::dvec3 x = glm::normalize(glm::cross(glm::dvec3(0, 1, 0), z));
                    const glm::dvec3 eye = z * shot.dist + x * shot.shift.x + glm::cross(z, x) * shot.shift.y;
                    for (const glm::dvec3& point : outline(ship)) {
                        const glm::dvec3 d = point - eye;
                        // Measured in half pictures, so -1 and 1 are the edges. Across is divided
                        // by the aspect as well, because half belongs to the height.
                        const double depth = -dot(d, z), across = dot(d, x) / depth / half / aspect,
                                     up = dot(d, glm::cross(z, x)) / depth / half;
                        ASSERT_GT(depth, 20);
                        // The width runs from -1 to 1, so a limit of -0.28 keeps the left 36
                        // percent free, 0.72 of 2. With wide set only a narrow edge of about 4
                        // percent remains.
                        ASSERT_TRUE(across > (wide ? -0.91 : -0.28) && across < 0.95) << across;
                        // Leaves 11 percent of the height free above her and as much below.
                        ASSERT_TRUE(std::abs(up) < 0.78) << up;
                    }
                }
}
