// The chart against the water that a keel finds.
#include "base/random.h"
#include "sim/port/chart.h"
#include "sim/port/features.h"
#include "sim/ship/vessels.h"
#include "sim/simulation.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

namespace {

struct Around {
    double least = 1e9, most = 0;
};

// Lines are drawn to some 40 m.
Around around(const PortWorld& port, dvec2 m)
{
    Around a;
    for (double r : {0., 25., 50.})
        for (int deg = 0; deg < 360; deg += 45) {
            const double d = port.depth_m(m + SimMath::vec_from_course(deg, r));
            a.least = std::min(a.least, d), a.most = std::max(a.most, d);
        }
    return a;
}

double cross(dvec2 a, dvec2 b)
{
    return a.x * b.y - a.y * b.x;
}

int crossings(const Contour& c, dvec2 from, dvec2 to)
{
    int n = 0;
    for (const Polyline& line : c.lines)
        for (size_t i = 1; i < line.size(); ++i) {
            const dvec2 a = line[i - 1], b = line[i];
            n += (cross(to - from, a - from) > 0) != (cross(to - from, b - from) > 0)
                && (cross(b - a, from - a) > 0) != (cross(b - a, to - a) > 0);
        }
    return n;
}

}

// Whoever goes from water deep enough to water that isn't crosses the contour between them.
TEST(Charts, ContoursFenceOffTheShoals)
{
    for (auto& port : made_ports()) {
        const DepthGrid& g = port->coarse;
        Random random(7);
        auto somewhere = [&] {
            return dvec2(g.x0, g.y0)
                + dvec2(random.real(0.01, 0.99) * (g.nx - 1), random.real(0.01, 0.99) * (g.ny - 1)) * g.cell;
        };
        for (const Contour& c : port->data.contours) {
            const double level = std::stod(c.depth);
            int wrong = 0, tried = 0;
            std::string where;
            for (int i = 0; i < 4000 && tried < 250; ++i) {
                const dvec2 a = somewhere(), b = somewhere();
                if (around(*port, a).least < level + 0.5 || around(*port, b).most > level - 0.5) continue;
                ++tried;
                if (crossings(c, a, b) % 2 == 0) ++wrong, where += " " + place(b);
            }
            EXPECT_EQ(wrong, 0) << port->id << ", " << c.depth << " m, of " << tried << ":" << where;
        }
    }
}

TEST(Charts, SoundingsAndShadesAreTheDepthsThere)
{
    for (auto& port : made_ports()) {
        for (const Sounding& s : port->data.soundings)
            EXPECT_NEAR(s.depth, port->depth_m({s.x, s.y}), 0.06) << port->id << " " << place({s.x, s.y});

        const PortChart chart = port_chart(system_folders(), port);
        const ChartRaster& r = chart.depth_img;
        const double pixel = r.w / r.tex.width * SimMath::NM;
        int wrong = 0, shaded = 0;
        Random random(3);
        for (int i = 0; i < 20000; ++i) {
            const int x = int(random.real(0, r.tex.width)), y = int(random.real(0, r.tex.height));
            const dvec2 m = dvec2(r.x0, r.y0 + r.h) * SimMath::NM + dvec2(x + 0.5, -y - 0.5) * pixel;
            if (port->is_land(m)) continue;
            ++shaded;
            const Image::Pixel want = depth_colour(std::max(0.1, port->depth_m(m)));
            wrong += !std::equal(want.begin(), want.end(), r.tex.at(x, y));
        }
        EXPECT_LT(wrong, 0.002 * shaded + 1) << port->id;
    }
}

// The chart's arrows, the ships in the lanes and the rule agree on the way traffic goes.
TEST(Charts, TrafficGoesWithTheArrowsOfItsLane)
{
    for (auto& port : made_ports()) {
        if (!port->data.tss) continue;
        const PortTss& tss = *port->data.tss;
        int in_lanes = 0;
        auto with_the_flow = [&](const Polyline& line, bool reversed) {
            for (size_t i = 1; i < line.size(); ++i)
                for (double f : {0.1, 0.5, 0.9}) {
                    const TssPosition at = tss_where(tss, line[i - 1] + (line[i] - line[i - 1]) * f);
                    if (std::abs(at.zone) != 1) continue;
                    const double course
                        = SimMath::course_of(reversed ? line[i - 1] - line[i] : line[i] - line[i - 1]);
                    EXPECT_LT(std::abs(SimMath::ang_diff(course, tss_flow(at.zone, at.axis))), 20)
                        << place(line[i]);
                    ++in_lanes;
                }
        };
        with_the_flow(tss.eb_lane, false), with_the_flow(tss.wb_lane, true);
        const int arrows = in_lanes;
        for (const PortTrafficRoute& t : port->data.traffic) with_the_flow(t.route, false);
        EXPECT_GT(in_lanes, 2 * arrows) << port->id;
    }
}

// The planned way in: deep all along, clear of the land, and in a channel on its starboard side.
TEST(Charts, TheRouteIsSafe)
{
    for (auto& port : made_ports()) {
        const PortData& d = port->data;
        ASSERT_GE(d.route.size(), 3u) << port->id;
        for (dvec2 m : points_along(d.route, 100)) {
            EXPECT_GT(port->depth_m(m), 17) << port->id << " " << place(m);
            EXPECT_GT(coast_distance(*port, m), 150) << port->id << " " << place(m);
            const ChannelOffset at = channel_offset(d, m);
            const bool inside = d.channel && std::abs(at.off) < *d.channel->half_w && at.along > 500;
            EXPECT_TRUE(!inside || at.off > 0) << port->id << " " << place(m);
        }
    }
}

// Whatever the exercise, the chart's route never leads her ashore.
TEST(Charts, NoExerciseBeginsWithARouteOverLand)
{
    Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
    for (const ScenarioRecord& sc : Scenarios::list())
        for (auto& port : made_ports()) {
            if (port->id != sc.port) continue;
            ASSERT_EQ(sim.load(sc, {.port = port}), "");
            Polyline route;
            for (dvec2 nm : sim.watch.chart.route) route.push_back(nm * SimMath::NM);
            ASSERT_GE(route.size(), 2u) << sc.id;
            for (dvec2 m : points_along(route, 100))
                EXPECT_GT(port->depth_m(m), 14) << sc.id << " at " << place(m);
        }
}
