/*
 * Builds gas carriers that share one hull form and one after body and differ in the cargo gear on
 * deck. build() lays the keel, hands the deck between forecastle and house to membrane(), moss()
 * or liquid_gas() as a Zone, and gets back the height that the house must clear. That height sets
 * the number of tiers, so the cargo has to come before the house, and the lights follow once the
 * bridge's height is known. The parts are drawn into the Slipway's shared batches, whose colour
 * and role stay set until changed, so code that borrows another role puts Role::paint back.
 */
#include "scenes/ships/boats.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/forecastle.h"
#include "scenes/ships/house.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/stern_gear.h"
#include "scenes/ships/traffic/frame.h"
#include <algorithm>
#include <cmath>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr double TIER = 2.9;
constexpr Color GREY{0.8f, 0.81f, 0.8f}, PIPE{0.62f, 0.64f, 0.64f}, FOOT{0.3f, 0.1f, 0.08f};

// The cargo's part of the deck, for four tanks.
struct Zone {
    // z grows aft, so `from` is the forward end and must be the smaller of the two.
    double from, to;  // z
    // Centres of four equal shares, at 1/8, 3/8, 5/8 and 7/8 of the length: in a zone from -100 to
    // 60 they lie at -80, -40, 0 and 40.
    double tank(int i) const { return from + (to - from) * (i + 0.5) / 4; }
    double length() const { return to - from; }
};

// Gas that must go leaves high above the deck.
void vent_mast(Trader& t, dvec3 foot, double height)
{
    Batch& b = t.s.structure;
    b.col = GREY, t.s.pole(foot, foot + dvec3(0, height, 0), 0.4, 0.26, 7, false);
    b.cyl(foot + dvec3(0, height, 0), foot + dvec3(0, height + 1.1, 0), 0.55, 0.4, 8);
    // Two stays, their feet 1.7 m out and 1.2 m aft, meet the pole at 0.55 of its height.
    for (double side : {-1.0, 1.0})
        b.bar(foot + dvec3(1.7 * side, 0, 1.2), foot + dvec3(0, 0.55 * height, 0), 0.18);
    ladder(t.s.lines, foot + dvec3(0, 0, 0.45), height - 1, {0, 0, -1}, RAIL);
}

// Where arms from the shore take hold, on both sides amidships.
void manifold(Trader& t, double z, double inner, double y)
{
    // `y` is the height of the pipes' axes and must lie more than 1 m above the main deck, or the
    // legs of the tray get no height. `inner` is the distance from the centreline at which the
    // pipes begin, so it should meet the caller's own piping.
    Batch& fit = t.s.fittings;
    for (double side : {-1.0, 1.0}) {
        double out = t.B / 2 - 2.6;
        for (int i = 0; i < 4; ++i) {
            // Four pipes 3 m apart and centred on z: -4.5, -1.5, 1.5 and 4.5.
            double at = z - 4.5 + 3 * i;
            fit.col = PIPE, fit.cyl({inner * side, y, at}, {out * side, y, at}, 0.3, 0.3, 8, false);
            fit.col = i == 2 ? YELLOW : GREY,
            fit.cyl({out * side, y, at}, {(out + 0.2) * side, y, at}, 0.5, 0.5, 10);
        }
        // The tray hangs 1 m below the pipes' axes; its legs run from the main deck up to it,
        // hence the middle height (fb + y - 1) / 2, also where the pipes themselves come off a
        // raised trunk.
        fit.col = MACH, fit.box({(out - 1) * side, y - 1, z}, {2.6, 0.16, 15});
        for (double end : {-7.0, 0.0, 7.0})
            fit.box(
                {(out - 1) * side, (t.fb + y - 1) / 2, z + end}, {0.3, y - 1 - t.fb, 0.3}, dmat3(1), false);
        double edge = (out + 0.3) * side;
        rail(t.s.lines, {{edge, y - 0.92, z - 7.4}, {edge, y - 0.92, z + 7.4}}, RAIL);
    }
}

// The jib points forward and ends 15 m ahead of the post, so the caller sets z aft of what the
// crane is to serve.
void hose_cranes(Trader& t, double z, double height)
{
    for (double side : {-1.0, 1.0}) {
        Batch& b = t.s.structure;
        const dvec3 foot{(t.B / 2 - 6) * side, t.fb, z}, head = foot + dvec3(0, height, 0);
        b.col = GREY, b.cyl(foot, head, 0.9, 0.75, 10, false), b.box(head + dvec3(0, 0.8, 0), {2, 1.8, 2.4});
        b.bar(head + dvec3(0, 1.2, -0.8), head + dvec3(0, 0.4, -15), 0.6);
    }
}

// `foot` is the middle of the floor and `size` the full width, height and length; hence the halves
// below.
void compressor_house(Trader& t, dvec3 foot, dvec3 size)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    b.col = ENAMEL, b.box(foot + dvec3(0, size.y / 2, 0), size, dmat3(1), false);
    fit.col = {0.55f, 0.58f, 0.58f};
    for (double side : {-1.0, 1.0}) {
        fit.box(foot + dvec3(side * (size.x / 2 + 0.02), 1, size.z * 0.3), {0.06, 1.9, 0.9});
        t.gear.vent(foot + dvec3(side * size.x * 0.3, size.y, 0), ENAMEL, 0.9);
    }
    // The rail stands 0.1 m inside the roof's edge, its corners given in order round the roof so
    // that it closes on itself.
    double x = size.x / 2 - 0.1, y = foot.y + size.y, z = size.z / 2 - 0.1;
    const dvec3 edge[] = {{foot.x - x, y, foot.z - z}, {foot.x + x, y, foot.z - z},
        {foot.x + x, y, foot.z + z}, {foot.x - x, y, foot.z + z}};
    rail(t.s.lines, edge, RAIL, 1, true);
}

// Tanks within the hull that rise into a trunk along the deck. Its height is what tells her from a bulk
// carrier.
double membrane(Trader& t, const Zone& zone)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    // `low` and `high` are half widths, at the deck and at the top: for a beam of 44 m the trunk
    // narrows from 19.4 m to 13.2 m on each side.
    double low = 0.44 * t.B, high = 0.3 * t.B, top = t.fb + 6.2, slope = 5;
    auto corner = [&](double x, double y, double z) {
        // The sign of z tells the forward end from the after one, so the zone must reach across
        // midships. With ends at -100 and 90, the top runs from -95 to 85. Points at the top must
        // be passed as exactly `top`, or they do not lean.
        double in = y < top ? 0 : z < 0 ? slope : -slope;  // its ends lean too
        return dvec3(x, y, z + in);
    };
    b.col = GREY;
    for (double side : {-1.0, 1.0}) {
        b.quad(corner(low * side, t.fb, zone.from), corner(low * side, t.fb, zone.to),
            corner(high * side, top, zone.to), corner(high * side, top, zone.from), {side, 1, 0});
        rail(t.s.lines,
            {{(high - 0.3) * side, top, zone.from + slope + 0.3},
                {(high - 0.3) * side, top, zone.to - slope - 0.3}},
            RAIL);
    }
    // `facing` points away from the trunk, so a stair starts 2 m outside the sloping end and lands
    // on the edge that corner() has moved inwards by `slope`.
    for (auto [z, facing] : {std::pair(zone.from, -1.0), std::pair(zone.to, 1.0)}) {
        b.quad(corner(-low, t.fb, z), corner(low, t.fb, z), corner(high, top, z), corner(-high, top, z),
            {0, 0, facing});
        stair(
            t.s.lines, {high * 0.5, t.fb, z + 2 * facing}, {high * 0.5, top, z - slope * facing}, 0.9, RAIL);
    }
    // The batch keeps its role, so the walkable top borrows Role::deck, and paint returns before
    // the domes.
    b.key = Role::deck, b.col = GREY.dark(0.9);
    b.quad(corner(-high, top, zone.from), corner(high, top, zone.from), corner(high, top, zone.to),
        corner(-high, top, zone.to), {0, 1, 0});
    b.key = Role::paint;
    // Each tank gets a dome, a vent mast 6 m aft of its centre and a branch pipe leading out to
    // the starboard run at 0.27 of the beam.
    for (int i = 0; i < 4; ++i) {
        double z = zone.tank(i);
        b.col = GREY, b.cyl({0, top, z}, {0, top + 2.6, z}, 2.4, 2.2, 12);
        fit.col = GREY, fit.cyl({2.8, top, z + 4}, {2.8, top + 1.4, z + 4}, 1.1, 1, 12);
        fit.col = MACH, fit.box({0, top + 2.9, z}, {1.4, 0.6, 1.4});
        vent_mast(t, {-2.6, top, z + 6}, 13);
        fit.col = PIPE, fit.cyl({0, top + 1.4, z}, {0.27 * t.B, top + 1.4, z}, 0.3, 0.3, 8, false);
    }
    // The long pipes lie in two pairs, inside the top's half width of 0.3 of the beam and 1 m
    // short of its leaning ends.
    for (double x : {-0.198, -0.165, 0.235, 0.27}) {
        fit.col = PIPE,
        fit.cyl({x * t.B, top + 0.9, zone.from + slope + 1}, {x * t.B, top + 0.9, zone.to - slope - 1}, 0.4,
            0.4, 8, false);
    }
    // Each support lies midway between the pipes of a pair and is wide enough for both: 0.06 of
    // the beam about -0.181 spans -0.211 to -0.151. The supports are 0.6 m high and the pipes'
    // undersides lie at 0.5 m, so they bed in.
    for (double z = zone.from + 8; z < zone.to - slope; z += 12)
        for (double x : {-0.181, 0.252})
            fit.box({x * t.B, top + 0.3, z}, {0.06 * t.B, 0.6, 0.3}, dmat3(1), false);
    double middle = (zone.from + zone.to) / 2;
    // The manifold takes the height and distance of the outer starboard pipe and so joins it. The
    // cranes stand 11 m aft of it; with 15 m of reach their jibs end 4 m forward of its middle.
    manifold(t, middle, 0.27 * t.B, top + 0.9), hose_cranes(t, middle + 11, 10);
    // An eighth of the length aft of the third centre is halfway to the fourth, clear of both
    // domes.
    compressor_house(t, {0.17 * t.B, top, zone.tank(2) + 0.125 * zone.length()}, {9, 5, 14});
    return top + 2;
}

// Spheres, half of each above the deck.
double moss(Trader& t, const Zone& zone)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    // Centres lie a quarter of the zone apart, so the limit of an eighth less 1 m keeps at least 2
    // m between neighbours. With a beam of 48 m and a zone of 180 m the beam decides: R =
    // min(19.68, 21.5) = 19.68, and the cover rises 1.45 R, or 28.5 m, above the deck.
    double R = std::min(0.41 * t.B, zone.length() / 8 - 1), y = t.fb + 0.45 * R, walk = y + R + 1;
    constexpr Color COVER{0.86f, 0.87f, 0.85f};
    for (int i = 0; i < 4; ++i) {
        const dvec3 c{0, y, zone.tank(i)};
        b.key = Role::rubber, b.col = COVER;  // matt
        // The upright cylinder from the deck to the sphere's middle hides what would curve inwards
        // below it.
        b.cyl({0, t.fb, c.z}, c, 1.02 * R, R, 24, false), b.ball(c, R, 24, 7, 0), b.key = Role::paint;
        b.col = GREY, b.cyl(c + dvec3(0, R - 0.4, 0), c + dvec3(0, R + 2, 0), 1.6, 1.4, 10);
        b.col = FOOT, b.box({0, t.fb + 1.2, c.z + R + 0.8}, {0.5 * t.B, 1.6, 1.2});
        fit.col = PIPE, fit.cyl({-1.2, walk, c.z}, {-2.8, walk, c.z}, 0.3, 0.3, 8);
        vent_mast(t, {1.9, y + R - 0.3, c.z + 1.6}, 8);
        t.s.lines.col = RAIL;  // ladders over the cover
        for (double side : {-1.0, 1.0})
            for (int k = 0; k < 6; ++k)
                for (double x : {-0.5, 0.5}) {
                    // `a` is the angle in radians above the sphere's middle, on a circle 1 m
                    // outside the cover. Six steps of 0.25 end at 1.5, just short of the crown at
                    // about 1.57.
                    auto on = [&](double a) {
                        return c + dvec3(x, std::sin(a) * (R + 1), side * std::cos(a) * (R + 1));
                    };
                    t.s.lines.line(on(0.25 * k), on(0.25 * (k + 1)), 0.06);
                    // Scaling by R / (R + 1) brings the point back to the cover, which gives the
                    // strut that holds the ladder off.
                    t.s.lines.line(on(0.25 * k), c + (on(0.25 * k) - c) * (R / (R + 1)), 0.06);
                }
    }
    // From dome to dome one walks above the tanks.
    b.col = GREY,
    b.box({0, walk, (zone.from + zone.to) / 2 + 0.02 * zone.length()}, {1.5, 0.2, 0.78 * zone.length()});
    for (double x : {-0.7, 0.7})
        rail(t.s.lines, {{x, walk + 0.1, zone.tank(0)}, {x, walk + 0.1, zone.tank(3) + 4}}, RAIL);
    // Beside that walk run the cargo's pipes, and down between the tanks to where the shore's arms take hold.
    const double middle = (zone.from + zone.to) / 2, low = t.fb + 2.6, out = 0.36 * t.B;
    // The two long pipes join at the middle, halfway between the second and third spheres, where
    // there is a gap to go down through. The cross pipe then ends at `out`, where the manifold
    // begins.
    fit.col = PIPE;
    for (double x : {-1.9, -2.6})
        fit.cyl({x, walk, zone.tank(0)}, {x, walk, zone.tank(3)}, 0.27, 0.27, 8, false);
    fit.cyl({-2.25, walk, middle}, {-2.25, low, middle}, 0.4, 0.4, 8, false);
    fit.cyl({-out, low, middle}, {out, low, middle}, 0.4, 0.4, 8);
    // The brackets' tops lie 0.27 m below the pipes' axes, just the pipes' radius, so the pipes
    // rest on them.
    for (double z = zone.tank(0); z < zone.tank(3); z += 9)
        fit.box({-1.5, walk - 0.32, z}, {2.9, 0.1, 0.2}, dmat3(1), false);
    manifold(t, middle, out, low);
    return y + R + 2;
}

// Tanks below deck as on a tanker, but for their domes and two more tanks on deck.
double liquid_gas(Trader& t, const Zone& zone)
{
    Batch& b = t.s.structure;
    Bulker deck{t.s, t.gear};
    // Both limits must be set before tank_deck() gets the struct. The 18 m held back aft leave
    // room for the compressor house, which fills 14 m to 4 m before the zone's end.
    deck.cargo_fwd = zone.from, deck.cargo_aft = zone.to - 18;
    tank_deck(deck);
    for (int i = 0; i < 4; ++i) {
        const dvec3 foot{-0.22 * t.B, t.fb, zone.tank(i)};
        b.col = GREY, b.cyl(foot, foot + dvec3(0, 3.5, 0), 2, 1.8, 10);
        if (i % 2) vent_mast(t, foot + dvec3(0, 3.5, 0), 12);
    }
    for (double side : {-1.0, 1.0}) {
        const dvec3 c{0.3 * t.B * side, t.fb + 4.2, zone.from + 0.2 * zone.length()};
        const double r = 2.7, half = 8;
        b.col = GREY;
        // Stations along the tank, each with its share of the full radius; neighbouring ones are
        // joined by cones, which round off the ends.
        const std::pair<double, double> cut[] = {{-half - 1.6, 0.2}, {-half - 1.1, 0.7}, {-half, 1},
            {half, 1}, {half + 1.1, 0.7}, {half + 1.6, 0.2}};
        for (size_t i = 0; i + 1 < std::size(cut); ++i)
            b.cyl(c + dvec3(0, 0, cut[i].first), c + dvec3(0, 0, cut[i + 1].first), r * cut[i].second,
                r * cut[i + 1].second, 16, false);
        // The cones stop at 0.2 r, so a core of that radius runs right through and shows 0.05 m
        // beyond them.
        b.cyl(c - dvec3(0, 0, half + 1.65), c + dvec3(0, 0, half + 1.65), 0.2 * r, 0.2 * r, 8);
        b.col = FOOT;
        // The saddles rise to 2.2 m while the tank's underside is at 1.5 m, so it sits in them.
        for (double z : {-5.0, 5.0}) b.box({c.x, t.fb + 1.1, c.z + z}, {4.4, 2.2, 0.7}, dmat3(1), false);
    }
    compressor_house(t, {0, t.fb, zone.to - 9}, {0.45 * t.B, 6, 10});
    return t.fb + 6;
}

// Selects the cargo's builder, and with it the deck colour, the type of bridge and the place of
// the sidelights.
enum Cargo { MEMBRANE, MOSS, LPG };

void build(Slipway& s, Fittings& gear, Cargo cargo)
{
    Trader t = lay_keel(s, gear, Trader::fine, cargo == LPG ? Color{0.22f, 0.34f, 0.26f} : DECK_BROWN);
    // `z` is the front of the house, at 0.33 of the length aft of midships, and the places of
    // house, funnel and boats are measured from it.
    double z = t.L / 2 - 0.17 * t.L, back = z + 0.075 * t.L, half = 0.3 * t.B;
    Zone zone{t.break_z + 4, z - 6};
    double domes = cargo == MEMBRANE ? membrane(t, zone)
        : cargo == MOSS              ? moss(t, zone)
                                     : liquid_gas(t, zone);

    // The house's top must stand 4 m above the height returned, with five tiers at the least.
    // Spheres of R = 19.68 return 30.5 m above the deck: 34.5 / 2.9 gives 12 tiers. The trunk's
    // 8.2 m would need 5.
    int tiers = std::max(5, int(std::ceil((domes - t.fb + 4) / TIER)));
    double by = deck_house(s,
        {.front = z,
            .back = back,
            .half_width = half,
            .floor = t.fb,
            .tiers = tiers,
            .height = TIER,
            .flush = std::max(1, tiers - 5),
            .blind = tiers - 3,
            .bridge = 8,
            .color = t.paint.house});
    if (cargo == LPG)
        winged_bridge(s, {by, z, 8, half - 0.5, t.B / 2 - 0.3, t.paint.house});
    else
        enclosed_bridge(s, by, z - 0.4, 8, t.B / 2 - 0.3, t.paint.house);
    compass_deck(s, gear, {0, by + 3.1, z + 1.6});
    // The casing begins 0.085 of the length aft of z, 0.01 behind the house, and the funnel stands
    // on its top, three tiers up.
    double funnel_z = z + 0.115 * t.L, foot = t.fb + 3 * TIER;
    engine_casing(s, {0.16 * t.B, funnel_z - 0.03 * t.L, funnel_z + 0.03 * t.L, t.fb, foot},
        {{0, foot, funnel_z}, by + 2.5, 0.1 * t.B, 0.03 * t.L, t.paint.funnel, t.paint.band});
    davit_boats(s, {half + 2.8, t.fb + 2 * TIER + 1.8, z + 0.045 * t.L}, 7.5);
    fore_gear(t), after_gear(t, t.fb), deck_rails(t), rudder_and_propeller(s);
    // The hull's own lengthwise measure grows forward, against z, hence the sign: from 2 m before
    // the house to 6 m short of the forecastle.
    s.cut_scuppers(-z + 2, t.h.x_b - 6, 14);

    LightRef r = lights(t, t.fb);
    double fore_z = t.bow + 0.05 * t.L + 4, after_z = z + 4;
    if (cargo == MOSS) {  // on the forecastle, clear of the spheres
        // The half breadth is asked for at -side_z, in the hull's own measure, so the posts follow
        // the narrowing bow and stay 0.6 m inside its edge.
        double side_z = fore_z + 6, x = t.h.half(-side_z, s.D) - 0.6;
        r.side = sidelights(s, {x, t.fcy + 2.2, side_z});
        s.structure.col = ENAMEL;
        for (double side : {-1.0, 1.0})
            s.structure.cyl({x * side, t.fcy, side_z}, {x * side, t.fcy + 2, side_z}, 0.15, 0.15, 6);
    } else {
        double out = t.B / 2 - (cargo == LPG ? 0.05 : 0.1);
        r.side = sidelights(s, {out, by + 0.8, z + 1});
    }
    // r.side must be set by now, since the masthead lights' heights depend on that of the
    // sidelights. The least heights keep them 8 m above the forecastle and 12 m above the bridge's
    // deck.
    auto [fore, after] = mast_heights(s, t.fb, fore_z, after_z, r.side.y, {t.fcy + 8, by + 12});
    r.mf = foremast(s, gear, {0, t.fcy, fore_z + 0.4}, fore);
    radar_mast(s, gear, {0, by + 3.1, after_z}, after);
    r.am = {0, after + 0.1, after_z};
    r.stern = sternlight(t, t.fb, 3), r.aft_anchor = r.stern + dvec3(0, 1.35, 0);
    // Stored last, when each light has the place of the part that carries it.
    s.model.lights = r;
}

}

void lng_carrier(Slipway& s, Fittings& gear)
{
    build(s, gear, MEMBRANE);
}
void moss_carrier(Slipway& s, Fittings& gear)
{
    build(s, gear, MOSS);
}
void lpg_carrier(Slipway& s, Fittings& gear)
{
    build(s, gear, LPG);
}
