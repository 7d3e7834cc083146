#include "scenes/world/target_gear.h"
#include "engine/mesh/batch.h"
#include "scenes/ships/roles.h"
#include "sim/colreg_lights.h"

using glm::dvec3;

// Forward and down out of the hawse, hanging a little.
MeshData anchor_cable(const ShipModel& ship, double scale, const MaterialPtr& material)
{
    if (!ship.hawse) return {};
    dvec3 from = ship.hull.pt(ship.hawse->xl, ship.hawse->yk - 1.2) * scale;
    double r = std::clamp(0.0006 * ship.hull.L * scale, 0.05, 0.13), drop = from.y + 0.8;
    Batch b;
    b.key = Role::metal, b.col = {0.2f, 0.13f, 0.09f};
    dvec3 last = from;
    for (int i = 1; i <= 6; ++i) {
        double f = i / 6.0;
        dvec3 next
            = from + dvec3(0.6 * f, -drop * f - 0.25 * drop * std::sin(SimMath::PI * f), -1.1 * drop * f);
        b.cyl(last, next, r, r, 6, false);
        last = next;
    }
    return b.data(std::vector<MaterialPtr>(Role::COUNT, material));
}

namespace {

// A lead: where on her length it leaves, how far along it runs (forward negative), how many ropes.
struct Lead {
    double station, along;
    int ropes;
};

void rope(Batch& b, dvec3 from, dvec3 to)
{
    dvec3 middle = (from + to) * 0.5 - dvec3(0, 0.25 + 0.006 * glm::length(to - from), 0);
    b.cyl(from, middle, 0.05, 0.05, 5, false);
    b.cyl(middle, to, 0.05, 0.05, 5, false);
}

}

MeshData mooring_ropes(
    const MooredBerth& berth, double rise, const Pose& at, const PortWorld& port, const MaterialPtr& material)
{
    const Lead leads[] = {{-0.47, berth.bow_out ? -10.0 : -38.0, 3}, {-0.4, -4, 2}, {-0.36, 26, 2},
        {0.33, -26, 2}, {0.4, 4, 2}, {0.47, berth.bow_out ? 38.0 : 10.0, 3}};
    constexpr double BOLLARD = DECK_Y + 0.66;
    double fairlead = 0.0453 * berth.L + rise, side = berth.side;
    Pose home = inverse(at);
    Batch b;
    b.key = Role::canvas, b.col = {0.8f, 0.76f, 0.6f};
    for (const Lead& lead : leads)
        for (int k = 0; k < lead.ropes; ++k) {
            double o = (k - (lead.ropes - 1) / 2.0) * 1.4;
            dvec3 from{side * (berth.B / 2 - 0.6), fairlead * (std::abs(lead.station) > 0.45 ? 0.92 : 0.85),
                lead.station * berth.L + o};
            dvec3 to{
                side * (berth.B / 2 + 3.4 + 0.4 * k), BOLLARD, lead.station * berth.L + lead.along + 2 * o};
            dvec3 world = at * to;
            if (auto bollard = port.bollard_nearest({world.x, -world.z}, 22))
                to = home * dvec3(bollard->x, BOLLARD, -bollard->y);
            rope(b, from, to);
        }
    return b.data(std::vector<MaterialPtr>(Role::COUNT, material));
}

MeshData towed_barge(const Tow& t, const MaterialPtr& material)
{
    Batch b;
    b.auto_bevel = 0.06;
    double bow = -t.L / 2;
    b.key = Role::paint;
    b.col = {0.22f, 0.2f, 0.18f};
    const glm::dvec2 side[]
        = {{bow, 2.1}, {t.L / 2, 2.1}, {t.L / 2, 0.4}, {t.L / 2 - 4, -0.9}, {bow + 4, -0.9}, {bow, 0.4}};
    b.prism(side, -t.B / 2, t.B / 2, 0.1);
    b.key = Role::container, b.col = {0.45f, 0.3f, 0.18f};
    b.box({0, 2.7, 0}, {0.8 * t.B, 1.2, 0.8 * t.L});
    b.key = Role::metal, b.col = {0.12f, 0.12f, 0.12f};
    for (double x : {-0.35, 0.35}) {
        b.cyl({x * t.B, 2.1, bow + 1}, {x * t.B, 2.9, bow + 1}, 0.3, 0.3, 10);
        b.bar({x * t.B, 2.2, bow}, {0, 2.2, bow - 6}, 0.1);
    }
    return b.data(std::vector<MaterialPtr>(Role::COUNT, material));
}

LightPlan barge_lights(const Tow& t)
{
    LightRef r{.L = t.L, .B = t.B, .deck_y = 2.1, .stem_z = -t.L / 2, .stern_z = t.L / 2};
    r.mf = {0, 5, -0.4 * t.L}, r.am = {0, 5, 0};
    r.side = {t.B / 2 - 0.2, 3, -0.45 * t.L}, r.stern = {0, 3, t.L / 2};
    r.fore = r.mast = dvec3(0, 8, -0.3 * t.L);
    LightPlan plan = ColregLights::plan(r, NavStatus::nuc);
    std::erase_if(plan.lights, [](const Light& l) { return l.arc == LightArc::all_round; });
    plan.shapes.clear(), plan.deck_lights = false;
    if (t.length > 200) plan.shapes.push_back({DayShape::diamond, {0, 7, -0.3 * t.L}, 0.6});
    return plan;
}
