#include "scenes/ships/traffic/small_craft.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/wheelhouse/wing_gear.h"
#include <algorithm>

using glm::dvec3;
using namespace Palette;

dvec3 light_pole(Slipway& s, dvec3 foot, double top, double r, Color c)
{
    s.structure.col = c, s.structure.cyl(foot, {foot.x, top + 0.3, foot.z}, r, 0.45 * r, 8);
    s.fittings.col = c;
    s.fittings.box({foot.x, top - 0.2, foot.z}, {std::max(1.2 * r, 0.35), 0.05, std::max(1.5 * r, 0.4)});
    s.lines.col = c;
    s.lines.line({foot.x, top + 0.2, foot.z + 0.25}, {foot.x, top + 1.4, foot.z + 0.25}, 0.03);
    return {foot.x, top, foot.z};
}

LightRef one_mast(const Trader& t, dvec3 masthead, dvec3 side, dvec3 stern)
{
    LightRef r = lights(t, t.fb);
    r.mf = r.am = masthead, r.side = side, r.stern = stern;
    return r;
}

double fishing_mast(const Trader& t, double sidelight_y)
{
    return std::max(
        t.fb + std::clamp(t.B, 6.0, 12.0) + 0.3, sidelight_y + 4 * ColregLights::v_sep(t.L) + 0.6);
}

void side_lifebuoy(Batch& b, dvec3 middle)
{
    b.xf = {yaw(90), middle};
    lifebuoy(b, {}), b.xf = {};
}
