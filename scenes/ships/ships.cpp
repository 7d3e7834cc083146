#include "scenes/ships/ships.h"
#include "scenes/ships/fittings.h"
#include <cassert>

ShipBuilder builder_of(ShipType type)
{
    switch (type) {
    case ShipType::bulk:
    case ShipType::tanker:
    case ShipType::vlcc:
        return bulk_carrier;
    default:
        return nullptr;
    }
}

ShipOrder traffic_ship(ShipType type, double L, unsigned seed)
{
    return {.type = type, .dims = TargetTypes::dims(type, L), .seed = seed};
}

ShipModel build_ship(const ShipLooks& looks, const ShipOrder& order)
{
    ShipBuilder build = builder_of(order.type);
    assert(build);
    Slipway ship(looks, order);
    Fittings gear(ship);
    build(ship, gear);
    return ship.launch();
}
