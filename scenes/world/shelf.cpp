#include "scenes/world/shelf.h"
#include <fmt/format.h>

std::shared_ptr<const ShipTemplate> Shelf::ship(ShipOrder order)
{
    if (!builder_of(order.type)) return nullptr;
    auto& d = order.dims;
    auto& kept = ships[fmt::format(
        "{} {:.0f} {:.1f} {} {} {}", SHIP_TYPE(order.type), d.L, d.d, order.seed % 8, order.own, order.name)];
    if (kept) return kept;
    auto ship = std::make_shared<ShipTemplate>();
    ship->near = build_ship(looks, order);
    if (!order.own) {
        order.far = true;
        ship->far = build_ship(looks, order);
    }
    return kept = ship;
}
