#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/stern_gear.h"

using glm::dvec3;
using namespace Palette;

namespace {

LightRef lights(const Bulker& k, dvec3 sidelight)
{
    LightRef r{.L = k.s.L, .B = k.B, .deck_y = k.fb, .stem_z = k.bow, .stern_z = k.stern};
    r.mf = {0, k.masthead, k.mast_z - 0.1};
    r.am = {0, k.s.model.house.radar_mast.top, k.front + 6};
    r.side = sidelight;
    r.stern = {0, k.fb + 3, k.stern + 0.35};
    r.fore = r.mf, r.mast = r.am;
    r.aft_anchor = dvec3(0, k.fb + 6, k.stern - 2);
    return r;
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
    rudder_and_propeller(s);

    s.model.lights = lights(k, {s.B / 2 - 0.26, s.model.house.bridge_y + 0.81, k.front - 1.01});
    k.gear.lantern(s.model.lights.am), k.gear.lantern(s.model.lights.stern);
    s.fittings.col = ENAMEL;
    s.fittings.cyl({0, k.fb, k.stern + 0.3}, {0, k.fb + 2.85, k.stern + 0.3}, 0.05, 0.05, 6);
}
