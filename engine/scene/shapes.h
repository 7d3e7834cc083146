#pragma once
#include "engine/scene/mesh_data.h"

// Plain bodies, added to a surface about its origin. Their uv runs 0 to 1 over each face.
void add_box(Surface&, glm::vec3 centre, glm::vec3 size);
void add_ball(Surface&, glm::vec3 centre, float radius, int segments = 24);

// Level, facing up, with its middle at the origin.
void add_plane(Surface&, float width, float length, int cells = 1);

// Upright, facing +z: for what turns toward the eye.
void add_card(Surface&, float width, float height);
