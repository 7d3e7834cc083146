#pragma once
#include "engine/canvas/canvas.h"
#include "sim/port/chart.h"

// A port's land as the radar receives it, made ready once for all pictures, on any thread.
struct RadarLand {
    // The same echoes in cells of rising size: each twice as wide as those of the one before.
    struct Echoes {
        std::vector<TexturePtr> levels;
        dvec2 corner{}, cell{};  // nm: north-west; the finest cell

        size_t level(double least) const;  // the finest whose cells are at least so wide, in nm
    };
    Echoes area, harbour;               // the second is finer, and may be missing
    std::vector<Canvas::Shape> shapes;  // nm: these serve when there are no echoes

    RadarLand() = default;
    explicit RadarLand(PortChart&);  // takes its echoes out of it
};
