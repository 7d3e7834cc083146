#include "sim/sea/basin.h"
#include "sim/ship/manoeuvre.h"
#include "sim/ship/vessels.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

using SimMath::NM;

namespace {

// A quay to the east of her, with water for her and her tugs.
struct Alongside : testing::Test {
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    std::shared_ptr<Basin> water = std::make_shared<Basin>();

    Alongside()
    {
        water->profile = {{0, 25}};
        sim.waters = water;
        sim.own().telegraph = Telegraph::STOP;
        sim.own().stw = 0;
        sim.own().engine.run(Telegraph::STOP);
        sim.order(RudderOrder{0});
    }
    const BerthFace& face() const { return water->berth; }
    // m off the quay's face
    void lie(double off, double hdg)
    {
        water->build_quay(sim.own().beam_m / 2 + off);
        sim.own().place({0, 0}, hdg);
    }
    std::string last() const { return sim.watch.said.empty() ? "" : sim.watch.said.back().english; }
};

}

TEST_F(Alongside, SheClosesTheQuayAsFastAsTheDistancesSay)
{
    lie(60, 3);
    water->current = {0.2, 0};  // sets her on to it, and no log tells
    ASSERT_TRUE(sim.gear.tugs_make_fast(sim.own(), sim.env(), -1, true));
    sim.order(TugOrder{Tugs::FWD, 0.5});
    sim.order(TugOrder{Tugs::AFT, 1});
    sail(sim, 1);
    double fastest = 0;
    for (int second = 0; second < 150; ++second) {
        const ManoeuvreSample before = sample(sim.own(), &face());
        sail(sim, 1);
        const ManoeuvreSample after = sample(sim.own(), &face());
        ASSERT_TRUE(before.quay && before.side == 1);
        for (size_t i = 0; i < 3; ++i) {
            if (after.points[i].gap < 1) continue;
            const double lost = (before.points[i].gap - after.points[i].gap) / 0.514444;
            EXPECT_NEAR(lost, (before.points[i].speed + after.points[i].speed) / 2, 0.02)
                << second << " s, point " << i;
            fastest = std::max(fastest, lost);
        }
    }
    EXPECT_GT(fastest, 0.3);
}

TEST_F(Alongside, WhereTheQuayIs)
{
    const double half = sim.own().beam_m / 2, L = sim.own().length_m;
    BerthFace east{
        .root = {100, -150}, .head = {100, 150}, .centre = {100, 0}, .normal = {-1, 0}, .len = 300};
    struct Case {
        dvec2 at;  // m
        double hdg;
        bool quay;
        int side;
        double angle;
    };
    const Case cases[] = {
        {{100 - half - 10, 0}, 0, true, 1, 0},
        {{100 - half - 10, 0}, 183, true, -1, 3},  // the other way round, bow out
        {{100 - half - 10, 0}, 3, true, 1, -3},    // bow in
        {{100 - 1.5 * L, 0}, 90, true, 1, -90},    // square to it
        {{-301, 0}, 0, false, 1, 0},               // too far
        {{100 - half - 10, 150 + 0.49 * L}, 0, false, 1, 0},
        {{160, 0}, 0, false, 1, 0},  // on the pier's other side
    };
    for (const Case& c : cases) {
        sim.own().place(c.at / NM, c.hdg);
        const ManoeuvreSample s = sample(sim.own(), &east);
        EXPECT_EQ(s.quay, c.quay) << c.at.x << ' ' << c.hdg;
        EXPECT_EQ(s.side, c.side) << c.at.x << ' ' << c.hdg;
        EXPECT_NEAR(s.angle, c.angle, 1e-6) << c.at.x << ' ' << c.hdg;
        for (const auto& p : s.points) EXPECT_GE(p.gap, 0);
    }
    // Turning to starboard, her bow goes there and her stern to port.
    sim.own().rot = 0.2;
    const ManoeuvreSample turning = sample(sim.own(), nullptr);
    EXPECT_FALSE(turning.quay);
    EXPECT_GT(turning.points[0].lateral, 0.5);
    EXPECT_LT(turning.points[2].lateral, -0.5);
    EXPECT_EQ(turning.rot, 12);
}

// The ends take turns at being nearer, and the swell moves her to and fro.
TEST(DistanceCalls, DoNotChatter)
{
    DistanceCalls calls;
    std::vector<std::pair<double, std::string>> said;
    for (double t = 0; t < 1200; t += 0.25) {
        const double off = std::max(0.2, 100 - t * 0.1), swing = std::sin(t / 20), surge = 0.06 * std::sin(t);
        ManoeuvreSample s;
        s.quay = true;
        s.points[0] = {off + swing, 0.2 + surge, 0}, s.points[2] = {off - swing, 0.2 + surge, 0};
        if (t > 995) s.points[0].speed = s.points[2].speed = 0.03 * std::sin(t);
        if (const std::string text = calls.call(s, t); !text.empty()) said.emplace_back(t, text);
    }
    ASSERT_GT(said.size(), 10);
    EXPECT_LT(said.size(), 40);
    int turns = 0;
    for (size_t i = 1; i < said.size(); ++i) {
        EXPECT_GE(said[i].first - said[i - 1].first, DistanceCalls::EVERY);
        EXPECT_NE(said[i].second, said[i - 1].second);
        turns += said[i].second[0] != said[i - 1].second[0];
    }
    EXPECT_LE(turns, 1);
    EXPECT_NE(said.front().second.find(", closing"), std::string::npos) << said.front().second;
}

TEST_F(Alongside, NoTugWorksWhereThereIsNoWater)
{
    // Between her and the quay there is no place.
    lie(20, 0);
    sim.order(TugsOrder{1});
    sail(sim, 0.1);
    EXPECT_FALSE(sim.gear.tugs.fast);
    EXPECT_NE(last().find("no water for me on your starboard"), std::string::npos) << last();

    // Here she can push, but a pull would put her ashore.
    lie(60, 0);
    ASSERT_TRUE(sim.gear.tugs_make_fast(sim.own(), sim.env(), 1, true));
    sim.order(TugOrder{Tugs::FWD, -0.5});
    sail(sim, 0.1);
    EXPECT_EQ(sim.gear.tugs.tugs[Tugs::FWD].order, 0);
    EXPECT_NE(last().find("no room to pull"), std::string::npos) << last();
    sim.order(TugOrder{Tugs::FWD, 0.5});
    EXPECT_EQ(sim.gear.tugs.tugs[Tugs::FWD].order, 0.5);

    // She drifts on to the quay.
    lie(25, 0);
    sail(sim, 2);
    EXPECT_FALSE(sim.gear.tugs.fast);
    EXPECT_NE(last().find("no water left"), std::string::npos) << last();
    EXPECT_EQ(sim.gear.tugs.force_of(Tugs::FWD, 0), 0);

    // On the open side they work as ever.
    ASSERT_TRUE(sim.gear.tugs_make_fast(sim.own(), sim.env(), -1, true));
    sim.order(TugOrder{Tugs::FWD, -1});
    EXPECT_EQ(sim.gear.tugs.tugs[Tugs::FWD].order, -1);
}
