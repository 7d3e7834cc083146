#pragma once
#include "scenes/ships/ship_view.h"
#include "sim/ship/bow_sea.h"

// What stands on a forecastle, from above, for the water that runs over it: its middle row is amidships. Red:
// how much stands in the way, green: how much the water is parted that comes from ahead. `from` and `to`: the
// model's z.
Image deck_relief(const ShipModel&, double deck, double from, double to);

// A green sea on her forecastle: highest at the stem, it runs aft, parts at the windlasses, falls over the
// edge to the main deck and drains through the scuppers. Nothing is drawn without one.
class GreenWater {
public:
    explicit GreenWater(ShipView& own);  // none on a ship without a bow like that
    void clear();
    void update(const BowSea&, const MotionState&, double span);

    static constexpr double LASTS = 9;  // s

private:
    Node& node;
    MaterialPtr water;
    double bulwark = 0;                        // m
    double since = LASTS, deep = 0, gone = 0;  // s; m at the stem, m aft
    int seen = 0;
};
