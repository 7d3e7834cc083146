#include "scenes/ships/stern_gear.h"
#include "base/sim_math.h"
#include <algorithm>

using glm::dvec3;
using namespace Palette;

void rudder_and_propeller(Slipway& s)
{
    const HullForm& h = s.model.hull;
    double k = std::min(1.0, h.d / 10), top = h.y_tr - 0.8, low = 0.4;  // above the keel
    auto place = [&](PartId id, dvec3 at, auto draw) {
        Batch own;
        own.uvs = 1;
        Batch& b = s.order.own ? own : s.fittings;
        if (!s.order.own) b.xf.position = at;
        draw(b);
        b.xf = {}, b.key = Role::paint;
        if (s.order.own) s.add(id, own, at, RANGE_FINE, id == PartId::rudder);
    };
    place(PartId::rudder, {0, (top + low) / 2 - h.d, -(h.x_sp - 3.7 * k)}, [&](Batch& b) {
        double height = top - low;
        b.col = ANTIFOUL;
        b.bbox({0, 0, 1.5 * k}, {0.7 * k, height, 6.2 * k}, 0.2);
        b.cyl({0, height / 2, 0}, {0, height / 2 + 1.6, 0}, 0.4 * k, 0.4 * k, 8, false);
    });
    place(PartId::propeller, {0, 0.27 * h.d - h.d, -(h.x_sp - k)}, [&](Batch& b) {
        double root = 0.3 * k,
               reach = std::min(3.5, 0.24 * h.d);  // longer blades would strike below the keel
        b.key = Role::metal, b.col = {0.62f, 0.5f, 0.24f};
        b.cyl({0, 0, -k}, {0, 0, 0.9 * k}, 0.75 * k, 0.45 * k, 8);
        for (int i = 0; i < 4; ++i) {
            glm::dmat3 turned = turn_z(0.3 + i * SimMath::PI / 2);
            b.bbox(turned * dvec3(0, (reach + root) / 2, 0), {1.5 * k, reach - root, 0.12}, 0.04,
                turned * turn_y(0.5));
        }
    });
}
