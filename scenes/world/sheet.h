#pragma once
#include "engine/scene/mesh_data.h"

// Cells in columns and rows, for a program that bends them: `vertex(i, j)` makes each corner.
template <class F> void add_sheet(Surface& s, int columns, int rows, F&& vertex)
{
    const uint32_t first = uint32_t(s.vertices.size()), wide = uint32_t(columns) + 1;
    for (int j = 0; j <= rows; ++j)
        for (int i = 0; i <= columns; ++i) s.vertices.push_back(vertex(i, j));
    for (uint32_t j = 0; j < uint32_t(rows); ++j)
        for (uint32_t i = 0; i + 1 < wide; ++i) {
            const uint32_t a = first + j * wide + i, b = a + wide;
            for (uint32_t v : {a, a + 1, b + 1, a, b + 1, b}) s.indices.push_back(v);
        }
}
