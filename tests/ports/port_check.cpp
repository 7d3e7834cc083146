#include "tests/ports/port_check.h"
#include "sim/port/ports.h"
#include <filesystem>

const std::vector<std::shared_ptr<const PortWorld>>& made_ports()
{
    static const auto ports = [] {
        std::vector<std::shared_ptr<const PortWorld>> found;
        for (const auto& [id, area, group, open] : PORTS)
            if (std::filesystem::exists(system_folders().data / "ports" / (std::string(id) + ".json"))) {
                auto loaded = load_port(system_folders(), id);
                if (!loaded.port) throw std::runtime_error(loaded.why);
                found.push_back(loaded.port);
            }
        return found;
    }();
    return ports;
}

std::string load(Simulation& sim, const ScenarioRecord& sc)
{
    Conditions conditions;
    if (!sc.port.empty()) conditions.port = load_port(system_folders(), sc.port).port;
    return sim.load(sc, conditions);
}

std::vector<dvec2> points_along(const Polyline& line, double step)
{
    std::vector<dvec2> points{line[0]};
    for (size_t i = 1; i < line.size(); i++) {
        int n = int(glm::distance(line[i - 1], line[i]) / step) + 1;
        for (int k = 1; k <= n; k++)
            points.push_back(line[i - 1] + (line[i] - line[i - 1]) * (double(k) / n));
    }
    return points;
}

double line_distance(const Polyline& line, dvec2 m)
{
    double best = 1e30;
    for (size_t i = 1; i < line.size(); i++) {
        dvec2 way = line[i] - line[i - 1], r = m - line[i - 1];
        double t = std::clamp(glm::dot(r, way) / std::max(glm::dot(way, way), 1e-9), 0.0, 1.0);
        best = std::min(best, glm::distance(r, way * t));
    }
    return best;
}

double coast_distance(const PortWorld& port, dvec2 m)
{
    double best = 1e30;
    for (auto polygon : port.data.land) {
        polygon.push_back(polygon[0]);
        best = std::min(best, line_distance(polygon, m));
    }
    return best;
}

bool all_round(const PortWorld& port, dvec2 m, double r, bool land)
{
    for (int a = 0; a < 360; a += 20)
        if (port.is_land(m + SimMath::vec_from_course(a, r)) != land) return false;
    return port.is_land(m) == land;
}
