#include "scenes/world/screen_schedule.h"
#include <gtest/gtest.h>

TEST(ScreenSchedule, DrawsTheMostOverdueAndNeverTooMuch)
{
    ScreenSchedule s;
    EXPECT_TRUE(s.next(0.03, true).empty()) << "nothing is in view";
    const Console seen[] = {Console::radar, Console::radar2, Console::ecdis, Console::conning,
        Console::overhead, Console::rudder, Console::autopilot, Console::gmdss};
    for (Console c : seen) s.in_view(c, true);
    std::map<Console, int> drawn;
    for (int frame = 0; frame < 300; ++frame) {
        const auto now = s.next(1 / 30., false);
        ASSERT_LE(now.size(), 2u);
        double pixels = 0;
        for (Console c : now) pixels += instrument_page(c).pixels(false), ++drawn[c];
        if (now.size() > 1) {
            EXPECT_LE(pixels, ScreenSchedule::BUDGET);
        }
    }
    for (Console c : seen) EXPECT_GE(drawn[c], 20) << instrument_page(c).name << ": ten seconds";

    // A figure that has changed is shown in the same frame.
    for (Console c : seen) s.in_view(c, c == Console::conning);
    while (!s.next(0.001, false).empty()) { }
    EXPECT_TRUE(s.next(0.001, false).empty());
    EXPECT_EQ(s.next(0.001, true), std::vector{Console::conning});
}
