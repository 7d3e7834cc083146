#include "engine/mesh/painted.h"
#include "base/sim_math.h"

uint32_t paint(Batch& b, const Lettering& letters, double capital, const PaintedOn& on)
{
    uint32_t first = 0;
    for (size_t i = 0; i < letters.points.size(); ++i) {
        auto [p, n] = on((letters.points[i] - glm::dvec2(letters.width / 2, 0)) * capital);
        uint32_t v = b.vtx(p, n);
        if (i == 0) first = v;
    }
    const auto& t = letters.triangles;
    for (size_t i = 0; i < t.size(); i += 3) b.tri_i(first + t[i], first + t[i + 1], first + t[i + 2]);
    return first;
}

PaintedOn on_wall(const Pose& pose)
{
    return [pose](glm::dvec2 p) { return std::pair(pose * glm::dvec3(p, 0), pose.basis[2]); };
}

PaintedOn on_drum(glm::dvec3 foot, double radius, double bearing)
{
    return [=](glm::dvec2 p) {
        // x east, z south: from outside, letters run against the compass
        double a = bearing * SimMath::DEG - p.x / radius;
        glm::dvec3 out(std::sin(a), 0, -std::cos(a));
        return std::pair(foot + out * radius + glm::dvec3(0, p.y, 0), out);
    };
}
