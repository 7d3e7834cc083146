#pragma once
#include "base/image.h"
#include "sim/port/port.h"

// The chart of a port in nautical miles from its origin, as ECDIS and radar take it.

// A picture in its place. Its first row lies along the north edge.
struct ChartRaster {
    Image tex;
    double x0 = 0, y0 = 0, w = 0, h = 0;  // nm; the south-western corner and the extent

    bool empty() const { return tex.empty(); }
};

struct ChartAid {
    dvec2 p{0};  // nm
    MarkKind kind = MarkKind::other;
    std::string name, character;
    std::string col;   // "R" or "G": a lateral mark's
    double range = 0;  // nominal, nm, of a light ashore
};

struct PortChart {
    std::vector<Polyline> land;  // then a rectangle for each pier
    std::vector<ChartAid> aids;  // buoys, then lights
    ChartRaster depth_img;
    std::shared_ptr<const PortWorld> port;  // none in open sea
    std::vector<Contour> contours;
    std::vector<Sounding> soundings;  // places in nm, depths in m
    ChartRaster radar;                // empty without one; then the land itself echoes
    ChartRaster radar2;               // the harbour alone, finer; may be empty
};

PortChart port_chart(const Folders&, std::shared_ptr<const PortWorld>);

// A line or an area without the points that lie closer than `apart` to the one before.
Polyline thinned(const Polyline&, double apart);

// ports/<id>.radar and .radar2: how strongly each cell of the land echoes. Empty when the file is short.
ChartRaster read_radar(std::string_view bytes);

// The shallower the water the darker the blue, as on paper; land and deep water are clear.
Image::Pixel depth_colour(double depth);

// The depths of any section, as a picture of any size whose shades end at the contours.
Image shade(const PortWorld&, dvec2 south_west, dvec2 size, int width, int height);
