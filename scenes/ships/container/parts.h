#pragma once
#include "scenes/ships/fittings.h"
#include "scenes/ships/slipway.h"

struct ContainerPaint {
    Color topsides, funnel, band;
};

// A container ship in metres of her model; z grows toward the stern.
struct BoxShip {
    static constexpr double TIER = 2.9, HOUSE = 13, BAY = 14.6;  // m: a deck's height, the house's length
    static constexpr double AFT = 0.2;         // of her length: from her middle to the house
    static constexpr double TO_FUNNEL = 20.5;  // m from the house's front to the middle of the funnel
    static constexpr double CASING = 6;        // m, half the length of what stands under the funnel

    Slipway& s;
    Fittings& gear;
    const ContainerPaint& paint;
    const HullForm& h = s.model.hull;

    double L = s.L, B = s.B, fb = s.fb;
    double bow = -L / 2, stern = -h.x_tr;
    double fcy = fb + h.fc_h, break_z = -h.x_b;  // the forecastle's deck and its after end
    double front = AFT * L;                      // of the house
    double half = 0.3 * B;                       // its half-width
    int tiers = L > 200 ? 9 : L > 165 ? 8 : 7;   // a feeder is not as tall
    double bridge_y = fb + tiers * TIER;
    double funnel_z = front + TO_FUNNEL;
    double mast_z = bow + 13,
           masthead = bridge_y + 2.6;  // from the bridge it crosses the horizon
    glm::dvec3 sidelight{B / 2 - 0.3, fb + (tiers - 3) * TIER + 1.2, front + 1};
    Color deck{0.29f, 0.19f, 0.17f};
};

void deck_cargo(BoxShip&);
void house(BoxShip&);
void ends(BoxShip&);  // forecastle, after deck and rails
