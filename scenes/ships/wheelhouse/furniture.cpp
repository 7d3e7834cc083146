// What stands in the room besides its consoles.
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/wheelhouse/room.h"

using glm::dvec3;
using namespace RoomPaint;
using SimMath::DEG;

namespace {

// A pilot's chair, looking forward.
void chair(Batch& b, dvec3 at)
{
    constexpr Color STEEL{0.16f, 0.17f, 0.18f};
    b.xf.position = at;
    b.key = RoomRole::metal, b.col = {0.2f, 0.21f, 0.22f};
    b.bcyl({}, {0, 0.035, 0}, 0.3, 0.28, 20, 0.01);
    b.col = CHROME;
    b.cyl({0, 0.035, 0}, {0, 0.5, 0}, 0.045, 0.04, 10, false);
    b.torus({0, 0.27, 0}, {0, 1, 0}, 0.25, 0.012, 20, 5);
    for (double a : {90.0, 210.0, 330.0})
        b.cyl({0, 0.27, 0}, {0.25 * std::cos(a * DEG), 0.27, 0.25 * std::sin(a * DEG)}, 0.01, 0.01, 5, false);
    b.key = RoomRole::matte, b.col = STEEL;
    b.bbox({0, 0.515, 0}, {0.36, 0.05, 0.36}, 0.01);
    for (double x : {-0.285, 0.285}) b.bbox({x, 0.68, 0.08}, {0.035, 0.28, 0.06}, 0.01);
    for (double x : {-0.07, 0.07}) b.cyl({x, 1.2, 0.33}, {x, 1.42, 0.37}, 0.008, 0.008, 5, false);

    const glm::dmat3 back = turn_x(10 * DEG);  // it reclines
    b.key = RoomRole::leather, b.col = SEAT;
    b.bbox({0, 0.59, 0}, {0.52, 0.11, 0.5}, 0.04);
    b.cyl({-0.25, 0.585, -0.24}, {0.25, 0.585, -0.24}, 0.055, 0.055, 10);
    b.bbox({0, 0.96, 0.285}, {0.48, 0.64, 0.1}, 0.04, back);
    for (double x : {-0.215, 0.215}) b.bbox({x, 0.94, 0.235}, {0.08, 0.5, 0.08}, 0.03, back);
    for (double x : {-0.285, 0.285}) b.bbox({x, 0.83, 0.06}, {0.08, 0.05, 0.36}, 0.02);
    b.bbox({0, 1.43, 0.365}, {0.3, 0.17, 0.08}, 0.03, back);
    b.xf = {};
}

}

void furniture(Room& r)
{
    for (double x : {-1.6, 1.6}) chair(r.in, {x, 0.06, 2.62});
}
