#pragma once
#include "engine/scene/camera.h"
#include "engine/scene/environment.h"
#include "engine/scene/node.h"

struct Scene {
    Node root{"World"};
    Environment environment;
};
