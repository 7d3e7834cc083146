#include "engine/platform/input.h"
#include <gtest/gtest.h>

using Kind = Event::Kind;

// What an earlier stage takes, a later one never sees, whoever listened first.
TEST(Input, GoesThroughItsStages)
{
    Input input;
    std::string log;
    bool panel_open = false;
    auto listen = [&](Stage s, const char* name, auto takes) {
        return input.listen(s, [&log, name, takes](const Event& e) { return log += name, takes(e); });
    };
    auto world = listen(Stage::world, "w", [](auto&) { return false; });
    auto controls = listen(Stage::controls, "c", [](auto& e) { return e.at.x < 100; });
    {
        auto panel = listen(Stage::panel, "p", [&](auto&) { return panel_open; });
        input.push({Kind::press, 1, {50, 0}});
        input.push({Kind::press, 2, {500, 0}});
        input.dispatch();
        EXPECT_EQ(log, "pcpcw");
        panel_open = true, log.clear();
        input.push({Kind::drag, 2, {510, 0}});
        input.dispatch();
        EXPECT_EQ(log, "p");
    }
    log.clear();
    input.cancel_all();
    input.dispatch();
    EXPECT_EQ(log, "ccw") << "both fingers were down";
    log.clear();
    input.cancel_all();
    input.dispatch();
    EXPECT_EQ(log, "");
}
