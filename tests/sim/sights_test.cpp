#include "base/sim_math.h"
#include "sim/ship/vessels.h"
#include "sim/simulation.h"
#include "sim/watch/sights.h"
#include <gtest/gtest.h>
#include <libnova/libnova.h>

using SimMath::DEG;

namespace {

SkyNow night()
{
    const auto e = Celestial::epoch(Celestial::OPEN_SEA, TimeOfDay::night);
    return {.t = 0, .jd = e.jd0, .at = Celestial::OPEN_SEA};
}

// Degrees, by another library: the height of a star over the true horizon.
double height_by_nova(int i, double jd, LatLon at)
{
    const auto [ra, dec] = Celestial::vec_radec(Celestial::star_j2000(i, jd));
    ln_equ_posn place{ra, dec};
    ln_get_equ_prec(&place, jd, &place);
    ln_lnlat_posn from{at.lon, at.lat};
    ln_hrz_posn seen;
    ln_get_hrz_from_equ(&place, &from, jd, &seen);
    return seen.alt;
}

}

TEST(Sights, AgreeWithHerPosition)
{
    const SkyNow now = night();
    SightLog log;
    int taken = 0;
    for (const CelestialBody& b : Celestial::bodies(now.jd, now.at.lat, now.at.lon)) {
        if (b.alt < 10 || (b.kind == CelestialBody::Kind::star && !b.no)) continue;
        ASSERT_EQ(log.take({.wing = 0}, now, b.name), "") << b.name;
        const SightRecord& r = log.entries.back();
        EXPECT_LT(std::abs(r.icpt), 0.15) << b.name;
        EXPECT_EQ(r.sd > 0, b.kind == CelestialBody::Kind::moon) << b.name;
        const double nova = b.no ? height_by_nova(b.no - 1, now.jd, now.at) : r.ho;
        EXPECT_NEAR(r.ho, nova, 2 / 60.) << b.name;
        ++taken;
    }
    EXPECT_GT(taken, 15);
    EXPECT_LE(log.entries.size(), SightLog::MAX_LOG);
}

// Worked by hand with another almanac, from the place on the chart: in open sea and off a port, after an
// hour.
TEST(Sights, ThreeCrossWhereSheIs)
{
    for (LatLon start : {Celestial::OPEN_SEA, LatLon{14.5, 120.8}}) {
        const auto e = Celestial::epoch(start, TimeOfDay::night);
        const SkyNow now{.t = 3600, .jd = e.jd0 + 1 / 24., .at = Celestial::offset_pos(start, 9.9, 9.9)};
        SightLog log;
        double xx = 0, xy = 0, yy = 0, x = 0, y = 0;  // of the position lines, east and north
        int taken = 0;
        for (int i = 0; i < Celestial::NUMBERED && taken < 3; ++i) {
            if (!log.take({.wing = 0}, now, Celestial::star(i).name).empty()) continue;
            const SightRecord& r = log.entries.back();
            const bool apart
                = taken == 0 || std::abs(SimMath::ang_diff(log.entries.front().zn, r.zn)) > 40 * taken;
            if (r.ho < 15 || !apart) {
                log.entries.pop_back();
                continue;
            }
            const double miles = 60 * (r.ho - height_by_nova(i, now.jd, now.at)), east = std::sin(r.zn * DEG),
                         north = std::cos(r.zn * DEG);
            xx += east * east, xy += east * north, yy += north * north, x += east * miles, y += north * miles;
            ++taken;
        }
        ASSERT_EQ(taken, 3);
        const double d = xx * yy - xy * xy;
        EXPECT_LT(std::hypot(yy * x - xy * y, xx * y - xy * x) / d, 2) << start.lat;  // nm
    }
}

TEST(Sights, SayWhatIsInTheWay)
{
    const SkyNow clear = night();
    const auto sky = Celestial::bodies(clear.jd, clear.at.lat, clear.at.lon);
    const CelestialBody& moon = sky[1];
    const struct {
        std::string_view what;
        Aim aim;
        double vis, hdg;
        std::string_view says;
    } cases[] = {
        {"just within the glasses", {.az = moon.az, .alt = moon.alt_app + 3.4}, 0, 0, ""},
        {"just outside", {.az = moon.az, .alt = -60}, 0, 0, "No celestial body in the glasses"},
        {"overcast", {.az = moon.az, .alt = moon.alt_app, .cover = 0.95}, 0, 0, "the sky is overcast"},
        {"fog", {.az = moon.az, .alt = moon.alt_app}, 0.5, 0, "fog hides the sky"},
        {"the other wing's side", {.az = moon.az, .alt = moon.alt_app, .house = {.roof = 30}}, 0,
            moon.az + 90, "cross to the port wing to take her sight"},
        {"over the roof", {.az = moon.az, .alt = moon.alt_app, .house = {.roof = 5}}, 0, moon.az + 90, ""},
    };
    for (auto& c : cases) {
        SkyNow now = clear;
        now.vis_nm = c.vis, now.hdg = SimMath::norm360(c.hdg);
        SightLog log;
        const std::string why = log.take(c.aim, now);
        EXPECT_EQ(log.entries.size(), c.says.empty()) << c.what << ": " << why;
        EXPECT_NE(why.find(c.says), why.npos) << c.what << ": " << why;
    }
    SightLog log;
    SkyNow mist = clear;
    mist.vis_nm = 1.5;
    EXPECT_EQ(log.take({.wing = 0}, mist, "moon"), "");
    EXPECT_FALSE(log.entries.back().horizon_ok);
    EXPECT_NE(SightLog::message(log.entries.back()).find("sight doubtful"), std::string::npos);
}

// By an almanac her upper limb rises at 22:06:39 for an eye 22 m up, her lower one at 22:08:57.
TEST(Sights, NeedTheLimbOverTheHorizon)
{
    const std::pair<double, std::string_view> cases[]
        = {{6.3, "below the horizon"}, {7.8, "the lower limb is below"}, {9.3, ""}};
    for (auto [minute, says] : cases) {
        const double jd = Celestial::jd({2026, 10, 30}) + (22 + minute / 60) / 24;
        SightLog log;
        const std::string why = log.take({.eye_m = 22, .wing = 0}, {.jd = jd, .at = {15, 117}}, "Sun");
        EXPECT_EQ(why.empty(), says.empty()) << minute << ": " << why;
        EXPECT_NE(why.find(says), why.npos) << minute << ": " << why;
    }
}

// The chart, the sky and the sextant have one place and one time.
TEST(Sights, StandOnTheDayOfTheSkyOneSees)
{
    Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    const double by_day = sim.sky_now().jd;
    sim.order(HourOrder{TimeOfDay::night});
    EXPECT_EQ(sim.tod, TimeOfDay::night);
    EXPECT_NE(sim.sky_now().jd, by_day);
    ASSERT_EQ(sim.order(SightOrder{{.wing = 0}, "Moon"}), "");
    EXPECT_EQ(sim.watch.sights.entries.back().jd, sim.sky_now().jd);
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    EXPECT_TRUE(sim.watch.sights.entries.empty());
}

// Who sails on from dusk has night about him: with the lights that one sees by night, and until he chooses
// otherwise. Only then does the clock leap.
TEST(Sights, NightFallsAfterDusk)
{
    Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
    ASSERT_EQ(sim.load(Scenarios::at(6), {.tod = TimeOfDay::dusk}), "");
    const auto after = [&](int minutes) {
        for (int i = 0; i < minutes * 600; ++i) sim.step();
        return sim.tod;
    };
    EXPECT_EQ(after(20), TimeOfDay::dusk);
    EXPECT_EQ(after(25), TimeOfDay::night);
    EXPECT_NEAR(sim.readings().clock, 18.95, 0.01);
    sim.order(HourOrder{TimeOfDay::dusk});
    EXPECT_EQ(after(5), TimeOfDay::dusk);
    EXPECT_NEAR(sim.readings().clock, 18.28, 0.01);
}
