#pragma once
#include "engine/canvas/canvas.h"

// Cuts the triangles from `first` on to a rectangle (px), where they reach beyond it.
void clip_triangles(std::vector<Canvas::Vertex>&, std::vector<uint32_t>& indices, size_t first, const Rect&);
