/*
 * Pins down the names, positions, depths and distances in the ports that exercises are built on.
 * The tests look a port up by its id and pass over one that hasn't been made, so they can run on a
 * part of the ports. Approaches are drawn as lines from named features and then sounded along
 * their length. The later tests hold figures that belong to a single port.
 */
#include "sim/port/bridges.h"
#include "sim/port/features.h"
#include "sim/ship/vessels.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// What the exercises of each port count on.

namespace {

using SimMath::NM;

// Null means that the port isn't made, and callers must test for it. The pointer is only borrowed:
// the list of made ports keeps the port.
const PortWorld* made(std::string_view id)
{
    for (auto& port : made_ports())
        if (port->id == id) return port.get();
    return nullptr;
}

// Waypoints from a named point: on a bearing, so many nm off.
dvec2 from(const PortWorld& port, std::string_view name, double brg, double nm)
{
    // A missing name throws, because no position could stand for it; Google Test reports that as a
    // failure of the test.
    auto at = feature(port.data, name);
    if (!at) throw std::runtime_error(fmt::format("{}: no {}", port.id, name));
    return *at + SimMath::vec_from_course(brg, nm * NM);
}

double least_depth(const PortWorld& port, const Polyline& line, double beside)
{
    // Sounds a ring of eight points, `beside` metres out, around points 50 m apart along the line.
    // So the water past both ends counts as well as that on either side. depth takes nautical
    // miles, hence the division.
    double least = 1e9;
    for (dvec2 m : points_along(line, 50))
        for (int a = 0; a < 360; a += 45)
            least = std::min(least, port.depth((m + SimMath::vec_from_course(a, beside)) / NM));
    return least;
}

}

TEST(Ports, HaveWhatTheExercisesName)
{
    struct Row {
        const char *port, *iala, *station;
        std::vector<const char*> features;
    };
    const Row rows[] = {
        {"manila", "B", "Bay VTS (training)", {"pbg", "spot:A4", "spot:A5", "berth:1"}},
        {"cape", "B", "Cape Traffic (training)", {"pbg", "buoy:CA", "chan:4", "berth:1"}},
        {"singapore", "A", "Strait VTIS (training)", {"pbg", "berth:1", "berth_app:1"}},
        {"batangas", "B", "Batangas VTS (training)", {"spot:B2", "berth:1"}},
        {"subic", "B", "Subic VTS (training)", {"pbg", "chan:3", "berth:1"}},
        {"cebu", "B", "Cebu VTS (training)", {"chan:6", "berth:1"}},
    };
    for (auto& row : rows) {
        auto* port = made(row.port);
        if (!port) continue;
        EXPECT_EQ(port->data.iala, row.iala) << row.port;
        // Only the first call is compared. A port without any gives an empty name and fails here
        // instead of reading past the list.
        EXPECT_EQ(port->data.vhf.empty() ? "" : port->data.vhf[0].from, row.station) << row.port;
        for (auto name : row.features) EXPECT_TRUE(feature(port->data, name)) << row.port << ": " << name;
    }
}

// Each start, the line to the goal and room beside it, in water for the deepest ship; nobody at anchor on it.
TEST(Ports, HaveClearApproaches)
{
    struct Row {
        const char *port, *to;
        double brg, nm, past;  // past: m that she may run beyond it
    };
    const Row rows[] = {
        {"manila", "pbg", 230, 4.0, 900},
        {"manila", "spot:A4", 225, 3.0, 300},
        {"manila", "spot:A5", 225, 3.0, 300},
        {"cape", "buoy:CA", 90, 1.6, 0},
        {"batangas", "spot:B2", 200, 5.0, 300},
        {"subic", "pbg", 200, 3.0, 900},
        {"cebu", "chan:1", 172, 1.6, 0},
    };
    for (auto& row : rows) {
        auto* port = made(row.port);
        if (!port) continue;
        // The second distance is negative and so lies on the far side of the goal. For "pbg" at
        // Manila she starts 4 nm off on 230 and the line runs on to 900 m beyond, towards 050.
        dvec2 start = from(*port, row.to, row.brg, row.nm),
              end = from(*port, row.to, row.brg, -row.past / NM);
        // The ids are C strings, and == between two of those would compare addresses, so one side
        // is made a std::string.
        double need = row.port == std::string("cebu") ? 16 : row.port == std::string("cape") ? 17 : 24;
        EXPECT_GE(least_depth(*port, {start, end}, 300), need) << row.port << " to " << row.to;
        for (auto& ship : port->data.anchored)
            EXPECT_GT(line_distance({start, end}, ship.c), 500 + ship.L)
                << row.port << " to " << row.to << ": a ship at anchor";
    }
    // To embark the pilot she turns the ladder into the lee.
    for (auto [id, hdg] : {std::pair("manila", 330.0), {"subic", 300.0}})
        if (auto* port = made(id)) {
            EXPECT_GE(least_depth(*port,
                          {from(*port, "pbg", hdg, -1500 / NM), from(*port, "pbg", hdg, 2000 / NM)}, 200),
                24)
                << id;
        }
}

// Towers and houses that stand at fixed places.
TEST(Ports, HaveLandUnderTheirLandmarks)
{
    const std::pair<const char*, std::vector<dvec2>> rows[] = {
        {"manila",
            {{18741, 9214}, {18705, 10114}, {19352, 8503}, {20210, 8120}, {19680, 7460}, {19670, 11070},
                {21160, 9510}, {20550, 10300}}},
        {"singapore",
            {{6758, 10205}, {7037, 10835}, {5683, 10267}, {5510, 10500}, {4700, 10350}, {7200, 11550},
                {-6560, 6800}, {-5260, 6420}, {-8100, 5100}, {-4400, 5100}}},
    };
    for (auto& [id, places] : rows)
        if (auto* port = made(id)) {
            for (dvec2 m : places) EXPECT_TRUE(all_round(*port, m, 40, true)) << id << ": " << place(m);
        }
}

TEST(Ports, Manila)
{
    auto* port = made("manila");
    if (!port) GTEST_SKIP();
    for (auto& ship : port->data.anchored)
        EXPECT_GT(glm::distance(ship.c, *feature(port->data, "spot:A5")), 1080);
    auto piers = structures_of<Pier>(port->data);
    for (auto& p : piers) EXPECT_GE(p.c.y, piers[0].c.y) << "pier 1 is the southern one";
    // A port without a channel has nothing to hold to this and passes by the 22.
    EXPECT_GE(port->data.channel ? port->data.channel->depth : 22, 22);
}

TEST(Ports, Cape)
{
    auto* port = made("cape");
    if (!port) GTEST_SKIP();
    auto& channel = *port->data.channel;
    EXPECT_LT(glm::distance(channel.pts[0], *feature(port->data, "buoy:CA")), 30);
    EXPECT_GE(channel.half_w, 235);
    double length = 0, least = 0, turned = 0;  // degrees to port of the first leg
    for (size_t i = 1; i < channel.pts.size(); i++) {
        length += glm::distance(channel.pts[i - 1], channel.pts[i]);
        // Measured from 268 each time and not from the leg before, so small turns to port add up.
        // A leg of 263 gives -5 and passes, one of 261 gives -7 and doesn't; turns to starboard
        // never lower least, which starts at 0.
        turned = SimMath::ang_diff(268, SimMath::course_of(channel.pts[i] - channel.pts[i - 1]));
        least = std::min(least, turned);
    }
    EXPECT_GE(least, -6) << "in fog a turn to port costs marks";
    // 12600 s are 3.5 hours, in which 8 knots make 28 nm, so the channel must stay under 27 nm.
    // The next line allows 30 - 1.6 = 28.4 nm at 10 knots, so this one is the tighter.
    EXPECT_LT((length + 1.0 * NM) / (8 * SimMath::KN), 12600);
    EXPECT_LT((length + 1.6 * NM) / (10 * SimMath::KN), 10800);
}

TEST(Ports, Singapore)
{
    auto* port = made("singapore");
    if (!port) GTEST_SKIP();
    auto& tss = *port->data.tss;
    // Two measures with different zeros: north is the way run from y = 6400 to the first point in
    // the scheme, south is how far below y = 0 the last one lies. Entering at y = 1500 and leaving
    // at -3000 would give 4900 and 3000.
    double north = 1e9, south = -1e9;
    for (double y = 6400; y > -4300; y -= 10)
        if (std::abs(tss_where(tss, {3339, y}).zone) <= 1)
            north = std::min(north, 6400 - y), south = std::max(south, -y);
    EXPECT_GT(north, 0);
    EXPECT_LE(south, 3189) << "the crossing ends beyond the scheme";
    EXPECT_GE(least_depth(*port, {{3339, 6400}, {3339, -3300}}, 200), 24);
    for (dvec2 m : {dvec2(-24000, 1400), dvec2(-3500, 1900), dvec2(-20000, -5200), dvec2(-14000, -5200)})
        EXPECT_EQ(std::abs(tss_where(tss, m).zone), 2) << "craft in the scheme at " << place(m);
    EXPECT_EQ(tss_flow(1, 90), 270);
    EXPECT_GT(tss.eb_lane.back().x, tss.eb_lane.front().x);
    EXPECT_GT(tss.wb_lane.back().x, tss.wb_lane.front().x);

    auto face = free_berths(port->data).at(0);
    EXPECT_EQ(face.hdg_in, 0);
    EXPECT_GT(face.normal.x, 0.99) << "cranes on the east side";
    dvec2 start = *feature(port->data, "berth_app:1");
    // Runs in to 250 m off the head of the berth, then along to its centre. With rings of 230 m
    // the soundings come within 20 m of the face.
    EXPECT_GE(
        least_depth(*port, {start, face.head + face.normal * 250.0, face.centre + face.normal * 250.0}, 230),
        22);
    double middle = glm::dot(face.centre - face.root, face.along());
    for (auto& ship : Vessels::LIST)
        for (Condition condition : {Condition::loaded, Condition::ballast}) {
            auto hull = Vessels::hull(ship.type, condition);
            double draught = std::max(hull.d, hull.dA);
            EXPECT_TRUE(berth_fits(*port, face, hull.L, hull.B, draught))
                << SHIP_TYPE(ship.type) << CONDITION(condition);
            // Both distances count from the root, so each ship, loaded or in ballast, has to stop
            // in the outer half of the berth.
            EXPECT_GT(berth_stop_along(*port, face, hull.L, hull.B, draught), middle)
                << "the inner basin shoals";
        }
}

TEST(Ports, Subic)
{
    auto* port = made("subic");
    if (!port) GTEST_SKIP();
    auto& channel = port->data.channel->pts;
    double length = glm::distance(*port->data.pbg, channel[0]);
    for (size_t i = 1; i < channel.size(); i++) length += glm::distance(channel[i - 1], channel[i]);
    EXPECT_LE(length, 15000);
}

TEST(Ports, Cebu)
{
    auto* port = made("cebu");
    if (!port) GTEST_SKIP();
    auto& channel = *port->data.channel;
    EXPECT_GE(channel.pts.size(), 7);
    auto bridges = PortBridge::list(port->data);
    // An assertion that ends the test, since the loop below takes elements 0 and 1 unasked.
    ASSERT_EQ(bridges.size(), 2);
    size_t last = 0;
    for (size_t k : {0, 1}) {
        auto& b = bridges[k];
        EXPECT_EQ(b.name, k ? "BRIDGE 2" : "BRIDGE 1");
        EXPECT_EQ(b.clear, k ? 52 : 45);
        EXPECT_GT(b.span_w, 2 * (*channel.half_w + 30));
        // Legs count from 1, and 0 stays if the channel never crosses the bridge. As last starts
        // at 0, that fails below, and so does a second bridge crossed on the same leg as the first
        // or an earlier one.
        size_t leg = 0;
        for (size_t i = 0; i + 1 < channel.pts.size(); i++)
            if (auto c = PortBridge::crossing(b, channel.pts[i], channel.pts[i + 1])) {
                leg = i + 1;
                EXPECT_LT(std::abs(c->s), 20)
                    << b.name << ": the channel passes under the middle of the span";
                EXPECT_GT(glm::distance(channel.pts[i], c->p), 600) << b.name << " too close behind a bend";
            }
        EXPECT_GT(leg, last) << b.name;
        last = leg;
        for (double side : {-1, 1}) {
            // A point 6 m outside the end of the span: for a span of 300 m, 156 m from its middle
            // to each side.
            dvec2 main_pier = b.span_c + b.u * (side * (b.span_w / 2 + 6));
            EXPECT_LE(port->depth(main_pier / NM), 6)
                << b.name << ": she sails through the pier at " << place(main_pier);
        }
    }
    EXPECT_EQ(PortBridge::least_clearance(port->data), 45);
}
