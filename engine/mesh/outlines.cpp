#include "engine/mesh/outlines.h"
#include "base/sim_math.h"
#include <cmath>
#include <glm/geometric.hpp>

using glm::dvec3;
using SimMath::PI;

Ring circ(dvec3 c, dvec3 axis, double r, int seg)
{
    dvec3 u = cross(axis, dvec3(0, 1, 0));
    if (dot(u, u) < 1e-6) u = cross(axis, dvec3(1, 0, 0));
    u = normalize(u);
    dvec3 w = normalize(cross(axis, u));
    Ring ring;
    for (int k = 0; k < seg; ++k) {
        double a = 2 * PI * (k + 0.5) / seg;
        ring.push_back(c + r * (u * std::cos(a) + w * std::sin(a)));
    }
    return ring;
}

Ring rrect(double cx, double y, double cz, double hw, double hl, double r, double slope, int n)
{
    const glm::dvec2 corners[] = {{hw - r, hl - r}, {r - hw, hl - r}, {r - hw, r - hl}, {hw - r, r - hl}};
    Ring ring;
    for (int q = 0; q < 4; ++q)
        for (int k = 0; k <= n; ++k) {
            double a = PI / 2 * (q + double(k) / n);
            double x = corners[q].x + r * std::cos(a), z = corners[q].y + r * std::sin(a);
            ring.push_back({cx + x, y + slope * z, cz + z});
        }
    return ring;
}

Ring ellipse_xy(double z, double rx, double ry, int n, double y_off, double flat_bottom)
{
    Ring ring;
    for (int k = 0; k < n; ++k) {
        double a = 2 * PI * k / n, up = std::sin(a);
        ring.push_back({rx * std::cos(a), y_off + ry * up * (up > 0 ? 1 : flat_bottom), z});
    }
    return ring;
}

glm::dmat3 yaw(double degrees)
{
    return turn_y(degrees * SimMath::DEG);
}
