/*
 * Builds a container ship from hull to lights on the slipway it is given. The hull is laid first,
 * because BoxShip copies her stern and the forecastle's figures out of the model's hull when it is
 * made. Cargo, house and ends then draw from those shared figures, and the lights come last, since
 * they read the radar mast's top from the model.
 */
#include "scenes/ships/container/parts.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/stern_gear.h"

using glm::dvec3;
using namespace Palette;

namespace {

constexpr Color PAINT{0.93f, 0.93f, 0.92f};

constexpr ContainerPaint LIVERIES[] = {
    {{0.09f, 0.1f, 0.12f}, {0.16f, 0.4f, 0.42f}, {0.789f, 0.825f, 0.811f}},
    {{0.1f, 0.2f, 0.17f}, {0.8f, 0.8f, 0.76f}, {0.1f, 0.16f, 0.3f}},
    {{0.36f, 0.09f, 0.08f}, {0.12f, 0.13f, 0.15f}, {0.783f, 0.785f, 0.771f}},
};

void texts(const BoxShip& k)
{
    Slipway& s = k.s;
    hull_marks(s);
    hull_text(s, s.order.name, s.L / 2 - 16, s.D - 1.4, 1.35, PAINT);
    // y counts from the waterline but the hull's form from the keel, hence y + s.d; the letters
    // lie 0.05 m off the sloping plate.
    auto transom = [&](double y) { return Pose{turn_x(std::atan(0.08)), {0, y, 0.05 - k.h.stern(y + s.d)}}; };
    wall_text(s.fittings, s.order.name, transom(k.fb - 1.9), 1.1, PAINT);
    wall_text(s.fittings, s.order.port, transom(k.fb - 3.5), 0.78, PAINT);
}

LightRef lights(const BoxShip& k)
{
    LightRef r{.L = k.L, .B = k.B, .deck_y = k.fb, .stem_z = k.bow, .stern_z = k.stern};
    r.mf = r.fore.emplace(0, k.masthead, k.mast_z - 0.1);
    r.am = r.mast.emplace(0, k.s.model.house.radar_mast.top + 0.1, k.front + 5);
    r.side = k.sidelight;
    r.stern = {0, k.fb + 3, k.stern + 0.4};
    r.aft_anchor = r.stern + dvec3(0, 3, 0);
    return r;
}

}

void container_ship(Slipway& s, Fittings& gear)
{
    // A seed of 7 gives 7 % 3 = 1, the second livery.
    const ContainerPaint& paint = LIVERIES[s.order.seed % std::size(LIVERIES)];
    s.lay(HullForm::container(s.L, s.B, s.D, s.d),
        {.topsides = paint.topsides, .deck = {0.29f, 0.19f, 0.17f}, .bulwark = {0.62f, 0.64f, 0.64f}});
    BoxShip k{s, gear, paint};
    deck_cargo(k), house(k), ends(k);
    rudder_and_propeller(s), texts(k);

    s.model.lights = lights(k);
    gear.lantern(s.model.lights.am), gear.lantern(s.model.lights.stern);
    s.fittings.col = ENAMEL;
    s.fittings.cyl({0, k.fb, k.stern + 0.3}, {0, k.fb + 2.85, k.stern + 0.3}, 0.05, 0.05, 6);
    gear.container_deck({k.fb, k.fcy, k.bow, k.stern, k.mast_z, k.masthead, k.deck});
}
