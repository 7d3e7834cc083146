#include "base/folders.h"
#include "base/sim_math.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/signals.h"
#include "sim/signals/colreg_types.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using glm::dvec3;
using SimMath::DEG;

static const ShipLooks& looks()
{
    static ShipLooks l(system_folders().data);
    return l;
}

namespace {

struct Triangle {
    dvec3 a, b, c;
};

// What of her stands high enough to cover a lamp, as one sees it from a mile.
std::vector<Triangle> above(const ShipModel& m, double y)
{
    std::vector<Triangle> list;
    for (const ShipPart& p : m.parts) {
        if (p.range > 0 && p.range < 1852) continue;
        for (const Surface& s : p.mesh->data.surfaces)
            for (size_t i = 0; i < s.indices.size(); i += 3) {
                auto at = [&](size_t k) { return p.pivot * dvec3(s.vertices[s.indices[i + k]].position); };
                const Triangle t{at(0), at(1), at(2)};
                if (std::max({t.a.y, t.b.y, t.c.y}) > y) list.push_back(t);
            }
    }
    return list;
}

bool crosses(const Triangle& t, dvec3 from, dvec3 way)
{
    const dvec3 u = t.b - t.a, v = t.c - t.a, h = cross(way, v);
    const double det = dot(u, h);
    if (std::abs(det) < 1e-12) return false;
    const dvec3 s = from - t.a, q = cross(s, u);
    const double x = dot(s, h) / det, y = dot(way, q) / det, k = dot(v, q) / det;
    return x >= 0 && y >= 0 && x + y <= 1 && k > 0 && k < 1;
}

// Through glasses a lamp is a disc 2 m across: a thin mast doesn't cover it.
bool visible(dvec3 lamp, dvec3 eye, const std::vector<Triangle>& covers)
{
    const dvec3 way = eye - lamp, right = normalize(cross(way, dvec3(0, 1, 0)));
    int free = 0;
    for (int k = 0; k < 10; ++k) {
        const double a = (18 + 36 * k) * DEG, r = k % 2 ? 0.55 : 0.9;
        const dvec3 from = lamp + right * (r * std::cos(a)) + dvec3(0, r * std::sin(a), 0);
        free += std::ranges::none_of(covers, [&](const Triangle& t) { return crosses(t, from, way); });
    }
    return free > 5;
}

}

TEST(ShipLights, LinesOfLampsAreSeenFromAllRound)
{
    for (size_t k = 0; k < TargetTypes::types().size(); ++k) {
        const auto type = ShipType(k);
        for (double L : {TargetTypes::types()[k].l_min, TargetTypes::types()[k].l_max}) {
            const ShipModel ship = build_ship(looks(), traffic_ship(type, L));
            std::vector<NavStatus> states;
            if (L >= 50) states = {NavStatus::cbd, NavStatus::nuc, NavStatus::ram};
            for (const LineupEntry& e : ColregTypes::lineup())
                if (e.type == type) states.push_back(e.status);
            for (NavStatus status : states) {
                LightPlan plan = ColregLights::plan(ship.lights, status);
                std::erase_if(plan.lights, [](const Light& l) {
                    return l.arc != LightArc::all_round || l.name.starts_with("Anchor") || l.name == "Gear";
                });
                if (plan.lights.empty()) continue;
                double low = 1e9;
                for (const Light& l : plan.lights) low = std::min(low, l.pos.y - 3);
                const std::vector<Triangle> covers = above(ship, low);
                Node root("Ship");
                ShipSignals signals(root);
                signals.show(looks(), plan);
                std::string hidden;
                for (int bearing = 0; bearing < 360; bearing += 10) {
                    Camera eye;
                    eye.pose.position = {1852 * std::sin(bearing * DEG), 15, -1852 * std::cos(bearing * DEG)};
                    signals.update({}, 0, eye, 0, TimeOfDay::night);
                    size_t seen = 0;
                    for (const Lamp& lamp : root.children()[0]->lamps) {
                        if (lamp.halo) continue;
                        seen += visible(lamp.position, eye.pose.position, covers);
                    }
                    if (seen < plan.lights.size()) hidden += " " + std::to_string(bearing);
                }
                EXPECT_EQ(hidden, "") << SHIP_TYPE(type) << " of " << L << " m, " << NAV_STATUS(status);
            }
        }
    }
}

// Who meets her head on sees red and green, over her bow and past her cargo.
TEST(ShipLights, BothSidelightsAreSeenFromAhead)
{
    for (size_t k = 0; k < TargetTypes::types().size(); ++k) {
        const auto type = ShipType(k);
        for (double L : {TargetTypes::types()[k].l_min, TargetTypes::types()[k].l_max}) {
            const ShipModel ship = build_ship(looks(), traffic_ship(type, L));
            LightPlan plan = ColregLights::plan(ship.lights, NavStatus::underway);
            std::erase_if(plan.lights,
                [](const Light& l) { return l.arc != LightArc::side_stbd && l.arc != LightArc::side_port; });
            const std::vector<Triangle> covers = above(ship, ship.lights.side.y - 3);
            Node root("Ship");
            ShipSignals signals(root);
            signals.show(looks(), plan);
            Camera eye;
            eye.pose.position = {0, 15, -1850};
            signals.update({}, 0, eye, 0, TimeOfDay::night);
            int seen = 0;
            for (const Lamp& lamp : root.children()[0]->lamps)
                seen += !lamp.halo && visible(lamp.position, eye.pose.position, covers);
            EXPECT_EQ(seen, 2) << SHIP_TYPE(type) << " of " << L << " m";
        }
    }
}

// Whoever sees a ship's hull through glasses sees her lights, too.
TEST(ShipLights, GlassesBringThemNearer)
{
    const ShipModel ship = build_ship(looks(), traffic_ship(ShipType::container, 300));
    Node root("Ship");
    ShipSignals signals(root);
    signals.show(looks(), ColregLights::plan(ship.lights, NavStatus::underway));
    const auto seen = [&](double miles, double fov) {
        Camera eye;
        eye.fov = fov, eye.pose.position = {1852 * miles, 25, 0};  // on her starboard beam
        signals.update({}, 0, eye, 0, TimeOfDay::night);
        return std::ranges::count_if(root.children()[0]->lamps, [](const Lamp& l) { return !l.halo; });
    };
    const std::tuple<double, int, int> cases[] = {{2, 3, 3}, {4, 2, 3}, {8, 0, 2}, {12, 0, 0}};
    for (auto [miles, alone, through] : cases) {
        EXPECT_EQ(seen(miles, 62), alone) << miles << " nm";
        EXPECT_EQ(seen(miles, 7), through) << miles << " nm, through glasses";
    }
}

// Two reds at three miles are two, not one, and a tug's masthead light keeps clear of the three below it.
TEST(ShipLights, ThoseInALineKeepApart)
{
    const std::tuple<ShipType, NavStatus, double, double, double> cases[] = {
        {ShipType::general, NavStatus::nuc, 0.1, 62, 2},
        {ShipType::general, NavStatus::nuc, 1, 7, 2},
        {ShipType::general, NavStatus::nuc, 3, 7, 4.5},
        {ShipType::general, NavStatus::nuc, 0.5, 62, 6},
        {ShipType::tug, NavStatus::ram, 3, 7, 4.5},
    };
    for (auto [type, status, miles, fov, metres] : cases) {
        const ShipModel ship
            = build_ship(looks(), traffic_ship(type, TargetTypes::types()[size_t(type)].l_max));
        LightPlan plan = ColregLights::plan(ship.lights, status, {.making_way = status == NavStatus::ram});
        std::erase_if(plan.lights, [](const Light& l) { return l.arc == LightArc::side_stbd; });
        Node root("Ship");
        ShipSignals signals(root);
        signals.show(looks(), plan);
        Camera eye;
        eye.fov = fov, eye.pose.position = {1852 * miles, 25, 0};
        signals.update({}, 0, eye, 0, TimeOfDay::night);
        std::vector<float> heights;
        for (const Lamp& lamp : root.children()[0]->lamps)
            if (!lamp.halo) heights.push_back(lamp.position.y);
        std::ranges::sort(heights);
        ASSERT_EQ(heights.size(), status == NavStatus::ram ? 4u : 2u);
        double apart = INFINITY;
        for (size_t i = 1; i < heights.size(); ++i)
            apart = std::min<double>(apart, heights[i] - heights[i - 1]);
        EXPECT_NEAR(apart, metres, 0.2) << SHIP_TYPE(type) << ", " << miles << " nm, " << fov << " degrees";
    }
}

// From the bridge of a ship ahead, near and a mile off.
TEST(ShipLights, TheAfterMastheadLightStandsOverTheForwardOne)
{
    for (size_t k = 0; k < TargetTypes::types().size(); ++k) {
        const auto type = ShipType(k);
        for (double L : {TargetTypes::types()[k].l_min, TargetTypes::types()[k].l_max}) {
            if (L < 50) continue;
            const LightRef r = build_ship(looks(), traffic_ship(type, L)).lights;
            for (Condition c : {Condition::loaded, Condition::ballast}) {
                const HullRecord h = TargetTypes::hull(type, L, c);
                auto slope = [&](dvec3 light, double away) {
                    const double y = light.y + h.rise - std::sin(h.trim_angle()) * light.z;
                    return (y - 12) / (away + L / 2 + light.z);
                };
                for (double away : {700.0, 1852.0})
                    EXPECT_GT(slope(r.am, away) - slope(r.mf, away), 0.001)
                        << SHIP_TYPE(type) << " of " << L << " m, " << CONDITION(c) << ", " << away
                        << " m off";
            }
        }
    }
}
