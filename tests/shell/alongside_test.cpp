/*
 * Sails exercises in the whole program and checks the boards a trainee berths by: that none covers
 * another, that a tug's key keeps its place, that closing a gauge gives no order, which panels
 * stand together and that two fingers zoom. A test starts an exercise with sail(), brings the
 * vessel into a state of work by orders to the simulation, and reads the result back from the
 * controls or the view. Simulated time moves by run(), apart from the frames. World, gear and hud
 * belong to one program that the tests share.
 */
#include "scenes/shell/boards/overlay_rules.h"
#include "sim/guide/guide.h"
#include "sim/ship/placing.h"
#include "tests/shell/shell_app.h"
#include "tests/world/overlaps.h"

// Coming alongside with the whole program: what stands where, and what a hand there does.
namespace {

using Opened = HudState::View;
using Kind = Event::Kind;

struct AlongsideApp : ShellApp {
    static Simulation& sim() { return app->world->sim; }
    static Gear& gear() { return sim().gear; }
    static Hud& hud() { return *app->hud; }

    // The program outlives the single test, so a phone or a manoeuvring card left on would change
    // the layout that the next test measures. This runs after a failed ASSERT too.
    void TearDown() override
    {
        engine->phone = false;
        app->settings.manoeuvre = false;
    }
};

enum class Work { stopped, tugs, lines, anchor };

// Call it after sail(), as it works on the vessel of the running exercise. She is stopped in each
// case, and Work::stopped does no more than that. Work::lines takes the first berth face of the
// waters, so the port must have one.
void begin(Simulation& sim, Work work)
{
    Vessel& own = sim.own();
    stop_at_once(own);
    // The last argument makes the tugs fast at once, without the minutes of waiting.
    if (work == Work::tugs) sim.gear.tugs_make_fast(own, sim.env(), 1, true);
    if (work == Work::lines) {
        lay_alongside(own, sim.waters->faces().front());
        sim.order(LinesOrder{true});
    }
    if (work == Work::anchor) sim.order(AnchorOrder{1, 6});
}

}

TEST_F(AlongsideApp, NoBoardCoversWhatOneBerthsBy)
{
    struct Size {
        glm::ivec2 pixels;
        bool phone;
    };
    const Size windows[] = {{{2400, 1080}, true}, {{900, 420}, true}, {{1280, 720}, false},
        {{1920, 1080}, false}, {{2560, 1440}, false}, {{1000, 600}, false}, {{640, 300}, false}};
    // One sail for each kind of work, then 7 windows, 3 views and 3 places of the eye: 63 layouts
    // a run, 252 in all.
    for (Work work : {Work::stopped, Work::tugs, Work::lines, Work::anchor}) {
        sail({.exercise = ShellData::index_of("port_manila"), .mode = Mode::free});
        begin(sim(), work);
        sim().paused.set(Pause::menu);  // nobody comes by meanwhile
        for (const Size& w : windows) {
            for (Opened view : {Opened::none, Opened::radar, Opened::chart})
                for (int wing : {0, 1, -1}) {
                    hud().open(view);
                    if (wing)
                        hud().to_wing(wing);
                    else
                        hud().act(ToolKey::bridge);
                    look(w.pixels, w.phone);
                    const std::string where = fmt::format("{} x {}, work {}, view {}, wing {}", w.pixels.x,
                        w.pixels.y, int(work), int(view), wing);
                    EXPECT_EQ(overlaps(hud()), "") << where;
                    const HudPlace& boards = hud().places[HudPanel::right_column];
                    // With no view open and the eye on the bridge the right column must be there:
                    // an empty screen would have no overlaps either.
                    EXPECT_TRUE(boards.shown || view != Opened::none || wing) << where;
                    // On a phone the boards are not shrunk to fit: they stand at full size or not
                    // at all.
                    EXPECT_TRUE(!w.phone || !boards.shown || boards.scale == 1) << where;
                }
        }
        sim().paused.set(Pause::menu, false);
    }
}

// Whoever reads what the guide warns of, and then goes for a tug's key, finds it where it was.
TEST_F(AlongsideApp, TheTugsKeysStayWhereTheyAre)
{
    for (const glm::ivec2 window : {glm::ivec2(1280, 720), {1920, 1080}, {1280, 540}}) {
        sail({.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission});
        look(window, false);
        sim().order(TelegraphOrder{Telegraph::STOP});
        gear().tugs_make_fast(sim().own(), sim().env(), 1, true);
        // Looks the key up at each call, so its place is read from the overlay as it is now.
        const auto key = [] { return app->overlay.root.find("push_fwd")->on_screen().at(); };
        run(300), pass(0.6);
        const dvec2 before = key();
        bool warned = false;
        for (int i = 0; i < 30; ++i) {
            // The first round passes with the engine stopped, and 29 follow at dead slow, 435 s in
            // all, so the key is watched without a warning and with one.
            if (i == 1) sim().order(TelegraphOrder{Telegraph::DSLOW});  // too fast for the last cables
            run(15), pass(0.6);
            warned |= !app->desk.guide->warning.empty();
            ASSERT_EQ(key(), before) << window.x << " x " << window.y << ": " << app->desk.guide->hint;
        }
        // Had no round brought a warning, the key would have had nothing to move for.
        EXPECT_TRUE(warned);
    }
}

TEST_F(AlongsideApp, WhoeverTapsToCloseAGaugeGivesNoOrder)
{
    sail({.exercise = ShellData::index_of("port_manila"), .mode = Mode::free});
    begin(sim(), Work::stopped);
    frame(12);
    const dvec2 size = hud().root.size();
    int closed = 0;
    for (double y = 20; y < size.y; y += 90)
        for (double x = 20; x < size.x; x += 130) {
            // Enlarged again only where the last tap closed it, so each tap of the grid meets an
            // open gauge.
            if (!hud().strip.zoom()) hud().strip.enlarge(AnalogGauge::Kind::gyro), frame(2);
            finger(Kind::press, 1, {x, y}), finger(Kind::release, 1, {x, y});
            closed += !hud().strip.zoom();
            ASSERT_FALSE(gear().tugs.fast || gear().anchor.down) << x << ' ' << y;
            ASSERT_EQ(sim().own().telegraph, Telegraph::STOP) << x << ' ' << y;
            ASSERT_EQ(app->at(), Screen::play) << x << ' ' << y;
        }
    // Keeps the checks above from passing just because the gauge stayed open and swallowed the
    // taps.
    EXPECT_GT(closed, 60);
}

TEST_F(AlongsideApp, WhichPanelsStandTogether)
{
    sail({.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission});
    struct Case {
        const char* when;
        bool manoeuvre, list_open;
        HudState hud;
        const char* shown;  // card, end, guide: else they stand behind their tabs
    };
    // The signs are joined in the order c, e, g by the loop below. With the card off and no view
    // open, end and guide stand, which makes "eg"; a window of 1920 by 1080 has room for all
    // three.
    const Case cases[] = {
        {"as ever", false, false, {}, "eg"},
        {"by the card", true, false, {}, "c"},
        {"its list is read", true, true, {}, ""},
        {"radar", false, false, {.open = Opened::radar}, "e"},
        {"radar, who has the card", true, false, {.open = Opened::radar}, ""},
        {"room for all", true, false, {.view = {1920, 1080}}, "ceg"},
    };
    for (const Case& c : cases) {
        app->settings.manoeuvre = c.manoeuvre, app->desk.mission_open = c.list_open;
        const OverlayShows s = overlay_shows(c.hud, app->desk);
        std::string shown;
        for (auto [on, sign] : {std::pair(s.card, 'c'), {s.end, 'e'}, {s.guide, 'g'}})
            if (on) shown += sign;
        EXPECT_EQ(shown, c.shown) << c.when;
    }
}

// On the bridge, on a wing and in orbit
TEST_F(AlongsideApp, TwoFingersBringItNearer)
{
    sail({.exercise = ShellData::index_of(ShellData::FREE_ID), .mode = Mode::free});
    pass(0.5);
    // The fingers start 140 apart and are dragged to 490 and 770, 280 apart. Twice the spread
    // gives lens 2, or half the distance in orbit. Their middle is 630 before and after, so the
    // view must not have turned.
    const dvec2 a{560, 250}, b{700, 250};
    for (ToolKey from : {ToolKey::bridge, ToolKey::wing, ToolKey::orbit}) {
        hud().act(from);
        frame();
        const Outlook before = app->world->outlook();
        finger(Kind::press, 1, a), finger(Kind::press, 2, b);
        finger(Kind::drag, 1, a - dvec2(70, 0)), finger(Kind::drag, 2, b + dvec2(70, 0));
        finger(Kind::release, 1, a), finger(Kind::release, 2, b);
        const Outlook after = app->world->outlook();
        EXPECT_EQ(after.yaw, before.yaw);
        EXPECT_EQ(after.orbit_yaw, before.orbit_yaw);
        if (from == ToolKey::orbit)
            EXPECT_NEAR(after.orbit_dist, before.orbit_dist / 2, 1);
        else
            EXPECT_NEAR(after.lens, 2, 0.01);
    }
    // With one of them on the wheel the other looks round.
    hud().act(ToolKey::bridge);
    frame();
    const double yaw = app->world->outlook().yaw;
    finger(Kind::press, 1, hud().helm.on_screen().centre()), finger(Kind::press, 2, a);
    finger(Kind::drag, 2, a + dvec2(100, 0));
    EXPECT_NE(app->world->outlook().yaw, yaw);
    EXPECT_EQ(app->world->outlook().lens, 1);
    // Both are lifted, as a finger still down would go on into the next test.
    finger(Kind::release, 1, a), finger(Kind::release, 2, a);
}
