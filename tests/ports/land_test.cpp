/*
 * Compares what is made from a port's data, its ground mesh, ground heights and radar pictures,
 * with the chart's own land, piers and marks. The tests share nothing but the list of made ports,
 * and each walks through it afresh. Positions are metres on the chart; the mesh and the rasters
 * have axes of their own, so points are converted before they are compared.
 */
#include "sim/port/chart.h"
#include "sim/port/features.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// The land that is seen lies where the chart and the keel have it.
TEST(Ports, ShowTheLandOfTheChart)
{
    for (auto& port : made_ports()) {
        auto& land = port->ground;
        EXPECT_GT(land.index.size() / 3, 5'000u) << port->id;
        EXPECT_LE(land.index.size() / 3, 80'000u) << port->id;

        int off = 0, faces_down = 0;
        for (size_t t = 0; t < land.index.size(); t += 3) {
            auto corner = [&](size_t k) { return land.pos[land.index[t + k]]; };
            auto a = corner(0), b = corner(1), c = corner(2), middle = (a + b + c) / 3.f;
            if (std::min({a.y, b.y, c.y}) < 0) continue;  // the skirt
            // The mesh has z where the chart has minus y, hence the sign.
            off += !port->is_land({middle.x, -middle.z});
            // The product is upward for corners that run clockwise seen from above: a at the
            // origin, b to the east, c to the south gives y = +1.
            faces_down += glm::cross(c - a, b - a).y < 0;
        }
        EXPECT_EQ(off, 0) << port->id << ": triangles over water";
        EXPECT_EQ(faces_down, 0) << port->id;
    }
}

TEST(Ports, StandOnLevelQuays)
{
    for (auto& port : made_ports())
        for (auto& p : structures_of<Pier>(port->data))
            for (double behind = 60; behind <= 280; behind += 20) {
                // Walks inland from the root along the pier's own line, 60 to 280 m behind it.
                dvec2 m = p.c - pier_axis(p) * (p.len / 2 + behind);
                EXPECT_NEAR(port->ground_y(m), DECK_Y, 0.3) << port->id << " at " << place(m);
            }
}

// A tank or a lighthouse on a mesh of wide triangles would find no ground at all.
TEST(Ports, HaveGroundUnderWhatStandsAshore)
{
    for (auto& port : made_ports()) {
        std::vector<dvec2> sites;
        for (auto& tank : structures_of<Tank>(port->data)) sites.push_back(tank.c);
        for (auto& light : port->data.lights) sites.push_back(light.c);
        // A site off the land passes without a look at its ground, as a light may stand in the
        // water.
        for (dvec2 m : sites)
            EXPECT_TRUE(!port->is_land(m) || port->ground_y(m) > 1.4) << port->id << " at " << place(m);
        for (auto& light : port->data.lights)  // else a hill hides the lamp
            EXPECT_LT(port->ground_y(light.c), light.h) << port->id << ": " << light.name;
    }
}

// Coast, quays and marks echo where the chart has them, to a cell; open water doesn't.
TEST(Ports, EchoOnTheRadar)
{
    for (auto& port : made_ports()) {
        auto chart = port_chart(system_folders(), port);
        for (auto* raster : {&chart.radar, &chart.radar2}) {
            auto& r = *raster;
            ASSERT_FALSE(r.empty()) << port->id;
            double cell = r.w / r.tex.width * SimMath::NM;
            EXPECT_NEAR(cell, raster == &chart.radar ? 50 : 12.5, 0.01);
            // The strongest within so many cells; nothing beyond the edge.
            auto echo = [&](dvec2 m, int round) {
                dvec2 at = (m / SimMath::NM - dvec2(r.x0, r.y0)) / dvec2(r.w, r.h);
                // Row 0 is the northern edge, so y is turned over: three quarters of the way up a
                // picture of 1000 rows is row 250.
                int x = int(std::floor(at.x * r.tex.width)), y = int(std::floor((1 - at.y) * r.tex.height));
                // Leaves a margin of one cell, which is just enough for a round of 1; a larger
                // round needs a wider one. The -1 tells callers that the point is outside.
                if (x < 1 || y < 1 || x > r.tex.width - 2 || y > r.tex.height - 2) return -1;
                int most = 0;
                for (int i = -round; i <= round; i++)
                    for (int j = -round; j <= round; j++) most = std::max(most, int(*r.tex.at(x + i, y + j)));
                return most;
            };
            // Piers aren't let off when outside the picture, as buoys and bridges are: -1 fails
            // here, so both rasters must cover them.
            for (auto& p : structures_of<Pier>(port->data)) EXPECT_GE(echo(p.c, 0), 200) << port->id;
            for (auto& b : port->data.buoys)
                if (int e = echo({b.x, b.y}, 0); e >= 0) {
                    EXPECT_GE(e, 190) << port->id << ": buoy " << b.name;
                }
            for (auto& b : structures_of<Bridge>(port->data))
                if (int e = echo(b.span_c, 1); e >= 0) {
                    EXPECT_EQ(e, 255) << port->id << ": " << b.name;
                }
            int shore = 0, dark = 0;
            for (auto& line : port->data.land)
                for (dvec2 m : line)
                    if (int e = echo(m, 1); e >= 0) shore++, dark += e < 90;
            EXPECT_GT(shore, 300) << port->id;
            // One shore point in a hundred may be dark: of 400 counted, 4.
            EXPECT_LE(dark, 0.01 * shore) << port->id << ", cells of " << cell << " m";
            EXPECT_EQ(echo(*start_point(port->data, port->data.start), 1), 0) << port->id;
        }
        EXPECT_EQ(chart.depth_img.tex.bytes.size() % 4, 0u);
        EXPECT_GT(chart.depth_img.tex.width, port->coarse.nx) << port->id << ": the chart's own picture";
    }
}
