// The machines of a container yard. Axes of each: x across the pier, y up from its deck, z along it toward
// land.
#include "scenes/harbour/yard_gear.h"
#include <fmt/format.h>

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr Color DARK{0.05f, 0.05f, 0.055f}, GLASS{0.06f, 0.08f, 0.1f}, STEEL{0.36f, 0.37f, 0.38f},
    YELLOW{0.88f, 0.66f, 0.10f}, WHITE_PAINT{0.90f, 0.90f, 0.88f};

// The axle lies along x and at is the middle of the tyre, so a centre as high as the radius puts
// the tread on the deck.
void wheel(Batch& b, dvec3 at, double r, double wide)
{
    b.cyl(at - dvec3(wide / 2, 0, 0), at + dvec3(wide / 2, 0, 0), r, r, 8);
}

// White here, as cabs are: each takes its own colour where it is placed.

constexpr double GANTRY = 21.5;  // m to its top beams

// On rubber tyres over the stacks between its legs, `span` apart.
void gantry(Shape& s, double span)
{
    // Both batches make up one machine, but put shows parts over a much shorter distance than
    // body. Large outlines belong in body and fine detail in parts.
    Batch &b = s.body, &d = s.parts;
    b.col = d.col = WHITE;
    for (double x : {-span / 2, span / 2}) {
        b.box({x, 2, 0}, {1.3, 1.3, 9.4}), b.box({x, GANTRY - 0.3, 0}, {1, 1.2, 9});
        for (double z : {-3.6, 3.6}) {
            // The leg starts at 2.6, just inside the lower beam, whose top is at 2 + 0.65 = 2.65,
            // and ends at 21.5 within the upper one. Centre and height both follow from these two
            // ends.
            b.box({x, (2.6 + GANTRY) / 2, z}, {0.95, GANTRY - 2.6, 1.1});
            d.col = DARK;
            for (double w : {-0.55, 0.55}) wheel(d, {x + w, 0.8, z}, 0.8, 0.5);
        }
        d.col = WHITE, d.bar({x, 3, -3.4}, {x, GANTRY - 1, 3.4}, 0.32);
    }
    for (double z : {-3.6, 3.6}) b.box({0, GANTRY + 0.6, z}, {span + 1.2, 1.7, 1});
    b.box({span / 2 + 1.4, 4.2, 0}, {1.8, 3.2, 5});  // its engine
}

// Runs along a gantry's girders with the driver and a spreader.
void gantry_trolley(Shape& s)
{
    // Heights are measured from the deck, not from the rails, so the trolley is placed at the same
    // level as its gantry. Its frame starts at 23.9 - 0.95 = 22.95, which is the top of the
    // girders.
    constexpr double H = GANTRY, SPREADER = 18.3;
    Batch &b = s.body, &d = s.parts;
    b.col = {0.55f, 0.56f, 0.56f}, b.box({0, H + 2.4, 0}, {4.6, 1.9, 6.2});
    b.col = WHITE_PAINT, b.box({1.6, H - 1.6, -2.8}, {2.2, 2.4, 2});
    b.col = YELLOW, b.box({0, SPREADER, 0}, {2, 0.6, 12.1});
    d.col = GLASS, d.box({1.6, H - 1.5, -3.81}, {1.9, 1.5, 0.05});
    d.key = Key::wire, d.col = DARK;
    // Four ropes run from the trolley's frame to the top of the spreader at 18.3 + 0.3 = 18.6,
    // drawing in from 0.9 to 0.72 on the way.
    for (double x : {-0.9, 0.9})
        for (double z : {-1.0, 1.0}) d.line({x, H + 1.4, z}, {0.8 * x, SPREADER + 0.3, z}, 0.08);
    d.key = Key::paint;
}

void carrier(Shape& s)
{
    Batch &b = s.body, &d = s.parts;
    for (double x : {-2.6, 2.6}) {
        b.col = WHITE_PAINT;
        b.box({x, 1.3, 0}, {0.7, 0.9, 9.6}), b.box({x, 13.8, 0}, {0.8, 1, 9.6});
        for (double z : {-4.0, 0.0, 4.0}) b.box({x, 7.6, z}, {0.5, 11.6, 0.5});
        d.col = DARK;
        for (double z : {-3.9, -1.3, 1.3, 3.9}) wheel(d, {x, 0.6, z}, 0.6, 0.5);
    }
    for (double z : {-4.3, 4.3}) b.box({0, 13.8, z}, {5.6, 0.8, 0.6});
    b.box({0, 15, 2}, {3.8, 1.6, 3.4});
    b.col = {0.20f, 0.38f, 0.62f}, b.box({2.6, 15.4, -4}, {1.6, 2, 1.8});
    // The spreader is as long as a container, and its underside at 5.5 meets the top of the one
    // that straddle hangs at 4.2: 4.2 + 1.295 = 5.495. Change the two heights together.
    b.col = hex(0xf5b621), b.box({0, 5.75, 0}, {2.35, 0.5, 12.19});
    d.col = GLASS, d.box({2.6, 15.5, -4.92}, {1.4, 1.2, 0.05});
    d.col = hex(0x414549), d.box({0, 13.75, 0}, {2.15, 0.58, 8.9});
    // The rods reach from 5.89 to 13.71, so their ends are buried in the spreader below and the
    // hoist frame above and leave no gap.
    for (double x : {-0.86, 0.86})
        for (double z : {-3.6, 3.6}) d.box({x, 9.8, z}, {0.085, 7.82, 0.085});
}

// Its trailer carries a box 0.5 m behind the middle; the cab looks toward the head.
void lorry(Shape& s)
{
    Batch &b = s.body, &d = s.parts;
    b.col = WHITE, b.box({0, 1.9, -7.6}, {2.4, 2.2, 2.2});
    b.col = {0.20f, 0.20f, 0.21f};
    // The trailer's bed is centred on z = 0.5 and its top is at 1.4. tractor relies on both when
    // it sets a box there.
    b.box({0, 1.2, -6}, {2.2, 0.6, 4.2}), b.box({0, 1.25, 0.5}, {1.2, 0.3, 12.4});
    for (double z : {-5.6, 6.5}) b.box({0, 1.25, z}, {2.44, 0.2, 0.3});
    for (double z : {4.6, 5.9}) b.box({0, 0.55, z}, {2.3, 0.9, 0.9});
    d.col = hex(0xd8dcd8), d.box({0, 2.98 + 0.07, -7.6}, {2.5, 0.14, 2.45});
    d.col = hex(0xee8527), d.box({0, 3.22, -7.2}, {0.3, 0.2, 0.3});
    d.col = GLASS, d.box({0, 2.35, -8.72}, {2, 1, 0.05});
    for (double x : {-1.22, 1.22}) d.box({x, 2.35, -7.6}, {0.04, 1, 1.58});
    d.col = hex(0x152029), d.box({0, 1.35, -8.72}, {1.25, 0.52, 0.06});
    d.box({0, 0.9, -8.76}, {2.48, 0.28, 0.14});
    for (double z : {-7.6, -4.9, 4.6, 5.9})
        for (double x : {-1.0, 1.0}) {
            d.col = DARK, wheel(d, {x, 0.5, z}, 0.5, 0.45);
            // As x is -1 or 1, the factor mirrors the hub to both sides. The tyre ends at 1 +
            // 0.225 = 1.225, where the 0.03 thick hub at 1.24 begins.
            d.col = hex(0x90969b), d.box({1.24 * x, 0.5, z}, {0.03, 0.3, 0.3});
        }
    d.key = Key::lens, d.col = hex(0xfcf3cb);
    for (double x : {-0.92, 0.92}) d.box({x, 1.29, -8.73}, {0.36, 0.19, 0.05});
    d.key = Key::paint;
}

// Walkways and plugs between two bays of reefers, `wide` across and `tiers` high.
void rack(Shape& s, double wide, int tiers)
{
    Batch &b = s.body, &d = s.parts;
    double top = 2.9 * tiers + 1.2;
    b.col = {0.55f, 0.57f, 0.58f};
    // The extra 0.1 keeps the last post when the added steps come out slightly above wide. A width
    // of 11.2 gets posts at 0, 5.6 and 11.2.
    for (double x = 0; x <= wide + 0.1; x += 5.6)
        b.box({x - wide / 2, top / 2, 0}, {0.18, top, 0.18}, glm::dmat3(1), false);
    for (int t = 1; t <= tiers; ++t) {
        // Floors lie 0.3 below multiples of 2.9, so three tiers have them at 2.6, 5.5 and 8.4. The
        // posts end at 9.9, above the topmost handrail at 9.4.
        double y = 2.9 * t - 0.3;
        b.col = STEEL, b.box({0, y, 0}, {wide, 0.08, 0.9});
        d.col = {0.85f, 0.70f, 0.12f};
        d.key = Key::wire;
        for (double z : {-0.45, 0.45}) d.line({-wide / 2, y + 1, z}, {wide / 2, y + 1, z}, 0.06);
        // The key stays set for whatever is added next, so it has to return to paint before the
        // plugs, and again on each tier.
        d.key = Key::paint;
        d.col = {0.80f, 0.42f, 0.10f};
        for (double x = 1.4; x < wide; x += 2.8) d.box({x - wide / 2, y + 0.55, 0}, {0.5, 0.6, 0.25});
    }
    b.col = {0.55f, 0.57f, 0.58f};
    b.bar({wide / 2 + 0.6, 0, 0}, {wide / 2 + 0.6, top - 1.2, 0}, 0.24);
    b.bar({wide / 2 + 2.6, 0, 0}, {wide / 2 + 0.9, top - 1.4, 0}, 0.6);
}

}

// The name alone decides which shape is used: build runs for the first place of a kind and is
// ignored after that. A name must therefore contain each measure its shape depends on. The shape
// has to be built before the place is added, as an empty list is what marks a new kind.
void YardGear::add(
    const std::string& kind, const Pose& at, const std::function<void(Shape&)>& build, Color paint)
{
    Kind& k = kinds[kind];
    if (k.places.list.empty()) build(k.shape);
    k.places.add(at, paint);
}

// Turned so that x runs toward the cranes.
static Pose on_pier(const PierFrame& f, double u, double z)
{
    // The half turn reverses z as well as x, so what is off centre along the pier changes ends
    // too.
    return {f.pose.basis * turn_y(f.side > 0 ? 0 : PI), f.at(u, DECK_Y, z)};
}

void YardGear::gantry(const PierFrame& f, double from, double to, double z, Random& dice)
{
    const double span = to - from;
    // The span is part of the name to one decimal, so gantries whose spans round alike share the
    // first one's shape. The :: is needed because the method hides the function of the same name.
    add(
        fmt::format("Gantry {:.1f}", span), on_pier(f, (from + to) / 2, z),
        [&](Shape& s) { ::gantry(s, span); }, dice.real() < 0.6 ? Color{0.92f, 0.76f, 0.16f} : WHITE_PAINT);
    // The trolley stays in the middle half of the span: with legs at 20 and 44 it stands between
    // 26 and 38.
    add("Trolley", on_pier(f, from + span * dice.real(0.25, 0.75), z), gantry_trolley);
}

void YardGear::straddle(const PierFrame& f, double u, double z, Random& dice)
{
    add("Straddle", {f.pose.basis, f.at(u, DECK_Y, z)}, carrier);
    if (dice.real() < 0.6) load(f, u, DECK_Y + 4.2, z, 0.4f, dice);
}

void YardGear::tractor(const PierFrame& f, double u, double z, bool loaded, Random& dice)
{
    constexpr Color CABS[] = {{0.85f, 0.66f, 0.10f}, {0.15f, 0.30f, 0.55f}, WHITE_PAINT};
    add("Tractor", {f.pose.basis, f.at(u, DECK_Y, z)}, lorry, CABS[dice.range(0, 2)]);
    // Half the box's height below 2.7 is 1.405, just clear of the bed at 1.4, and the 0.5 along z
    // matches the trailer's middle.
    if (loaded) load(f, u, DECK_Y + 2.7, z + 0.5, 0.5f, dice);
}

void YardGear::reefer_rack(const PierFrame& f, double from, double to, double z, int tiers)
{
    // The lambda may hold references to the arguments, since add calls it before returning and
    // doesn't keep it.
    add(fmt::format("Rack {:.1f} {}", to - from, tiers), on_pier(f, (from + to) / 2, z),
        [&](Shape& s) { rack(s, to - from, tiers); });
}

void YardGear::tug(const Pose& at)
{
    add("Tug", at, moored_tug);
}

// Here y is the middle of the box, not its underside. Boxes of all carriers and lorries go into
// one list, apart from the machines, and are drawn together by put.
void YardGear::load(const PierFrame& f, double u, double y, double z, float worn, Random& dice)
{
    carried.box(f.at(u, y, z), {2.44, 2.59, 12.19}, container_colour(dice),
        f.pose.basis * turn_y(dice.real() < 0.5 ? PI : 0));
    // This reaches the box just added, so nothing may be appended in between.
    carried.list.back().data = {0, worn, 0, 0};
}

// Call this after the yards are laid out, as it draws what has been gathered up to then and leaves
// the lists unchanged.
void YardGear::put(Yard& y) const
{
    for (const auto& [name, kind] : kinds) {
        const Boxes each = in_squares(kind.places, 100);
        for (Node* n : place(y.root, "YardGear", each, mesh(kind.shape.body.data()),
                 y.looks.solid[Key::paint], {.end = 3000}))
            n->casts_shadow = name.starts_with("Gantry") || name == "Straddle";  // others have their contacts
        place(
            y.root, "YardGearParts", each, mesh(kind.shape.parts.data(y.looks.solid)), nullptr, {.end = 350});
    }
    place(y.root, "Carried", in_squares(carried, 300), unit_box(), y.looks.box, {.end = 3000});
}
