#pragma once
#include "base/sim_math.h"
#include <array>
#include <cstdint>
#include <glm/vec3.hpp>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

// The land as triangles, clockwise seen from above; x east, y up and z south of the port's origin, m.
struct LandMesh {
    using Colour = std::array<uint8_t, 4>;  // red, green, blue, and 1 for ground as nature made it, else 0

    std::vector<glm::vec3> pos;
    std::vector<Colour> colour;
    std::vector<uint32_t> index;
};

// ports/<id>.land, with the heights at which things are built. Nothing when the file is damaged.
std::optional<LandMesh> read_land(std::string_view port, std::string_view bytes);

// Smooth over all triangles that meet at a place, and upward on level ground.
std::vector<glm::vec3> land_normals(std::span<const glm::vec3> pos, std::span<const uint32_t> index);

// The height h of the ground at a place, lower in the middle of the two great cities: their skylines stand on
// a plain.
double ashore(std::string_view port, dvec2 m, double h);

// The highest point of the ground in each square of 60 m.
class GroundHeights {
public:
    GroundHeights() = default;
    explicit GroundHeights(const LandMesh&);

    // From the square itself, or from the nearest ones that have a height; 0 where none lies near.
    double at(dvec2 m) const;

private:
    std::unordered_map<uint64_t, float> highest;
};
