#pragma once
#include "scenes/kit/scores.h"
#include "sim/debrief/debrief.h"
#include "sim/ship/trials.h"
#include <array>
#include <functional>
#include <map>
#include <set>
#include <span>

class KeyFile;

struct Rank {
    std::string_view title;
    int from;  // career points
};
constexpr std::array<Rank, 5> RANKS{{{"Cadet", 0}, {"Third Officer", 100}, {"Second Officer", 300},
    {"Chief Officer", 650}, {"Master", 1200}}};

struct Achievement {
    std::string_view id, title, text, emblem;
};
std::span<const Achievement> achievements();
std::string_view achievement_title(std::string_view id);

// What one run or trial has added to it
struct CareerOutcome {
    int pts = 0;
    std::vector<std::string> lines;
    bool rank_up = false;
    std::vector<std::string> new_ach;
};

// What the trainee has earned by all his runs: points and ranks, achievements, each day's best.
struct Career {
    static constexpr int PASS = 60;        // of 100; and no collision
    static constexpr size_t HISTORY = 12;  // the awards that are kept
    static constexpr int MOST = 1000000000;

    struct Award {
        std::string date, label;
        int pts = 0;
        bool operator==(const Award&) const = default;
    };
    template <class T> using ById = std::map<std::string, T, std::less<>>;

    int points = 0;
    ById<int> passes;                                      // of an exercise, and of "trial_stop"
    ById<int> daily;                                       // the best of each day's exercise, by its date
    std::vector<std::pair<std::string, std::string>> ach;  // in their order: id, date
    std::set<std::string, std::less<>> trials;             // kinds completed
    std::vector<Award> history;                            // the last ones, the oldest first
    bool migrated = false;                                 // earlier best scores are taken over
    bool tutorial_offered = false, tutorial_done = false;

    int rank() const;
    std::string_view rank_text() const { return RANKS[size_t(rank())].title; }
    std::string next_text() const;  // "37 points to Third Officer"
    struct Progress {
        int earned = 0, span = 0;  // points within the rank; the highest has no span
        double share = 1;
    };
    Progress progress() const;

    std::optional<int> best(std::string_view date) const;
    int streak(std::string_view today) const;  // days in a row with a pass, up to today or yesterday
    int best_streak() const;

    bool has(std::string_view id) const;
    bool unlock(std::string_view id, const std::string& today);  // false: he had it

    // A marked run, whose own score is among `best` already
    CareerOutcome record_run(const DebriefRecord&, const ScenarioRecord&, const std::deque<BearingEntry>&,
        const Scores::All& best, const std::string& today);
    CareerOutcome record_trial(TrialKind, const std::string& today);
    void migrate(const Scores::All&, const std::string& today);  // whenever the program starts

    static int award(int base, int score, int passed_before);
    bool operator==(const Career&) const = default;

private:
    int record_daily(const std::string& date, int score, const std::string& today);
    void earn(int pts, std::string label, const std::string& today);
    CareerOutcome since(const Career& before) const;
};

// Whether a ship's bearing stood still while she closed, before the trainee acted.
bool steady_then_acted(const std::deque<BearingEntry>&, double first_action);

// The career on the disk, in progress.cfg. Two windows of the program may write it: each change begins with
// what the file holds, and leaves there what this build doesn't know.
struct CareerFile {
    std::filesystem::path path;

    Career read() const;
    [[nodiscard]] bool edit(const std::function<void(Career&)>&) const;  // on the disk when it returns true
};
