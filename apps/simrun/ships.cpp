#include "apps/simrun/ships.h"
#include "sim/vessels.h"
#include <fmt/format.h>

std::vector<ShipChoice> chosen_ships(const Options& options)
{
    std::vector<ShipChoice> ships;
    for (const auto& entry : Vessels::LIST) {
        const std::string id(SHIP_TYPE(entry.type));
        if (!options.ship.empty() && options.ship != id) continue;
        for (Condition condition : {Condition::loaded, Condition::ballast}) {
            if (options.loading().value_or(condition) != condition) continue;
            const HullRecord hull = Vessels::hull(entry.type, condition);
            ships.push_back({id, condition, std::make_shared<MMGModel>(hull, hull.kn)});
        }
    }
    if (ships.empty()) throw Refusal(fmt::format("--ship: there is no \"{}\"", options.ship));
    return ships;
}

ShipChoice chosen_ship(const Options& options)
{
    Options one = options;
    if (one.ship.empty()) one.ship = "bulk";
    if (one.condition.empty()) one.condition = "loaded";
    return chosen_ships(one).front();
}
