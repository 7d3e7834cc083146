#pragma once
#include "base/image.h"
#include <glm/vec2.hpp>

// Noise that tiles and is alike on every machine, for textures, clouds and ground.
enum class Noise {
    perlin,    // soft hills, -1..1
    simplex,   // the same without a grain along the axes
    cellular,  // the distance to the nearest of one point a cell, 0..1.5: pebbles, cells
};

// At a point whose unit is a cell. It repeats after `period` cells each way (simplex: an even number
// downwards).
double noise_at(Noise kind, glm::dvec2 at, glm::ivec2 period, uint32_t seed);

// Grey, from 0 to 255, seamless. `frequency` is in cells a pixel, rounded to whole cells in the image; each
// octave adds half as much at twice the frequency.
Image noise_image(Noise kind, int width, int height, uint32_t seed, double frequency, int octaves);
