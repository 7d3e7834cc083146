#pragma once
#include "engine/scene/pose.h"

struct Camera {
    Pose pose;                       // looks along -z
    double fov = 60;                 // degrees, from the picture's lower to its upper edge
    double near = 0.1, far = 60000;  // m
    glm::dvec3 ground{0};            // where that is on which the eye rests: shadows keep still there
};
