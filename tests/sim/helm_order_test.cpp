#include "tests/sim/helm_orders.h"
#include <gtest/gtest.h>

using Kind = HelmOrder::Kind;

TEST(HelmOrders, SaidRepeatedReported)
{
    struct {
        HelmOrder order;
        const char *said, *repeated, *reported;
    } const cases[] = {
        {wheel(10), "Starboard ten.", "Starboard ten, Sir.", "Wheel is starboard ten, Sir."},
        {wheel(-35), "Hard-a-port.", "Hard-a-port, Sir.", "Wheel is hard-a-port, Sir."},
        {wheel(30), "Starboard thirty.", "Starboard thirty, Sir.", "Wheel is starboard thirty, Sir."},
        {{Kind::midships}, "Midships.", "Midships, Sir.", "Wheel is amidships, Sir."},
        {ease(-10), "Ease to ten.", "Ease to ten, Sir.", "Wheel is port ten, Sir."},
        {{Kind::steady}, "Steady.", "Steady, Sir.", "Steady on zero-four-five, Sir."},
        {{Kind::steady_as}, "Steady as she goes.", "Steady as she goes, Sir. Course zero-four-five.",
            "Steady on zero-four-five, Sir."},
        {steer(125), "Steer one-two-five.", "Steer one-two-five, Sir.", "Steady on zero-four-five, Sir."},
        {engine(Telegraph::HALF), "Half ahead.", "Half ahead, Sir.", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(order_text(c.order), c.said);
        EXPECT_EQ(repeat_text(c.order, 45), c.repeated);
        EXPECT_EQ(report_text(c.order, 45), c.reported);
    }
    EXPECT_EQ(answer_text(engine(Telegraph::HALF)), "Half ahead, answered.");
    EXPECT_EQ(digits(-1), "three-five-nine");
    EXPECT_EQ(digits(359.6), "zero-zero-zero");
    EXPECT_EQ(angle_words(34.6), "hard-a-starboard");
}

TEST(HelmOrders, EveryOrderReadsBack)
{
    std::vector<HelmOrder> orders{{Kind::midships}, {Kind::steady}, {Kind::steady_as}};
    for (double a : {5, 10, 15, 20, 25, 35}) orders.insert(orders.end(), {wheel(a), wheel(-a)});
    for (double a : {5, 10, 15, 20}) orders.push_back(ease(a));
    for (int c = 0; c < 360; c++) orders.push_back(steer(c));
    for (int t = 0; t < TELEGRAPH_ORDERS; t++) orders.push_back(engine(Telegraph(t)));
    for (const HelmOrder& o : orders) EXPECT_EQ(parse_order(order_text(o)), o) << order_text(o);
}

TEST(HelmOrders, ReadsPlainWords)
{
    const std::pair<const char*, HelmOrder> cases[] = {
        {"hard-a-starboard", wheel(35)},
        {"hard over to starboard", wheel(35)},
        {"hard to starboard", wheel(35)},
        {"hard astarboard", wheel(35)},
        {"hardastarboard", wheel(35)},
        {"starboard hard", wheel(35)},
        {"STBD 10°", wheel(10)},
        {"s 10", wheel(10)},
        {"Starboard ten, please", wheel(10)},
        {"port twenty five", wheel(-25)},
        {"ease the helm to ten", ease(10)},
        {"steer 045", steer(45)},
        {"steer oh four five", steer(45)},
        {"steer course zero four niner please", steer(49)},
        {"steer 360", steer(0)},
        {"steer three six zero", steer(0)},
        {"steady on zero four five", {Kind::steady}},
        {"stop the engines", engine(Telegraph::STOP)},
        {"full away", engine(Telegraph::NAV)},
    };
    for (const auto& [text, order] : cases) EXPECT_EQ(parse_order(text), order) << text;
}

TEST(HelmOrders, RefusesWhatIsNotOneOrder)
{
    for (const char* text :
        {"", " ,. ", "hard over starboard", "port thirty", "port 35", "Starboard thirty.", "port",
            "ease twenty five", "ease to one zero", "steer 45", "steer 0 4 5", "steer zero four",
            "steer zero four five zero", "steer 045 10", "steer 361", "steer ten four five", "port ten ahead",
            "ahead full", "hello", "steer 99999999999999999999", "port 99999999999999999999", "\xff\xfe\xc2"})
        EXPECT_FALSE(parse_order(text)) << text;
}
