#pragma once
#include "sim/debrief/marking.h"
#include <algorithm>

using Rows = std::vector<CheckRow>;

// Marks one encounter: what it looks at, the checks of each kind of exercise, and what caps the score. A mark
// that hangs on a measured value slides between two of them, so that no single degree, second or cable costs
// a pass.
struct Marker {
    static constexpr double NEVER = std::numeric_limits<double>::infinity();
    static constexpr double AMPLE = 3;   // nm, by which to act for full marks
    static constexpr double PLAIN = 20;  // degrees to starboard that a ship met head-on can't overlook

    struct Due {  // nm off, by which to act for full marks and for half
        double full = AMPLE, half = 2;
    };

    const ShellRecorder& run;
    const Conduct& conduct;
    const SoundSignals& whistle;
    const Rule34Watch& r34;
    Units units;
    std::optional<double> emergency;
    const TargetTally& nearest = *run.nearest();
    double worst = nearest.kept;  // nm
    // Null: none
    const Deed *act = avoiding_action(), *turn = conduct.first_turn();
    const TargetTally& crossing = whom(Duty::keep_clear);

    Rows counted() const;  // the checks that count in the end
    std::vector<Shortfall> shortfalls(const Rows&) const;
    // 1: at the exercise's pass distance
    double passed_off() const { return off_by(worst); }
    double off_by(double nm) const { return nm / std::max(run.target_cpa, 0.01); }

private:
    // ---- what it looks at
    const Deed* avoiding_action() const;
    const TargetTally& whom(Duty) const;  // towards whom the exercise asks that of the own ship
    bool any(auto holds) const { return std::ranges::any_of(run.tg, holds); }
    bool wrong_way(Check) const;
    bool wrong_at_first(Check) const;  // towards another to port, and only then to starboard
    double most(int side) const;       // degrees that she turned for others, 1 to starboard, -1 to port
    double most_for_them() const;      // the same to the right side
    double altered() const;            // degrees, the largest alteration that was steered; 0 none
    double did() const;                // 0..1, something for them
    double kept_clear() const;         // 0..1
    double room_ahead() const;         // 0..1, of a ship whose bow she crossed
    double small_port(Check) const;    // 0..1
    bool slowed() const { return shown(conduct.slowest, 1) <= shown(run.init_stw / 2, 1); }
    bool first_was_token() const;
    const Deed& counts() const { return first_was_token() ? *turn : *act; }
    // Of the ship that the exercise is about; others pass clear. Null: she no longer closed
    const Deed::Range* off(const Deed& deed) const { return deed.towards(run.tg.front().id); }
    Due due() const;
    // Points, at most, of who turns for nobody in fog, and passes so far off
    static double by_speed(double off) { return 100 * std::clamp(off, 0.4, 1.0); }
    int in_time_left() const;  // points, by how late she acted
    std::string nm(double distance, int decimals = 1) const { return dist(distance, units, decimals); }

    // ---- what doesn't count
    bool for_emergency(const Deed*) const;
    std::string excuse(const CheckRow&) const;  // why a failed check doesn't count; empty: it does
    bool may_yet_come(const CheckRow&) const;

    // ---- the checks
    Rows checks() const;
    CheckRow give_way(int max) const;
    CheckRow early(Check, int max) const;
    CheckRow apparent(int max) const;
    CheckRow clear_of_crossing(int max) const;
    CheckRow clear_of_slower(int max) const;
    CheckRow starboard(Check, int max, bool required, const std::string& advice) const;
    CheckRow meet(int max) const;
    CheckRow port_to_port(int max) const;
    CheckRow stand_on(int max) const;
    CheckRow safe_speed(int max) const;
    CheckRow in_fog(int max) const;
    CheckRow fog_signal(int max) const;
    std::optional<CheckRow> in_her_way(
        Check, int max, const TargetTally&, double bow, const char* ahead, const char* near) const;
};

// 0 at one value, 1 at the other
inline double slide(double value, double none, double full)
{
    return std::clamp((value - none) / (full - none), 0.0, 1.0);
}
