#pragma once
#include "engine/scene/node.h"
#include "sim/sea/weather.h"

// Banks of fog as one sees them from outside; whoever is within one sees only mist.
class FogBanks {
public:
    explicit FogBanks(Node& parent);
    void update(const Weather&, dvec2 own);  // nm

private:
    Node& node;
    MaterialPtr look;
};
