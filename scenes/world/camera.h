#pragma once
#include "engine/scene/camera.h"
#include "scenes/kit/outlook.h"
#include "scenes/ships/ship_model.h"
#include "sim/watch/sights.h"

// What the camera needs to know of the own ship.
struct EyePlaces {
    glm::dvec3 bridge{}, wing{};     // in her model; the wing's to starboard
    double length = 225, beam = 32;  // m
    FarSide house;                   // seen from that wing
};
EyePlaces eye_places(const ShipModel&);

// Her place and heading alone, and the same with her motions: the model's frame.
struct OwnFrames {
    Pose placed, moving;
    double follow = 45;  // degrees: the heading that the orbit view follows
};

// The pitch at which the upper edge of the screen over the windows lies just below the toolbar. `taken`:
// share of the window's height above it.
double usual_pitch(const ShipModel&, double taken);

Camera camera_at(const Outlook&, const OwnFrames&, const EyePlaces&, double shake = 0, double seconds = 0);
