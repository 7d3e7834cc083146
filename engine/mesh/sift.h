#pragma once
#include "engine/scene/mesh_data.h"

// A mesh for an eye that is too far off to tell what is less long. Faces that share corners are one thing.
MeshData without_small(const MeshData&, float metres);
