#include "sim/speech/judge.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include "tests/sim/helm_orders.h"
#include <cmath>
#include <gtest/gtest.h>
#include <set>

using namespace VoiceGrammar;
using Kind = HelmOrder::Kind;

TEST(VoiceGrammar, Orders)
{
    const std::pair<const char*, HelmOrder> cases[] = {
        {"Starboard ten", wheel(10)},
        {"star board ten", wheel(10)},
        {"starbird tan", wheel(10)},
        {"starboard 10 degrees please", wheel(10)},
        {"port ten rudder", wheel(-10)},
        {"rudder port ten", wheel(-10)},
        {"port thirty five", wheel(-35)},
        {"port thirty", wheel(-30)},
        {"port one five", wheel(-15)},
        {"port twenty fife", wheel(-25)},
        {"port twenty\u2011five", wheel(-25)},
        {"hard a port", wheel(-35)},
        {"hard over to port", wheel(-35)},
        {"hardaport", wheel(-35)},
        {"hard port please", wheel(-35)},
        {"Hard-a-starboard.", wheel(35)},
        {"ease to one five", ease(15)},
        {"ease to fifteen", ease(15)},
        {"easy to 15", ease(15)},
        {"mid ships", {Kind::midships}},
        {"wheel to midships", {Kind::midships}},
        {"study", {Kind::steady}},
        {"steady as you go", {Kind::steady_as}},
        {"steer zero four eight", steer(48)},
        {"zero four eight", steer(48)},
        {"oh four eight", steer(48)},
        {"o48", steer(48)},
        {"course 048", steer(48)},
        {"steer oh four eight degrees", steer(48)},
        {"steer zero-four-eight", steer(48)},
        {"zero forty eight", steer(48)},
        {"steer two seventy", steer(270)},
        {"steer to seven zero", steer(270)},
        {"steer to one two five", steer(125)},
        {"steer one hundred and twenty five", steer(125)},
        {"steer 360", steer(0)},
        {"ahead half", engine(Telegraph::HALF)},
        {"have ahead", engine(Telegraph::HALF)},
        {"half ahead sir", engine(Telegraph::HALF)},
        {"debt slow a stern", engine(Telegraph::DSLOW_AST)},
        {"full away", engine(Telegraph::NAV)},
        {"stop engines", engine(Telegraph::STOP)},
    };
    for (const auto& [text, order] : cases) EXPECT_EQ(order_of(text), order) << text << " -> " << clean(text);
}

TEST(VoiceGrammar, Refusals)
{
    const std::string cases[]
        = {"", " ", ".", "four ten", "port", "port twelve", "port forty", "hard to", "hard", "port to",
            "port ten ten", "port ten starboard ten", "ease to twenty five", "midships now then",
            // not a course
            "steer 48", "steer four eight", "361", "steer 361", "for five zero", "steer zero four eight zero",
            "steer course", "steady on zero four five", "steer one hundred hundred", "hundred twenty",
            "four hundred",
            // taken back, asked or told
            "port ten no", "no port ten", "don't steer 045", "don\u2019t steer 045", "belay port ten",
            "port ten or fifteen", "slow ahead or half ahead", "stop engine and midships", "and midships",
            "midships and", "stopwatch", "wait",
            // figures that are something else
            "port 2.5", "port 1,5", "port 1 . 5", "10:30", "port +5", "port -5", "port \u22125", "port - 5",
            "-port 5", "port 10\nstarboard 10", "port [unk] ten",
            // the wheel takes no courses and no revolutions
            "rudder steer one two five", "rudder half ahead", "wheel to 045",
            // whatever else may come
            std::string(200, 'a'), "port ten" + std::string(130, ' ') + "x", "\xff\xc0\x80 port ten",
            std::string("port\0ten", 8), "port 99999999999999999999 ten",
            "steer hundred hundred hundred hundred hundred hundred hundred hundred"};
    for (const std::string& text : cases) EXPECT_FALSE(order_of(text)) << text << " -> " << clean(text);
    EXPECT_FALSE(clean(std::string(100000, '9') + " hundred twenty").empty());  // any length
}

TEST(VoiceGrammar, NumberWords)
{
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{"zero", "four", "eight"}, "048"},
        {{"one", "five"}, "15"},
        {{"twenty", "five"}, "25"},
        {{"one", "hundred", "twenty", "five"}, "125"},
        {{"hundred", "five"}, "105"},
        {{"two", "seventy"}, "270"},
        {{"zero", "forty", "five"}, "045"},
        {{"045"}, "045"},
    };
    for (const auto& [words, figures] : cases) EXPECT_EQ(number_of(words), figures);
}

// An order that the helmsman knows and nobody may say, or that is understood and never carried out
TEST(VoiceGrammar, EveryOrderHasItsPhrase)
{
    std::set<Kind> kinds;
    std::set<Telegraph> speeds;
    for (auto [words, use] : VoiceWords::ORDERS) {
        const auto order = order_of(words);
        ASSERT_TRUE(order) << words;
        if ((use & VoiceWords::ORDER) != VoiceWords::ORDER) continue;
        kinds.insert(order->kind);
        if (order->kind == Kind::engine) speeds.insert(order->engine);

        Utterance u;
        for (size_t end = 0; end < words.size();) {
            end = std::min(words.find(' ', end + 1), words.size());
            u.hear(words.substr(0, end), 0.4 * double(end));
        }
        const SpeechReading r = judge_direct(u, {std::string(words), 0.99}, {.careful = true}, 99);
        EXPECT_EQ(r.ok ? r.order : r.check_option, order) << words;
        EXPECT_EQ(r.ok, order != ease(15)) << words << ": " << r.apply_note;  // fifteen sounds like fifty
    }
    for (int kind = 0; kind < VALUES<Kind>; ++kind)
        EXPECT_TRUE(kinds.contains(Kind(kind)) || Kind(kind) == Kind::steer) << HELM_ORDER(Kind(kind));
    for (int i = 0; i < VALUES<Telegraph>; ++i)
        EXPECT_TRUE(speeds.contains(Telegraph(i))) << order_text(engine(Telegraph(i)));
}

TEST(VoiceGrammar, PicksAmongReadings)
{
    using Why = SpeechReading::Why;
    const std::tuple<std::vector<Heard>, bool, Why> cases[] = {
        {{}, false, Why::empty},
        {{{"port tent", 0.9}}, false, Why::unknown},
        {{{"port ten", 1.2}}, false, Why::unknown},
        {{{"port ten", NAN}}, false, Why::unknown},
        {{{"port ten", 0.2}}, false, Why::low},
        {{{"port ten"}}, true, Why::none},                           // no confidence given
        {{{"port ten", 0.9}, {"port tan", 0.8}}, true, Why::none},   // the same order
        {{{"port ten", 0.9}, {"port tent", 0.9}}, true, Why::none},  // no order
        {{{"port ten", 0.9}, {"starboard ten", 0.2}}, false, Why::conflict},
        {{{"half ahead", 0.9}, {"half astern", 0.2}}, false, Why::conflict},
        {{{"port ten", 0.9}, {"port twenty", 0.6}}, true, Why::none},
        {{{"port ten", 0.9}, {"port twenty", 0.75}}, false, Why::conflict},
        {{{"port ten", 0.9}, {"port twenty"}}, false, Why::conflict},
    };
    for (const auto& [heard, ok, why] : cases) {
        SpeechReading r = pick(heard);
        EXPECT_EQ(r.ok, ok) << r.text;
        EXPECT_EQ(r.why, why) << r.text;
    }
    auto heard = parse_alternatives("port ten\t0.9\n\nport tan\tx\nport\n");
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_EQ(heard[0].text, "port ten");
    EXPECT_EQ(heard[0].conf, 0.9);
    EXPECT_EQ(heard[1].conf, -1);
}
