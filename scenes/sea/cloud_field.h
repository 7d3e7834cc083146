#pragma once
#include "base/image.h"
#include "base/sim_math.h"

// How much of the sky a threshold on the cloud noise covers. shaders/sea/clouds.glsl forms the same values.
struct CloudField {
    explicit CloudField(const Image& noise);

    double threshold(double cover) const;  // of what lies above it; 9 without clouds
    double towers(double share) const;     // the same for those that tower up

private:
    std::vector<double> clouds, heaps;  // sorted samples
};
