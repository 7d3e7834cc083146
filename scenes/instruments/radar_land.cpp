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
    echo = std::make_shared<Texture>(r.image);
    echo->color = false, echo->repeat = false;
    corner = r.corner + dvec2(0, r.extent.y);
    cell = r.extent / dvec2(r.image.width, r.image.height);
}
