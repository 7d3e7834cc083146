#pragma once
#include "sim/ship/hulls.h"
#include <span>

// A kind of ship that the traffic is made of.
struct TargetTypeRecord {
    std::string_view title;  // the AIS type text
    double l_min, l_max;     // m
    double bl, dl, Dl;       // beam, draught and moulded depth as fractions of the length
    double cb;               // block coefficient
    double air;              // mean height of the windage above the waterline as a fraction of the length
    double kn;               // service speed
    int ais;                 // ship-type code, ITU-R M.1371
    ShipType model;          // whose looks she has
    double ballast_fore = 0,
           ballast_aft = 0;  // draughts in ballast as fractions of the loaded; 0: always loaded
};

struct StatusRecord {
    std::string_view rule;  // of the collision regulations
    int ais;                // navigational status code, ITU-R M.1371
    std::string_view text;  // the AIS status text
};

// What an AIS receiver shows of a ship.
struct AisRecord {
    int type_code;
    std::string_view type_text;
    int length, beam;  // m
    double draught;    // m
    int status_code;
    std::string_view status_text;
    Condition condition;
};

struct ShipDims {
    double L, B, d, D;  // m: length, beam, draught, moulded depth
};

struct Vessel;

namespace TargetTypes {

std::span<const TargetTypeRecord> types();  // in the order of ShipType, without the barge
const TargetTypeRecord& info(ShipType);     // a barge reads as a container ship
const StatusRecord& state(NavStatus);       // a barge reads as under way

ShipDims dims(ShipType, double L);
bool can_ballast(ShipType);

// A ship of that type and length; kn 0: the type's speed. In ballast it costs a calibration: keep it.
HullRecord hull(ShipType, double L, Condition = Condition::loaded, double kn = 0);

AisRecord ais(const Vessel&);

// A type and a loading condition for a ship of which only length and speed are known. The key spreads them.
ShipType pick_for(double L, double kn, int key);
Condition pick_condition(ShipType, int key);

// nm at which a radar detects a ship of this length
double detect_nm(double L);

}
