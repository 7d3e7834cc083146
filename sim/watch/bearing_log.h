#pragma once
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

// Compass bearings that the trainee takes of other ships, and whether they show a risk of collision:
// a bearing that doesn't change while the range closes (Rule 7(d)).
struct BearingEntry {
    double t = 0;  // s
    std::string id;
    double brg = 0;    // degrees true
    double rng = -1;   // nm, -1 not measured
    double L = 0;      // m
    bool tow = false;  // she tows or is towed
};

struct BearingAssessment {
    enum class State { few, steady, changing };

    std::string id;
    int n = 0;  // bearings of her in the log
    State state = State::few;
    bool risk = false;
    double change = 0;            // degrees from first to last, increasing positive
    double span = 0;              // s
    std::optional<bool> closing;  // without a value: the range wasn't measured
    bool caution = false;         // changing, but risk may still exist
    std::string text;
};

struct BearingLog {
    static constexpr double STEADY_DEG = 2;  // degrees; a smaller change is steady
    static constexpr double SERIES_S = 180;  // s; the shortest series that can be judged
    static constexpr double CLOSE_NM = 2;
    static constexpr double LARGE_M = 200;
    static constexpr size_t MAX_ENTRIES = 60;

    std::deque<BearingEntry> entries;  // oldest first

    void clear();
    const BearingEntry& add(
        double t, std::string id, double brg, double rng = -1, double L = 0, bool tow = false);
    std::vector<std::string> ids() const;
    std::vector<BearingEntry> of(const std::string& id) const;
    static std::string line(const BearingEntry&);
    BearingAssessment assess(const std::string& id) const;
    // Of each ship by the series until the own ship first acted (s), or she did: after it any bearing changes
    std::vector<BearingAssessment> debrief(
        double acted, const std::map<std::string, double>& she_acted = {}) const;
};
