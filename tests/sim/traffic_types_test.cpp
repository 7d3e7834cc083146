#include "sim/approach.h"
#include "sim/colreg_types.h"

#include <gtest/gtest.h>

TEST(Approach, BeforeAndAfterPassing)
{
    // 10 kn north; the other 2 nm ahead and 1 nm to starboard, coming south
    auto [cpa, tcpa] = cpa_between({0, 0}, {0, 10}, {1, 2}, {0, -10});
    EXPECT_NEAR(cpa, 1, 1e-9);
    EXPECT_NEAR(tcpa, 6, 1e-9);

    auto past = cpa_between({0, 0}, {0, 10}, {3, -4}, {0, -10});
    EXPECT_NEAR(past.cpa, 5, 1e-9);
    EXPECT_LT(past.tcpa, 0);

    EXPECT_EQ(cpa_between({0, 0}, {5, 5}, {3, -4}, {5, 5}).tcpa, 0);
}

TEST(TargetTypes, PicksWhatFitsLengthAndSpeed)
{
    using enum ShipType;
    for (int key = -20; key < 20; ++key) {
        EXPECT_EQ(TargetTypes::pick_for(500, 15, key), container);
        auto type = TargetTypes::pick_for(325, 15, key);
        EXPECT_TRUE(type == container || type == vlcc);
    }
    EXPECT_EQ(TargetTypes::pick_condition(bulk, 0), Condition::loaded);
    EXPECT_EQ(TargetTypes::pick_condition(bulk, 1), Condition::ballast);
    EXPECT_EQ(TargetTypes::pick_condition(container, 1), Condition::loaded);
}

TEST(TargetTypes, RadarSeesSmallCraftLate)
{
    EXPECT_EQ(TargetTypes::detect_nm(1), TargetTypes::detect_nm(5));
    for (auto [L, nm] : {std::pair{10, 5.2}, {30, 10.7}, {50, 14.9}, {105, 24.0}})
        EXPECT_NEAR(TargetTypes::detect_nm(L), nm, 0.1) << L;
}

TEST(ColregTypes, Precedence)
{
    using enum NavStatus;
    EXPECT_GT(ColregTypes::rank18(ram), ColregTypes::rank18(trawling));
    EXPECT_GT(ColregTypes::rank18(fishing), ColregTypes::rank18(sailing));
    EXPECT_EQ(ColregTypes::rank18(towing), 0);
    EXPECT_TRUE(ColregTypes::both_power(underway, pilot_duty));
    EXPECT_FALSE(ColregTypes::both_power(underway, sailing));
    EXPECT_EQ(ColregTypes::speed(pilot_duty, 18), 18);
    EXPECT_EQ(ColregTypes::speed(trawling, 10.5), 3.5);
    EXPECT_FALSE(ColregTypes::spec(nuc).manoeuvres);
    EXPECT_EQ(ColregTypes::spec(towed).rule, "23(a)");
}
