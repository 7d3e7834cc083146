#include "apps/datamake/ports/chart_data.h"
#include "apps/datamake/ports/field.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/polygons.h"
#include "base/random.h"

namespace {

Box measured(const DepthGrid& g)
{
    return {g.x0, g.y0, g.x0 + (g.nx - 1) * g.cell, g.y0 + (g.ny - 1) * g.cell};
}

// A shoal is never left out for being small; a hole in the bed is, and so is what's hardly shoaler than the
// water round it. Deeper water lies to the line's left.
bool matters(const PortWorld& port, const Polyline& line, double m, double cell)
{
    double length = 0;
    for (size_t i = 1; i < line.size(); i++) length += glm::distance(line[i - 1], line[i]);
    if (length >= 8 * cell) return true;
    if (line.front() != line.back() || area(line) > 0) return false;
    auto box = box_of(line);
    double least = m;
    for (double x = 0; x <= 1; x += 0.125)
        for (double y = 0; y <= 1; y += 0.125)
            least = std::min(
                least, port.depth_m({std::lerp(box.west, box.east, x), std::lerp(box.south, box.north, y)}));
    return least < m - 0.5;
}

}

std::vector<Contour> make_contours(const PortWorld& port)
{
    Box box = measured(port.coarse);
    double cell = std::max(40.0, std::sqrt((box.east - box.west) * (box.north - box.south) / 2e6));
    Grid depth(box, cell);
    in_parallel(depth.ny, [&](int j) {
        for (int i = 0; i < depth.nx; i++) depth(i, j) = float(port.depth_m(depth.node(i, j)));
    });
    std::vector<Contour> contours;
    for (int m : {5, 10, 20, 30}) {
        auto& contour = contours.emplace_back(Contour{std::to_string(m), {}});
        for (auto& line : lines_at(depth, m)) {
            if (!matters(port, line, m, cell)) continue;
            auto thinned = thin(line, [&](dvec2) { return 0.2 * cell; });
            if (thinned.size() < 3) thinned = line;
            if (line.front() != line.back())
                thinned.push_back(line.back());
            else
                thinned.push_back(thinned.front());
            for (auto& p : thinned) p = {std::floor(p.x + 0.5), std::floor(p.y + 0.5)};
            contour.lines.push_back(std::move(thinned));
        }
    }
    return contours;
}

std::vector<Sounding> make_soundings(const PortWorld& port, const Box& sailed, uint32_t seed)
{
    constexpr size_t MOST = 1200;
    constexpr double NEAR = 3000, CELL = 400;  // m
    Random random(seed);
    auto& route = port.data.route;
    auto near_route = [&](dvec2 m) { return !route.empty() && nearest_on(route, m).d < NEAR; };
    auto wet = [&](dvec2 m) { return !port.is_land(m) && !port.pier_at_m(m) && port.depth_m(m) > 0.5; };

    std::vector<Sounding> soundings;
    auto sow = [&](bool on_route, double count) {
        auto belongs = [&](dvec2 m) { return near_route(m) == on_route && wet(m); };
        int cells = 0;
        for (double y = sailed.south; y < sailed.north; y += CELL)
            for (double x = sailed.west; x < sailed.east; x += CELL) cells += belongs({x, y});
        double apart = CELL * std::sqrt(cells / count);
        if (apart <= 0) return;
        for (double y = sailed.south; y < sailed.north; y += apart)
            for (double x = sailed.west; x < sailed.east; x += apart) {
                dvec2 m{std::floor(x + random.real(0.15, 0.85) * apart),
                    std::floor(y + random.real(0.15, 0.85) * apart)};
                if (!belongs(m)) continue;
                soundings.push_back({m.x, m.y, std::floor(port.depth_m(m) * 10 + 0.5) / 10});
            }
    };
    // Close together where the trainee sails, wider apart elsewhere
    sow(true, 800), sow(false, 400);
    std::stable_sort(soundings.begin(), soundings.end(), [](auto& a, auto& b) { return a.depth < b.depth; });
    while (soundings.size() > MOST) {  // every k-th, so that deep and shoal water keep their share
        std::vector<Sounding> fewer;
        for (size_t i = 0; i < soundings.size(); i++)
            if (i * MOST / soundings.size() != (i + 1) * MOST / soundings.size())
                fewer.push_back(soundings[i]);
        soundings = std::move(fewer);
    }
    return soundings;
}

std::pair<Image, ChartImageRef> make_chart_picture(const PortWorld& port, std::string_view file)
{
    constexpr double MOST = 4e6;  // pixels
    auto& g = port.coarse;
    Box shallow{1e30, 1e30, -1e30, -1e30};
    for (int j = 0; j < g.ny; j++)
        for (int i = 0; i < g.nx; i++)
            if (double depth = g.node(i, j); depth > 0 && depth < 20)
                shallow.add({g.x0 + i * g.cell, g.y0 + j * g.cell});
    Box all = measured(g);
    shallow = shallow.grown(g.cell);
    shallow = {std::max(shallow.west, all.west), std::max(shallow.south, all.south),
        std::min(shallow.east, all.east), std::min(shallow.north, all.north)};
    double w = shallow.east - shallow.west, h = shallow.north - shallow.south;
    double pixel = std::max(20.0, std::ceil(std::sqrt(w * h / MOST)));
    int nx = int(w / pixel), ny = int(h / pixel);
    ChartImageRef place{
        std::string(file.substr(file.find('/') + 1)), shallow.west, shallow.south, nx * pixel, ny * pixel};
    return {shade(port, {place.x0, place.y0}, {place.w, place.h}, nx, ny), place};
}
