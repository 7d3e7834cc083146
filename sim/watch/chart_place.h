#pragma once
#include "sim/port/port_data.h"

// Where a place of the chart lies on the earth, and how it is written.
GeoPoint chart_place(GeoPoint origin, dvec2 nm);  // degrees
std::string latitude_text(double degrees);        // 14°30.000'N
std::string longitude_text(double degrees);       // 119°30.000'E
