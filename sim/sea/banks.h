#pragma once
#include "sim/sea/waters.h"
#include <functional>
#include <optional>
#include <vector>

// How the banks of a dredged channel draw a ship. Measured when it is made and constant from then on.
struct ChannelBanks {
    // The centre line in metres east and north of the origin, of two points at least; depth takes nautical
    // miles.
    ChannelBanks(std::vector<dvec2> line, double half_w, const std::function<double(dvec2)>& depth);

    BankPull bank_f(dvec2 nm, double hdg, double beam, double depth) const;

private:
    struct Nearest {
        double along, off;  // m; off to the right, looking along the line
        dvec2 way;
    };
    std::optional<Nearest> nearest(dvec2 m) const;
    double side_sum(int station, double off, int side, double beam, double depth) const;

    std::vector<dvec2> line;
    std::vector<double> reached;  // m along the line at each of its points
    double half_w, reach;         // reach: how far a cross-section goes on either side
    int samples;                  // of a cross-section
    std::vector<float> sections;  // m of water, a cross-section after the other
};
