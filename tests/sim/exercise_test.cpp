#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

static const ScenarioRecord& named(std::string_view id)
{
    for (auto& sc : Scenarios::list())
        if (sc.id == id) return sc;
    throw std::runtime_error("no exercise");
}

TEST(Exercise, ChangesNothingWhenItCannotBeSailed)
{
    auto sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(named("headon")), "");
    sail(sim, 10);
    for (auto id : {"port_manila", "m_pilot"}) {
        EXPECT_NE(sim.load(named(id)), "") << id;
        EXPECT_EQ(sim.ships.size(), 2u);
        EXPECT_EQ(sim.steps, 100);
    }
}

TEST(Exercise, RefusesOrdersThatNobodyCanCarryOut)
{
    auto sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(named("headon")), "");
    const std::pair<Order, bool> orders[] = {
        {AcquireOrder{"B"}, true},
        {AcquireOrder{"X"}, false},
        {DropOrder{"B"}, true},
        {DropOrder{"B"}, false},
        {BearingOrder{"X"}, false},
        {SayOrder{*parse_order("ease to ten")}, false},
        {SayOrder{*parse_order("port ten")}, true},
        {HoldWhistle{5}, true},
    };
    for (auto& [order, taken] : orders) EXPECT_EQ(sim.order(order).empty(), taken) << order.index();
    sail(sim, 6);
    ASSERT_EQ(sim.watch.whistle.signals().size(), 1u);
    EXPECT_EQ(sim.watch.whistle.signals()[0].code, "p");
    EXPECT_EQ(sim.watch.key_target()->id, "B");
    EXPECT_EQ(sim.watch.close_quarters(), nullptr);
}

TEST(Exercise, HerAnchorSpeaksFirst)
{
    auto sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(named("headon")), "");
    sim.own().nav_status = NavStatus::nuc;
    EXPECT_EQ(sim.own_signals(), NavStatus::nuc);
    sim.order(AnchorOrder{});
    EXPECT_EQ(sim.own_signals(), NavStatus::nuc);  // she drags it along
    sim.own().stw = 0;
    sim.own().update_velocity({});
    EXPECT_EQ(sim.own_signals(), NavStatus::anchored);
    sim.own().aground_now = true;
    EXPECT_EQ(sim.own_signals(), NavStatus::aground);
}

TEST(Exercise, NobodyWarnsAShipThatSwingsAtHerAnchor)
{
    auto sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(named("headon")), "");
    sim.own().stw = 0.4;
    sim.line_up({.ships = *LineUp::read("bulk:anchored"), .nm = 0.4});
    sail(sim, 1);
    EXPECT_TRUE(sim.watch.now.others[0].warn);
    sim.order(AnchorOrder{});
    sail(sim, 1);
    EXPECT_FALSE(sim.watch.now.others[0].warn);
}

// Whoever stands on in a strong gale has as long to watch the other as in a breeze, and is passed well clear.
TEST(Exercise, AGaleLeavesTheOtherShipHerTime)
{
    for (ShipType type : {ShipType::bulk, ShipType::tanker, ShipType::container})
        for (Condition condition : {Condition::loaded, Condition::ballast}) {
            auto sim = under_way(type, condition);
            ASSERT_EQ(sim.load(named("crossing_standon"), {.bf = 9}), "");
            const double kn = sim.own().stw;
            EXPECT_NEAR(sim.watch.approach(*sim.watch.find("C")).tcpa, 17, 1.5) << SHIP_TYPE(type);
            sail(sim, 1500);
            EXPECT_NEAR(sim.own().stw, kn, 0.5) << SHIP_TYPE(type);
            EXPECT_GE(sim.watch.recorder.tg[0].min, 1) << SHIP_TYPE(type) << " " << CONDITION(condition);
        }
}

// The traffic keeps pace with a fast own ship: then it is made of fast ships, too.
TEST(Exercise, NoTankerKeepsPaceWithAContainerShip)
{
    for (ShipType own : {ShipType::bulk, ShipType::tanker, ShipType::container})
        for (auto id : {"headon", "crossing_standon", "overtaking", "traffic"}) {
            auto sim = under_way(own);
            ASSERT_EQ(sim.load(named(id)), "");
            for (const Vessel& ship : sim.ships) {
                const double fast = 1.3 * TargetTypes::info(ship.ship_type).kn;
                EXPECT_TRUE(ship.ship_type == ShipType::container || ship.stw <= fast) << id << ship.id;
            }
        }
}

// The card has said that all is done. Whoever sails on, and turns as he likes, has still done it.
TEST(Exercise, IsMarkedForWhatWasDoneUntilAllWerePastAndClear)
{
    Simulation sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(Scenarios::of(Encounter::crossing_giveway)), "");
    sail(sim, 120);
    sim.order(SoundOrder{"s"});
    sim.order(CourseOrder{SimMath::norm360(sim.own().hdg + 40)});
    while (!sim.finished() && sim.time() < 3600) sail(sim, 10);
    const int score = sim.debrief().score;
    EXPECT_GE(score, 90);
    sim.order(RudderOrder{35});
    sim.base_vis = 1;  // nobody calls the Master
    sail(sim, 1800);   // round and round
    const DebriefRecord r = sim.debrief();
    EXPECT_EQ(r.score, score) << r.note;
}
