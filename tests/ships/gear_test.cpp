#include "base/folders.h"
#include "scenes/ships/ships.h"
#include "sim/ship/vessels.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <gtest/gtest.h>
#include <map>

using glm::dmat3, glm::dvec3;

namespace {

const ShipLooks& looks()
{
    static ShipLooks l(system_folders().data);
    return l;
}

const ShipModel& own(ShipType type)
{
    static std::map<ShipType, ShipModel> ships;
    auto found = ships.find(type);
    if (found == ships.end())
        found = ships.emplace(type, build_ship(looks(), own_ship(Vessels::hull(type)))).first;
    return found->second;
}

constexpr ShipType OURS[] = {ShipType::bulk, ShipType::tanker, ShipType::container};

// What a piece of small gear takes up, less 6 cm all round.
struct Piece {
    SmallGear kind;
    dvec3 middle, half;
    dmat3 axes;

    // Whether a plane square to `axis` stands between it and some points.
    bool parted(std::span<const dvec3> points, dvec3 axis) const
    {
        if (dot(axis, axis) < 1e-9) return false;
        double reach = 0, low = 1e9, high = -1e9;
        for (int k = 0; k < 3; ++k) reach += std::abs(dot(axes[k], axis)) * half[k];
        for (dvec3 p : points) {
            const double at = dot(p - middle, axis);
            low = std::min(low, at), high = std::max(high, at);
        }
        return low > reach || high < -reach;
    }
    bool meets(std::span<const dvec3> points, std::span<const dvec3> edges) const
    {
        for (int k = 0; k < 3; ++k) {
            if (parted(points, axes[k])) return false;
            for (dvec3 edge : edges)
                if (parted(points, cross(axes[k], edge))) return false;
        }
        return true;
    }
    std::array<dvec3, 8> corners() const
    {
        std::array<dvec3, 8> all;
        for (int i = 0; i < 8; ++i)
            all[size_t(i)] = middle + axes * (half * dvec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
        return all;
    }
};

// Those that are fixed to something reach into it by their nature.
bool free_standing(SmallGear kind)
{
    using enum SmallGear;
    for (SmallGear k : {panama, cleat, jack, valve, lashrod, reefer, hoop, lantern, whip, gps, flood})
        if (k == kind) return false;
    return true;
}

std::vector<Piece> pieces(const ShipModel& m)
{
    std::vector<Piece> list;
    for (const ShipPart& p : m.parts) {
        if (p.id != PartId::gear || !p.instances) continue;
        const auto kind = SmallGear(
            std::ranges::find(looks().gear, p.mesh, &SmallGearModel::full) - looks().gear.begin());
        if (!free_standing(kind)) continue;
        const dvec3 low = p.mesh->bounds.low, high = p.mesh->bounds.high;
        for (const Instance& one : p.instances->list) {
            Piece piece{kind, glm::dmat4x3(one.transform) * glm::dvec4((low + high) / 2.0, 1), {},
                dmat3(glm::mat3(one.transform))};
            for (int k = 0; k < 3; ++k) {
                const double scale = glm::length(piece.axes[k]);
                piece.half[k] = std::max((high[k] - low[k]) / 2 * scale - 0.06, 0.01), piece.axes[k] /= scale;
            }
            list.push_back(piece);
        }
    }
    return list;
}

std::string told(const Piece& p)
{
    return fmt::format("kind {} at {:.1f} {:.1f} {:.1f}", int(p.kind), p.middle.x, p.middle.y, p.middle.z);
}

}

TEST(Gear, NoneStandsInAnother)
{
    for (ShipType type : OURS) {
        const std::vector<Piece> all = pieces(own(type));
        EXPECT_GT(all.size(), 30u);
        for (size_t i = 0; i < all.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                if (glm::distance(all[i].middle, all[j].middle) < 3) {
                    const dvec3 edges[] = {all[j].axes[0], all[j].axes[1], all[j].axes[2]};
                    EXPECT_FALSE(all[i].meets(all[j].corners(), edges) && all[j].meets(all[i].corners(), {}))
                        << SHIP_TYPE(type) << ": " << told(all[i]) << " in " << told(all[j]);
                }
    }
}

TEST(Gear, NoneStandsInMastWinchOrHouse)
{
    for (ShipType type : OURS) {
        const ShipModel& m = own(type);
        std::string found;
        for (const Piece& piece : pieces(m)) {
            bool hit = false;
            for (const ShipPart& p : m.parts) {
                if (p.instances || p.pivot.position != dvec3(0) || hit) continue;
                if (p.id != PartId::structure && p.id != PartId::fittings && p.id != PartId::gear) continue;
                for (const Surface& s : p.mesh->data.surfaces)
                    for (size_t i = 0; i < s.indices.size() && !hit; i += 3) {
                        if (s.vertices[s.indices[i]].role == Role::canvas) continue;  // ropes lie on bitts
                        const dvec3 t[] = {s.vertices[s.indices[i]].position,
                            s.vertices[s.indices[i + 1]].position, s.vertices[s.indices[i + 2]].position};
                        const dvec3 edges[] = {t[1] - t[0], t[2] - t[1], t[0] - t[2]};
                        hit = piece.meets(t, edges) && !piece.parted(t, cross(edges[0], edges[1]));
                        if (hit)
                            found += fmt::format("\n{} in part {} at {:.1f} {:.1f} {:.1f}", told(piece),
                                int(p.id), t[0].x, t[0].y, t[0].z);
                    }
            }
        }
        EXPECT_EQ(found, "") << SHIP_TYPE(type);
    }
}

// Her gear and crew alone, also as seen from afar
static ShipCost gear_cost(const ShipModel& m, bool light)
{
    ShipModel gear;
    for (const ShipPart& p : m.parts)
        if (p.id == PartId::gear || p.id == PartId::crew) {
            gear.parts.push_back(p);
            if (light && p.light) gear.parts.back().mesh = p.light;
        }
    return cost(gear);
}

TEST(Gear, KeepsWithinItsBudget)
{
    for (ShipType type : OURS) {
        const ShipModel& m = own(type);
        const ShipCost full = gear_cost(m, false), light = gear_cost(m, true), all = cost(m);
        EXPECT_LE(full.triangles, 150000u) << SHIP_TYPE(type);
        EXPECT_LE(full.draws, 35) << SHIP_TYPE(type);
        EXPECT_LE(light.triangles, 50000u) << SHIP_TYPE(type);
        EXPECT_LE(all.triangles - full.triangles, 120000u) << SHIP_TYPE(type);
        EXPECT_LE(all.draws - full.draws, 30) << SHIP_TYPE(type);
    }
}
