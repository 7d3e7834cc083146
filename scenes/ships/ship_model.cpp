#include "scenes/ships/ship_model.h"

static void count(ShipCost& c, const ShipPart& p, const Mesh& m)
{
    c.triangles += m.triangles * (p.instances ? p.instances->list.size() : 1);
    c.draws += int(m.data.surfaces.size());
}

ShipCost cost(const ShipModel& m)
{
    ShipCost c;
    for (const ShipPart& p : m.parts) count(c, p, *p.mesh);
    return c;
}

ShipCost gear_cost(const ShipModel& m, bool light)
{
    ShipCost c;
    for (const ShipPart& p : m.parts)
        if (p.id == PartId::gear || p.id == PartId::crew) count(c, p, light && p.light ? *p.light : *p.mesh);
    return c;
}
