#pragma once
#include "base/image.h"
#include "sim/port/port.h"

// A picture lying on the chart; its first row along the north edge. nm.
struct ChartRaster {
    Image image;
    dvec2 corner{0, 0}, extent{0, 0};  // south-west; east and north

    bool empty() const { return image.empty(); }
};

struct ChartAid {
    dvec2 p{0, 0};
    MarkKind kind = MarkKind::other;
    std::string col;  // "R" or "G" for a lateral mark
    std::string name;
    std::string character;  // of its light, as charts write it
};

// A port as radar and chart draw it, in nautical miles. Empty in open sea.
struct PortChart {
    struct DepthLine {
        double depth = 0;  // m
        std::vector<Polyline> lines;
    };

    std::shared_ptr<const PortWorld> port;  // whatever else a chart shows, in metres
    std::vector<Polyline> land;             // then the piers
    std::vector<ChartAid> aids;             // buoys, then lights
    std::vector<DepthLine> contours;
    std::vector<Sounding> soundings;
    ChartRaster radar;  // how strongly land, piers and buoys echo: one channel
};

// `ports`: the folder with the port's files. Without its radar file the raster is empty.
PortChart port_chart(std::shared_ptr<const PortWorld>, const std::filesystem::path& ports);

// <id>.radar: width and height in cells (u32), x0, y0 and the cell's size in metres (f32), then a byte a cell
// from the north-west. Little-endian.
std::optional<ChartRaster> read_radar(std::string_view bytes);
