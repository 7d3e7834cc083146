#pragma once
#include "scenes/kit/scores.h"

// The best result of each day's exercise, by its date ("2031-04-09"), in progress.cfg.
struct DailyScores {
    static constexpr int PASS = 60;

    std::filesystem::path path;

    std::optional<int> best(std::string_view date) const;
    // Days in a row with a pass, up to today or yesterday.
    int streak(std::string_view today) const;
    [[nodiscard]] Scores::Recorded record(const std::string& date, int score) const;
};
