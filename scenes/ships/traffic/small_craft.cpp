/*
 * Small fittings shared by craft with a single mast: poles, lanterns, lifebuoys and the light
 * record. The builders add geometry to the batches of the slipway and return the lamp's place,
 * which one_mast then gathers.
 */
#include "scenes/ships/traffic/small_craft.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/wheelhouse/wing_gear.h"
#include <algorithm>

using glm::dvec3;
using namespace Palette;

dvec3 light_pole(Slipway& s, dvec3 foot, double top, double r, Color c)
{
    s.structure.col = c, s.pole(foot, {foot.x, top + 0.3, foot.z}, r, 0.45 * r, 8);
    // Thin poles still get a visible lamp bracket: a radius of 0.1 would give a width of 0.12, so
    // 0.35 is used.
    s.fittings.col = c;
    s.fittings.box({foot.x, top - 0.2, foot.z}, {std::max(1.2 * r, 0.35), 0.05, std::max(1.5 * r, 0.4)});
    s.lines.col = c;
    s.lines.line({foot.x, top + 0.2, foot.z + 0.25}, {foot.x, top + 1.4, foot.z + 0.25}, 0.03);
    return {foot.x, top, foot.z};
}

dvec3 small_sidelights(Slipway& s, dvec3 p, double deck)
{
    Batch& f = s.fittings;
    for (double side : {-1.0, 1.0}) {
        const dvec3 at{p.x * side, p.y, p.z};
        f.col = ENAMEL, f.cyl({at.x, deck, at.z}, at - dvec3(0, 0.08, 0), 0.02, 0.02, 6);
        // The black screen sits slightly inboard of the lens, hence the sign of `side`.
        f.col = {0.02f, 0.02f, 0.02f}, f.box(at - dvec3(0.04 * side, 0, -0.03), {0.1, 0.18, 0.14});
        f.key = Role::glass, f.col = side > 0 ? hex(0x168766) : hex(0xb32c28);
        f.cyl(at - dvec3(0, 0.07, 0.03), at + dvec3(0, 0.07, -0.03), 0.06, 0.06, 8), f.key = Role::paint;
    }
    return p;
}

LightRef one_mast(const Trader& t, dvec3 masthead, dvec3 side, dvec3 stern)
{
    LightRef r = lights(t, t.fb);
    // The single light fills both masthead slots.
    r.mf = r.am = masthead, r.side = side, r.stern = stern;
    return r;
}

double fishing_mast(const Trader& t, double sidelight_y)
{
    // Beam counts between 6 and 12 m: a beam of 5 gives t.fb + 6.3. High sidelights raise the
    // result, leaving four light spacings above them.
    return std::max(
        t.fb + std::clamp(t.B, 6.0, 12.0) + 0.3, sidelight_y + 4 * ColregLights::v_sep(t.L) + 0.6);
}

void side_lifebuoy(Batch& b, dvec3 middle)
{
    // Resets the transform to its default afterwards, so one set by the caller is lost.
    b.xf = {yaw(90), middle};
    lifebuoy(b, {}), b.xf = {};
}
