#include "scenes/instruments/gyro_look.h"
#include "base/sim_math.h"

using SimMath::DEG;

namespace {

constexpr double DEADZONE = 0.02;                     // rad/s
constexpr double PITCH_TAU = 0.8;                     // s, in which the phone's tilt corrects the gyroscope
constexpr double SMOOTH_TAU = 0.06, BINO_TAU = 0.22;  // s; glasses show every tremble
constexpr double PITCH_MAX = 40;                      // degrees

// Taken off every rate, so that nothing creeps and nothing jumps.
double beyond_deadzone(double rate)
{
    return rate - std::clamp(rate, -DEADZONE, DEADZONE);
}

double share(double dt, double tau)
{
    return 1 - std::exp(-dt / tau);
}

double wrapped(double a)
{
    return SimMath::ang_diff(0, a);
}

}

double GyroLook::gain_of(double s)
{
    return std::exp2(2 * std::clamp(s, 0., 1.) - 1);
}

std::optional<double> GyroLook::elevation(dvec3 gravity)
{
    const double g = glm::length(gravity);
    if (!(g >= 1)) return {};
    return std::asin(std::clamp(gravity.z / g, -1., 1.)) / DEG;
}

void GyroLook::recenter(dvec3 gravity)
{
    yaw = pitch = raw_yaw = raw_pitch = 0;
    level = elevation(gravity);
}

void GyroLook::disable()
{
    enabled = false;
    recenter();
}

void GyroLook::step(dvec3 rates, dvec3 gravity, double dt, bool binoculars)
{
    if (!enabled || !(dt > 0)) return;
    dt = std::min(dt, 0.1);
    const double k = gain_of(sens);
    const std::optional<double> tilt = elevation(gravity);
    if (!level) level = tilt;

    const dvec3 up = tilt ? -glm::normalize(gravity) : dvec3(0, 1, 0);
    const dvec3 across = dvec3(1, 0, 0) - up * up.x;
    const double nods = glm::length(across) > 0.2 ? glm::dot(rates, glm::normalize(across)) : rates.x;
    raw_yaw -= beyond_deadzone(glm::dot(rates, up)) / DEG * dt * k;
    raw_pitch += beyond_deadzone(nods) / DEG * dt * k;
    if (tilt && level) raw_pitch += ((*tilt - *level) * k - raw_pitch) * share(dt, PITCH_TAU);
    raw_yaw = wrapped(raw_yaw);
    raw_pitch = std::clamp(raw_pitch, -PITCH_MAX, PITCH_MAX);

    const double a = share(dt, binoculars ? BINO_TAU : SMOOTH_TAU);
    yaw = wrapped(yaw + a * SimMath::ang_diff(yaw, raw_yaw));
    pitch += a * (raw_pitch - pitch);
}
