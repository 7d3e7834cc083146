#include "scenes/sea/night_sky.h"
#include "base/log.h"
#include "base/sim_math.h"
#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <numeric>
#include <set>

using namespace SimMath;

namespace {

constexpr int WIDTH = 512;

// The cells that a star's glow reaches
std::set<int> cells_near(dvec3 v)
{
    constexpr double REACH = 0.6 * DEG;
    dvec3 a = normalize(cross(v, std::abs(v.z) >= 0.9 ? dvec3(1, 0, 0) : dvec3(0, 0, 1))), b = cross(v, a);
    std::set<int> cells{NightSky::cell_of(v)};
    for (int k = 0; k < 16; ++k) {
        double t = k * 22.5 * DEG;
        cells.insert(NightSky::cell_of(
            normalize(v * std::cos(REACH) + (a * std::cos(t) + b * std::sin(t)) * std::sin(REACH))));
    }
    return cells;
}

}

int NightSky::cell_of(dvec3 v)
{
    int ra = int((std::atan2(v.y, v.x) / (2 * PI) + 0.5) * CELLS_RA);
    int dec = int((std::asin(std::clamp(v.z, -1.0, 1.0)) / PI + 0.5) * CELLS_DEC);
    return std::clamp(dec, 0, CELLS_DEC - 1) * CELLS_RA + std::clamp(ra, 0, CELLS_RA - 1);
}

glm::vec3 NightSky::bv_tint(double bv)
{
    const glm::vec3 hot{0.74, 0.84, 1}, white{1, 0.98, 0.95}, cool{1, 0.74, 0.5};
    glm::vec3 c = bv < 0.3 ? mix(hot, white, float(smoothstep(-0.3, 0.3, bv)))
                           : mix(white, cool, float(smoothstep(0.3, 1.7, bv)));
    return mix(c, glm::vec3(1), 0.25f);
}

FloatImage NightSky::star_table()
{
    std::vector<int> order(Celestial::STARS);
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
        [](int a, int b) { return Celestial::star(a).mag < Celestial::star(b).mag; });

    double jd = Celestial::jd({2026, 7, 1});
    std::vector<std::vector<int>> cells(CELLS_RA * CELLS_DEC);
    for (int i : order)
        for (int cell : cells_near(Celestial::star_j2000(i, jd))) cells[size_t(cell)].push_back(i);

    FloatImage table(WIDTH, 3);
    int n = 0;
    for (size_t c = 0; c < cells.size(); ++c) {
        int first = n;
        for (int i : cells[c]) {
            if (n == WIDTH) {
                log_warning("NightSky: star table full");
                break;
            }
            const Star& s = Celestial::star(i);
            table.at(n, 1) = glm::vec4(glm::vec3(Celestial::star_j2000(i, jd)), s.mag);
            table.at(n, 2) = {bv_tint(s.bv), i < Celestial::NUMBERED ? i + 1 : 0};
            ++n;
        }
        table.at(int(c), 0) = {first, n - first, 0, 0};
    }
    return table;
}

glm::mat4 NightSky::planet_matrix(const std::vector<PlanetPosition>& planets)
{
    glm::mat4 m{0, 0, 1, 99, 0, 0, 1, 99, 0, 0, 1, 99, 0, 0, 1, 99};
    for (size_t i = 0; i < std::min<size_t>(4, planets.size()); ++i)
        m[int(i)] = glm::vec4(glm::vec3(planets[i].j2000), planets[i].mag);
    return m;
}
