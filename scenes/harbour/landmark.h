#pragma once
#include "scenes/harbour/yard.h"

// A building that one knows a city by, while it is built. x and z are its own axes, y runs up from its
// ground.
struct Landmark {
    static constexpr Color STONE{0.83f, 0.81f, 0.735f}, SLATE{0.23f, 0.34f, 0.402f},
        GLASS{0.3f, 0.51f, 0.61f}, TRIM{0.91f, 0.921f, 0.91f}, BRONZE{0.68f, 0.46f, 0.235f},
        TILE{0.64f, 0.215f, 0.13f}, COPPER{0.19f, 0.415f, 0.362f};

    Yard& yard;
    Pose at;

    Batch& solid(Color) const;  // what has no windows
    void storeys(dvec3 centre, dvec3 size, Color, const glm::dmat3& axes = glm::dmat3(1)) const;
};

void sky_park_hotel(const Landmark&);
void observation_wheel(const Landmark&);
void stepped_tower(const Landmark&);

void seaside_hotel(const Landmark&);
void cathedral(const Landmark&);
void finned_tower(const Landmark&);
