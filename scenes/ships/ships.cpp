#include "scenes/ships/ships.h"
#include "engine/mesh/sift.h"
#include "scenes/ships/detail/own_fittings.h"
#include "sim/ship/vessels.h"
#include <algorithm>
#include <cassert>

BuildShip builder_of(ShipType type)
{
    switch (type) {
    case ShipType::bulk:
    case ShipType::tanker:
    case ShipType::vlcc:
        return bulk_carrier;
    case ShipType::container:
        return container_ship;
    case ShipType::general:
        return general_cargo;
    case ShipType::coaster:
        return coaster;
    case ShipType::trawler:
        return trawler;
    case ShipType::seiner:
        return seiner;
    case ShipType::tug:
        return tug;
    case ShipType::pilot:
        return pilot_boat;
    case ShipType::yacht:
        return yacht;
    case ShipType::banca:
        return banca;
    case ShipType::pctc:
        return car_carrier;
    case ShipType::lng:
        return lng_carrier;
    case ShipType::lng_moss:
        return moss_carrier;
    case ShipType::lpg:
        return lpg_carrier;
    case ShipType::ropax:
        return ropax;
    case ShipType::osv:
        return supply_vessel;
    case ShipType::barge:
        break;
    }
    return nullptr;
}

ShipOrder traffic_ship(ShipType type, double L, unsigned seed)
{
    return {.type = type, .dims = TargetTypes::dims(type, L), .seed = seed};
}

ShipOrder own_ship(const HullRecord& h)
{
    ShipOrder o{.type = h.type, .seed = 7, .own = true, .deck_load = h.deck_load, .port = "MANILA"};
    o.dims = {h.L, h.B, h.d_load > 0 ? h.d_load : h.d, h.D}, o.bulwark = h.bulwark;
    o.name = Vessels::info(h.type).name.substr(3);  // without MV or MT
    return o;
}

ShipModel build_ship(const ShipLooks& looks, const ShipOrder& order)
{
    BuildShip build = builder_of(order.type);
    assert(build);
    Slipway ship(looks, order);
    if (order.own && !order.far) {
        OwnFittings gear(ship);
        build(ship, gear), gear.finish();
    } else {
        Fittings gear(ship);
        build(ship, gear);
    }
    return ship.launch();
}

void lighten(ShipModel& m, const ShipLooks& looks, ShipOrder order)
{
    constexpr size_t WORTH = 8000;  // triangles of her fittings: those of most kinds are plain already
    const auto fittings = std::ranges::find(m.parts, PartId::fittings, &ShipPart::id);
    if (fittings == m.parts.end() || fittings->mesh->triangles < WORTH) return;
    order.plain = true;
    const ShipModel plain = build_ship(looks, order);
    for (PartId id : {PartId::hull, PartId::structure, PartId::fittings, PartId::fine}) {
        const auto full = std::ranges::find(m.parts, id, &ShipPart::id);
        const auto same = std::ranges::find(plain.parts, id, &ShipPart::id);
        if (full == m.parts.end() || same == plain.parts.end()) continue;
        full->light = id == PartId::fine ? mesh(without_small(same->mesh->data, 0.15f)) : same->mesh;
        const auto& hers = full->mesh->data.surfaces;
        auto& surfaces = full->light->data.surfaces;
        assert(surfaces.size() == hers.size());  // drawn in the same order, of the same materials
        for (size_t i = 0; i < hers.size(); ++i) surfaces[i].material = hers[i].material;
    }
}
