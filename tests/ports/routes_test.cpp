#include "sim/port/features.h"
#include "sim/scenarios.h"
#include "sim/vessels.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// Every exercise, sailed in thought by each ship in both conditions, where the trainee is told to steer.

namespace {

using SimMath::vec_from_course;

// Right of a channel's centre line, as ships meet each other.
Polyline right_half(const PortChannel& c)
{
    Polyline way;
    auto& p = c.pts;
    for (size_t i = 0; i < p.size(); i++) {
        dvec2 u = glm::normalize(p[std::min(i + 1, p.size() - 1)] - p[i ? i - 1 : 0]);
        way.push_back(p[i] + dvec2(u.y, -u.x) * (0.4 * *c.half_w));
    }
    return way;
}

Polyline way_of(const PortWorld& port, const ScenarioRecord& sc)
{
    auto& d = port.data;
    dvec2 start = start_point(d, *sc.start).value();
    double wind = sc.start->hdg + sc.wind_rel.value_or(0);
    Polyline way{start};
    auto to_pilot = [&](double on) {
        dvec2 lee = vec_from_course(wind - 60, 1);
        way.push_back(*d.pbg - lee * 1500.0), way.push_back(*d.pbg + lee * on);
    };
    switch (sc.mission) {
    case MissionKind::pilot:
        to_pilot(900);
        break;
    case MissionKind::pilot_entry:
        to_pilot(0);
        way.insert(way.end(), d.channel->pts.begin(), d.channel->pts.end());
        break;
    case MissionKind::anchor: {
        dvec2 spot = feature(d, sc.spot).value();
        way.push_back(spot - vec_from_course(wind, 1852)), way.push_back(spot);
        break;
    }
    case MissionKind::channel:
    case MissionKind::fog:
    case MissionKind::night:
        for (dvec2 p : right_half(*d.channel)) way.push_back(p);
        if (sc.goal.starts_with("chan:"))
            way.resize(std::min(way.size(), size_t(std::stoi(sc.goal.substr(5))) + 2));
        break;
    case MissionKind::berth: {  // the last boat's length is the berth's own affair
        auto face = free_berths(d).at(size_t(sc.berth) - 1);
        dvec2 off = face.centre + face.normal * 80.0;
        way.push_back(off + face.along() * 400.0), way.push_back(off);
        break;
    }
    default:
        if (!sc.goal.empty()) way.push_back(feature(d, sc.goal).value());
    }
    return way;
}

double least_under(const PortWorld& port, const Polyline& way, double broad)
{
    double least = 1e9;
    for (size_t i = 1; i < way.size(); i++) {
        dvec2 u = glm::normalize(way[i] - way[i - 1]), right{u.y, -u.x};
        for (dvec2 m : points_along({way[i - 1], way[i]}, 25))
            for (double off : {-broad / 2, -broad / 4, 0.0, broad / 4, broad / 2})
                least = std::min(least, port.depth((m + right * off) / SimMath::NM));
    }
    return least;
}

}

TEST(Ports, CanBeSailedByEveryShipTheBriefingDoesNotWarn)
{
    for (auto& sc : Scenarios::list())
        for (auto& port : made_ports()) {
            if (sc.port != port->id || sc.kind != ScenarioKind::mission || !sc.start) continue;
            auto way = way_of(*port, sc);
            double kn = sc.start->kn.value_or(10),
                   dredged = port->data.channel ? port->data.channel->depth : 0;
            for (auto& ship : Vessels::LIST)
                for (Condition condition : {Condition::loaded, Condition::ballast}) {
                    auto hull = Vessels::hull(ship.type, condition);
                    double draught = std::max(hull.d, hull.dA), need = draught + hull.Cb * kn * kn / 100;
                    bool warned = dredged > 0 && draught > dredged - 1;
                    double least = least_under(*port, way, hull.B + 30);
                    if (least < need && !warned)
                        ADD_FAILURE() << fmt::format("{}: {} {} finds {:.1f} m, needs {:.1f}", sc.id,
                            SHIP_TYPE(ship.type), CONDITION(condition), least, need);
                    bool in_channel = sc.mission != MissionKind::pilot && sc.mission != MissionKind::anchor;
                    if (least >= need && warned && in_channel)
                        ADD_FAILURE() << fmt::format("{}: {} {} is warned of {:.1f} m and finds {:.1f}",
                            sc.id, SHIP_TYPE(ship.type), CONDITION(condition), dredged, least);
                }
        }
}
