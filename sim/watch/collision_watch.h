#pragma once
#include "sim/port/berths.h"
#include "sim/ship/contact.h"
#include "sim/ship/vessel.h"
#include <span>

// What the own ship has touched, and how hard.
struct ContactReport {
    enum class Kind { alongside, heavy, pier, aground };

    Kind kind{};
    double kn = 0;  // onto the pier's face, or over the ground
    double t = 0;   // s
    std::string text;
    double askew = 0;  // degrees off the pier's line, when only one end leans on its fenders
};

inline constexpr Words<ContactReport::Kind> CONTACT_KIND{{"alongside", "heavy", "pier", "aground"}};

namespace CollisionWatch {

// Two hulls, seen from above as rectangles, overlap.
bool hulls_overlap(const OwnShip&, const Contact&);

// A new contact of the own ship with the ground or a pier; nothing when it is a soft touch soon after
// another.
std::optional<ContactReport> report(const Vessel& own, const ContactRecord&, std::span<const PierRect>,
    const std::optional<ContactReport>& last);

}
