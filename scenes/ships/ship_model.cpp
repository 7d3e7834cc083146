#include "scenes/ships/ship_model.h"

ShipCost cost(const ShipModel& m)
{
    ShipCost c;
    for (const ShipPart& p : m.parts) {
        c.triangles += p.mesh->triangles * (p.instances ? p.instances->list.size() : 1);
        c.draws += int(p.mesh->data.surfaces.size());
    }
    return c;
}
