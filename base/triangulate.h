#pragma once
#include <cstdint>
#include <glm/vec2.hpp>
#include <span>
#include <vector>

// Fills a polygon of any shape with triangles: three indices into `points` each, counter-clockwise where x
// goes right and y up, whichever way the outline runs. Holes follow the outline in `points`, each from its
// index in `holes`. Doubled and straight points are welcome; where an outline crosses itself, the filling is
// only near it.
std::vector<uint32_t> triangulate(std::span<const glm::dvec2> points, std::span<const uint32_t> holes = {});

// Positive when the outline runs counter-clockwise.
double signed_area(std::span<const glm::dvec2> outline);
