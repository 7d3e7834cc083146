#pragma once
#include "engine/canvas/canvas.h"
#include "sim/port/chart.h"

// A port's land as the radar receives it, made ready once for all pictures.
struct RadarLand {
    TexturePtr echo;  // how strong, a texel a cell; null: there is no such picture, and the shapes serve
    dvec2 corner{}, cell{};             // nm: north-west, and a texel's size
    std::vector<Canvas::Shape> shapes;  // nm

    RadarLand() = default;
    explicit RadarLand(const PortChart&);
};
