#include "scenes/ships/slipway.h"
#include <algorithm>
#include <glm/geometric.hpp>

Slipway::Slipway(const ShipLooks& l, const ShipOrder& o)
    : looks(l)
    , order(o)
    , L(o.dims.L)
    , B(o.dims.B)
    , D(o.dims.D)
    , d(o.dims.d)
    , fb(o.dims.D - o.dims.d)
{
    model.steel = ship_material(looks, fb);
    materials.assign(Role::COUNT, model.steel);
    materials[Role::thin] = looks.line;
    for (Batch* b : {&hull, &structure, &fittings, &fine, &lines}) b->uvs = 1, b->coarse = order.far;
    lines.key = Role::thin;
    structure.auto_bevel = 0.09, fittings.auto_bevel = 0.035;
}

ShipPart& Slipway::add(PartId id, const Batch& b, glm::dvec3 pivot, float range, bool shadow)
{
    ShipPart part{.id = id, .mesh = mesh(b.data(materials)), .range = range, .shadow = shadow};
    part.pivot.position = pivot;
    return model.parts.emplace_back(std::move(part));
}

ShipModel Slipway::launch()
{
    std::vector<ShipPart> own = std::move(model.parts);
    model.parts.clear();
    add(PartId::hull, hull);
    add(PartId::structure, structure);
    if (!order.far) {
        add(PartId::fittings, fittings, {}, RANGE_FITTINGS);
        add(PartId::fine, fine, {}, RANGE_FINE, false);
        add(PartId::lines, lines, {}, RANGE_FINE, false);
    }
    if (order.far)  // of single panes only the lit ones are seen from there
        std::erase_if(windows.list, [](const Instance& i) {
            float longest = std::max(length(i.transform[0]), length(i.transform[2]));
            return i.data.w <= 0 && longest < 3;
        });
    if (!windows.list.empty()) {
        ShipPart panes{.id = PartId::windows, .mesh = unit_box(), .shadow = false};
        panes.instances = windows.instances(), panes.material = looks.pane;
        model.parts.push_back(std::move(panes));
    }
    for (ShipPart& p : own) model.parts.push_back(std::move(p));
    std::erase_if(model.parts, [](const ShipPart& p) { return p.mesh->triangles == 0; });
    return std::move(model);
}
