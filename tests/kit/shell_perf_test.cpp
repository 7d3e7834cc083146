#include "scenes/kit/shell_perf.h"
#include <cmath>
#include <functional>
#include <gtest/gtest.h>

namespace {

// A frame's length, by the second and the level at which it is drawn.
using Machine = std::function<double(double t, int level)>;  // s

struct Sail {
    ShellPerf perf;
    double t = 0;
    int steps = 0;

    explicit Sail(double fps, double period = 0, double min_gap = 0)
    {
        perf.reset(fps, period);
        perf.min_gap = min_gap;
    }
    Sail& run(double seconds, const Machine& frame)
    {
        for (double end = t + seconds; t < end;) {
            const double dt = frame(t, perf.level);
            t += dt;
            steps += std::abs(perf.feed(dt));
        }
        return *this;
    }
};

Machine even(double ms)
{
    return [ms](double, int) { return ms / 1000; };
}

// Now and then one frame of another length.
Machine with(double usual_ms, double other_ms, double every)
{
    return [=, next = every](double t, int) mutable {
        if (t < next) return usual_ms / 1000;
        next += every;
        return other_ms / 1000;
    };
}

}

TEST(ShellPerf, FollowsTheFrames)
{
    const struct {
        const char* what;
        double fps, hertz;
        Machine frame;
        double seconds;
        int level;
    } cases[] = {
        {"on time", 60, 0, even(16.7), 60, 0},
        {"a little late", 30, 0, even(36), 60, 0},
        {"late, three seconds of it", 30, 0, even(40), 3.5, 0},
        {"late, four seconds of it", 30, 0, even(40), 4.5, 1},
        {"half as many as wanted", 60, 0, even(33), 2.5, 1},
        {"all the time", 60, 0, even(60), 120, 8},
        {"a pause of half a second", 60, 0, with(16.7, 600, 10), 60, 0},
        {"four of them in a row", 60, 0, even(500), 2.1, 1},
        {"each second something is brought into view", 60, 0, with(16.7, 250, 1), 600, 0},
        {"a laptop that wakes", 60, 0, with(16.7, 9e6, 20), 3600 * 5, 0},
        {"a screen of 50 Hz", 60, 50, even(20), 60, 0},
        {"over a long cable", 60, 30, even(33.3), 60, 0},
        {"a screen of 75 Hz, every fourth picture twice", 60, 75, with(13.3, 26.7, 0.0667), 60, 0},
        {"a screen of 60 Hz, every other picture missed", 60, 60, with(16.7, 33.3, 0.05), 10, 3},
    };
    for (auto& c : cases)
        EXPECT_EQ(Sail(c.fps, c.hertz ? 1 / c.hertz : 0).run(c.seconds, c.frame).perf.level, c.level)
            << c.what;
}

TEST(ShellPerf, LeavesTimeBetweenSteps)
{
    Sail s(60, 0, 20);
    EXPECT_EQ(s.run(19, even(60)).perf.level, 1);
    EXPECT_EQ(s.run(5, even(60)).perf.level, 2);
    EXPECT_EQ(s.perf.steps_down, 2);
}

// Nobody wants to see the picture change all the time. Machines that are quick enough a level or two down,
// while they are cool, or while nobody looks at the harbour: steps in the first hour, and in the second.
TEST(ShellPerf, ComesToRest)
{
    const struct {
        const char* what;
        Machine frame;
        int first, second;
    } cases[] = {
        {"bears the second level", [](double, int level) { return level < 2 ? 0.025 : 0.0167; }, 24, 12},
        {"late again after half a minute",
            [up = 0., before = 0](double t, int level) mutable {
                if (level < before) up = t;
                before = level;
                return level < 1 && t - up > 40 ? 0.025 : 0.0167;
            },
            24, 12},
        {"every other minute toward the harbour",
            [](double t, int level) { return std::fmod(t, 120) < 60 && level < 2 ? 0.03 : 0.0167; }, 24, 12},
    };
    for (auto& c : cases) {
        Sail s(60);
        EXPECT_LE(s.run(3600, c.frame).steps, c.first) << c.what;
        EXPECT_GT(s.steps, 0) << c.what;
        s.steps = 0;
        EXPECT_LE(s.run(3600, c.frame).steps, c.second) << c.what;
    }
}

// Once the machine bears it, everything is drawn again; not while drawing takes nearly all of a frame.
TEST(ShellPerf, ComesBack)
{
    Sail s(60);
    s.run(60, even(60));
    s.perf.render_ms = 0.8 * 16.7;
    EXPECT_EQ(s.run(300, even(16.7)).perf.level, 8);
    s.perf.render_ms = 8;
    EXPECT_EQ(s.run(200, even(16.7)).perf.level, 0);
}
