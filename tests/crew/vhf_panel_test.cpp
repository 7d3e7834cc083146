#include "scenes/crew/vhf_panel.h"
#include <gtest/gtest.h>

// A message takes its time, and the ships sail on: what is sent names their places as they are then.
TEST(VhfPanel, KeepsUpWithTheShips)
{
    for (const bool low : {false, true})
        for (const size_t choice : {0, 1, 2}) {
            Smcp::Context ctx{.own_name = "MV TARNE STAR", .own_type_text = "bulk carrier"};
            ctx.targets = {{"B", 10, 3}, {"A", 45, 5.7}};
            Smcp::Pick sent;
            VhfPanel radio(7, low);
            radio.around = [&](const std::string& id) {
                Smcp::Context one = ctx;
                std::erase_if(one.targets, [&](auto& t) { return t.id != id; });
                return one;
            };
            radio.sent
                = [&](const Smcp::Situation&, const Smcp::Pick& pick) { std::ranges::copy(pick, sent); };
            radio.open(Smcp::situations(ctx), ctx);
            ctx.targets[1].brg = 50;
            radio.tick(1);
            radio.choose_station(1);
            const std::string first = radio.options()[0][choice].text;
            EXPECT_EQ(first.find("045"), std::string::npos) << first;
            for (int step = 0; step < Smcp::STEPS; ++step) radio.choose(step ? 0 : choice);
            ctx.targets[1].brg = 77, ctx.targets[1].rng = 2.1;
            radio.tick(1);
            static_cast<Press*>(radio.find("send"))->pressed();
            const bool right = sent[Smcp::call]->ok;
            EXPECT_EQ(sent[Smcp::call]->text,
                right ? "Vessel in position bearing 077 degrees, distance 2.1 miles from me" : first);
        }
}

// The engine fails while he reads his message through: it says something else now, and wants another marker.
TEST(VhfPanel, AsksAgainWhenSheIsNoLongerAbleToDoWhatSheSays)
{
    Smcp::Context ctx{.targets = {{"A", 45, 5.7}}};
    VhfPanel radio(7, false);
    radio.around = [&](auto&) { return ctx; };
    radio.open(Smcp::situations(ctx), ctx);
    radio.choose_station(0);
    const auto choose = [&](const char* text) {
        const Smcp::Options& all = radio.options()[size_t(radio.step())];
        radio.choose(size_t(std::ranges::find(all, text, &Smcp::Option::text) - all.begin()));
    };
    radio.choose(0), radio.choose(0), choose("INTENTION"), choose("I am altering my course to starboard.");
    radio.tick(1);
    EXPECT_EQ(radio.step(), Smcp::end);
    ctx.status = NavStatus::nuc;
    radio.tick(1);
    EXPECT_EQ(radio.step(), Smcp::marker);
    choose("INFORMATION"), choose("I am not under command."), choose("Over.");
    radio.tick(1);
    EXPECT_EQ(radio.step(), Smcp::STEPS);
}

// The second half of a double tap falls on what stands there next.
TEST(VhfPanel, TakesADoubleTapForOne)
{
    const Smcp::Context ctx{.vts = "Bay VTS"};
    VhfPanel radio(7, false);
    radio.around = [&](auto&) { return ctx; };
    radio.open(Smcp::situations(ctx), ctx);
    for (int step = -1; step < 1; ++step) {
        EXPECT_EQ(radio.step(), step);
        radio.tick(0.5);
        for (int half = 0; half < 2; ++half, radio.tick(0.2)) {
            Control& key = radio.step() < 0 ? *radio.find("st_0") : *radio.find("opt_0")->find("tap");
            static_cast<Press&>(key).pressed();
        }
    }
    EXPECT_EQ(radio.step(), 1);
}
