#include "sim/sea/basin.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

using enum ShipType;

static Simulation in_basin(std::vector<Basin::Sounding> profile, double quay = 1e9, ShipType type = bulk)
{
    Simulation sim = under_way(type, Condition::loaded, Telegraph::SLOW);
    auto basin = std::make_shared<Basin>();
    basin->profile = std::move(profile);
    basin->quay = quay;
    sim.waters = basin;
    return sim;
}

// Counts the contacts reported while she sails on.
static int contacts(Simulation& sim, double seconds)
{
    int n = 0;
    double last = sim.own().contact ? sim.own().contact->t : -1;
    for (int i = 0; i < std::lround(seconds * 10); ++i) {
        sim.step();
        const auto& c = sim.own().contact;
        if (c && c->t != last) ++n, last = c->t;
    }
    return n;
}

TEST(Grounding, SlidesUpASlopeAndStays)
{
    Simulation sim = in_basin({{0, 30}, {2000, 5}});  // 1 in 80
    sim.own().place({0, 0}, 90);
    EXPECT_EQ(contacts(sim, 1200), 1);
    const Vessel& own = sim.own();
    EXPECT_TRUE(own.aground_now);
    EXPECT_LT(own.sog(), 0.01);
    EXPECT_EQ(own.contact->reason, ContactReason::bottom);
    EXPECT_EQ(own.contact->side_kn, own.contact->lat_kn);
    const double touched = (30 - own.hull().d) * 80 - 0.48 * own.length_m;  // where her bow met the bottom
    const double slid = own.pos_x * SimMath::NM - touched;
    EXPECT_GT(slid, 0);
    EXPECT_LT(slid, own.length_m);

    sim.order(TelegraphOrder{Telegraph::FULL_AST});
    EXPECT_EQ(contacts(sim, 1200), 0);
    EXPECT_TRUE(own.aground_now);  // it takes more than her own engine
}

// The steep side of a dredged basin doesn't hold her: she slides back, and isn't thrown.
TEST(Grounding, SlidesOffASteepBank)
{
    for (double kn : {0.3, 1.0, 6.0}) {
        Simulation sim = in_basin({{0, 20}, {400, 20}, {425, 8}});
        Vessel& own = sim.own();
        own.telegraph = Telegraph::STOP;
        own.engine.run(Telegraph::STOP);
        own.stw = kn;
        own.place({280 / SimMath::NM, 0}, 90);
        EXPECT_EQ(contacts(sim, 600), 1) << kn;
        EXPECT_FALSE(own.aground_now) << kn;
        EXPECT_LT(own.sog(), 0.5) << kn;
    }
}

// Her lights tell of it for a minute more. What is said on the bridge and on the VHF is true at once.
TEST(Grounding, IsOffWhenSheIsOff)
{
    Simulation sim = in_basin({{0, 20}, {400, 20}, {425, 8}});
    Vessel& own = sim.own();
    own.place({270 / SimMath::NM, 0}, 90);
    while (!own.aground_now && sim.time() < 300) sim.step();
    EXPECT_EQ(sim.status(), NavStatus::aground);
    sim.order(TelegraphOrder{Telegraph::FULL_AST});
    while (sim.status() == NavStatus::aground && sim.time() < 1200) sim.step();
    EXPECT_EQ(sim.status(), NavStatus::underway);
    EXPECT_EQ(sim.own_signals(), NavStatus::aground);
}

// Her engine presses her against it, and each wave takes her off a little: that is one grounding.
TEST(Grounding, RunsOnToTheShore)
{
    Simulation sim = in_basin({{0, 30}, {500, 30}, {500.01, 0}});
    sim.own().place({0, 0}, 90);
    EXPECT_EQ(contacts(sim, 600), 1);
    EXPECT_TRUE(sim.own().aground_now);
    EXPECT_NEAR(sim.own().pos_x * SimMath::NM, 500 - 0.48 * 225, 3);
    EXPECT_EQ(sim.own().grounded->reason, ContactReason::shore);
}

// A gale sets her against it with her side, though there is deep water under her middle.
TEST(Grounding, LiesBroadsideAgainstTheShore)
{
    for (double heading : {45, 60}) {
        Simulation sim = in_basin({{0, 30}, {500, 30}, {500.01, 0}});
        sim.wind_dir = 270, sim.wind_speed = 40;
        sim.own().place({0, 0}, heading);
        EXPECT_EQ(contacts(sim, 1800), 1) << heading;
    }
}

// As steep as a wall, and her middle still in deep water when her side comes up to it
TEST(Grounding, HerSideStaysOffTheLand)
{
    for (double heading : {0, 10}) {
        Simulation sim = in_basin({{0, 60}, {500, 60}, {500.01, 0}}, 1e9, tanker);
        sim.wind_dir = 270, sim.wind_speed = 45;
        Vessel& own = sim.own();
        own.telegraph = Telegraph::STOP;
        own.engine.run(Telegraph::STOP);
        own.stw = 0;
        own.place({400 / SimMath::NM, 0}, heading);
        sail(sim, 1800);
        EXPECT_TRUE(own.aground_now) << heading;
        EXPECT_LT(own.pos_x * SimMath::NM + own.beam_m / 2, 501) << heading;
    }
}

// Pushed on to a quay she lands once, lies still and is afloat. Half a metre off, she can land anew.
TEST(Grounding, LandsOnAQuayOnce)
{
    const double beam = 32.26, quay = 50;
    Simulation sim = in_basin({{0, 20}}, quay);
    Vessel& own = sim.own();
    own.telegraph = Telegraph::STOP;
    own.engine.run(Telegraph::STOP);
    own.stw = 0;
    own.place({(quay - beam / 2 - 5) / SimMath::NM, 0}, 0);
    own.wave_y = 400e3;  // something pushes her to starboard
    EXPECT_EQ(contacts(sim, 600), 1);
    EXPECT_EQ(own.contact->reason, ContactReason::pier);
    EXPECT_GT(own.contact->side_kn, 0.1);
    EXPECT_NEAR(own.contact->point_m.x, quay, 0.2);
    EXPECT_FALSE(own.aground_now);
    EXPECT_TRUE(own.at_pier);
    EXPECT_LT(own.sog(), 0.02);

    own.wave_y = -400e3;
    EXPECT_EQ(contacts(sim, 300), 0);
    EXPECT_FALSE(own.at_pier);
    own.wave_y = 800e3;
    EXPECT_GE(contacts(sim, 600), 1);            // stern and bow may land one after the other
    EXPECT_LT(own.grounded->t, own.contact->t);  // the marking asks for the first
}

// Held on to a quay by wind or tugs she rubs along it under her own engine, and no faster than that lets her.
TEST(Grounding, SlidesAlongAQuay)
{
    const auto after = [](double pressing, double seconds) {
        Simulation sim = in_basin({{0, 30}}, 17.1);
        Vessel& own = sim.own();
        own.place({}, 0);
        own.telegraph = Telegraph::HALF;
        own.stw = 0;
        sim.order(RudderOrder{0});
        for (int i = 0; i < seconds * 10; ++i) {
            own.wave_y = pressing;
            sim.step();
            EXPECT_LT(own.pos_x * SimMath::NM + own.beam_m / 2, 17.1 + 0.3);
        }
        EXPECT_NEAR(SimMath::ang_diff(0, own.hdg), 0, 1);
        EXPECT_EQ(own.contact->reason, ContactReason::pier);
        EXPECT_TRUE(own.at_pier);
        return own.stw;
    };
    const double light = after(50e3, 300), hard = after(800e3, 300);
    EXPECT_GT(light, 2);
    EXPECT_LT(hard, 0.8 * light);
    EXPECT_LT(std::abs(after(4e6, 300)), 0.01);
}

// A ship hard ashore lies still over the ground while the stream runs past her.
TEST(Grounding, LiesStillInTheStream)
{
    Simulation sim = in_basin({{0, 30}, {500, 30}, {500.01, 0}});
    auto basin = std::make_shared<Basin>(static_cast<const Basin&>(*sim.waters));
    basin->current = {1, 0};
    sim.waters = basin;
    sim.own().place({0, 0}, 90);
    sail(sim, 600);
    sim.order(TelegraphOrder{Telegraph::STOP});
    sail(sim, 300);
    EXPECT_NEAR(sim.own().sog(), 0, 0.01);
    EXPECT_NEAR(sim.own().stw, -1, 0.05);
}

TEST(Waters, DepthIsReadSixTimesAStepInClearWater)
{
    struct Counting : Waters {
        mutable int read = 0;
        double depth(dvec2) const override { return ++read, 100; }
    };
    auto water = std::make_shared<Counting>();
    Simulation sim = under_way(bulk);
    sim.waters = water;
    sail(sim, 10);
    EXPECT_EQ(water->read, 600);
}
