#pragma once
#include "base/sim_math.h"

struct RelativeWind {
    double dir = 0;  // where it comes from, 0 to 360 clockwise from the bow
    double kn = 0;
};

// What the wind vane of a moving ship shows. `from`: where the true wind comes from; vel: hers over the
// ground.
inline RelativeWind relative_wind(double from, double kn, double hdg, dvec2 vel)
{
    dvec2 a = SimMath::vec_from_course(from + 180, kn) - vel;
    double speed = std::hypot(a.x, a.y);
    if (speed < 0.05) return {};
    return {SimMath::norm360(SimMath::course_of(-a) - hdg), speed};
}
