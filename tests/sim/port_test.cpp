/*
 * Checks the port data code against one small made-up harbour with round numbers, so that expected
 * results can be worked out by hand. The port tests start from small_port, either as plain data or
 * wrapped by small_world with two flat depth grids; the grid reader and the light characters are
 * tested on their own input. Each test builds its own copy, so one may change its port without
 * touching the others. Positions in the data are metres east and north, while some world queries
 * take nautical miles, hence the divisions by NM.
 */
#include "sim/port/bridges.h"
#include "sim/port/features.h"
#include "sim/port/light_character.h"
#include "sim/port/port.h"
#include "sim/port/port_file.h"
#include <gtest/gtest.h>

namespace {

using SimMath::NM;

// Three piers heading north from a quay at y = 0; a coarse grid 10 m deep and a fine one 20 m deep.
PortData small_port()
{
    // Expected values below are derived from these numbers, so a change here means reworking the
    // tests that use them.
    PortData d;
    d.name = "Small Port";
    d.origin = {1.2, 103.8};
    d.start = {.c = {0, 5000}, .hdg = 180, .kn = 10.0};
    d.depth = {11, 11, -5000, -5000, 1000, "small.depth"};
    d.depth2 = {41, 41, -1000, -1000, 50, "small.depth2"};
    d.land = {{{-900, 0}, {900, 0}, {900, -800}, {-900, -800}}};
    // Order matters: tests address the crane as structures[3] and take the bridge from the back.
    // Berths, bollards and moored ships instead count piers alone, from 1, so the pier at x = 0 is
    // number 2. The crane at x = 380 is west of the axis of pier 3, which decides the working side
    // of that pier.
    d.structures = {Pier{{-400, 200}, 0, 400, 60}, Breakwater{{{-900, 0}, {-900, 700}}, 8},
        Pier{{0, 250}, 0, 500, 60}, Crane{{400 - 20, 200}}, Pier{{400, 200}, 0, 400, 60},
        Bridge{"NORTH BRIDGE", {{-500, 900}, {500, 900}}, {0, 900}, 200, 45}};
    d.buoys = {
        {10, 3000, MarkKind::lat_port, "G", "Fl G 4s", "1"}, {0, 4000, MarkKind::safe, "", "Mo(A) 8s", "CA"}};
    d.lights = {{{5, 0}, 12, "F R", 6, "Pier head"}};
    d.channel = PortChannel{{{0, 4000}, {0, 2000}, {500, 1000}}, 150, 12};
    d.tss = PortTss{{{-3000, 3000}, {3000, 3000}}, 100, 500};
    d.pbg = dvec2{0, 4500};
    d.anchorages = {{"ANCHORAGE A", {{1000, 3000}, {2000, 3000}, {2000, 4000}}, {{{1500, 3200}, "A1"}}}};
    d.anchored = {{{1500, 3300}, 45, 200}};
    d.traffic = {{{{0, 4000}, {0, 1500}}, 0.5, 180, 10, ShipType::container}};
    d.contours = {{"10", {{{0, 1}, {1, 2.5}}}}};
    d.soundings = {{10, 20, 9.3}};
    d.city_pts = {{1, 2, 3, true}};
    d.iala = "A";
    // The ellipsis is not ASCII, so the round trip also covers text beyond plain letters.
    d.vhf = {{"start", "Small VTS (training)", "Inbound vessel …"}};
    return d;
}

DepthGrid flat(const DepthGridRef& r, uint16_t dm)
{
    // Widening nx first keeps the node count from being multiplied as int. Nodes hold decimetres,
    // so 100 means 10 m.
    return {r.nx, r.ny, r.x0, r.y0, r.cell, std::vector<uint16_t>(size_t(r.nx) * r.ny, dm)};
}

PortWorld small_world()
{
    auto d = small_port();
    return {"small", d, flat(d.depth, 100), flat(*d.depth2, 200)};
}

}

TEST(PortFile, ReadsWhatItWrites)
{
    std::string text = write_port(small_port());
    auto parsed = parse_port(text);
    ASSERT_TRUE(parsed.data) << parsed.why;
    // Comparing texts needs no equality on PortData, but a field that the writer drops would go
    // unnoticed, so a few values are checked directly as well.
    EXPECT_EQ(write_port(*parsed.data), text);
    EXPECT_EQ(parsed.data->pbg, dvec2(0, 4500));
    // small_port leaves the width out, so 24 is the default.
    EXPECT_EQ(std::get<Bridge>(parsed.data->structures.back()).w, 24);
    EXPECT_EQ(parsed.data->start.kn, 10);
}

TEST(PortFile, NamesTheKeyThatIsWrong)
{
    std::string good = write_port(small_port());
    // Each case is a piece of the written text, its replacement and the exact complaint. The
    // pieces depend on the writer's spacing and must match the intended place first: "nx":11
    // occurs in the coarse grid only, since the fine one has 41. 1e300 is whole, yet no int can
    // hold it.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"\"origin\": {\"lat\":1.2,", "\"origin\": {", "origin.lat is missing"},
        {"\"nx\":11", "\"nx\":1e300", "depth.nx is not a whole number"},
        {"\"nx\":11", "\"nx\":-11", "depth has fewer than 2 by 2 nodes"},
        {"\"cell\":1000", "\"cell\":0", "depth.cell is not above 0"},
        {"small.depth\"", "../../small.depth\"", "depth.file is not the name of a file beside the port's"},
        {"[[0,4000],[0,1500]]", "[[0,4000]]", "traffic[0].route has fewer than 2 points"},
        {"[[-900,0],[900,0],", "[", "land[0] has fewer than 3 points"},
        {"\"type\":\"crane\"", "\"type\":\"ladder\"", "structures[3].type \"ladder\" is unknown"},
        {"[10,20,9.3]", "[10,20]", "soundings[0] is not a list of 3 numbers"},
        {"\"lat\":1.2", "\"lat\":\"1.2\"", "origin.lat is not a number"},
    };
    for (auto [from, to, why] : cases) {
        std::string text = good;
        auto at = text.find(from);
        // Without this, a change in the writer's layout would leave the text unbroken or make
        // replace throw.
        ASSERT_NE(at, text.npos) << from;
        text.replace(at, std::string(from).size(), to);
        EXPECT_EQ(parse_port(text).why, why);
    }
    EXPECT_EQ(parse_port(good.substr(0, 500)).why, "is not a JSON object");
}

TEST(DepthGrid, IsReadOnlyWhenComplete)
{
    DepthGridRef ref{3, 2, 0, 0, 10, "f"};
    // 3 by 2 nodes at two bytes each.
    std::string bytes(12, '\0');
    // Low byte first: 0x03E8 is 1000.
    bytes[2] = char(0xE8), bytes[3] = 3;  // 1000 dm at the second node
    auto grid = read_grid(ref, bytes + "more");
    ASSERT_TRUE(grid);
    EXPECT_DOUBLE_EQ(grid->depth({10, 0}), 100);
    // Bilinear: halfway between 0 and 100 along the lower row is 50, and halfway up to the zero
    // row is 25.
    EXPECT_DOUBLE_EQ(grid->depth({5, 5}), 25);
    EXPECT_DOUBLE_EQ(grid->depth({10, -900}), 100);  // the edge goes on
    EXPECT_EQ(grid_bytes(*grid), bytes);
    EXPECT_FALSE(read_grid(ref, std::string(11, '\0')));
    // 2^40 nodes wrap to 0 in 32 bits, so the size must be computed wider or these 12 bytes would
    // seem enough.
    EXPECT_FALSE(read_grid({1 << 20, 1 << 20, 0, 0, 10, "f"}, bytes));
}

TEST(PortWorld, DepthAtThePlacesThatMatter)
{
    auto port = small_world();
    // The fine grid ends at 1000 m and gains full weight 300 m inside its edge. At y = 850 that is
    // 150 / 300, so 10 and 20 mix to 15. Piers count as dry up to 2 m beyond their sides, here x =
    // 30.
    const std::tuple<dvec2, double, const char*> cases[] = {
        {{3000, 0}, 10, "coarse grid"},
        {{9e5, 9e5}, 10, "far beyond it"},
        {{0, 700}, 20, "fine grid, 300 m inside"},
        {{0, 850}, 15, "150 m inside: half of each"},
        {{0, 1001}, 10, "past the fine grid"},
        {{0, 100}, 0, "on pier 2"},
        {{31.9, 100}, 0, "1.9 m off its side"},
        {{32.1, 100}, 20, "2.1 m off"},
    };
    for (auto [m, depth, where] : cases) EXPECT_NEAR(port.depth(m / NM), depth, 0.01) << where;
    // The side at x = 30 is 50 m from this point.
    EXPECT_TRUE(port.pier_near(dvec2(80, 100) / NM, 50));
    EXPECT_FALSE(port.pier_near(dvec2(80, 100) / NM, 40));
    EXPECT_TRUE(port.is_land({899, -1}));
    EXPECT_FALSE(port.is_land({901, -1}));
}

TEST(PortWorld, BollardsStandAlongBothFacesClearOfTheRoot)
{
    auto port = small_world();
    std::vector<int> on_face;
    for (auto& b : port.bollards) {
        if (b.pier == 2 && b.side == 1) on_face.push_back(b.n);
        EXPECT_FALSE(port.is_land(b.p + b.out * 6.3));
    }
    EXPECT_EQ(on_face.size(), 19);           // (500 - 48) / 25, rounded up
    // The first pier is 400 m long: (400 - 48) / 25 = 14.08 gives 15 on a face, 30 on both, so
    // numbering here starts at 31.
    EXPECT_EQ(on_face.front(), 15 * 2 + 1);  // both faces of the first pier come before
    EXPECT_EQ(port.bollard_nearest({28.7, 495}, 0.001), dvec2(28.7, 495));
    EXPECT_FALSE(port.bollard_nearest({0, 3000}));
}

TEST(Berths, OddPiersAreFreeAndEvenOnesTaken)
{
    auto d = small_port();
    auto free = free_berths(d);
    ASSERT_EQ(free.size(), 2);
    EXPECT_EQ(free[0].pier, 1);
    EXPECT_EQ(free[0].normal, dvec2(1, 0));   // without cranes: to the right of the way out
    EXPECT_EQ(free[1].normal, dvec2(-1, 0));  // the crane stands on the west side
    EXPECT_EQ(free[0].hdg_in, 180);
    // 32 is half the width plus 2 m; the usable face starts 40 m from the quay and runs to the
    // pier head.
    EXPECT_NEAR(glm::distance(free[0].root, dvec2(-400 + 32, 40)), 0, 1e-9);
    EXPECT_NEAR(glm::distance(free[0].head, dvec2(-400 + 32, 400)), 0, 1e-9);

    auto moored = berth_list(d, "small");
    ASSERT_EQ(moored.size(), 1);
    EXPECT_EQ(moored[0].L, 300);
    // Her end lies 15 m short of the head at y = 500, and half her length is 150.
    EXPECT_NEAR(moored[0].c.y, 500 - 15 - 150, 1e-9);
    // Either way of lying is accepted: heading north she has the pier to port (-1), heading south
    // to starboard (1).
    EXPECT_EQ(moored[0].side, moored[0].bow_out ? -1 : 1);  // the pier lies west of her
}

TEST(Berths, AShipFitsWhereTheWaterIsDeepAndWide)
{
    auto port = small_world();  // 20 m deep at the fine grid
    auto face = free_berths(port.data)[0];
    EXPECT_TRUE(berth_fits(port, face, 180, 30, 11));
    EXPECT_FALSE(berth_fits(port, face, 180, 30, 19.5)) << "needs a metre below the keel";
    // The face runs from y = 40 to 400, which is 360 m.
    EXPECT_FALSE(berth_fits(port, face, 380, 30, 11)) << "longer than the face";
    // South of y = 100 the basin is dry: she lies further out, clear of it by her beam.
    for (int j = 0; j <= 22; j++)
        for (int i = 0; i < 41; i++) port.fine->dm[size_t(j) * 41 + i] = 0;
    double stop = berth_stop_along(port, face, 150, 20, 11);
    // Half of 1.04 times her length is 78 m, and her beam adds 20, so her middle must be at y =
    // 198 or beyond.
    EXPECT_GE(face.root.y + stop - 1.04 * 150 / 2 - 20, 100);
    EXPECT_TRUE(berth_fits(port, face, 150, 20, 11));
}

TEST(Features, AreFoundByName)
{
    auto d = small_port();
    // Numbers past the end settle on the last entry: chan:99 is the third channel point, and
    // berth:7 the second free face. Channel points count from 0, whereas berth_app:1 is the first
    // face.
    const std::tuple<const char*, std::optional<dvec2>> cases[] = {
        {"pbg", dvec2(0, 4500)},
        {"spot:A1", dvec2(1500, 3200)},
        {"spot:A2", {}},
        {"chan:0", dvec2(0, 4000)},
        {"chan:99", dvec2(500, 1000)},
        {"buoy:CA", dvec2(0, 4000)},
        {"berth:7", dvec2(400 - 32, 210)},
        {"berth_app:1", dvec2(-400 + 32 + 250, 2200)},
        {"xy:3339,-4300", dvec2(3339, -4300)},
        {"xy:3339", {}},
        {"tea", {}},
        {"chan:x", {}},
    };
    for (auto& [name, at] : cases) {
        auto found = feature(d, name);
        ASSERT_EQ(found.has_value(), at.has_value()) << name;
        // When neither has a value both fall back to the origin, so the distance is 0.
        EXPECT_LT(glm::distance(found.value_or(dvec2(0)), at.value_or(dvec2(0))), 1e-6) << name;
    }
    for (auto& name : feature_names(d)) EXPECT_TRUE(feature(d, name)) << name;
    EXPECT_FALSE(feature(PortData(), "pbg"));
}

TEST(Features, SidesOfChannelAndScheme)
{
    auto d = small_port();
    auto in = channel_offset(d, {-40, 3000});  // bound south, west is starboard
    EXPECT_DOUBLE_EQ(in.off, 40);
    // The channel starts at y = 4000.
    EXPECT_DOUBLE_EQ(in.along, 1000);

    // The scheme's axis runs east along y = 3000. Zones are positive north of it, left of the
    // axis, where traffic flows against it; 0 lies between the lanes and ±2 outside them.
    const std::tuple<double, int, double> cases[]
        = {{3050, 0, 90}, {3300, 1, 270}, {2700, -1, 90}, {3700, 2, 270}, {2300, -2, 90}};
    for (auto [y, zone, flow] : cases) {
        auto at = tss_where(*d.tss, {0, y});
        EXPECT_EQ(at.zone, zone) << y;
        EXPECT_EQ(at.axis, 90);
        EXPECT_EQ(tss_flow(at.zone, at.axis), flow) << y;
    }
}

TEST(PortBridge, ClearanceAndPassage)
{
    auto d = small_port();
    auto span = PortBridge::list(d).at(0);
    // Full height holds 100 m either side of the middle, half the 200 m span. Beyond that it drops
    // 0.04 m per metre, so 200 gives 45 - 4 = 41, and it never goes below 7.
    EXPECT_EQ(PortBridge::underside(span, -100), 45);
    EXPECT_EQ(PortBridge::underside(span, 200), 41);
    EXPECT_EQ(PortBridge::underside(span, 5000), 7);

    auto c = PortBridge::crossing(span, {101, 1000}, {101, 800});
    ASSERT_TRUE(c);
    EXPECT_EQ(c->t, 0.5);
    EXPECT_EQ(c->s, 101);
    EXPECT_FALSE(c->in_span);
    EXPECT_DOUBLE_EQ(c->under, 44.96);

    // Counting the end of a step but not its start makes a ship that stops exactly on the line
    // pass once, not twice.
    EXPECT_TRUE(PortBridge::crossing(span, {0, 1000}, {0, 900})) << "the step that reaches the line";
    EXPECT_FALSE(PortBridge::crossing(span, {0, 900}, {0, 800})) << "the step that leaves it";
    EXPECT_FALSE(PortBridge::crossing(span, {0, 1000}, {50, 1000}));
    // The bridge ends at x = 500.
    EXPECT_FALSE(PortBridge::crossing(span, {600, 1000}, {600, 800}));
    EXPECT_EQ(PortBridge::least_clearance(d), 45);
    // Zero stands for a port without bridges.
    EXPECT_EQ(PortBridge::least_clearance({}), 0);
}

TEST(LightCharacter, ShowsItsFlashes)
{
    using Flashes = std::vector<std::array<double, 2>>;
    // Flashes are start and end in seconds within one period; steady and alternating lights have
    // period 0 and none. A missing period gets a default, as with "Fl R", and the range in "10M"
    // is ignored. Two cases do not keep the period as written: "LFl 3s" gives 6 and "Iso 1s" gives
    // 2.
    const std::tuple<const char*, double, Flashes> cases[] = {
        {"F", 0, {}},
        {"", 0, {}},
        {"Al WR 4s", 0, {}},
        {"Fl(2) R 6s", 6, {{0, 0.5}, {1.5, 2}}},
        {"Fl G 2.5s", 2.5, {{0, 0.35}}},
        {"Fl R", 4, {{0, 0.5}}},
        {"Fl(2) G 5s 10M", 5, {{0, 0.5}, {1.5, 2}}},
        {"Q", 1, {{0, 0.35}}},
        {"VQ(3) 5s", 5, {{0, 0.175}, {0.5, 0.675}, {1, 1.175}}},
        {"LFl 3s", 6, {{0, 2}}},
        {"Iso 1s", 2, {{0, 1}}},
        {"Oc 5s", 5, {{0, 3.75}}},
        {"Mo(U) 8s", 8, {{0, 0.5}, {1, 2.5}}},
    };
    for (auto& [text, period, flashes] : cases) {
        LightCharacter light(text);
        EXPECT_EQ(light.period, period) << text;
        EXPECT_EQ(light.flashes, flashes) << text;
    }
    auto south = LightCharacter("Q(6)+LFl 15s").flashes;
    // Must stop the test on failure, since index 6 is read next.
    ASSERT_EQ(south.size(), 7);
    EXPECT_EQ(south[6], (std::array{6.4, 8.4}));
    // 7.6 is 1.6 s into the second period, inside the flash from 1.5 to 2; 7.4 falls in the gap
    // before it.
    EXPECT_TRUE(LightCharacter("Fl(2) R 6s").on(7.6));
    EXPECT_FALSE(LightCharacter("Fl(2) R 6s").on(7.4));
    // The first colour named wins, and white is assumed when there is none.
    EXPECT_EQ(light_colour("Fl R G 3s"), LightColour::red);
    EXPECT_EQ(light_colour("Fl(2) 5s"), LightColour::white);
}
