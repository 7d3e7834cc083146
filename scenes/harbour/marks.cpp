#include "base/hash.h"
#include "scenes/harbour/yard.h"
#include <algorithm>

using namespace SimMath;
using Key = HarbourLooks;

// Over the other leading light, seaward
static dvec3 leads_toward(const PortData& d, const PortLight& light)
{
    dvec3 facing{0, 0, 1};
    for (const PortLight& other : d.lights) {
        if (&other == &light || !other.range_light || other.c == light.c) continue;
        dvec2 to = normalize(other.c - light.c);
        std::string name = light.name;
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(c | 32); });
        facing = dvec3(to.x, 0, -to.y) * (name.find("front") != name.npos ? -1.0 : 1.0);
    }
    return facing;
}

std::vector<PortMark> build_marks(Yard& y)
{
    const PortData& d = y.port.data;
    std::vector<PortMark> marks;
    auto add = [&](std::string name, MarkKind kind, dvec2 at, std::string_view light, double range,
                   double lamp) -> PortMark& {
        PortMark& m = marks.emplace_back();
        m.name = name, m.kind = kind, m.place = at;
        m.character = LightCharacter(light);
        m.light = {.name = name, .colour = light_colour(light), .pos = {0, lamp, 0}, .range = range};
        m.node = &y.root.add(name);
        m.node->pose.position = y.at(at);
        return m;
    };
    std::map<std::pair<MarkKind, std::string>, MeshPtr> bodies;  // equal buoys are one draw
    for (const PortBuoy& b : d.buoys) {
        MeshPtr& shape = bodies[{b.kind, b.col}];
        if (!shape) {
            Batch body;
            buoy_body(body, b.kind, b.col);
            shape = mesh(body.data(y.looks.solid));
        }
        PortMark& m = add(b.name, b.kind, {b.x, b.y}, b.light, 3, 3.78);
        Node& n = m.node->add("Body", shape);
        n.range.end = 7000, n.casts_shadow = false;
        m.afloat = true;
        m.phase = fnv1a(b.name) % 3000 / 1000.0;  // not all at once, and the same every time
    }
    Batch towers;
    for (const PortLight& l : d.lights) {
        double lamp = l.h;
        towers.xf = {glm::dmat3(1), y.at(l.c)};
        if (l.range_light)
            range_tower(towers, l.h, leads_toward(d, l)), lamp += 0.6;
        else if (!l.bridge)
            lamp = light_tower(towers, l.h, light_colour(l.character));
        add(l.name, MarkKind::light, l.c, l.character, l.range, lamp);
    }
    if (towers.surfs.empty()) return marks;
    Node& n = y.root.add("Towers", mesh(towers.data(y.looks.solid)));
    n.range.end = 22000, n.casts_shadow = false;
    return marks;
}
