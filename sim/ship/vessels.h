#pragma once
#include "sim/ship/vessel.h"
#include <string_view>

// The three ships that the trainee can command, each loaded or in ballast.
namespace Vessels {

struct Entry {
    ShipType type;
    std::string_view title, sub;
    std::string_view name;   // on the air; painted on her without its first word
    double kn;               // loaded service speed
    std::string_view base;   // how the ballast subtitle begins
    double keel_top;         // m, the highest point above the keel
    std::string_view words;  // what she is, within a sentence
};

inline constexpr Entry LIST[] = {
    {ShipType::bulk, "BULK CARRIER", "Kamsarmax 225 m · loaded · 14 kn", "MV TARNE STAR", 14,
        "Kamsarmax 225 m", 51.6, "bulk carrier"},
    {ShipType::tanker, "VLCC TANKER", "Crude carrier 320 m · loaded · 15.5 kn", "MT TARNE PEARL", 15.5,
        "Crude carrier 320 m", 63.7, "VLCC tanker"},
    {ShipType::container, "CONTAINER SHIP", "230 m · design draught · 22 kn", "MV TARNE HORIZON", 22, "230 m",
        61.1, "container ship"},
};

const Entry& info(ShipType);  // any other type: the first ship
const Entry& info(std::string_view id);
Condition condition_id(std::string_view);

Vessel own_ship(ShipType, Condition);                      // heading north-east at sea speed
HullRecord hull(ShipType, Condition = Condition::loaded);  // costs a calibration in ballast: keep it
std::string sub_text(ShipType, Condition);
std::string condition_text(ShipType, Condition);
double air_draught(const HullRecord&);  // m above the waterline

// The slowest order ahead that makes a speed, to 0.6 kn, and the speed it gives.
struct ApproachSpeed {
    Telegraph order;
    double kn;
};
ApproachSpeed approach_order(const HullRecord&, double own_kn, double wanted_kn);

}
