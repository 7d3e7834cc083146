#include "engine/render/frustum.h"
#include "base/sim_math.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

glm::mat4 view_projection(const Camera& camera, double aspect, double n, double f, DepthRange depth)
{
    double t = std::tan(camera.fov * SimMath::DEG / 2);
    glm::dmat4 p(0);
    p[0][0] = 1 / (t * aspect), p[1][1] = 1 / t, p[2][3] = -1;
    if (depth.reversed)
        p[2][2] = n / (f - n), p[3][2] = f * n / (f - n);
    else
        p[2][2] = -(f + n) / (f - n), p[3][2] = -2 * f * n / (f - n);
    return glm::mat4(p * glm::dmat4(glm::transpose(camera.pose.basis)));
}

Frustum frustum(const Camera& camera, double aspect)
{
    double t = std::tan(camera.fov * SimMath::DEG / 2);
    const glm::dmat3& b = camera.pose.basis;
    Frustum f;
    for (double side : {-1., 1.}) {
        f.add(glm::vec3(glm::normalize(b[0] * side - b[2] * (t * aspect))));
        f.add(glm::vec3(glm::normalize(b[1] * side - b[2] * t)));
    }
    f.add(glm::vec3(b[2]), float(camera.far));
    return f;
}
