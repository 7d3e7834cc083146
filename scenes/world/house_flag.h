#pragma once
#include "base/sim_math.h"
#include "scenes/ships/ship_view.h"

// The company's flag at her signal yard: it streams to leeward of the wind over her deck, and hangs in a
// calm.
class HouseFlag {
public:
    explicit HouseFlag(ShipView& own);  // a ship without the yard has none
    void fly(const SimMath::RelativeWind&, double time);

private:
    Node* node = nullptr;
    MaterialPtr cloth;
};
