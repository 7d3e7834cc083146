#pragma once
#include "engine/canvas/font.h"
#include "engine/scene/node.h"

// A text that floats in the scene: it faces the eye, is equally large on screen from anywhere up to 5,000 m,
// and is hidden by what stands nearer. `size` of the type in the lamps' unit. Its opacity is the material's
// albedo.a. `up`: how many of its heights it is raised by, from its middle.
Node& add_label(Node& parent, glm::dvec3 at, std::string_view text, const Font&, double size, Color,
    Color rim, double up = 0);
