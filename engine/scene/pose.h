#pragma once
#include <glm/mat3x3.hpp>
#include <glm/mat4x3.hpp>
#include <glm/vec3.hpp>

// Where something stands, how it is turned and how large it is. World frame: x east, y up, z south, metres,
// in doubles, for a ship 30 km from the origin would tremble in floats. A model's bow looks toward -z.
struct Pose {
    glm::dmat3 basis{1};
    glm::dvec3 position{0};

    glm::dvec3 operator*(glm::dvec3 p) const { return basis * p + position; }
    Pose operator*(const Pose& child) const
    {
        return {basis * child.basis, basis * child.position + position};
    }
};

Pose inverse(const Pose&);

// Turns, in radians, counter-clockwise seen from the positive end of the axis.
glm::dmat3 turn_x(double angle);
glm::dmat3 turn_y(double angle);
glm::dmat3 turn_z(double angle);

// The basis of a camera or a model at `from` whose -z looks at `to`.
glm::dmat3 look(glm::dvec3 from, glm::dvec3 to, glm::dvec3 up = {0, 1, 0});

// An axis-aligned box. Starts empty.
struct Box {
    glm::vec3 low{1e30f}, high{-1e30f};

    bool empty() const { return low.x > high.x; }
    void add(glm::vec3 p) { low = min(low, p), high = max(high, p); }
    void add(const Box& b) { low = min(low, b.low), high = max(high, b.high); }
    glm::vec3 centre() const { return (low + high) * 0.5f; }
    glm::vec3 size() const { return empty() ? glm::vec3(0) : high - low; }
    Box moved(const glm::mat4x3&) const;  // the box around the transformed box
};
