#pragma once
#include "scenes/ships/fittings.h"
#include "scenes/ships/slipway.h"

// A harbour tug: two drives under her stern, a towing winch on the foredeck, a hook aft. She is fuller and
// beamier than any hull form, so she has lines of her own.

// Her lines. s: 0 at the transom, 1 at the stem.
struct TugLines {
    double L, B, d, fb;

    static double plan(double s, double transom, double fullness);  // share of the half-beam
    double sheer(double s) const;                                   // y of the deck's edge
    double edge(double s) const;                                    // its half-breadth
    double z(double s) const { return L / 2 - s * L; }
    glm::dvec3 at(double s, double side, double out = 0, double up = 0) const
    {
        return {side * (edge(s) + out), sheer(s) + up, z(s)};
    }
};

struct TugPaint {
    Color hull, strake, house, funnel, top, deck;
    Color waist() const;  // of the bands around the house: the funnel's colour, unless that is white
};

struct TugPlan {
    Slipway& s;
    Fittings& gear;
    const TugPaint& paint;
    TugLines lines;
    bool big;  // from 30 m: two funnels, a winch aft, a rescue boat

    double L = lines.L, B = lines.B, fb = lines.fb;
    double front = -0.2 * L, back = 0.12 * L, half = 0.36 * B;  // deckhouse
    double tier = big ? 2.7 : 2.5, pedestal = big ? 1.4 : 1;
    double upper = fb + tier + 0.12;  // the deck on it
    double floor = upper + pedestal, roof = floor + 3.16, bridge_front = front - 0.4,
           bridge_back = front + (big ? 0.17 : 0.18) * L, bridge_half = (big ? 0.31 : 0.32) * B;
    double mast = (big ? -0.08 : -0.07) * L, top = roof + 10.4;  // z, y of the upper light's bracket
};

void tug_hull(TugPlan&);
void tug_bulwarks(TugPlan&);
void tug_fenders(TugPlan&);
void tug_house(TugPlan&);
void tug_funnels(TugPlan&);
void tug_mast(TugPlan&);
void tug_towing_gear(TugPlan&);
void tug_outfit(TugPlan&);
