#include "engine/mesh/outlines.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/stern_gear.h"

using glm::dvec3;
using namespace Palette;

namespace {

constexpr Color PAINT{0.93f, 0.93f, 0.92f};

void texts(const Bulker& k)
{
    Slipway& s = k.s;
    hull_marks(s);
    for (double xl : {0.25 * s.L, -0.27 * s.L}) {  // where tugs may push
        hull_text(s, "TUG", xl, s.d + 2.5, 0.75, PAINT);
        hull_text(s, "I", xl, s.d + 1.1, 1.1, PAINT);
    }
    hull_text(s, s.order.name, s.L / 2 - 16.5, s.D - 1.7, 1.35, PAINT);

    // The transom leans aft.
    auto transom = [&](double y) { return Pose{turn_x(std::atan(0.08)), {0, y - s.d, 0.05 - k.h.stern(y)}}; };
    wall_text(s.fittings, s.order.name, transom(s.D - 2.0), 1.1, PAINT);
    wall_text(s.fittings, s.order.port, transom(s.D - 3.4), 0.75, PAINT);

    const HouseFigures& f = s.model.house;
    double height = f.funnel.top - f.funnel.foot.y, up = 0.34;
    for (double side : {-1.0, 1.0}) {
        double x = f.funnel_half_width * (1 - 0.07 * up / 0.6) + 0.03;
        wall_text(s.fittings, "TARNE",
            {yaw(90 * side), {x * side, f.funnel.foot.y + height * up, f.funnel.foot.z + 0.9}}, 1.2, GOLD);
    }
    if (s.order.own)
        wall_text(s.fittings, "SAFETY FIRST",
            {yaw(180), {0, k.fb + 3 * f.tier_height + 0.45, k.front - 0.05}}, 0.63, hex(0x126546));
}

LightRef lights(const Bulker& k, dvec3 sidelight)
{
    LightRef r{.L = k.s.L, .B = k.B, .deck_y = k.fb, .stem_z = k.bow, .stern_z = k.stern};
    r.mf = {0, k.lights.fore, k.mast_z - 0.1};
    r.am = {0, k.s.model.house.radar_mast.top, k.front + 6};
    r.side = sidelight;
    r.stern = {0, k.fb + 3, k.stern + 0.35};
    r.fore = r.mf, r.mast = r.am;
    r.aft_anchor = dvec3(0, k.fb + 6, k.stern - 2);
    return r;
}

// The spots that side lights and stern light throw on the ship herself, and two lamps on the house.
void lamps(const Bulker& k)
{
    const HouseFigures& f = k.s.model.house;
    const LightRef& r = k.s.model.lights;
    auto add = [&](LocalLight::Use use, dvec3 at, Color c, PointLight l) {
        l.position = at, l.color = c;
        k.s.model.lamps.push_back({use, l});
    };
    const PointLight spill{
        .energy = 0.5f, .range = 2.4f, .falloff = 1.6f, .wall = {0, 0, 0.79f}},  // the wing's
        lamp{.energy = 0.55f, .range = 16, .falloff = 1.4f};
    add(LocalLight::Use::wings, r.side + dvec3(0.5, 0.1, -0.5), srgb({0.05f, 1, 0.56f}), spill);
    add(LocalLight::Use::wings, dvec3(-r.side.x - 0.5, r.side.y + 0.1, r.side.z - 0.5),
        srgb({1, 0.1f, 0.05f}), spill);
    PointLight astern = spill;
    astern.wall = {}, astern.range = 4.5f;
    add(LocalLight::Use::spill, r.stern + dvec3(0, 0.1, 0.5), srgb({1, 0.93f, 0.78f}), astern);
    const Color warm{1, 0.82f, 0.58f};
    add(LocalLight::Use::house, {0, f.funnel.foot.y + 1.2, k.front + 28.5}, warm, lamp);
    add(LocalLight::Use::house, {0, k.fb + 2 * f.tier_height + 2.3, f.tiers[1].back + 0.8}, warm, lamp);
}

}

void bulk_carrier(Slipway& s, Fittings& gear)
{
    bool tanker = s.order.type != ShipType::bulk;
    s.lay(HullForm::bulker(s.L, s.B, s.D, s.d),
        tanker ? Slipway::Paint{{0.3f, 0.07f, 0.07f}, {0.22f, 0.34f, 0.26f}}
               : Slipway::Paint{NAVY, DECK_RED});
    Bulker k{s, gear};
    tanker ? tank_deck(k) : holds(k);
    along_the_deck(k), forecastle(k), house(k), boats(k), after_deck(k);
    rudder_and_propeller(s), texts(k);

    s.model.lights = lights(k, s.model.bridge->sidelight);
    lamps(k);
    k.gear.lantern(s.model.lights.am), k.gear.lantern(s.model.lights.stern);
    s.fittings.col = ENAMEL;
    s.fittings.cyl({0, k.fb, k.stern + 0.3}, {0, k.fb + 2.85, k.stern + 0.3}, 0.05, 0.05, 6);
}
