/*
 * Feeds frame times to PcTune until it gives a verdict other than fine, and checks which one and
 * after how long.
 */
#include "scenes/kit/pc_tune.h"
#include <gtest/gtest.h>

TEST(PcTune, JudgesByTheMedian)
{
    using enum PcTune::Verdict;
    const struct {
        double ms, other_ms;  // every fourth frame
        double seconds;
        PcTune::Verdict verdict;
    } cases[] = {
        {16, 16, 60, fine},
        {16, 900, 60, fine},
        {80, 80, 11, fine},  // a single window
        {80, 16, 13, slow},
        {300, 300, 7, very_slow},
        {300, 300, 5, fine},
    };
    for (auto& c : cases) {
        PcTune tune;
        PcTune::Verdict found = fine;
        int i = 0;
        for (double t = 0; t < c.seconds && found == fine; ++i) {
            const double ms = i % 4 == 3 ? c.other_ms : c.ms;
            t += ms / 1000, found = tune.feed(ms);
        }
        EXPECT_EQ(found, c.verdict) << c.ms << " ms for " << c.seconds << " s";
    }
}

TEST(PcTune, OneLongFrameIsNoSlowPC)
{
    PcTune tune;
    for (double ms : {10000, 16, 16, 16}) EXPECT_EQ(tune.feed(ms), PcTune::Verdict::fine);
}
