#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

using enum TrialKind;

static ShellTrials trial(ShipType type, Condition condition, TrialKind kind)
{
    Simulation sim = under_way(type, condition);
    sim.order(TrialOrder{kind});
    while (sim.trials.running && sim.time() < 3600) sim.step();
    return sim.trials;
}

// The criteria of IMO resolution MSC.137(76), in ship lengths and degrees.
TEST(Trials, AllOwnShipsMeetTheCriteria)
{
    for (ShipType type : {ShipType::bulk, ShipType::tanker, ShipType::container})
        for (Condition condition : {Condition::loaded, Condition::ballast}) {
            for (TrialKind turn : {turn_s, turn_p}) {
                const auto t = trial(type, condition, turn);
                ASSERT_TRUE(t.done);
                EXPECT_LE(*t.res.advance, 4.5 * t.L);
                EXPECT_LE(*t.res.tactical, 5 * t.L);
                EXPECT_LT(*t.res.speed_end, 0.5 * t.approach);
            }
            const auto stopped = trial(type, condition, stop);
            ASSERT_TRUE(stopped.done);
            EXPECT_LE(*stopped.res.track_reach, 15 * stopped.L);

            const auto z = trial(type, condition, zigzag);
            ASSERT_TRUE(z.done);
            const double LV = z.L / (z.approach * SimMath::KN), part = std::clamp((LV - 10) / 20, 0.0, 1.0);
            EXPECT_LE(*z.res.overshoot1, 10 + 10 * part);
            EXPECT_LE(*z.res.overshoot2, 25 + 15 * part);
            EXPECT_LE(*z.res.init_turn, 2.5 * z.L);
            EXPECT_LE(*trial(type, condition, zigzag20).res.overshoot1, 25);
        }
}

TEST(Trials, Coasting)
{
    Simulation sim = under_way(ShipType::bulk);
    sim.order(TrialOrder{coast});
    while (sim.trials.running) sim.step();
    const auto& res = sim.trials.res;
    EXPECT_EQ(sim.trials.stw, 5);
    EXPECT_LE(*res.time, res.elapsed);
    EXPECT_GT(*res.time, res.elapsed - 0.1);

    sim = under_way(ShipType::bulk);
    sim.order(TrialOrder{coast});
    sail(sim, 10);
    sim.order(RudderOrder{5});
    sail(sim, 1);
    EXPECT_TRUE(sim.trials.interrupted);
    EXPECT_EQ(sim.trials.kind, none);
}

TEST(Trials, RefusedWithoutWay)
{
    Simulation sim = under_way(ShipType::bulk, Condition::loaded, Telegraph::STOP);
    for (TrialKind kind : {stop, coast}) {
        EXPECT_FALSE(ShellTrials::refusal(kind, sim.own()).empty());
        sim.order(TrialOrder{kind});
        EXPECT_FALSE(sim.trials.running);
    }
}

TEST(Trials, WhatTheTraineeReads)
{
    Simulation sim = under_way(ShipType::container);
    sim.order(TrialOrder{turn_p});
    while (sim.time() < 110.7) sim.step();
    const auto rows = sim.trials.rows(Units::metric);
    EXPECT_EQ(rows[2][1], "…");
    EXPECT_EQ(rows[3][1], "01:50 / … / …");
    EXPECT_EQ(rows[4][1], "40.7 km/h / …");
    EXPECT_EQ(sim.trials.status(), "RUNNING · T+01:50 · heading change -90°");
    sim.trials.abort(sim.own());
    EXPECT_EQ(sim.trials.rows(Units::nautical)[2][1], "—");

    ShellTrials t;
    t.kind = zigzag;
    for (auto [LV, text] :
        {std::pair{20.0, "15°, 2nd ≤ 32.5°"}, {9.6, "10°, 2nd ≤ 25°"}, {31.0, "20°, 2nd ≤ 40°"}}) {
        t.approach = t.L / LV / SimMath::KN;
        EXPECT_NE(t.reference_text().find(text), std::string::npos) << t.reference_text();
    }
}
