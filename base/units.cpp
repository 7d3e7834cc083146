#include "base/units.h"
#include "base/text.h"

constexpr double KM = 1.852;  // in a nautical mile

std::string dist(double nm, Units units, int decimals)
{
    return units == Units::metric ? fixed(nm * KM, decimals) + " km" : fixed(nm, decimals) + " nm";
}

std::string speed(double kn, Units units)
{
    return units == Units::metric ? fixed(kn * KM, 1) + " km/h" : fixed(kn, 1) + " kn";
}
