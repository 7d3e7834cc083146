#include "scenes/world/track_aid.h"
#include <algorithm>

using namespace SimMath;

constexpr Color PAST{0.76f, 0.95f, 1, 0.12f}, AHEAD{0.95f, 0.78f, 0.25f, 0.85f};

TrackRibbons::TrackRibbons(Node& parent)
    : node(parent.add("TrackRibbons"))
{
    MeshData d;
    d.keep = true;
    d.surface();
    node.mesh = mesh(std::move(d));
    node.mesh->bounds = {glm::vec3(-5000, 0, -5000), glm::vec3(5000, 1, 5000)};
    node.casts_shadow = node.visible = false;
    auto m = std::make_shared<Material>();
    m->unlit = m->two_sided = true, m->depth_test = false, m->fog = false;
    m->blend = Material::Blend::alpha, m->priority = -1;
    node.material = m;
}

static Vertex vertex(dvec2 p, Color c)
{
    return {.position = {p.x, 0.8, p.y}, .color = rgba8(c)};
}

// Points in metres east and south of the node.
void TrackRibbons::ribbon(const std::vector<dvec2>& line, double half_width, Color from, Color to)
{
    if (line.size() < 2) return;
    Surface& s = node.mesh->data.surfaces[0];
    auto first = uint32_t(s.vertices.size());
    for (size_t i = 0; i < line.size(); ++i) {
        dvec2 along = line[std::min(i + 1, line.size() - 1)] - line[i ? i - 1 : 0];
        double length = std::max(glm::length(along), 1e-6);
        dvec2 side = dvec2(-along.y, along.x) * (half_width / length);
        Color c = mix(from, to, double(i) / double(line.size() - 1));
        s.vertices.push_back(vertex(line[i] - side, c)), s.vertices.push_back(vertex(line[i] + side, c));
    }
    for (auto v = first; v + 3 < s.vertices.size(); v += 2)
        s.indices.insert(s.indices.end(), {v, v + 1, v + 2, v + 2, v + 1, v + 3});
}

void TrackRibbons::disc(dvec2 at, double radius, Color c)
{
    Surface& s = node.mesh->data.surfaces[0];
    auto middle = uint32_t(s.vertices.size());
    s.vertices.push_back(vertex(at, c));
    for (uint32_t i = 0; i < 10; ++i) {
        double a = 2 * PI * i / 10;
        s.vertices.push_back(vertex(at + dvec2(std::cos(a), std::sin(a)) * radius, c));
        s.indices.insert(s.indices.end(), {middle, middle + 1 + i, middle + 1 + (i + 1) % 10});
    }
}

void TrackRibbons::show(const Moment& now, double length, double orbit_dist, TimeOfDay tod)
{
    const double light = tod == TimeOfDay::day ? 1
        : tod == TimeOfDay::dusk               ? 0.25
                                               : 0.03;  // as bright as the sea
    node.material->albedo = WHITE.dark(std::sqrt(light));
    const ShipPose& me = now.ships[0];
    dvec2 at = dvec2(me.pos.x, -me.pos.y) * NM;
    node.visible = true;
    node.pose.position = {at.x, 0, at.y};
    Surface& s = node.mesh->data.surfaces[0];
    s.vertices.clear(), s.indices.clear();
    double w = std::clamp(0.0035 * orbit_dist, 1.2, 12.0), hdg = me.hdg;
    auto ahead = [](double course, double m) {
        return dvec2(m * std::sin(course * DEG), -m * std::cos(course * DEG));
    };

    points.assign({ahead(hdg, -length / 2)});
    double gone = 0;
    for (size_t i = now.wake.size(); i > 0 && gone <= 4000; --i) {
        points.push_back(now.wake[i - 1] - at);
        gone += distance(points.back(), points[points.size() - 2]);
    }
    ribbon(points, 0.7 * w, PAST, PAST.at(0));

    double speed = std::max(me.stw, 0.0) * KN;
    if (speed >= 0.3) {
        const dvec2 set = (me.vel - vec_from_course(hdg, me.stw) - vec_from_course(hdg + 90, me.sway)) * KN,
                    stream{set.x, -set.y};
        dvec2 p = ahead(hdg, length / 2);
        points.assign({p});
        for (int second = 1; second <= 180; ++second) {
            hdg += me.rot, p += ahead(hdg, speed) + stream;
            if (second % 5 == 0) points.push_back(p);
        }
        ribbon(points, w, AHEAD, AHEAD.at(0.25));
        for (size_t minute : {12, 24, 36}) disc(points[minute], 2.6 * w, AHEAD.at(0.9));
    }
    ++node.mesh->version;
}
