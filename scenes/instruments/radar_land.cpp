#include "scenes/instruments/radar_land.h"
#include "engine/scene/material.h"

RadarLand::RadarLand(const PortChart& chart)
{
    if (chart.radar.empty()) {
        for (const Polyline& land : chart.land)
            if (land.size() >= 3) shapes.emplace_back(land);
        return;
    }
    const ChartRaster& r = chart.radar;
    echo = std::make_shared<Texture>(r.tex);
    echo->color = false, echo->repeat = false;
    corner = {r.x0, r.y0 + r.h};
    cell = dvec2(r.w, r.h) / dvec2(r.tex.width, r.tex.height);
}
