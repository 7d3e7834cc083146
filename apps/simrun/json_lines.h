#pragma once
#include "base/sim_math.h"
#include <cmath>
#include <nlohmann/json.hpp>
#include <optional>

// One JSON object a line, its keys in the order in which they were set.
using Line = nlohmann::ordered_json;

void print(const Line&);

using SimMath::rounded;

// 0 up to 360; 359.999 is 0.
inline double rounded_angle(double degrees, int decimals)
{
    const double a = rounded(degrees, decimals);
    return a >= 360 ? a - 360 : a;
}

// What is absent or infinite is left out.
inline void put(Line& line, const char* key, std::optional<double> x, int decimals)
{
    if (x && std::isfinite(*x)) line[key] = rounded(*x, decimals);
}
