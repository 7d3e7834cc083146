#include "engine/scene/shapes.h"
#include <cmath>

namespace {

// A grid of (columns + 1) x (rows + 1) vertices; `at` gives each from its u and v, 0 to 1. Front faces where
// u runs right and v down.
template <class At> void add_grid(Surface& s, int columns, int rows, At at)
{
    uint32_t first = uint32_t(s.vertices.size()), w = uint32_t(columns + 1);
    for (int r = 0; r <= rows; ++r)
        for (int c = 0; c <= columns; ++c)
            s.vertices.push_back(at(float(c) / float(columns), float(r) / float(rows)));
    for (uint32_t r = 0; r < uint32_t(rows); ++r)
        for (uint32_t c = 0; c < uint32_t(columns); ++c) {
            uint32_t a = first + r * w + c;
            s.indices.insert(s.indices.end(), {a, a + 1, a + w, a + 1, a + w + 1, a + w});
        }
}

}

void add_box(Surface& s, glm::vec3 centre, glm::vec3 size)
{
    // outward, right and down as one sees each face from outside
    constexpr glm::vec3 X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);
    constexpr glm::vec3 faces[][3]
        = {{X, -Z, -Y}, {-X, Z, -Y}, {Y, X, Z}, {-Y, X, -Z}, {Z, X, -Y}, {-Z, -X, -Y}};
    for (auto [out, right, down] : faces)
        add_grid(s, 1, 1, [&](float u, float v) {
            return Vertex{centre + (out * 0.5f + right * (u - 0.5f) + down * (v - 0.5f)) * size, out, {u, v}};
        });
}

void add_ball(Surface& s, glm::vec3 centre, float radius, int segments)
{
    add_grid(s, segments, segments / 2, [&](float u, float v) {
        float a = u * 6.2831853f, b = v * 3.1415927f;
        glm::vec3 n(std::sin(a) * std::sin(b), std::cos(b), std::cos(a) * std::sin(b));
        return Vertex{centre + n * radius, n, {u, v}};
    });
}

void add_plane(Surface& s, float width, float length, int cells)
{
    add_grid(s, cells, cells, [&](float u, float v) {
        return Vertex{{(u - 0.5f) * width, 0, (v - 0.5f) * length}, {0, 1, 0}, {u, v}};
    });
}

void add_card(Surface& s, float width, float height)
{
    add_grid(s, 1, 1, [&](float u, float v) {
        return Vertex{{(u - 0.5f) * width, (0.5f - v) * height, 0}, {0, 0, 1}, {u, v}};
    });
}
