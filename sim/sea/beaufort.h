#pragma once
#include <string>

// Wind and sea by Beaufort number, 0 to 9; others count as the nearest.

struct Swell {
    double height, period;  // m, s
};

namespace Beaufort {

double wind_kn(int bf);
std::string_view name(int bf);  // "Near gale"
std::string sea_text(int bf);   // "Bf 7 · 28 kn · Near gale"
double foam_streaks(int bf);    // 0..1: from 7 on, foam lies in streaks along the wind

Swell swell_for(double wind_kn);  // that comes with the wind
Swell swell_of(double height);    // as chosen

}
