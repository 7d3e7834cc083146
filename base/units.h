#pragma once
#include <string>

// What the user reads distances and speeds in, away from the bridge.
enum class Units { nautical, metric };

std::string dist(double nm, Units, int decimals = 2);  // "1.23 nm", "2.29 km"
std::string speed(double kn, Units);                   // "12.3 kn", "22.8 km/h"
