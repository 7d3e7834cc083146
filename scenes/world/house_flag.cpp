#include "scenes/world/house_flag.h"
#include "scenes/world/sheet.h"

using namespace SimMath;

// 2.95 m long and 1.75 m high, from the hoist toward +x and down.
static MeshPtr bunting()
{
    constexpr int LONG = 20, HIGH = 6;
    MeshData d;
    add_sheet(d.surface(), LONG, HIGH, [](int i, int j) {
        const glm::vec2 at{float(i) / LONG, float(j) / HIGH};
        return Vertex{.position = {2.95f * at.x, -1.75f * at.y, 0}, .normal = {0, 0, 1}, .uv = at};
    });
    d.margin = 3;
    return mesh(std::move(d));
}

HouseFlag::HouseFlag(ShipView& own)
{
    const auto& halyard = own.model().flag;
    if (!halyard) return;
    cloth = std::make_shared<Material>();
    cloth->program = std::make_shared<Program>("ships/flag");
    cloth->two_sided = true;
    const HouseFigures& house = own.model().house;
    cloth->parameters["field"] = house.funnel_paint, cloth->parameters["band"] = house.funnel_band;
    node = &own.node.add("HouseFlag", bunting());
    node->pose.position = *halyard;
    node->material = cloth, node->casts_shadow = false, node->range.end = 720;
}

void HouseFlag::fly(const RelativeWind& wind, double time)
{
    if (!node) return;
    node->pose.basis = turn_y(-PI / 2 - wind.angle * DEG);
    cloth->parameters["air"] = glm::vec2(std::fmod(time, 2000 * PI), std::clamp(wind.speed / 18, 0., 1.));
}
