#include "scenes/kit/career.h"
#include "base/phrase.h"
#include "base/text.h"
#include "sim/sky/calendar.h"
#include <algorithm>
#include <fmt/format.h>
#include <utility>

namespace {

constexpr int LEVEL_PTS[] = {5, 10, 20, 30};  // by difficulty
constexpr int DAILY_PTS = 30, TRIAL_PTS = 5;
constexpr int DIMINISH[] = {100, 50, 25, 10};  // percent, from pass to pass
constexpr std::string_view SEA_TRIALS[] = {"turn_s", "turn_p", "stop", "zigzag"};

// clang-format off
constexpr Achievement ACHIEVEMENTS[] = {
    {"first_watch",     "First watch",     "Finish your first marked exercise or mission.", "clock"},
    {"tutorial",        "Learner",         "Complete the first-watch tutorial.", "wheel"},
    {"steady_bearing",  "Steady bearing",  "Log a steady compass bearing on a closing ship over 3 minutes, then act.", "bearing"},
    {"fog_bound",       "Fog bound",       "Pass a fog exercise or the fog mission with no penalties.", "fog"},
    {"night_owl",       "Night owl",       "Pass an exercise or mission at night.", "moon"},
    {"emergency_drill", "Emergency drill", "Pass any emergency mission.", "buoy"},
    {"assessor",        "Assessor",        "Pass an assessment.", "check"},
    {"daily_first",     "Daily sailor",    "Pass a daily challenge.", "calendar"},
    {"seven_days",      "Seven days",      "Pass the daily challenge seven days in a row.", "seven"},
    {"rule_of_road",    "Rule of the road", "Pass all six COLREG exercises.", "ships"},
    {"clean_sheet",     "Clean sheet",     "Score 100 in an exercise or mission.", "star"},
    {"sea_trials",      "Sea trials",      "Complete all four manoeuvring trials.", "trials"},
    {"command",         "Command",         "Reach the rank of Master.", "cap"},
};
// clang-format on

int base_of(const ScenarioRecord& sc)
{
    return LEVEL_PTS[std::clamp(sc.diff, 0, 3)];
}

bool passed_all_encounters(const Scores::All& best)
{
    return std::ranges::all_of(Scenarios::list(), [&](const ScenarioRecord& sc) {
        const auto found = best.find(sc.id);
        return sc.encounter == Encounter::none
            || (found != best.end() && found->second.score >= Career::PASS);
    });
}

std::set<int> days_passed(const Career& c)
{
    std::set<int> days;
    for (auto& [date, score] : c.daily)
        if (score >= Career::PASS) days.insert(Calendar::day_number(Calendar::parse(date)));
    return days;
}

}

std::span<const Achievement> achievements()
{
    return ACHIEVEMENTS;
}

std::string_view achievement_title(std::string_view id)
{
    const auto found = std::ranges::find(ACHIEVEMENTS, id, &Achievement::id);
    return found == std::end(ACHIEVEMENTS) ? id : found->title;
}

// Whole numbers, rounded half up.
int Career::award(int base, int score, int before)
{
    if (score < PASS || before < 0 || before >= int(std::size(DIMINISH))) return 0;
    return (base * std::min(score, 100) * DIMINISH[before] + 5000) / 10000;
}

int Career::rank() const
{
    int held = 0;
    while (held + 1 < int(RANKS.size()) && points >= RANKS[size_t(held) + 1].from) ++held;
    return held;
}

Career::Progress Career::progress() const
{
    const auto held = size_t(rank());
    const int earned = points - RANKS[held].from;
    if (held + 1 == RANKS.size()) return {earned, 0, 1};
    const int span = RANKS[held + 1].from - RANKS[held].from;
    return {earned, span, double(earned) / span};
}

std::string Career::next_text() const
{
    const size_t next = size_t(rank()) + 1;
    if (next == RANKS.size()) return "Highest rank";
    return fmt::format("{} to {}", plural(RANKS[next].from - points, "point"), RANKS[next].title);
}

// ---- day by day

std::optional<int> Career::best(std::string_view date) const
{
    const auto found = daily.find(date);
    return found == daily.end() ? std::nullopt : std::optional(found->second);
}

// On the way east over the date line it is yesterday again: what he has passed already still counts.
int Career::streak(std::string_view today) const
{
    const std::set<int> passed = days_passed(*this);
    const auto until = [&](int day) {
        int days = 0;
        while (passed.contains(day - days)) ++days;
        return days;
    };
    const int now = Calendar::day_number(Calendar::parse(today));
    return std::max({until(now - 1), until(now), until(now + 1)});
}

int Career::best_streak() const
{
    int longest = 0, days = 0, last = 0;
    for (int day : days_passed(*this)) {
        days = days && day == last + 1 ? days + 1 : 1;
        longest = std::max(longest, days), last = day;
    }
    return longest;
}

// ---- what he earns

bool Career::has(std::string_view id) const
{
    return std::ranges::any_of(ach, [&](auto& a) { return a.first == id; });
}

bool Career::unlock(std::string_view id, const std::string& today)
{
    if (has(id)) return false;
    ach.emplace_back(id, today);
    return true;
}

void Career::earn(int pts, std::string label, const std::string& today)
{
    points = std::min(points + pts, MOST);
    if (pts > 0) history.push_back({today, std::move(label), pts});
    if (history.size() > HISTORY) history.erase(history.begin(), history.end() - HISTORY);
}

// Only the first pass of a day earns points.
int Career::record_daily(const std::string& date, int score, const std::string& today)
{
    const int before = best(date).value_or(-1);
    if (score > before) daily[date] = score;
    int pts = 0;
    if (score >= PASS && before < PASS) {
        pts = award(DAILY_PTS, score, 0);
        earn(pts, "Daily challenge " + date, today);
        unlock("daily_first", today);
    }
    if (streak(today) >= 7) unlock("seven_days", today);
    return pts;
}

CareerOutcome Career::since(const Career& before) const
{
    CareerOutcome o{
        .pts = points - before.points, .lines = {}, .rank_up = rank() > before.rank(), .new_ach = {}};
    for (auto& [id, date] : ach)
        if (!before.has(id)) o.new_ach.push_back(id);
    return o;
}

CareerOutcome Career::record_run(const DebriefRecord& r, const ScenarioRecord& sc,
    const std::deque<BearingEntry>& bearings, const Scores::All& best_scores, const std::string& today)
{
    if (!r.scored) return {};
    const Career before = *this;
    const int score = std::clamp(r.score, 0, 100);
    const bool passed = score >= PASS && !r.collision;
    bool worn_out = false;
    unlock("first_watch", today);
    if (sc.daily)
        record_daily(sc.daily->date, r.collision ? 0 : score, today);
    else if (passed) {
        int& n = passes[r.id];
        const int pts = award(base_of(sc), score, n);
        worn_out = pts == 0 && n >= int(std::size(DIMINISH));
        n = std::min(n + 1, MOST);
        earn(pts, sc.title.empty() ? r.id : sc.title, today);
    }

    if (passed) {
        const bool fog = r.score_as == Encounter::fog || r.kind == MissionKind::fog;
        if (fog && std::ranges::all_of(r.checks, &CheckRow::ok)
            && std::ranges::all_of(r.rows, &PassingRow::ok))
            unlock("fog_bound", today);
        if (r.tod == TimeOfDay::night) unlock("night_owl", today);
        if (sc.emergency_group) unlock("emergency_drill", today);
        if (score == 100) unlock("clean_sheet", today);
    }
    if (steady_then_acted(bearings, r.first_action_t)) unlock("steady_bearing", today);
    if (passed_all_encounters(best_scores)) unlock("rule_of_road", today);
    if (rank() + 1 == int(RANKS.size())) unlock("command", today);

    CareerOutcome o = since(before);
    if (o.pts > 0)
        o.lines.push_back(
            fmt::format("+{} · {} · {}", plural(o.pts, "career point"), rank_text(), next_text()));
    if (worn_out) o.lines.emplace_back("No more career points from this exercise — try another one.");
    if (o.rank_up) o.lines.push_back(fmt::format("PROMOTED — {}", rank_text()));
    for (auto& id : o.new_ach) o.lines.push_back(fmt::format("Achievement: {}", achievement_title(id)));
    if (sc.daily) o.lines.push_back("Daily streak: " + plural(streak(today), "day"));
    return o;
}

CareerOutcome Career::record_trial(TrialKind kind, const std::string& today)
{
    const Career before = *this;
    const std::string name(TRIAL_KIND(kind));
    int& n = passes["trial_" + name];
    earn(award(TRIAL_PTS, 100, n), "Trial: " + name, today);
    n = std::min(n + 1, MOST);
    trials.insert(name);
    if (std::ranges::all_of(SEA_TRIALS, [&](auto id) { return trials.contains(id); }))
        unlock("sea_trials", today);
    if (rank() + 1 == int(RANKS.size())) unlock("command", today);
    return since(before);
}

// What he has passed before his career began counts, and what the program was ended before it could add. All
// of it, when a damaged file has lost its points.
void Career::migrate(const Scores::All& best_scores, const std::string& today)
{
    const bool lost = !std::exchange(migrated, true) && points == 0;
    int pts = 0;
    const auto count = [&](int base, int score, int before, int passed) {
        for (int n = lost ? 0 : before; n < std::min(passed, int(std::size(DIMINISH))); ++n)
            pts += award(base, score, n);
    };
    for (auto& [id, n] : passes)
        if (id.starts_with("trial_")) count(TRIAL_PTS, 100, n, n);
    for (auto& [date, score] : daily) count(DAILY_PTS, score, 1, 1);
    for (auto& sc : Scenarios::list()) {
        const auto found = best_scores.find(sc.id);
        if (found == best_scores.end()) continue;
        unlock("first_watch", today);
        if (found->second.score < PASS) continue;
        int& n = passes[sc.id];
        const int before = std::exchange(n, std::max(n, 1));
        count(base_of(sc), found->second.score, before, n);
    }
    if (passed_all_encounters(best_scores)) unlock("rule_of_road", today);
    earn(pts, "Earlier best scores taken over", today);
    if (rank() + 1 == int(RANKS.size())) unlock("command", today);
}

bool steady_then_acted(const std::deque<BearingEntry>& entries, double first_action)
{
    if (first_action < 0) return false;
    for (auto& b : entries)
        for (auto& a : entries) {
            if (&a == &b) break;  // later ones
            if (a.id != b.id || b.t > first_action || b.t - a.t < BearingLog::SERIES_S) continue;
            const bool steady = std::abs(SimMath::ang_diff(b.brg, a.brg)) < BearingLog::STEADY_DEG;
            if (steady && (a.rng < 0 || b.rng < 0 || b.rng < a.rng)) return true;
        }
    return false;
}
