#include "scenes/world/deck_lights.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;

// In two rows; on a container ship outside her boxes.
DeckLights::DeckLights(ShipView& ship, ShipType type)
    : node(ship.node.add("DeckLights"))
{
    const LightRef r = ship.light_ref();
    const double out = type == ShipType::container ? 0.502 : 0.3, up = type == ShipType::container ? 2.4 : 4;
    const int n = std::clamp(int(r.L / 45), 2, 6);
    for (int k = 0; k < n; ++k)
        places.push_back({(k % 2 ? out : -out) * r.B, r.deck_y + up, -0.38 * r.L + k * 0.72 * r.L / (n - 1)});
}

// They count as lights of 2.5 miles.
void DeckLights::look_from(const Camera& c, double vis, TimeOfDay tod)
{
    node.lamps.clear();
    const double away = glm::distance(c.pose.position, node.parent()->pose.position) / NM;
    const double b = NavLights::brightness(NavLights::seen(2.5, away, vis, tod));
    if (b <= 0) return;
    const double same = std::tan(c.fov * DEG / 2) / std::tan(30 * DEG),
                 zoom = std::clamp(1 - c.fov / 60, 0.0, 1.0);
    for (const dvec3& at : places)
        node.lamps.push_back({.position = at,
            .color = LinearColor{1, 0.57f, 0.21f} * 1.2f,
            .opacity = float(b),
            .size = float(0.0054 * same * (0.6 + 0.4 * b) * (1 + zoom))});
}
