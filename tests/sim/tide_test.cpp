#include "sim/port/tide.h"

#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using namespace SimMath;

static TidalStream singapore(double h0, double sf = 1)
{
    auto stream = *TidalStream::for_port("singapore");
    stream.set_phase({h0, sf});
    return stream;
}

TEST(TidalStream, RunsAlongTheAxisAndTurnsWithTheTide)
{
    dvec2 lane{0, -884.6 / NM};
    double quarter = TidalStream::PERIOD_H / 4 * 3600;
    auto stream = singapore(0);
    EXPECT_NEAR(length(stream.at(lane, 0)), 0, 0.01);
    EXPECT_NEAR(length(stream.at(lane, quarter)), 2.3, 0.01);
    EXPECT_GT(stream.at(lane, quarter).x, 2);
    EXPECT_LT(stream.at(lane, 3 * quarter).x, -2);

    // far from the lanes it never stands still, but turns
    dvec2 off{0, 20000 / NM};
    EXPECT_NEAR(length(stream.at(off, 0)), 2.3 * 0.1, 0.03);
    EXPECT_NEAR(length(stream.at(off, quarter)), 2.3 * 0.1, 0.03);
    EXPECT_LT(std::abs(dot(normalize(stream.at(off, 0)), normalize(stream.at(off, quarter)))), 0.05);
}

TEST(TidalStream, WeakOverShoalsAndInBasins)
{
    dvec2 lane{0, -884.6 / NM};
    auto stream = singapore(TidalStream::PERIOD_H / 4);
    double open = length(stream.at(lane, 0));
    EXPECT_NEAR(length(stream.at(lane, 0, 8)) / open, 0.707, 0.001);
    EXPECT_EQ(length(stream.at(lane, 0, 1)), 0);
    stream.shelter({300, -884.6}, 600);
    EXPECT_NEAR(length(stream.at(lane, 0)) / open, 0.04, 0.001);
    EXPECT_NEAR(length(stream.at({0, 2100 / NM}, 0)) / open, 0.6, 0.3);
}

TEST(TidalStream, TellsTheTraineeWhatToAllowFor)
{
    EXPECT_EQ(TidalStream::brief_for("singapore", {5.7, 0.6}),
        "Tidal stream: east-going setting 082° at 0.4 kn in the lanes, easing; slack in about 30 min. Weaker "
        "near the "
        "shore, little in the basins — allow for the set.");
    EXPECT_EQ(TidalStream::brief_for("", {5.7, 0.6}), "");
    EXPECT_NE(
        singapore(0.1).brief_text().find("just after slack in the lanes; the east-going"), std::string::npos);
    EXPECT_NE(singapore(6.15).brief_text().find("(slack in about 5 min); then the west-going sets 2"),
        std::string::npos);
    EXPECT_EQ(singapore(3, 0.15).brief_text(), "");
}
