#include "sim/port/chart.h"
#include "base/file.h"
#include "base/job.h"
#include <cstring>
#include <fmt/format.h>

using SimMath::NM;

namespace {

Polyline in_nm(const Polyline& line)
{
    Polyline out;
    for (dvec2 m : line) out.push_back(m / NM);
    return out;
}

// One pixel a node. A node is a point: the picture reaches half a cell beyond the outer ones.
ChartRaster depth_bands(const DepthGrid& g)
{
    Image image(g.nx, g.ny, 4);
    for (int j = 0; j < g.ny; j++)
        for (int i = 0; i < g.nx; i++) {
            auto colour = depth_colour(g.node(i, j));
            std::copy(colour.begin(), colour.end(), image.at(i, g.ny - 1 - j));
        }
    return {std::move(image), (g.x0 - g.cell / 2) / NM, (g.y0 - g.cell / 2) / NM, g.nx * g.cell / NM,
        g.ny * g.cell / NM};
}

ChartRaster chart_image(const Folders& folders, const PortWorld& port)
{
    if (auto& ref = port.data.chart_img)
        if (auto bytes = read_file(folders.data / "ports" / ref->file))
            if (auto image = read_png(*bytes))
                return {std::move(*image), ref->x0 / NM, ref->y0 / NM, ref->w / NM, ref->h / NM};
    return depth_bands(port.coarse);
}

}

Polyline thinned(const Polyline& line, double apart)
{
    Polyline out;
    for (dvec2 p : line)
        if (out.empty() || glm::distance(out.back(), p) >= apart) out.push_back(p);
    if (!line.empty() && out.back() != line.back()) out.push_back(line.back());
    return out;
}

Image::Pixel depth_colour(double depth)
{
    if (depth <= 0 || depth >= 20) return {0, 0, 0, 0};
    if (depth < 2) return {153, 189, 148, 255};
    if (depth < 5) return {122, 173, 230, 255};
    if (depth < 10) return {158, 199, 240, 255};
    return {194, 219, 247, 255};
}

Image shade(const PortWorld& port, dvec2 south_west, dvec2 size, int width, int height)
{
    Image image(width, height, 4);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            dvec2 at{(x + 0.5) / width, 1 - (y + 0.5) / height};
            dvec2 m = south_west + size * at;
            double depth = port.depth_m(m);
            if (depth <= 0 && !port.is_land(m)) depth = 0.1;  // a creek too narrow for the grid isn't deep
            auto colour = depth_colour(depth);
            std::copy(colour.begin(), colour.end(), image.at(x, y));
        }
    return image;
}

ChartRaster read_radar(std::string_view bytes)
{
    struct {
        uint32_t w, h;
        float x0, y0, cell;
    } head;
    if (bytes.size() < sizeof head) return {};
    std::memcpy(&head, bytes.data(), sizeof head);
    uint64_t cells = uint64_t(head.w) * head.h;
    bool sound = cells > 0 && cells <= MOST_PIXELS && std::isfinite(head.x0 + head.y0) && head.cell > 0
        && std::isfinite(head.cell);
    if (!sound || bytes.size() - sizeof head < cells) return {};
    Image image(int(head.w), int(head.h), 1);
    std::memcpy(image.bytes.data(), bytes.data() + sizeof head, cells);
    return {std::move(image), head.x0 / NM, head.y0 / NM, head.w * double(head.cell) / NM,
        head.h * double(head.cell) / NM};
}

PortChart port_chart(const Folders& folders, std::shared_ptr<const PortWorld> port)
{
    PortChart chart;
    if (!port) return chart;
    auto radar = [&](const char* ending) {
        auto bytes = read_file(folders.data / "ports" / (port->id + ending));
        return bytes ? read_radar(*bytes) : ChartRaster{};
    };
    // Large files, side by side: somebody waits for them.
    auto image = job([&] { return chart_image(folders, *port); });
    auto area = job([&] { return radar(".radar"); });
    auto& d = port->data;
    for (auto& polygon : d.land) chart.land.push_back(in_nm(polygon));
    for (auto& pier : structures_of<Pier>(d)) chart.land.push_back(in_nm(pier_corners(pier)));
    for (auto& b : d.buoys) chart.aids.push_back({dvec2(b.x, b.y) / NM, b.kind, b.name, b.light, b.col});
    for (auto& l : d.lights)
        chart.aids.push_back({l.c / NM, MarkKind::light, l.name, l.character, "", l.range});
    for (auto& c : d.contours) {
        auto& contour = chart.contours.emplace_back(Contour{c.depth, {}});
        for (auto& line : c.lines) contour.lines.push_back(in_nm(line));
    }
    for (auto& s : d.soundings) chart.soundings.push_back({s.x / NM, s.y / NM, s.depth});
    chart.radar2 = radar(".radar2"), chart.radar = area.take(), chart.depth_img = image.take();
    chart.port = std::move(port);
    return chart;
}
