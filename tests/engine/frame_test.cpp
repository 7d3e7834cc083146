#include "engine/frame/frame.h"
#include <future>
#include <gtest/gtest.h>
#include <string>

namespace {

struct Clock : Frame {
    Clock() { fixed_dt = 0.1; }
    void run(int n)
    {
        for (int i = 0; i < n; ++i) begin(), drawn(), end();
    }
};

struct Undo {
    std::string& log;
    ~Undo() { log += "undone "; }
};

Task fade(std::string& log)
{
    co_await seconds(0.25);
    log += "faded ";
}

Task story(std::string& log, Signal<int>& go)
{
    Undo undo{log};
    log += "begun ";
    co_await frames(2);
    log += "two ";
    co_await drawn_frame();
    log += "drawn ";
    co_await fade(log);
    co_await heard(go);
    log += "end ";
}

}

TEST(Task, WaitsInItsOrder)
{
    Clock clock;
    std::string log;
    Signal<int> go;
    Tasks tasks;
    tasks.run(story(log, go));
    EXPECT_EQ(log, "begun ");
    clock.run(1);
    EXPECT_EQ(log, "begun ");
    clock.run(1);
    EXPECT_EQ(log, "begun two drawn ");
    clock.run(2);
    EXPECT_EQ(log, "begun two drawn ");
    clock.run(1);
    EXPECT_EQ(log, "begun two drawn faded ");
    clock.run(5);
    go(1);
    go(2);
    EXPECT_EQ(log, "begun two drawn faded end undone ");
}

// A screen that is closed takes its sequences along, wherever they wait.
TEST(Task, EndsWithItsOwner)
{
    for (int after : {0, 1, 2, 4, 8}) {
        Clock clock;
        std::string log;
        Signal<int> go;
        {
            Tasks tasks;
            tasks.run(story(log, go));
            clock.run(after);
        }
        EXPECT_TRUE(log.ends_with("undone ")) << after;
        std::string then = log;
        clock.run(10);
        go(1);
        EXPECT_EQ(log, then);
    }
}

TEST(Task, WaitsForAJob)
{
    Clock clock;
    std::promise<int> open;
    int got = 0;
    auto sequence = [](std::future<int> gate, int& to) -> Task {
        auto work = job([&gate] { return gate.get() * 2; });
        to = co_await work;
    };
    Task t = sequence(open.get_future(), got);
    clock.run(3);
    EXPECT_FALSE(t.done());
    open.set_value(21);
    while (!t.done()) clock.run(1);
    EXPECT_EQ(got, 42);
}

TEST(Frame, CallsAtItsEnd)
{
    Clock clock;
    std::string log;
    clock.later([&] {
        log += "a";
        clock.later([&] { log += "b"; });
    });
    clock.run(1);
    EXPECT_EQ(log, "a");
    clock.run(1);
    EXPECT_EQ(log, "ab");
}
