#include "sim/watch/chart_place.h"
#include "base/sim_math.h"
#include <fmt/format.h>

static std::string degrees_text(double degrees, int width, char positive, char negative)
{
    const long u = std::lround(std::abs(degrees) * 60000);  // thousandths of a minute
    return fmt::format(
        "{:0{}}°{:06.3f}'{}", u / 60000, width, double(u % 60000) / 1000, degrees >= 0 ? positive : negative);
}

GeoPoint chart_place(GeoPoint origin, dvec2 nm)
{
    return {origin.lat + nm.y / 60, origin.lon + nm.x / (60 * std::cos(origin.lat * SimMath::DEG))};
}

std::string latitude_text(double degrees)
{
    return degrees_text(degrees, 2, 'N', 'S');
}

std::string longitude_text(double degrees)
{
    return degrees_text(degrees, 3, 'E', 'W');
}
