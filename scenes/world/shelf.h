#pragma once
#include "scenes/ships/ship_view.h"
#include "scenes/ships/ships.h"
#include <map>

// What has been built once and outlives a world: ships to be shown any number of times.
struct Shelf {
    explicit Shelf(const std::filesystem::path& data)
        : looks(data)
    {
    }

    // Null while nobody builds such ships.
    std::shared_ptr<const ShipTemplate> ship(ShipOrder);

    ShipLooks looks;

private:
    std::map<std::string, std::shared_ptr<const ShipTemplate>> ships;
};
