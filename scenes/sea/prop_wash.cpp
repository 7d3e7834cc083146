#include "scenes/sea/prop_wash.h"
#include "base/sim_math.h"

using namespace SimMath;

void PropWash::step(double dt, double rpm, double degrees, double kn)
{
    double r = std::clamp(rpm, -1.0, 1.0), turned = std::sin(std::clamp(degrees, -45.0, 45.0) * DEG);
    auto follow = [&](double& value, double goal, double rises, double falls) {
        if (fresh)
            value = goal;
        else if (dt > 0)
            value += (goal - value) * (1 - std::exp(-dt / (goal > value ? rises : falls)));
    };
    follow(ahead, std::max(r, 0.0), 0.85, 3.4);
    follow(astern, std::max(-r, 0.0), 0.85, 3.4);
    follow(rudder, turned, 0.62, 0.62);
    fresh = false;
    if (dt > 0) run += dt * (kn * KN + 0.95 * (ahead - astern));
}
