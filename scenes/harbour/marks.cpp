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
    // Equal buoys are one draw; so are all towers.
    const MaterialPtr& paint = y.looks.solid[Key::paint];
    auto hang = [&](Node& on, const char* name, const MeshPtr& shape, float range) {
        Node& n = on.add(name, shape);
        n.material = paint, n.range.end = range, n.casts_shadow = false;
    };
    std::map<std::pair<MarkKind, std::string>, std::array<MeshPtr, 2>> bodies;
    for (const PortBuoy& b : d.buoys) {
        auto& [body, parts] = bodies[{b.kind, b.col}];
        if (!body) {
            MarkShape shape;
            buoy_body(shape, b.kind, b.col);
            body = mesh(shape.body.data()), parts = mesh(shape.parts.data());
        }
        PortMark& m = add(b.name, b.kind, {b.x, b.y}, b.light, 3, 3.78);
        hang(*m.node, "Body", body, 7000), hang(*m.node, "Parts", parts, 500);
        m.afloat = true;
        m.phase = fnv1a(b.name) % 3000 / 1000.0;  // not all at once, and the same every time
    }
    Batch towers;
    for (const PortLight& l : d.lights) {
        double lamp = l.h;
        MarkShape shape;
        std::swap(shape.body, towers);
        shape.body.xf.position = y.at(l.c);
        if (l.range_light)
            range_tower(shape, l.h, leads_toward(d, l)), lamp += 0.6;
        else if (!l.bridge)
            lamp = light_tower(shape, l.h, light_colour(l.character));
        std::swap(shape.body, towers);
        PortMark& m = add(l.name, MarkKind::light, l.c, l.character, l.range, lamp);
        if (!shape.parts.surfs.empty()) hang(*m.node, "Parts", mesh(shape.parts.data()), 1500);
    }
    if (!towers.surfs.empty()) hang(y.root, "Towers", mesh(towers.data()), 22000);
    return marks;
}
