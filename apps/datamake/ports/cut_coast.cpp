#include "apps/datamake/makers.h"
#include "apps/datamake/ports/polygons.h"
#include "base/file.h"
#include "base/same_math.h"
#include "base/sim_math.h"
#include <fmt/format.h>
#include <nlohmann/json.hpp>

// datamake coasts SOURCES FOLDER: cuts each port's surroundings out of FOLDER/land-10m.json of the npm
// package world-atlas 2.0.2. Done once; what it writes is committed.

using nlohmann::json;

namespace {

// The box reaches 24 nm beyond where anyone sails, for the radar.
struct CoastCut {
    const char* port;
    double lat, lon;
    double west, south, east, north;  // km
    double shift = 0;                 // m northward
};

// clang-format off
constexpr CoastCut cuts[] = {
    {"manila",    14.5,  120.8,  -111, -85,  69, 77},
    {"cape",      36.98, -76.1,   -69, -75, 105, 75},
    {"singapore",  1.2,  103.8,   -90, -75,  90, 75, 950},
    {"batangas",  13.72, 121.01,  -75, -75,  75, 70},
    {"subic",     14.8,  120.25,  -70, -75,  65, 65},
    {"cebu",      10.31, 123.95,  -65, -75,  70, 70},
};
// clang-format on

// TopoJSON: the arcs between coasts are stored once, each point as the step from the last.
std::vector<std::vector<glm::dvec2>> degrees(const json& world)
{
    auto &scale = world["transform"]["scale"], &move = world["transform"]["translate"];
    std::vector<std::vector<glm::dvec2>> arcs;
    for (auto& steps : world["arcs"]) {
        auto& arc = arcs.emplace_back();
        int64_t x = 0, y = 0;
        for (auto& s : steps) {
            x += s[0].get<int64_t>(), y += s[1].get<int64_t>();
            arc.push_back({double(x) * scale[0].get<double>() + move[0].get<double>(),
                double(y) * scale[1].get<double>() + move[1].get<double>()});
        }
    }
    std::vector<std::vector<glm::dvec2>> rings;
    for (auto& geometry : world["objects"]["land"]["geometries"])
        for (auto& polygon : geometry["arcs"]) {
            auto& ring = rings.emplace_back();  // the first; the others are lakes
            for (int n : polygon[0]) {
                auto arc = arcs.at(n < 0 ? ~n : n);  // a negative number: the other way round
                if (n < 0) std::reverse(arc.begin(), arc.end());
                ring.insert(ring.end(), arc.begin(), arc.end() - 1);
            }
        }
    return rings;
}

}

void cut_coasts(Making& making)
{
    auto text = read_file(making.data / "land-10m.json");
    if (!text) return making.fail(fmt::format("{} holds no land-10m.json.", making.data.string()));
    auto rings = degrees(json::parse(*text));
    for (auto& cut : cuts) {
        double east = 111320 * Same::cos(cut.lat * SimMath::DEG), north = 110574;  // m a degree
        std::vector<Polyline> land;
        for (auto& ring : rings) {
            auto& polygon = land.emplace_back();
            for (auto p : ring)
                polygon.push_back({(p.x - cut.lon) * east, (p.y - cut.lat) * north + cut.shift});
        }
        land = clipped(land, {cut.west * 1000, cut.south * 1000}, {cut.east * 1000, cut.north * 1000});

        std::string out
            = fmt::format("{{\"from\": \"Natural Earth 1:10m, by way of world-atlas 2.0.2\",\n"
                          "\"west\": {}, \"south\": {}, \"east\": {}, \"north\": {},\n\"land\": [",
                cut.west * 1000, cut.south * 1000, cut.east * 1000, cut.north * 1000);
        for (auto& polygon : land) {
            out += &polygon == &land[0] ? "\n  [" : ",\n  [";
            for (auto& p : polygon)
                out += fmt::format("{}[{:.0f},{:.0f}]", &p == &polygon[0] ? "" : ",", p.x, p.y);
            out += "]";
        }
        if (!write_file(making.sources / "ports" / fmt::format("{}.coast", cut.port), out + "]}\n"))
            making.fail("The coasts can't be written.");
    }
}
