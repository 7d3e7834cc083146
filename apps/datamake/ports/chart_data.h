#pragma once
#include "apps/datamake/ports/grid.h"
#include "sim/port/chart.h"

// What the chart prints in the water, measured on the finished depths.
std::vector<Contour> make_contours(const PortWorld&);

// Shoalest first: of two that collide the chart keeps the first.
std::vector<Sounding> make_soundings(const PortWorld&, const Box& sailed, uint32_t seed);

// The depths in colour, wherever the water isn't deep.
std::pair<Image, ChartImageRef> make_chart_picture(const PortWorld&, std::string_view file);
