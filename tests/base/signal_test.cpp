#include "base/signal.h"
#include <gtest/gtest.h>
#include <optional>

TEST(Signal, ConnectionEndsWithItsListener)
{
    Signal<int> moved;
    int sum = 0;
    auto a = moved.connect([&](int n) { sum += n; });
    {
        auto b = moved.connect([&](int n) { sum += 10 * n; });
        moved(1);
        EXPECT_EQ(sum, 11);
    }
    moved(2);
    EXPECT_EQ(sum, 13);
    a.end();
    moved(3);
    EXPECT_EQ(sum, 13);
}

// A button's press may close its screen, and with it the button.
TEST(Signal, SurvivesWhatItsListenersDo)
{
    auto pressed = std::make_unique<Signal<>>();
    int later = 0, other = 0;
    Connection added;
    std::optional<Connection> second;
    auto first = pressed->connect([&] {
        if (second) added = pressed->connect([&] { ++later; });
        second.reset();
    });
    second = pressed->connect([&] { ++other; });
    (*pressed)();
    EXPECT_EQ(later, 0);
    EXPECT_EQ(other, 0);
    (*pressed)();
    EXPECT_EQ(later, 1);

    auto last = pressed->connect([&] { pressed.reset(); });
    (*pressed)();
    EXPECT_FALSE(pressed);
}
