#include "base/folders.h"
#include "scenes/harbour/yard.h"
#include "scenes/ships/ships.h"
#include "sim/port/ports.h"
#include <functional>
#include <gtest/gtest.h>

using namespace SimMath;

namespace {

Pose pose(const glm::mat4x3& m)
{
    return {glm::dmat3(m), dvec3(m[3])};
}

glm::mat4x3 narrow(const Pose& p)
{
    return {glm::vec3(p.basis[0]), glm::vec3(p.basis[1]), glm::vec3(p.basis[2]), glm::vec3(p.position)};
}

bool meet(const Box& a, const Box& b)
{
    return glm::all(glm::lessThan(a.low, b.high)) && glm::all(glm::lessThan(b.low, a.high));
}

// Boxes around all triangles of the ship that lies there, in a crane's frame; only what is near it.
std::vector<Box> ship_under(const MooredBerth& berth, const ShipModel& ship, const Pose& crane)
{
    const double scale = berth.L / ship.hull.L;
    const Pose at
        = inverse(crane) * Pose{turn_y(-berth.hdg * DEG) * glm::dmat3(scale), {berth.c.x, 0, -berth.c.y}};
    std::vector<Box> found;
    for (const ShipPart& part : ship.parts)
        for (const Surface& s : part.mesh->data.surfaces) {
            const std::vector<Instance> once(1);
            for (const Instance& one : part.instances ? part.instances->list : once) {
                const Pose put = at * part.pivot * pose(one.transform);
                for (size_t i = 0; i < s.indices.size(); i += 3) {
                    Box b;
                    for (size_t k : {i, i + 1, i + 2})
                        b.add(glm::vec3(put * dvec3(s.vertices[s.indices[k]].position)));
                    if (b.high.y > 8 && b.high.x > -10 && b.low.x < 10) found.push_back(b);
                }
            }
        }
    return found;
}

}

// Boxes go from the lorry over the ship and back, and touch nothing of her: not her house, funnel or cargo.
TEST(Terminals, LiftsClearTheShipThatLiesThere)
{
    const Folders folders = system_folders();
    const HarbourLooks looks(folders.data);
    const ShipLooks paints(folders.data);
    for (const PortEntry& entry : PORTS) {
        const std::string id(entry.id);
        auto port = load_port(folders, id).port;
        ASSERT_TRUE(port) << id;
        Node scene;
        Harbour harbour(looks, port);
        harbour.show(scene);
        const auto cranes = crane_list(*port);
        int working = 0;
        for (const MooredBerth& berth : berth_list(port->data, port->id))
            for (unsigned seed : {0u, 1u, 2u}) {
                const ShipModel ship = build_ship(
                    paints, traffic_ship(ShipType::container, std::round(berth.L / 40) * 40, seed));
                for (const CraneRecord& c : cranes) {
                    if (c.pier != berth.pier || !c.works) continue;
                    working += seed == 0;
                    const auto below = ship_under(berth, ship, c.at);
                    ASSERT_GT(below.size(), 500u) << id;
                    Camera camera;
                    camera.pose.position = c.at.position;
                    Box way;  // of the load
                    for (double t = 0; t < 48; t += 0.5) {
                        harbour.update(t, camera, nullptr, TimeOfDay::day, 0);
                        for (auto& n : scene.children()[0]->children()) {
                            if (n->name != "Lifted" && n->name != "Trolleys" && n->name != "Spreaders")
                                continue;
                            const Pose at = inverse(c.at) * pose(n->instances->list[0].transform);
                            if (std::abs(at.position.x) > 0.1) continue;  // another crane's
                            const Box b = n->mesh->bounds.moved(narrow(at));
                            if (n->name == "Lifted") way.add(b);
                            for (const Box& part : below)
                                ASSERT_FALSE(meet(b, part)) << id << ", crane " << c.number << ", " << n->name
                                                            << " after " << t << " s, ship " << seed;
                        }
                    }
                    EXPECT_NEAR(way.low.y, DECK_Y + 1.42, 0.01) << "on its trailer";
                    EXPECT_LT(way.low.z, -c.gauge - 12) << "over the ship";
                }
            }
        EXPECT_GE(working, 1) << id;
    }
}

namespace {

struct Footprint {
    dvec2 middle, x, z;  // half its axes

    bool meets(const Footprint& o) const
    {
        const dvec2 away = o.middle - middle;
        for (dvec2 axis : {x, z, o.x, o.z}) {
            axis = normalize(axis);
            auto reach
                = [&](const Footprint& f) { return std::abs(dot(f.x, axis)) + std::abs(dot(f.z, axis)); };
            if (std::abs(dot(away, axis)) > reach(*this) + reach(o)) return false;
        }
        return true;
    }
};

Footprint footprint(const Plot& p)
{
    auto flat = [](dvec3 v) { return dvec2(v.x, v.z); };
    return {flat(p.at.position), flat(p.at.basis[0]) * p.half.x, flat(p.at.basis[2]) * p.half.y};
}

std::vector<Footprint> standing(
    const Node& harbour, std::string_view name, std::function<bool(const Instance&)> wanted = {})
{
    std::vector<Footprint> all;
    for (auto& n : harbour.children())
        if (n->name == name)
            for (const Instance& i : n->instances->list) {
                if (wanted && !wanted(i)) continue;
                auto flat = [&](int axis) { return dvec2(i.transform[axis].x, i.transform[axis].z); };
                all.push_back({flat(3), flat(0) / 2.0, flat(2) / 2.0});
            }
    return all;
}

int meetings(const std::vector<Footprint>& some, const std::vector<Footprint>& others)
{
    int n = 0;
    for (const Footprint& a : some)
        for (const Footprint& b : others)
            n += a.middle != b.middle && distance(a.middle, b.middle) < 150 && a.meets(b);
    return n;
}

}

TEST(Terminals, NothingStandsInAnother)
{
    const Folders folders = system_folders();
    const HarbourLooks looks(folders.data);
    for (const PortEntry& entry : PORTS) {
        const std::string id(entry.id);
        Node scene;
        auto port = load_port(folders, id).port;
        Harbour harbour(looks, port);
        harbour.show(scene);
        const Node& all = *scene.children()[0];
        auto metal = [](const Instance& i) { return i.data.x > 0.5; };
        const auto sheds = standing(all, "Blocks", metal), town = standing(all, "Blocks", std::not_fn(metal)),
                   stacks = standing(all, "TerminalBoxes"), reserve = standing(all, "TerminalReserve");
        EXPECT_GT(stacks.size(), 300u) << id;
        EXPECT_GE(sheds.size(), 3u) << id;
        EXPECT_EQ(meetings(sheds, sheds), 0) << id;
        for (const auto& buildings : {sheds, town}) {
            EXPECT_EQ(meetings(stacks, buildings), 0) << id;
            EXPECT_EQ(meetings(reserve, buildings), 0) << id;
        }
        EXPECT_EQ(meetings(sheds, town), 0) << id;
        EXPECT_EQ(meetings(reserve, stacks), 0) << id;

        Node aside;
        Yard yard{.looks = looks, .port = *port, .root = aside};
        build_shore_buildings(yard);
        yard.district.build(yard);
        std::vector<Footprint> built, houses;
        for (const Plot& p : yard.plots) built.push_back(footprint(p));
        for (const CityBlock& b : port->data.blocks)
            if (yard.district.roof(b) > 0)
                houses.push_back(footprint({{turn_y(-b.rot), {b.x, 0, -b.y}}, {b.w / 2, b.d / 2}}));
        EXPECT_GE(built.size(), 5u) << id;
        for (const auto& others : {built, houses, stacks, reserve})
            EXPECT_EQ(meetings(built, others), 0) << id;
    }
}
