#pragma once
#include "engine/canvas/font.h"
#include "engine/mesh/batch.h"
#include <functional>

// A text painted on a flat or bent surface, in the batch's key and colour, so lit like all else and without a
// draw of its own. `on` says where a point lies and which way the surface looks there: metres from the middle
// of the text's line, x to the right as one reads, y up. Keep it a centimetre or two off the wall.
//
//     paint(b, lettering(font, "NO SMOKING"), 0.4, on_wall({turn_y(0), {0, 6, -12.01}}));
using PaintedOn = std::function<std::pair<glm::dvec3, glm::dvec3>(glm::dvec2)>;
uint32_t paint(Batch&, const Lettering&, double capital, const PaintedOn& on);  // its first vertex

PaintedOn on_wall(const Pose&);  // on a wall that faces the pose's +z, around its origin
PaintedOn on_drum(
    glm::dvec3 foot, double radius, double bearing = 0);  // on an upright cylinder, toward a bearing
