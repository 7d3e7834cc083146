#pragma once
#include "scenes/ships/slipway.h"

// What is painted on a ship: letters as triangles in her mesh.

// A mark of the shell, on any hull form: every corner of it lies on the plating.
void paint(Batch&, const HullForm&, const HullMark&);

// On both sides of the shell, to be read from outside: middle at station xl, standing on height yk above the
// keel. Noted in the model's marks.
void hull_text(Slipway&, std::string_view text, double xl, double yk, double capital, Color);

// On a flat wall that faces the pose's +z; its origin is the middle of the line on which the text stands.
void wall_text(Batch&, std::string_view text, const Pose&, double capital, Color);

// Draught scales forward, midships and aft, and the load line.
void hull_marks(Slipway&);

// A numeral from 1 to 7 on a hatch cover, to be read from the bridge.
void hold_number(Batch&, glm::dvec3 centre, int number);
