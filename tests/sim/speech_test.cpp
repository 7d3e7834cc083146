#include "sim/speech/scripted_recogniser.h"
#include "sim/speech/sound_pattern.h"
#include "sim/speech/speech_input.h"
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <limits>

using Why = SpeechReading::Why;
using State = SpeechInput::State;

namespace {

struct Shown {
    std::string words;
    double lasts = 0.4;  // s until the next ones, or the end
};

// An officer at the MIC key. Keeps what he is told: "order", "again", "missing", "denied" or "failed -2".
struct Officer : SpeechInput::Listener {
    ScriptedRecogniser engine;
    SpeechInput input{&engine, *this};
    std::vector<std::string> told;

    void order(const HelmOrder&, const std::string&) override { told.push_back("order"); }
    void not_understood(Why, const std::string&) override { told.push_back("again"); }
    void offline_missing() override { told.push_back("missing"); }
    void denied() override { told.push_back("denied"); }
    void failed(int code, const std::string&) override { told.push_back(fmt::format("failed {}", code)); }

    void wait(double seconds)
    {
        for (; seconds > 1e-6; seconds -= 0.05) input.tick(0.05);
    }
    void begin()  // a tap, and the microphone is open
    {
        input.press(0), input.release(0);
        wait(0.3);
    }
    void show(const std::vector<Shown>& partials)
    {
        for (const Shown& s : partials) {
            engine.listener->partial(s.words);
            wait(s.lasts);
        }
    }
    const SpeechReading& hears(const std::vector<Shown>& partials, const Heard& last)
    {
        begin();
        show(partials);
        engine.listener->result(last);
        return input.last;
    }
};

std::vector<Shown> growing(const std::string& text)
{
    std::vector<Shown> all;
    for (size_t at = text.find(' ');; at = text.find(' ', at + 1)) {
        all.push_back({text.substr(0, at), 0.3});
        if (at == text.npos) return all;
    }
}

std::string said(const std::optional<HelmOrder>& o)
{
    return o ? order_text(*o) : "";
}

}

TEST(SpeechInput, ATapListensUntilHeHasSpoken)
{
    Officer o;
    o.engine.says = {{"starboard ten"}};
    o.input.press(7), o.input.release(7.2);
    o.wait(0.1);
    EXPECT_EQ(o.input.state(), State::listening);
    EXPECT_FALSE(o.input.ready_to_speak());
    o.wait(3);
    EXPECT_EQ(o.told, std::vector<std::string>{"order"});
    EXPECT_EQ(said(o.input.last.order), "Starboard ten.");
    EXPECT_TRUE(o.input.last.direct);
    EXPECT_EQ(o.input.state(), State::idle);
    EXPECT_GT(o.input.heard().peak, 0.5);
}

TEST(SpeechInput, AHeldKeyEndsWhenItIsReleased)
{
    Officer o;
    o.engine.says = {{"half ahead"}};
    o.input.press(0);
    o.wait(1.5);
    EXPECT_EQ(o.input.heard().partial, "half ahead");
    o.input.release(1.5);
    EXPECT_EQ(o.input.state(), State::thinking);
    o.wait(0.2);
    EXPECT_EQ(said(o.input.last.order), "Half ahead.");
}

TEST(SpeechInput, EveryListeningHasOneEnd)
{
    using Act = void (*)(Officer&);
    const std::tuple<const char*, Act, std::vector<std::string>> cases[] = {
        {"nobody speaks", [](Officer& o) { o.begin(), o.wait(10); }, {"again"}},
        {"a second tap", [](Officer& o) { o.begin(), o.input.press(1), o.wait(1); }, {"again"}},
        {"a second tap before it is ready",
            [](Officer& o) { o.input.press(0), o.input.release(0), o.input.press(1), o.wait(30); }, {}},
        {"released before it is ready",
            [](Officer& o) {
                o.engine.says = {{"midships"}}, o.input.press(0), o.input.release(0.5), o.wait(4);
            },
            {"order"}},
        {"cancelled", [](Officer& o) { o.begin(), o.input.cancel(), o.wait(30); }, {}},
        {"never ready", [](Officer& o) { o.input.press(0), o.engine.listener = nullptr, o.wait(26); },
            {"failed -3"}},
        {"never answers",
            [](Officer& o) { o.begin(), o.engine.listener = nullptr, o.input.release(1, true), o.wait(5); },
            {"failed -2"}},
        {"microphone taken away", [](Officer& o) { o.begin(), o.engine.listener->error(3); }, {"failed 3"}},
        {"no permission after all", [](Officer& o) { o.begin(), o.engine.listener->error(9); }, {"denied"}},
        {"no English", [](Officer& o) { o.begin(), o.engine.listener->error(12), o.wait(5); }, {"missing"}},
        {"asked and refused",
            [](Officer& o) { o.engine.allowed = false, o.input.press(0), o.input.permission_answer(false); },
            {"denied"}},
        {"asked, no answer", [](Officer& o) { o.engine.allowed = false, o.input.press(0), o.wait(31); },
            {"denied"}},
        {"asked and granted",
            [](Officer& o) {
                o.engine.allowed = false, o.engine.says = {{"steady"}}, o.input.press(0), o.wait(2),
                o.engine.allowed = true, o.wait(5);
            },
            {"order"}},
        {"no recogniser", [](Officer& o) { o.engine.present = false, o.input.press(0), o.wait(5); }, {}},
    };
    for (const auto& [name, act, told] : cases) {
        Officer o;
        act(o);
        EXPECT_EQ(o.told, told) << name;
        EXPECT_EQ(o.input.state(), State::idle) << name;
    }
}

// What an utterance given up still has to say is no part of the next one.
TEST(SpeechInput, LateWordsAreIgnored)
{
    Officer o;
    o.begin();
    auto& late = *o.engine.listener;
    o.input.cancel();
    late.result({"hard a port", 1});
    o.input.press(5);
    late.partial("hard a port"), late.result({"hard a port", 1});
    EXPECT_TRUE(o.told.empty());
    EXPECT_TRUE(o.input.heard().trace.empty());
}

TEST(SpeechInput, DirectOrders)
{
    const std::vector<Shown> port_ten = growing("port ten");
    struct Case {
        std::vector<Shown> partials;
        Heard last;
        std::string given, offered;    // as it is
        std::string careful = "same";  // what he who wants to be asked is given
        Why why = Why::none;
    };
    const Case cases[] = {
        {port_ten, {"port ten", 0.8}, "Port ten.", "", "Port ten."},
        {port_ten, {"port ten", 0.65}, "Port ten.", "", ""},
        {port_ten, {"port ten", 0.15}, "", "", "", Why::low},
        {port_ten, {"port ten", std::numeric_limits<double>::quiet_NaN()}, "", "", "", Why::low},
        {port_ten, {"port ten no", 0.9}, "", "", "", Why::conflict},
        {{{"four"}, {"four ten"}}, {"four ten", 0.9}, "", "Port ten.", "", Why::low},
        {{{"starboard"}, {"port ten"}}, {"port ten", 0.96}, "", "Port ten.", "", Why::low},
        {{{"no"}, {"port"}, {"port ten"}}, {"port ten", 0.96}, "", "Port ten.", "", Why::low},
        {{{"half astern", 0.5}, {"half ahead"}}, {"half ahead", 0.96}, "", "Half ahead.", "", Why::low},
        {{{"no"}, {"navigation"}, {"navigation full"}}, {"navigation full", 0.96}, "Navigation full.", "",
            "Navigation full."},
        {growing("full away"), {"full away", 0.96}, "", "", "", Why::speed},
        {{{"hard a port"}}, {"hard a port", 0.99}, "Hard-a-port.", "", ""},
        {growing("hard a port"), {"hard a port", 0.96}, "Hard-a-port.", "", "Hard-a-port."},
        {growing("zero four eight"), {"zero four eight", 0.9}, "Steer zero-four-eight.", "", ""},
        {growing("zero four eight"), {"zero four eight", 0.8}, "", "", "", Why::digit},
        {growing("steer zero four eight"), {"steer zero four eight", 0.8}, "Steer zero-four-eight.", "",
            "Steer zero-four-eight."},
        {growing("ease to fifteen"), {"ease to fifteen", 0.95}, "Ease to fifteen.", "", ""},
        {growing("midships"), {"midships", 0.8}, "Midships.", "", "Midships."},
        {growing("where is she going"), {"where is she going", 0.9}, "", "", "", Why::unknown},
    };
    for (const Case& c : cases)
        for (bool careful : {false, true}) {
            Officer o;
            o.input.careful = careful;
            const SpeechReading r = o.hears(c.partials, c.last);
            const std::string name = c.last.text + (careful ? ", careful" : "");
            const std::string given = careful ? c.careful : c.given;
            EXPECT_EQ(r.ok ? said(r.order) : "", given) << name;
            EXPECT_EQ(o.told, std::vector<std::string>{given.empty() ? "again" : "order"}) << name;
            if (!careful || c.given.empty()) {
                EXPECT_EQ(said(r.check_option), c.offered) << name;
                EXPECT_EQ(r.why, c.why) << name;
            }
        }
}

// With direct orders off, all that he gets is for CHECK and APPLY.
TEST(SpeechInput, Review)
{
    struct Case {
        std::vector<Shown> partials;
        Heard last;
        std::vector<Heard> alternatives;
        std::string order, offered;
        Why why = Why::none;
    };
    const Case cases[] = {
        {growing("steer one two five"), {"steer one two five", 0.9}, {}, "Steer one-two-five.", ""},
        {growing("steer one two five"), {"steer one two five", 0.8}, {}, "", "Steer one-two-five.", Why::low},
        {growing("steer one one two five"), {"steer one one two five", 0.9}, {}, "", "Steer one-two-five.",
            Why::low},
        {growing("steer one one two two"), {"steer one one two two", 0.9}, {}, "", "", Why::unknown},
        {growing("port ten"), {"port ten", 0.9}, {{"port ten", 0.9}, {"starboard ten", 0.5}}, "", "",
            Why::conflict},
        {{{"starboard"}, {"port ten"}}, {"port ten", 0.96}, {}, "", "", Why::conflict},
        {{{"steer one"}, {"steer one five"}, {"steer one two five"}}, {"steer one two five", 0.96}, {}, "",
            "", Why::conflict},
        {growing("midships"), {"midships", 0.9}, {}, "Midships.", ""},
        {growing("full away"), {"full away", 0.96}, {}, "", "", Why::speed},
    };
    for (const Case& c : cases) {
        Officer o;
        o.input.direct = false;
        o.begin();
        o.show(c.partials);
        if (!c.alternatives.empty()) o.engine.listener->alternatives(c.alternatives);
        o.engine.listener->result(c.last);
        const SpeechReading& r = o.input.last;
        EXPECT_EQ(r.ok ? said(r.order) : "", c.order) << c.last.text;
        EXPECT_EQ(said(r.check_option), c.offered) << c.last.text;
        EXPECT_EQ(r.why, c.why) << c.last.text;
        EXPECT_FALSE(r.direct) << c.last.text;
    }
}

// A phone's own service tells less of its words, and is asked about sooner.
TEST(SpeechInput, APhonesService)
{
    for (auto [conf, given] : {std::pair{0.9, true}, {0.45, false}}) {
        Officer o;
        o.engine.kind = Recogniser::Mode::on_device;
        const SpeechReading& r = o.hears(growing("starboard ten"), {"starboard ten", conf});
        EXPECT_EQ(r.ok, given);
        EXPECT_EQ(said(given ? r.order : r.check_option), "Starboard ten.");
        EXPECT_TRUE(r.direct);
    }
}

TEST(SpeechInput, SecondReadingsAreOnlyOffered)
{
    struct Case {
        std::vector<Shown> partials;
        std::string first;
        Heard second;
        std::string offered;
    };
    const Case cases[] = {
        {{{"four"}, {"four two"}, {"four twenty"}}, "four twenty", {"port twenty", 0.92}, "Port twenty."},
        {{{"port"}}, "port", {"port five", 0.92}, "Port five."},
        {{{"steer"}}, "steer one five", {"steer one two five", 0.8}, "Steer one-two-five."},
        {{{"port"}, {"port ten"}}, "port ten", {"starboard ten", 0.96}, ""},
        {{{"mid"}}, "mid", {"midships", 0.8}, "Midships."},
        {{}, "port", {"port five", 0.92}, ""},
    };
    for (const Case& c : cases) {
        Officer o;
        o.begin();
        o.show(c.partials);
        o.engine.listener->recheck(c.first, c.second);
        EXPECT_EQ(said(o.input.last.check_option), c.offered) << c.first << " / " << c.second.text;
        EXPECT_FALSE(o.input.last.ok);
        EXPECT_EQ(o.input.last.why, c.offered.empty() ? Why::conflict : Why::low);
    }
}

// The last words never came, but they stood on the display.
TEST(SpeechInput, WhatTheDisplayShowed)
{
    for (auto [stood, settled] : {std::pair{0.4, true}, {0.2, false}}) {
        Officer o;
        o.begin();
        o.show({{"starboard"}, {"starboard ten", stood}});
        o.engine.listener->error(Recogniser::NO_MATCH);
        const SpeechReading& r = o.input.last;
        EXPECT_EQ(said(settled ? r.check_option : r.touch_wheel), "Starboard ten.");
        EXPECT_EQ(r.from_display, settled);
        EXPECT_EQ(r.why, settled ? Why::low : Why::unclear);
    }
}

TEST(SpeechInput, HisOwnWayOfSayingIt)
{
    const std::string port(192, '3'), starboard(192, '9'), near_port(192, '4');
    for (bool trained : {true, false}) {
        Officer o;
        o.input.direct = false;
        if (trained) o.input.trained_port = port, o.input.trained_starboard = starboard;
        o.begin();
        o.show({{"board"}, {"board five"}});
        o.engine.listener->pattern(near_port);
        o.engine.listener->result({"board five", 0.7});
        EXPECT_EQ(said(o.input.last.check_option), trained ? "Port five." : "");
        EXPECT_EQ(o.input.last.profile_match, trained);
    }
    EXPECT_EQ(SoundPattern::distance(port, starboard), 6);
    EXPECT_EQ(SoundPattern::distance(port, "3"), SoundPattern::NOTHING);
    EXPECT_FALSE(SoundPattern::valid(std::string(192, 'g')));
}

TEST(Utterance, Growth)
{
    struct Case {
        std::vector<std::string> steps;
        bool consistent, contradiction;
        std::string touch;
    };
    const Case cases[] = {
        {{"starboard", "starboard ten"}, true, false, "Starboard ten."},
        {{"four", "four ten"}, true, false, ""},
        {{"steer", "steer one", "steer one two", "steer one two five"}, true, false, ""},
        {{"steer one", "steer one five", "steer one two five"}, false, false, ""},
        {{"port twenty", "port twenty five"}, true, false, ""},
        {{"port thirty", "port thirty five"}, true, false, ""},
        {{"port ten", "starboard ten"}, false, true, ""},
        {{"port", "port ten", "port ten no"}, false, true, ""},
    };
    for (const Case& c : cases) {
        Utterance u;
        for (const std::string& s : c.steps) u.hear(s, 0);
        EXPECT_EQ(u.consistent(c.steps.back()), c.consistent) << c.steps.back();
        EXPECT_EQ(u.contradiction, c.contradiction) << c.steps.back();
        EXPECT_EQ(said(u.touch_wheel()), c.touch) << c.steps.back();
    }
    Utterance endless;
    for (int i = 0; i < 70; ++i) endless.hear(std::to_string(i), i);
    EXPECT_TRUE(endless.overflow);
    EXPECT_EQ(endless.trace.size(), Utterance::MOST_STEPS);
}
