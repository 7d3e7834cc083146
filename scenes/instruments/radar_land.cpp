#include "scenes/instruments/radar_land.h"
#include "base/job.h"
#include "engine/scene/material.h"
#include <utility>

namespace {

// A buoy among open water must outlast it: the strongest of four cells counts more than all of them.
Image coarser(const Image& fine)
{
    Image out(std::max(1, fine.width / 2), std::max(1, fine.height / 2), 1);
    const int right = fine.width > 1, down = fine.height > 1 ? fine.width : 0;
    for (int y = 0; y < out.height; ++y)
        for (int x = 0; x < out.width; ++x) {
            const uint8_t* a = fine.at(2 * x, 2 * y);
            const int n[] = {a[0], a[right], a[down], a[down + right]};
            *out.at(x, y)
                = uint8_t((3 * std::max({n[0], n[1], n[2], n[3]}) + (n[0] + n[1] + n[2] + n[3]) / 4) / 4);
        }
    return out;
}

RadarLand::Echoes echoes(ChartRaster r)
{
    RadarLand::Echoes e;
    if (r.empty()) return e;
    e.corner = {r.x0, r.y0 + r.h};
    e.cell = dvec2(r.w, r.h) / dvec2(r.tex.width, r.tex.height);
    for (int i = 0; i < 5; ++i) {
        auto t = std::make_shared<Texture>(i ? coarser(e.levels.back()->image) : std::move(r.tex));
        t->color = t->repeat = t->mipmaps = false;
        e.levels.push_back(std::move(t));
    }
    return e;
}

}

size_t RadarLand::Echoes::level(double least) const
{
    size_t i = 0;
    for (double width = cell.x; width < least && i + 1 < levels.size(); width *= 2) ++i;
    return i;
}

RadarLand::RadarLand(PortChart& chart)
{
    auto fine = job([&] { return echoes(std::exchange(chart.radar2, {})); });
    area = echoes(std::exchange(chart.radar, {})), harbour = fine.take();
    if (!area.levels.empty()) return;
    for (const Polyline& land : chart.land)
        if (Polyline rough = thinned(land, 0.03); rough.size() >= 3) shapes.emplace_back(std::move(rough));
}
