#pragma once
#include "base/sim_math.h"

// Trigonometry in degrees
inline double sind(double a)
{
    return std::sin(a * SimMath::DEG);
}
inline double cosd(double a)
{
    return std::cos(a * SimMath::DEG);
}
inline double tand(double a)
{
    return std::tan(a * SimMath::DEG);
}
inline double asind(double x)
{
    return std::asin(std::fmax(-1.0, std::fmin(x, 1.0))) / SimMath::DEG;
}
inline double acosd(double x)
{
    return std::acos(std::fmax(-1.0, std::fmin(x, 1.0))) / SimMath::DEG;
}
inline double atan2d(double y, double x)
{
    return std::atan2(y, x) / SimMath::DEG;
}
