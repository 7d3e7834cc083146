#include "scenes/sea/cloud_field.h"
#include "base/random.h"
#include <algorithm>
#include <glm/common.hpp>

namespace {

double quantile(const std::vector<double>& sorted, double share)
{
    double at = std::clamp(share, 0.0, 1.0) * double(sorted.size() - 1);
    size_t i = size_t(at), next = std::min(i + 1, sorted.size() - 1);
    return std::lerp(sorted[i], sorted[next], at - double(i));
}

}

CloudField::CloudField(const Image& noise)
{
    auto texel = [&](double u, double v, int channel) {
        auto cell = [](double x, int side) { return std::min(int((x - std::floor(x)) * side), side - 1); };
        return noise.at(cell(u, noise.width), cell(v, noise.height))[channel] / 255.0;
    };
    Random random(5);
    for (int i = 0; i < 6000; ++i) {
        double u = random.real(0, 8), v = random.real(0, 8);
        double mu = 0.125 * (u + v) + 0.21, mv = 0.125 * (v - u) + 0.67;
        double r = texel(u, v, 0), far = texel(mu, mv, 3) - 0.5;
        clouds.push_back(0.66 * r + 0.22 * texel(3 * u + v + 0.37, -u + 3 * v + 0.11, 1)
            + 0.36 * (far + 0.5 * (texel(mu, mv, 0) - 0.5))
            + 0.04 * texel(3 * u + v + 0.37, -u + 3 * v + 0.11, 2));
        heaps.push_back(0.74 * r + 0.26 * texel(u, v, 1) + 0.55 * far);
    }
    std::sort(clouds.begin(), clouds.end());
    std::sort(heaps.begin(), heaps.end());
}

// A full cover has no gaps.
double CloudField::threshold(double cover) const
{
    if (cover <= 0) return 9;
    double closed = std::clamp((cover - 0.9) / 0.1, 0.0, 1.0);
    return std::lerp(quantile(clouds, 1 - cover), clouds.front() - 0.25, closed * closed * (3 - 2 * closed));
}

double CloudField::towers(double share) const
{
    return quantile(heaps, 1 - share);
}
