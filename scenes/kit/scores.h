#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

// Of scores and career. It is tried again when the trainee goes on.
inline constexpr std::string_view UNWRITTEN
    = "could not be written yet. Check free space, or close the simulator's other windows.";

// The best result of one exercise.
struct ScoreEntry {
    int score = 0;     // 0 to 100
    std::string date;  // "2031-04-09"
    int runs = 0;      // marked ones
};

// Best scores by exercise id, in scores.cfg. Read afresh by each call: a screen asks once.
struct Scores {
    std::filesystem::path path;

    using All = std::map<std::string, ScoreEntry, std::less<>>;
    All all() const;
    std::optional<ScoreEntry> best(std::string_view id) const;

    enum class Recorded { counted, new_best, not_written };
    [[nodiscard]] Recorded record(const std::string& id, int score) const;  // on the disk when it returns
};

int stars(int score);  // 0 to 3: from 60, 75 and 90 points on
