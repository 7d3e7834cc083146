#include "engine/scene/pose.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

Pose inverse(const Pose& p)
{
    glm::dmat3 b = glm::inverse(p.basis);
    return {b, -(b * p.position)};
}

glm::dmat3 turn_x(double a)
{
    double c = std::cos(a), s = std::sin(a);
    return {1, 0, 0, 0, c, s, 0, -s, c};
}

glm::dmat3 turn_y(double a)
{
    double c = std::cos(a), s = std::sin(a);
    return {c, 0, -s, 0, 1, 0, s, 0, c};
}

glm::dmat3 turn_z(double a)
{
    double c = std::cos(a), s = std::sin(a);
    return {c, s, 0, -s, c, 0, 0, 0, 1};
}

glm::dmat3 look(glm::dvec3 from, glm::dvec3 to, glm::dvec3 up)
{
    glm::dvec3 z = glm::normalize(from - to), x = glm::cross(up, z);
    if (glm::dot(x, x) < 1e-12) x = glm::cross(glm::dvec3(0, 0, -1), z);  // straight up or down
    x = glm::normalize(x);
    return {x, glm::cross(z, x), z};
}

Box Box::moved(const glm::mat4x3& m) const
{
    if (empty()) return {};
    glm::vec3 c = m * glm::vec4(centre(), 1), h = size() * 0.5f;
    glm::vec3 r = abs(m[0]) * h.x + abs(m[1]) * h.y + abs(m[2]) * h.z;
    return {c - r, c + r};
}
