#include "scenes/world/deck_lights.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;

// In two rows; on a container ship outside her boxes. What they cast begins somewhat farther off, so that it
// falls broadly and doesn't burn a spot into the nearest wall.
DeckLights::DeckLights(ShipView& ship, ShipType type)
    : node(ship.node.add("DeckLights"))
{
    constexpr double HOUSE = 14;  // m; from nearer by they would light up the wheelhouse
    const LightRef r = ship.light_ref();
    const bool boxes = type == ShipType::container;
    const double out = boxes ? 0.52 : 0.3, up = boxes ? 5 : 4;
    const int n = std::clamp(int(r.L / 45), 2, 6);
    for (int k = 0; k < n; ++k) {
        const int side = k % 2 ? 1 : -1;
        double z = -0.38 * r.L + k * 0.72 * r.L / (n - 1);
        if (std::abs(z - r.side.z) < HOUSE) z = r.side.z - HOUSE;
        const dvec3 at{side * out * r.B, r.deck_y + up, z};
        places.push_back(at);
        floods.push_back({.position = at + dvec3(boxes ? side * 6 : 0, boxes ? 2 : 4, 0),
            .color = {1, 0.78f, 0.5f},
            .energy = 9,
            .range = 45,
            .highlight = 0.2f,
            .fade_from = 1200,
            .fade_over = 600});
    }
}

// Each counts as a light of 2.5 miles; from afar they run into one that the lookout, too, sees for 6.
void DeckLights::look_from(const Camera& c, double vis, Daylight day)
{
    douse();
    const double away = glm::distance(c.pose.position, node.parent()->pose.position) / NM;
    const auto brightness = [&](double range) {
        return NavLights::brightness(gathered(c) * NavLights::seen(range, away, vis, day));
    };
    const double b = std::max(brightness(2.5), brightness(6) / double(places.size()));
    if (b <= 0) return;
    const double same = std::tan(c.fov * DEG / 2) / std::tan(30 * DEG),
                 zoom = std::clamp(1 - c.fov / 60, 0.0, 1.0);
    node.lights = floods;
    const LinearColor sodium{1, 0.57f, 0.21f};
    for (const dvec3& at : places) {
        node.lamps.push_back({.position = at,
            .color = sodium * 3.0f,
            .opacity = float(b),
            .size = float(0.0064 * same * (0.6 + 0.4 * b) * (1 + zoom))});
        node.lamps.push_back({.position = at,
            .color = sodium,
            .opacity = float(0.6 * b),
            .size = float(0.022 * same * (1 + 0.6 * zoom)),
            .halo = true});
    }
}
