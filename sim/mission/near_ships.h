#pragma once
#include "base/units.h"
#include "sim/mission/scene.h"
#include <optional>

// The row of a ship that was to be kept clear of, after a collision
CheckRow struck(Check, int max, const RunFacts&);

// How near the own ship comes to others under way, and whether she crosses ahead of one.
struct NearShips {
    double min_cpa = std::numeric_limits<double>::infinity();  // nm
    int pass_side = 0;         // that ship met her and lay to starboard (1) or port (-1)
    double on_side = 0;        // of the channel then: 1 her own, -1 all of her on the other, 0 not in it
    bool cross_ahead = false;  // less than 1 nm ahead of a ship that she had to keep clear of
    double turned_ahead = 1;   // nm, the least by which an alteration to port has brought her there
    bool left_to_her = false;  // that one has passed farther off, as she had to act herself
    double least_L = 0;        // m: shorter craft may pass nearer
    double met_by = std::numeric_limits<double>::infinity();  // s: whom she meets later doesn't matter

    struct Owed {
        std::string id;
        double nm;
        Dealing dealing;
        bool left_to_her = false;
    };
    std::optional<Owed> owed;  // the closest of those that she had to keep clear of

    void step(const Vessel& own, const Contacts& others, double min_L = 0, double on_side = 0);
    bool any() const { return std::isfinite(min_cpa); }
    double closest() const { return shown(min_cpa, 2); }
    bool kept_side() const { return on_side > 0; }
    bool starboard_to_starboard() const { return min_cpa < 0.5 && pass_side > 0; }

    // "Closest ship 0.62 nm (≥ 0.5)": good from `ok_nm` on, bad below `bad_nm`
    StatusLine line(std::string what, std::string_view aim, double ok_nm, double bad_nm) const;
    CheckRow row(int max, std::string_view who, std::string_view aim, const RunFacts&, Units) const;

private:
    std::string distance(std::string) const;  // of the closest, as it was measured
    std::map<std::string, double> side_of;    // nm the own ship lay off each ship's track line
};
