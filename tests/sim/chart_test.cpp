#include "sim/port/chart.h"
#include <gtest/gtest.h>

using SimMath::NM;

// Two rows of three cells of 50 m.
TEST(Chart, ReadsHowTheLandEchoes)
{
    std::string file("\3\0\0\0\2\0\0\0\0\0\xc8\x42\0\0\x48\xc3\0\0\x48\x42", 20);  // from (100, -200)
    for (char echo : {10, 20, 30, 40, 50, 60}) file += echo;
    auto radar = read_radar(file);
    ASSERT_EQ(radar.tex.width, 3);
    ASSERT_EQ(radar.tex.height, 2);
    EXPECT_EQ(*radar.tex.at(0, 0), 10) << "the northern row comes first";
    EXPECT_NEAR(radar.x0 * NM, 100, 1e-3);
    EXPECT_NEAR(radar.y0 * NM, -200, 1e-3);
    EXPECT_NEAR(radar.w * NM, 150, 1e-3);
    EXPECT_TRUE(read_radar(file.substr(0, 25)).empty());
    EXPECT_TRUE(read_radar(file.substr(0, 9)).empty());
}

TEST(Chart, IsDarkerWhereItIsShoal)
{
    EXPECT_EQ(depth_colour(0)[3], 0);
    EXPECT_EQ(depth_colour(20)[3], 0);
    EXPECT_EQ(depth_colour(1.9)[0], 153);
    EXPECT_EQ(depth_colour(2)[0], 122);
    EXPECT_LT(depth_colour(4.9)[0], depth_colour(5)[0]);
    EXPECT_LT(depth_colour(9.9)[0], depth_colour(10)[0]);
}

// Without a picture the depth grid gives one; each node lies in the middle of its pixel.
TEST(Chart, ShowsPortsInMiles)
{
    PortData d;
    d.land = {{{1852, 0}, {3704, 0}, {3704, 1852}}};
    d.structures = {Pier{{0, 0}, 90, 200, 40}};
    d.buoys = {{926, 0, MarkKind::safe, "", "Mo(A) 6s", "CA"}};
    d.lights = {{{0, 926}, 12, "Fl 5s", 10, "Head"}};
    d.soundings = {{1852, 1852, 7.5}};
    auto port = std::make_shared<PortWorld>(
        "none", d, DepthGrid{2, 3, 0, 0, 100, {30, 30, 30, 30, 0, 250}}, std::nullopt);
    auto chart = port_chart({"/nowhere", {}, {}, {}}, port);
    EXPECT_EQ(chart.land[0][1], dvec2(2, 0));
    EXPECT_NEAR(chart.land.at(1)[0].x * NM, 100, 1e-6) << "the pier, its head first";
    EXPECT_EQ(chart.aids.at(0).name, "CA");
    EXPECT_EQ(chart.aids.at(1).kind, MarkKind::light);
    EXPECT_EQ(chart.soundings.at(0).x, 1);
    EXPECT_NEAR(chart.depth_img.x0 * NM, -50, 1e-6);
    EXPECT_EQ(chart.depth_img.tex.at(0, 0)[3], 0) << "dry, in the north-west";
    EXPECT_EQ(chart.depth_img.tex.at(0, 2)[3], 255);
    EXPECT_TRUE(chart.radar.empty());
    EXPECT_TRUE(port_chart({}, nullptr).land.empty());
}
