#include "scenes/harbour/shore_lamps.h"
#include "scenes/harbour/yard.h"
#include "scenes/ships/signals.h"

constexpr double BROAD = 400;  // m from which a lamp looks twice as large

ShoreLamps build_shore_lamps(Yard& y)
{
    return {.kinds = {{{1, 0.51f, 0.15f}, 18, 0.65, y.masts}, {{0.57f, 0.81f, 1}, 18, 0.75, y.floods},
                {{1, 0.05f, 0.03f}, 5, 0.55, y.beacons}},
        .node = &y.root.add("ShoreLamps")};
}

void ShoreLamps::update(const Camera& camera, double vis_nm, TimeOfDay tod)
{
    node->lamps.clear();
    if (tod == TimeOfDay::day) return;
    const dvec3 eye = camera.pose.position;
    for (const Kind& k : kinds)
        for (dvec3 at : k.places) {
            // They shine down as well as out.
            LightView seen = NavLights::observe({.range = k.range}, {at.x, eye.y, at.z}, 0, eye, vis_nm, tod);
            // They are broad, which one sees near by. Far off, in clear air, the glow of so many would run
            // together and drown the marks before them.
            const double near = std::min(BROAD / std::max(distance(eye, at), 1.0), 1.5);
            seen.halo_size *= 1.5 / (1 + near);
            if (vis_nm <= 0) seen.halo *= std::min(2 * near, 1.0);
            add_lamp(node->lamps, at, k.colour, seen, camera.fov, k.size * (1 + near));
        }
}
