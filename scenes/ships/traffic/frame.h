#pragma once
#include "base/random.h"
#include "scenes/ships/fittings.h"
#include "scenes/ships/slipway.h"
#include <functional>
#include <span>

// What the ships of the traffic have in common. A builder lays the keel, draws what makes her kind, and says
// last where her lights burn:
//
//     void coaster(Slipway& s, Fittings& gear)
//     {
//         Trader t = lay_keel(s, gear, Trader::full);
//         deck_house(s, {…});
//         fore_gear(t, 0.6), deck_rails(t);
//         s.model.lights = lights(t, t.fb);
//         s.model.lights.mf = foremast(s, gear, {0, t.fcy, -38}, heights.fore);
//     }

struct Livery {
    Color hull, house, funnel, band;
};

struct Trader {
    enum Form { full, fine };  // bulk carriers' bows, container ships' bows

    Slipway& s;
    Fittings& gear;
    Livery paint;
    Color deck;
    Random random;  // for the colours that a seed picks, always drawn in the same order
    const HullForm& h = s.model.hull;

    double L = s.L, B = s.B, fb = s.fb;
    double bow = -L / 2, stern = -h.x_tr;        // z of the stem and of the transom
    double fcy = fb + h.fc_h, break_z = -h.x_b;  // the forecastle's deck and its after end
};

constexpr Color DECK_BROWN{0.29f, 0.19f, 0.17f};

// Her form: ships under 120 m get the fuller, lower form of small ships.
HullForm form_of(const Slipway&, Trader::Form);

// Hull, deck and marks. `livery`: a row of the five; -1: by the seed.
Trader lay_keel(Slipway&, Fittings&, const HullForm&, Color deck = DECK_BROWN, int livery = -1);

// `bulwark`: its height at the bow; 0: as on ships.
inline Trader lay_keel(Slipway& s, Fittings& gear, Trader::Form form, Color deck = DECK_BROWN,
    int livery = -1, double bulwark = 0)
{
    HullForm h = form_of(s, form);
    if (bulwark > 0) h.bw_h = bulwark;
    return lay_keel(s, gear, h, deck, livery);
}

// For a hull with lines of its own, which her builder planks; the form is what others take her for.
Trader lay_own_keel(Slipway&, Fittings&, const HullForm&, Color deck, int livery);

// Its skin and deck. `at(s, row)`: a point to starboard, s from 0 at the transom to 1 at the stem, the rows
// from the deck's edge down to the keel, with a colour between each and the next.
void plank(
    Slipway&, std::span<const Color> bands, Color deck, const std::function<glm::dvec3(double, int)>& at);

// Anchors, windlasses, bitts and chocks; `scale` for small craft.
void fore_gear(Trader&, double scale = 1);

// Along the main deck from the forecastle to z, or around the stern.
void deck_rails(Trader&, double to = 1e9);

// Winches, bitts and chocks on a deck that reaches the transom.
void after_gear(Trader&, double deck, double scale = 1);

// A raised deck whose sides carry on the hull's, from z aft as far as the stern or to z; in the hull's
// colour.
void raised_deck(Trader&, double from, double to, double top);

// A house as broad as the hull, rounded at its front and cut square at the stern, at height y.
Ring hull_outline(const Trader&, double y, double from, double to, double half, double round);
void lid(Batch&, Ring hull_outline);  // a deck on it

// Heights of the two masthead lights, for a hull whose top lies at `deck` and sidelights at `side_y`: as the
// rules want them, but not below `fore` and `after`.
struct MastHeights {
    double fore, after;
};
MastHeights mast_heights(
    const Slipway&, double deck, double fore_z, double after_z, double side_y, MastHeights least);

// Lanterns with their black screens on both sides; returns the place of the starboard light.
glm::dvec3 sidelights(Slipway&, glm::dvec3 starboard);

// On a post from `deck`, at the transom.
glm::dvec3 sternlight(Trader&, double deck, double height);

// The frame of her lights; the builder says where each burns.
LightRef lights(const Trader&, double deck);
