#include "scenes/ships/wheelhouse/wings.h"
#include "scenes/ships/wheelhouse/room.h"

using glm::dvec3;
using namespace RoomPaint;

void wings(Slipway& s)
{
    if (s.B < 25) return;
    const double inner = RoomSize::SIDE, outer = s.B / 2, length = outer - inner;
    Batch& b = s.structure;
    for (double side : {1.0, -1.0}) {
        double middle = side * (inner + length / 2);
        b.col = EXT;
        b.bbox({middle, -0.15, 1.8}, {length, 0.3, 5}, 0.04);
        for (double z : {-0.7, 4.3}) b.bbox({middle, 0.575, z}, {length + 0.08, 1.15, 0.08}, 0.02);
        b.bbox({side * outer, 0.575, 1.8}, {0.08, 1.15, 5.08}, 0.02);
        b.key = Role::deck, b.col = WING_DECK;
        double x = length / 2;
        b.quad({middle - x, 0.004, -0.7}, {middle + x, 0.004, -0.7}, {middle + x, 0.004, 4.3},
            {middle - x, 0.004, 4.3}, {0, 1, 0});
        b.key = Role::paint;
    }
}
