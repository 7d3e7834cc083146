#include "base/file.h"
#include "base/key_file.h"
#include "scenes/kit/tracks.h"
#include "sim/debrief/track_recorder.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

static TrackRecorder run_of(int rows)
{
    TrackRecorder track;
    track.begin({"OWN"});
    Situation s;
    for (int i = 0; i < rows; ++i, s.t += TrackRecorder::SAMPLE_S) {
        s.own.pos = {i * 0.00123456, -i / 3.};
        track.update(s);
    }
    return track;
}

TEST(Tracks, AreThinnedToTheirEnd)
{
    for (auto [rows, points] : {std::pair(2, 3), {400, 401}, {401, 202}, {1800, 361}}) {
        const auto track = run_of(rows);
        const auto thin = sailed(track);
        EXPECT_EQ(int(thin.size()), points) << rows;
        EXPECT_EQ(thin.back(), track.at(rows - 1, 0).pos);
    }
}

TEST(Tracks, AreComparedInTheSameConditionsOnly)
{
    TempFolder folder;
    const Tracks tracks{folder / "settings.cfg.tracks"};
    const std::vector<dvec2> way{{0, 0}, {0.123456, -1.5}, {2, 3}};
    auto before = [&](const char* run, const char* conditions) {
        const Tracks::Kept kept = tracks.keep(run, {conditions, way, "12:00"});
        EXPECT_TRUE(kept.written);
        return kept.before;
    };
    EXPECT_FALSE(before("crossing_bulk_loaded", "day"));
    EXPECT_FALSE(before("crossing_tanker_loaded", "day"));
    const auto last = before("crossing_bulk_loaded", "day");
    ASSERT_TRUE(last);
    EXPECT_EQ(last->summary, "12:00");
    ASSERT_EQ(last->points.size(), way.size());
    for (size_t i = 0; i < way.size(); ++i) EXPECT_LT(glm::distance(last->points[i], way[i]), 1e-4);
    EXPECT_FALSE(before("crossing_bulk_loaded", "night"));
    EXPECT_FALSE(before("crossing_bulk_loaded", "day"));
}

// Whatever stands there, the run is kept, and what other runs have left stays.
TEST(Tracks, OutliveABadFile)
{
    TempFolder folder;
    const Tracks tracks{folder / "settings.cfg.tracks"};
    std::string many = "0";
    for (int i = 1; i < 20000; ++i) many += ",0";
    for (std::string bad :
        {"track=[]", "track=[1,2]", "track=[1,2,3]", "track=[1,2,\"3\",4]", "track=[[1,2],[3,4]]",
            "track=[1,2,1e300,4]", "track=[1,2,nan,4]", "track=7", "track=[1,2,3,", "", "conditions=1"}) {
        ASSERT_TRUE(write_file(tracks.path, "[other]\nnewer=1\n\n[run]\nconditions=\"day\"\n" + bad + "\n"));
        const auto kept = tracks.keep("run", {"day", {{0, 0}, {1, 1}}, ""});
        EXPECT_TRUE(kept.written) << bad;
        EXPECT_FALSE(kept.before) << bad;
        KeyFile file;
        EXPECT_EQ(file.load(tracks.path), KeyFile::Loaded::read);
        EXPECT_TRUE(file.find("other", "newer")) << bad;
    }
    ASSERT_TRUE(write_file(tracks.path, "[run]\nconditions=\"day\"\ntrack=[" + many + "]\n"));
    EXPECT_FALSE(tracks.keep("run", {"day", {{0, 0}, {1, 1}}, ""}).before);
}

// All exercises with every ship, an hour each
TEST(Tracks, FitIntoTwoMegabytes)
{
    TempFolder folder;
    KeyFile file;
    const Tracks tracks{folder / "t"};
    ASSERT_TRUE(tracks.keep("run", {"day", sailed(run_of(1600)), ""}).written);
    EXPECT_LT(std::filesystem::file_size(tracks.path) * 43 * 6, 2u << 20);
}
