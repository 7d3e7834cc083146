/*
 * Runs exercises, sea trials and daily scenarios through a Career and checks points, ranks,
 * streaks and achievements, then how a career gets through its file. The helpers build the records
 * that record_run() takes, with fixed dates, so nothing depends on the real clock. Points depend
 * on the passes counted so far, so the order of the runs within a test matters. The file test goes
 * through read() and edit() again and again on one path, each step building on what the last one
 * left there.
 */
#include "base/file.h"
#include "scenes/kit/career.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

namespace {

constexpr auto TODAY = "2031-01-01";

const ScenarioRecord& exercise(std::string_view id)
{
    // The id has to be one that the list holds, as the result of the search is dereferenced at
    // once.
    return *std::ranges::find(Scenarios::list(), id, &ScenarioRecord::id);
}

CareerOutcome run(Career& c, std::string_view id, int score, bool collision = false)
{
    const DebriefRecord r{{.id = std::string(id), .collision = collision}, {.scored = true, .score = score}};
    return c.record_run(r, exercise(id), {}, {}, TODAY);
}

CareerOutcome sail_daily(Career& c, const std::string& date, int score)
{
    // The date serves both as the day of the daily and as the day on which it is sailed.
    ScenarioRecord sc{.id = "daily", .kind = ScenarioKind::daily, .daily = DailyPart{.date = date}};
    return c.record_run({{.id = "daily"}, {.scored = true, .score = score}}, sc, {}, {}, date);
}

}

TEST(Career, PointsForPassedRuns)
{
    // Base × score / 100, rounded, and less with each earlier pass: 30 × 0.75 = 22.5 gives 23, and
    // 5 × 0.6 = 3 becomes 1.5, so 2, then 0.75, so 1. After four passes nothing is paid, and 59 is
    // below the pass mark.
    const std::tuple<int, int, int, int> awards[] = {// base, score, passed before, points
        {30, 75, 0, 23}, {30, 100, 1, 15}, {5, 60, 0, 3}, {5, 60, 1, 2}, {5, 60, 2, 1}, {5, 60, 3, 0},
        {30, 100, 4, 0}, {30, 59, 0, 0}};
    for (auto [base, score, before, pts] : awards)
        EXPECT_EQ(Career::award(base, score, before), pts) << base << " " << score << " " << before;

    Career c;
    EXPECT_EQ(run(c, "fog", 100, true).pts, 0);
    EXPECT_EQ(c.passes.size(), 0u);
    EXPECT_TRUE(c.has("first_watch"));
    // The collision above left no pass, so the first of these still pays in full. The fourth pays
    // 3, where a further halving, 3.75, would round to 4. The fifth counts as a pass but earns
    // nothing and leaves no line in the history.
    for (int pts : {30, 15, 8, 3}) EXPECT_EQ(run(c, "fog", 100).pts, pts);
    const CareerOutcome fifth = run(c, "fog", 100);
    EXPECT_EQ(
        fifth.lines, std::vector<std::string>{"No more career points from this exercise — try another one."});
    EXPECT_EQ(c.passes.at("fog"), 5);
    EXPECT_EQ(c.history.size(), 4u);
}

TEST(Career, RanksAndPromotion)
{
    // The last number is the width of the rank in points, not what is still missing: Chief Officer
    // spans 550 and so begins at 1200 − 550 = 650. At the top it is 0.
    const std::tuple<int, const char*, const char*, int> ranks[] = {
        {0, "Cadet", "100 points to Third Officer", 100},
        {99, "Cadet", "1 point to Third Officer", 100},
        {100, "Third Officer", "200 points to Second Officer", 200},
        {1199, "Chief Officer", "1 point to Master", 550},
        {1200, "Master", "Highest rank", 0},
    };
    Career c;
    for (auto [points, rank, next, span] : ranks) {
        c.points = points;
        EXPECT_EQ(c.rank_text(), rank);
        EXPECT_EQ(c.next_text(), next);
        EXPECT_EQ(c.progress().span, span);
    }
    c.points = 98;
    // 98 + 5 = 103 passes the 100 of Third Officer.
    const CareerOutcome o = c.record_trial(TrialKind::coast, TODAY);
    EXPECT_EQ(o.pts, 5);
    EXPECT_TRUE(o.rank_up);
    // With coast these make four of the five kinds; zigzag completes the set.
    for (auto kind : {TrialKind::turn_s, TrialKind::turn_p, TrialKind::stop}) c.record_trial(kind, TODAY);
    EXPECT_FALSE(c.has("sea_trials"));
    EXPECT_EQ(c.record_trial(TrialKind::zigzag, TODAY).new_ach, std::vector<std::string>{"sea_trials"});
}

TEST(Career, DaysInARow)
{
    Career c;
    // A daily pays from a base of 30 on each new day without the reduction for repeats: 60 gives
    // 18, 80 gives 24. The failed 59 begins no streak, and the streak runs on across the new year.
    const std::tuple<const char*, int, int, int> runs[] = {// score, points, streak
        {"2030-12-29", 59, 0, 0}, {"2030-12-30", 60, 18, 1}, {"2030-12-31", 80, 24, 2},
        {"2030-12-31", 90, 0, 2},  // once a day
        {"2031-01-01", 100, 30, 3}};
    for (auto [date, score, pts, streak] : runs) {
        EXPECT_EQ(sail_daily(c, date, score).pts, pts) << date;
        EXPECT_EQ(c.streak(date), streak) << date;
    }
    EXPECT_EQ(c.best("2030-12-31"), 90);
    EXPECT_FALSE(c.best("2030-12-28"));
    // The last pass was on 1 January: on the 2nd the streak can still be continued, on the 3rd a
    // whole day has been missed.
    EXPECT_EQ(c.streak("2031-01-02"), 3);
    EXPECT_EQ(c.streak("2031-01-03"), 0);
    EXPECT_EQ(c.streak("2030-12-31"), 3);  // the clock has been set back
    // 30 and 31 December and 1 to 5 January make seven.
    for (int day = 2; day <= 5; ++day) sail_daily(c, "2031-01-0" + std::to_string(day), 60);
    EXPECT_TRUE(c.has("seven_days"));
    EXPECT_EQ(c.best_streak(), 7);
}

TEST(Career, ASteadyBearingThenAction)
{
    const std::tuple<double, double, double, double, bool> cases[]
        = {// s and degrees between two bearings, nm closed, first action at s; whether it counts
            {179, 0, 1, 400, false}, {180, 1.9, 1, 400, true}, {180, 2, 1, 400, false},
            {180, 1.9, -1, 400, false}, {180, 1.9, 1, 200, false}, {180, 1.9, 1, -1, false}};
    for (auto [span, change, closed, acted, counts] : cases) {
        // The bearing goes through north: 359 + 1.9 becomes 0.9, which has to count as a change of
        // 1.9 degrees, not 358.1. B's entry between the two must not be mixed in. With a span of
        // 180 the second bearing is at 240 s, so an action at 200 comes too early, and −1 stands
        // for none.
        const std::deque<BearingEntry> log{{.t = 60, .id = "A", .brg = 359, .rng = 5},
            {.t = 70, .id = "B", .brg = 20, .rng = 5},
            {.t = 60 + span, .id = "A", .brg = std::fmod(359 + change, 360), .rng = 5 - closed}};
        EXPECT_EQ(steady_then_acted(log, acted), counts) << span << " " << change;
    }
}

// What it can't use counts as nothing, and what a newer build has written stays.
TEST(Career, ReadsAnyFile)
{
    TempFolder folder;
    const CareerFile file{folder / "progress.cfg"};
    // Points lose their fraction, and migrated=1 is no boolean, so it reads as false. Of the
    // fifteen history entries the last twelve stay, which are the Fog ones. 31 February is no date
    // and is dropped; 900 is cut to 100.
    std::string text
        = "[career]\nversion=2\npoints=120.7\nmigrated=1\nwatch=\"port\"\nhistory=[7, [\"x\", 1, 2], "
          "[\"2030-01-01\", \"old\", -5]";
    for (int i = 0; i < 11; ++i) text += ", [\"2030-01-02\", \"Fog\", 10]";
    text += ", [\"2030-01-03\", \"Fog\", 11]]\n[passes]\nfog=\"many\"\nheadon=3\n[daily]\n2030-02-31=90\n"
            "2030-02-28=900\ntoday={\"score\": 5}\n[ach]\nlater=\"2030-01-01\"\n[next]\nkey=[1]\n";
    ASSERT_TRUE(write_file(file.path, text));
    Career c = file.read();
    EXPECT_EQ(c.points, 120);
    EXPECT_FALSE(c.migrated);
    ASSERT_EQ(c.history.size(), 12u);
    EXPECT_EQ(c.history.front().label, "Fog");
    EXPECT_EQ(c.history.back().pts, 11);
    EXPECT_EQ(c.passes.at("fog"), 0);
    EXPECT_EQ(c.daily, (Career::ById<int>{{"2030-02-28", 100}}));

    // Only traffic pays, 30 × 0.8 = 24, since headon has passes already and 59 is no pass. The
    // second edit must add nothing.
    const Scores::All scores{{"headon", {.score = 90}}, {"fog", {.score = 59}}, {"traffic", {.score = 80}}};
    ASSERT_TRUE(file.edit([&](Career& career) { career.migrate(scores, TODAY); }));
    ASSERT_TRUE(file.edit([&](Career& career) { career.migrate(scores, TODAY); }));
    c = file.read();
    EXPECT_EQ(c.points, 120 + Career::award(30, 80, 0));  // headon had been passed
    EXPECT_EQ(c.passes.at("headon"), 3);
    EXPECT_TRUE(c.has("first_watch") && c.has("later") && c.migrated);
    const std::string after = *read_file(file.path);
    for (auto kept : {"version=2", "watch=\"port\"", "today={\"score\":5}", "[next]\nkey=[1]"})
        EXPECT_NE(after.find(kept), after.npos) << kept;

    // The program was ended between score and career.
    Career next = c;
    // Even a migrated career takes up a passed score that has no pass yet: fog brings 21, while
    // traffic, already counted, brings nothing for its better score.
    next.migrate({{"fog", {.score = 70}}, {"traffic", {.score = 100}}}, TODAY);
    EXPECT_EQ(next.points, c.points + Career::award(30, 70, 0));

    // Cut off in the middle: what can be read goes on, and the old file stays beside the new one.
    ASSERT_TRUE(write_file(file.path, after.substr(0, after.find("headon") + 4)));
    EXPECT_EQ(file.read().points, c.points);
    ASSERT_TRUE(file.edit([](Career& career) { career.points += 1; }));
    EXPECT_TRUE(std::filesystem::exists(folder / "progress.cfg.bad"));

    // One bad byte, and a Master would be a Cadet for good: his exercises earn nothing any more.
    ASSERT_TRUE(write_file(file.path,
        "[career]\npoints=12\xff\nmigrated=true\n[passes]\nheadon=5\ntrial_stop=2\n[daily]\n2030-02-28="
        "80\n"));
    c = file.read();
    EXPECT_FALSE(c.migrated);
    c.migrate(scores, TODAY);
    // The points are rebuilt from the passes: headon's five pay 9, 5, 2, 1 and nothing, the two
    // stop trials 5 and 3, the daily 24. Traffic, known from the scores alone, adds 24, which
    // makes 73.
    EXPECT_EQ(c.points, 9 + 5 + 2 + 1 + 5 + 3 + 24 + Career::award(30, 80, 0));
}
