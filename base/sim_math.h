#pragma once
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/vec2.hpp>

using glm::dvec2;

// Angles in degrees true, speeds in knots: what every floor of the program counts in.
namespace SimMath {

constexpr double NM = 1852;           // m in a nautical mile
constexpr double KN = 1852 / 3600.0;  // m/s in a knot
constexpr double THREE_CABLES = 556;  // m
constexpr double PI = 3.14159265358979323846;
constexpr double DEG = PI / 180;  // radians in a degree

// For printing and keeping; never -0
inline double rounded(double x, int decimals)
{
    const double unit = std::pow(10, decimals);
    return std::round(x * unit) / unit + 0.0;
}

// 0 (inclusive) to 360 (exclusive)
inline double norm360(double a)
{
    a = std::fmod(a, 360.0);
    if (a < 0) a += 360;
    return a < 360 ? a : 0;  // a tiny negative angle rounds up to 360
}

// b - a, above -180 up to and including 180; positive when b lies clockwise of a
inline double ang_diff(double a, double b)
{
    double d = norm360(b - a);
    return d > 180 ? d - 360 : d;
}

// The angle between a heading and a line, 0 to 90
inline double line_angle(double hdg, double axis)
{
    double a = std::abs(ang_diff(hdg, axis));
    return std::min(a, 180 - a);
}

// x east, y north
inline dvec2 vec_from_course(double course, double speed)
{
    return {speed * std::sin(course * DEG), speed * std::cos(course * DEG)};
}

// To starboard, for a vector that points ahead.
inline dvec2 right_of(dvec2 ahead)
{
    return {ahead.y, -ahead.x};
}

// The course of a vector, 0 to 360.
inline double course_of(dvec2 v)
{
    return norm360(std::atan2(v.x, v.y) / DEG);
}

// Degrees off the bow of a ship that heads there, of what lies that way; to starboard positive
inline double off_bow(double hdg, dvec2 way)
{
    return ang_diff(hdg, course_of(way));
}

// 0 up to `from`, 1 from `to` on, an S in between
inline double smoothstep(double from, double to, double x)
{
    x = std::clamp((x - from) / (to - from), 0.0, 1.0);
    return x * x * (3 - 2 * x);
}

// `value`, moved towards `goal` by at most `step`
inline double toward(double value, double goal, double step)
{
    return value < goal ? std::min(value + step, goal) : std::max(value - step, goal);
}

inline double square(double x)
{
    return x * x;
}

// What the anemometer shows: where the wind comes from, 0 to 360 clockwise from the bow, and its speed in
// knots.
struct RelativeWind {
    double angle = 0, speed = 0;
};

// True wind from a direction, her velocity over the ground in knots. Below 0.05 kn there is none.
inline RelativeWind relative_wind(double true_from, double true_speed, double heading, dvec2 ground)
{
    dvec2 air = -vec_from_course(true_from, true_speed) - ground;
    double speed = std::hypot(air.x, air.y);
    if (speed < 0.05) return {};
    return {norm360(course_of(-air) - heading), speed};
}

}
