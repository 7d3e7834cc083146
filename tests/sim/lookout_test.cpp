#include "sim/crew/lookout.h"
#include <gtest/gtest.h>

using namespace SimMath;
using enum TimeOfDay;
using S = NavStatus;

static Contact at(
    const char* id, double brg, double nm, double hdg = 0, double L = 200, S status = S::underway)
{
    Contact c;
    c.id = id, c.pos = vec_from_course(brg, nm), c.hdg = hdg, c.length_m = L, c.status = status;
    c.anchored = status == S::anchored;
    return c;
}

TEST(Lookout, SeesAsFarAsLightAndSizeAllow)
{
    struct Case {
        double L;
        TimeOfDay tod;
        double vis, aspect;
        S status;
        double nm;
    };
    const Case cases[] = {
        {50, day, 0, 0, S::underway, 3.33},
        {100, day, 0, 0, S::underway, 6.67},
        {300, day, 0, 0, S::underway, 11},
        {20, day, 0, 0, S::underway, 1.5},
        {300, day, 0.8, 0, S::underway, 0.8},
        {200, night, 0, 0, S::underway, 6},    // her masthead light
        {200, night, 0, 180, S::underway, 3},  // her sternlight
        {40, night, 0, 0, S::trawling, 2},
        {200, night, 0, 180, S::anchored, 6},
        {200, dusk, 0.8, 0, S::underway, 0.6},
    };
    for (auto& c : cases)
        EXPECT_NEAR(Lookout::sight_range_nm(c.L, c.tod, c.vis, c.aspect, c.status), c.nm, 0.01)
            << c.L << " m, " << TIME_OF_DAY(c.tod) << ", " << NAV_STATUS(c.status);
}

TEST(Lookout, SaysWhereInASeamansWords)
{
    const std::tuple<double, const char*, const char*, const char*> cases[] = {
        {5.6, "right ahead", "right ahead", "ahead"},
        {5.7, "fine on the starboard bow", "one point on the starboard bow", "ahead"},
        {-34, "on the port bow", "three points on the port bow", "on the port bow"},
        {45, "broad on the starboard bow", "broad on the starboard bow", "on the starboard bow"},
        {300, "forward of the port beam", "three points forward of the port beam", "on the port bow"},
        {-90, "abeam to port", "abeam to port", "abeam to port"},
        {120, "abaft the starboard beam", "three points abaft the starboard beam",
            "on the starboard quarter"},
        {-160, "on the port quarter", "two points on the port quarter", "on the port quarter"},
        {170, "fine on the starboard quarter", "one point on the starboard quarter", "astern"},
        {180, "right astern", "right astern", "astern"},
    };
    for (auto [rel, words, points, sound] : cases) {
        EXPECT_EQ(Lookout::words(rel), words) << rel;
        EXPECT_EQ(Lookout::points_phrase(rel), points) << rel;
        EXPECT_EQ(Lookout::sound_words(rel), sound) << rel;
    }
}

TEST(Lookout, ReportsOneThingAtATime)
{
    const Contacts ships{at("known", 20, 3), at("A", 40, 5), at("B", 320, 5),
        at("astern", 180, 2, 0, 200, S::anchored), at("anchored", 0, 2, 0, 200, S::anchored),
        at("far", 90, 12)};
    Lookout lookout;
    lookout.mark_known({"known"});
    std::string log;
    for (double t = 0; t < 30; t += 0.5)
        if (auto r = lookout.step(t, {}, 0, ships, day, 0))
            log += std::to_string(int(t)) + " " + r->english + "\n";
    EXPECT_EQ(log,
        "0 Vessel broad on the starboard bow, Sir!\n5 Vessel broad on the port bow, Sir!\n"
        "10 Vessel at anchor right ahead, Sir!\n");
    EXPECT_EQ(Lookout::in_sight({}, ships, day, 0),
        (std::vector<std::string>{"known", "A", "B", "astern", "anchored"}));
}

// Who comes back out of the fog after an hour is new to him; a neighbour at anchor isn't.
TEST(Lookout, ReportsAgainWhoWasGone)
{
    Lookout lookout;
    int reports = 0;
    for (double t = 0; t < 7200; t += 0.5) {
        const double vis = t < 600 || t > 4200 ? 3 : 0.4;
        const Contacts ships{at("ferry", 40, 2), at("anchored", 0, 2, 0, 200, S::anchored)};
        if (auto r = lookout.step(t, {}, 0, ships, day, vis)) ++reports;
    }
    EXPECT_EQ(reports, 3);
}

TEST(Lookout, HearsAShipBeforeHeSeesHer)
{
    Lookout lookout;
    const std::vector<FogSoundEvent> far_off{{.id = "A", .kind = SoundKind::prolonged, .gain = 0.05}},
        whistle{{.id = "A", .kind = SoundKind::prolonged, .gain = 0.2}},
        strokes{{.id = "G", .kind = SoundKind::stroke, .gain = 0.2},
            {.id = "G", .kind = SoundKind::bell, .gain = 0.2}};
    auto said = [&](double t, double range, auto& sounds) {
        auto r = lookout.step(t, {}, 0, {at("A", 40, range), at("G", 270, 1.5)}, day, 0.8, sounds);
        return r ? r->english : "";
    };
    EXPECT_EQ(said(0, 1.9, far_off), "");
    EXPECT_EQ(said(0, 1.2, whistle), "Whistle heard on the starboard bow, Sir!");
    EXPECT_EQ(said(60, 1.0, whistle), "");
    EXPECT_EQ(said(70, 1.0, strokes), "Bell with three strokes heard abeam to port, Sir — a vessel aground!");
    EXPECT_EQ(said(120, 0.7, whistle), "Vessel broad on the starboard bow, Sir!");
}
