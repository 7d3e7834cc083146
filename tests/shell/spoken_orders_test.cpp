#include "scenes/crew/mic_key.h"
#include "scenes/crew/mic_practice.h"
#include "scenes/instruments/hud_key.h"
#include "sim/speech/scripted_recogniser.h"
#include "tests/shell/shell_app.h"

// The whole way of a spoken order, from the key to the helmsman. A script speaks.
namespace {

struct SpokenOrder : ShellApp {
    static inline ScriptedRecogniser ears;

    static Simulation& sim() { return app->world->sim; }
    static const HelmOrders& helmsman() { return sim().watch.helmsman; }
    static Control* find(std::string_view name) { return app->overlay.root.find(name); }
    static MicKey& mic() { return static_cast<MicKey&>(*find("mic_key")); }

    void SetUp() override
    {
        ears = {};
        app->desk.ears = &ears;
        app->settings = ShellSettings(false, folder->path / "settings.cfg");
        app->settings.mic_checked = true, app->settings.mic_reference = 0.5;
        sail({.exercise = ShellData::index_of(ShellData::FREE_ID), .mode = Mode::free});
        sim().order(RudderOrder{0});
        pass(0.4);
    }
    void TearDown() override { app->desk.ears = nullptr; }

    static void tap_mic() { mic().pressed(), mic().released(); }
    static void say(std::string words, double conf = 0.96)
    {
        ears.says.push_back({.words = std::move(words), .conf = conf});
        tap_mic();
        pass(4.7);
    }
    static bool offers(std::string_view key) { return find(key) && find(key)->shown(); }
    static void press(std::string_view key)
    {
        ASSERT_TRUE(offers(key)) << key;
        static_cast<HudKey*>(find(key))->tapped();
        pass(0.1);
    }
};

}

TEST_F(SpokenOrder, IsCarriedOutAtOnceAndCanBeTakenBack)
{
    say("starboard ten");
    ASSERT_TRUE(helmsman().wheel);
    EXPECT_EQ(helmsman().wheel->order, (HelmOrder{HelmOrder::Kind::wheel, 10}));
    press("UNDO");
    EXPECT_EQ(helmsman().wheel->order, HelmOrder{});
    say("steady as she goes");
    const double course = *helmsman().wheel->course;
    say("starboard ten");
    sim().own().hdg += 5;  // she turns quickly
    press("UNDO");
    EXPECT_EQ(helmsman().wheel->course, course);
    say("half ahead");
    pass(2.0);
    EXPECT_EQ(sim().own().telegraph, Telegraph::HALF);

    // What the officer saw when he gave it no longer holds.
    const size_t given = helmsman().given.size();
    ears.says.push_back({.words = "port twenty"});
    tap_mic();
    pass(0.1);
    sim().order(TelegraphOrder{Telegraph::SLOW});
    pass(4.3);
    EXPECT_EQ(helmsman().given.size(), given);
}

// While he speaks the telegraph takes the order before, or the helmsman changes over from the autopilot.
TEST_F(SpokenOrder, FollowsAnotherAtOnce)
{
    sim().order(CourseOrder{0});
    const char* orders[] = {"starboard ten", "half ahead", "port five"};
    for (const char* order : orders) ears.says.push_back({.words = order});
    for (size_t n = 1; n <= std::size(orders); ++n) {
        tap_mic();
        for (int i = 0; i < 50 && helmsman().given.size() < n; ++i) pass(0.1);
        ASSERT_EQ(helmsman().given.size(), n);
    }
    pass(4.0);
    EXPECT_EQ(sim().own().telegraph, Telegraph::HALF);
    EXPECT_EQ(helmsman().wheel->order, (HelmOrder{HelmOrder::Kind::wheel, -5}));
}

TEST_F(SpokenOrder, IsCheckedThenAppliedOrPutRightByHand)
{
    app->settings.voice_direct = false, app->apply(false);
    say("starboard twenty");
    EXPECT_TRUE(helmsman().given.empty());
    press("CHECK  ·  STARBOARD 20°");
    press("APPLY  ·  STARBOARD 20°");  // a double tap
    EXPECT_TRUE(helmsman().given.empty());
    pass(0.5);
    press("APPLY  ·  STARBOARD 20°");
    EXPECT_EQ(helmsman().given.back().text, "Starboard twenty.");

    say("steer zero four eight");
    press("orders");  // reads EDIT now
    for (const char* digit : {"3", "6", "1", "3", "6", "0"}) press(digit);
    EXPECT_TRUE(offers("CHECK  ·  STEER 000°"));
    sim().order(TelegraphOrder{Telegraph::HALF});
    pass(0.1);
    EXPECT_FALSE(offers("CHECK  ·  STEER 000°"));
}

TEST_F(SpokenOrder, HandsFreeListensAgainAndAgain)
{
    app->settings.hands_free = true, app->apply(false);
    ears.says = {{.words = "port five"}, {.words = "half ahead"}};
    tap_mic();
    pass(40.0);
    ASSERT_EQ(helmsman().given.size(), 2u);
    EXPECT_EQ(mic().state(), MicKey::State::listening);
    tap_mic();
    pass(1.0);
    EXPECT_EQ(mic().state(), MicKey::State::idle);
    tap_mic();
    pass(0.1);
    static_cast<HudKey*>(find("orders"))->tapped();  // the panel takes the key's place
    pass(0.1);
    EXPECT_FALSE(mic().armed);
}

TEST_F(SpokenOrder, TheFirstIsPractised)
{
    ShellSettings& s = app->settings;
    Control& cards = app->sheet(Sheet::dialog);
    const auto key = [&](const char* name) { static_cast<Press*>(cards.find(name))->pressed(), pass(0.1); };
    s.mic_checked = false;
    tap_mic();
    pass(0.1);
    EXPECT_TRUE(sim().paused);
    key("later");
    EXPECT_FALSE(sim().paused || s.mic_checked);

    tap_mic();
    pass(0.1);
    for (auto [words, loud, shape] :
        {std::tuple("port five", 4., '2'), {"starboard ten", 7., 'a'}, {"full ahead", 1., '5'}}) {
        ears.says.push_back({.words = words, .loud = loud, .pattern = std::string(192, shape)});
        key("speak");
        pass(4.7);
    }
    EXPECT_TRUE(s.mic_checked);
    EXPECT_EQ(s.mic_port_pattern, std::string(192, '2'));
    EXPECT_EQ(s.mic_starboard_pattern, std::string(192, 'a'));
    EXPECT_NEAR(s.mic_reference, 0.5, 0.06);  // of the second loudest
    key("speak");
    EXPECT_FALSE(sim().paused);
    EXPECT_TRUE(helmsman().given.empty());
}

TEST_F(SpokenOrder, PractisedWithoutAShip)
{
    MicPractice& card = app->sheet(Sheet::screen).make<MicPractice>(app->desk);
    const auto practise = [&](const char* words) {
        ears.says.push_back({.words = words});
        card.practise();
        for (int i = 0; i < 140; ++i) card.tick(1 / 30.);
        return card.answer().substr(0, 5);
    };
    card.next(), card.next();
    EXPECT_EQ(card.phrase(), "Oh four eight");
    EXPECT_EQ(practise("steer zero four eight"), "Match");
    EXPECT_NE(practise("steer zero four nine"), "Match");
    card.review();
    EXPECT_EQ(card.phrase(), "Oh four eight");
    card.mix();
    EXPECT_TRUE(card.phrase().starts_with("Steer "));
    EXPECT_NE(card.phrase(), "Steer zero four eight");
    app->sheet(Sheet::screen).take(card);
}
