#include "sim/port/port_chart.h"
#include "base/file.h"
#include "base/text.h"
#include <cstring>

using SimMath::NM;

static Polyline in_nm(Polyline line)
{
    for (dvec2& p : line) p /= NM;
    return line;
}

std::optional<ChartRaster> read_radar(std::string_view bytes)
{
    struct Header {
        uint32_t w, h;
        float x0, y0, cell;
    } head;
    if (bytes.size() < sizeof head) return std::nullopt;
    std::memcpy(&head, bytes.data(), sizeof head);
    const uint64_t cells = uint64_t(head.w) * head.h;
    if (cells == 0 || head.w > 16384 || head.h > 16384 || bytes.size() - sizeof head < cells
        || !std::isfinite(head.x0) || !std::isfinite(head.y0) || !(head.cell > 0 && head.cell < 1e5f))
        return std::nullopt;
    ChartRaster r;
    r.image = Image(int(head.w), int(head.h), 1);
    std::memcpy(r.image.bytes.data(), bytes.data() + sizeof head, cells);
    r.corner = dvec2(head.x0, head.y0) / NM;
    r.extent = dvec2(head.w, head.h) * double(head.cell) / NM;
    return r;
}

PortChart port_chart(std::shared_ptr<const PortWorld> port, const std::filesystem::path& ports)
{
    PortChart c;
    if (!port) return c;
    for (const Polyline& land : port->data.land) c.land.push_back(in_nm(land));
    for (const PierRect& p : port->piers) {
        const dvec2 o = p.along * p.half_len, a = SimMath::right_of(p.along) * p.half_w;
        c.land.push_back(in_nm({p.c + o + a, p.c + o - a, p.c - o - a, p.c - o + a}));
    }
    for (const PortBuoy& b : port->data.buoys)
        c.aids.push_back({dvec2(b.x, b.y) / NM, b.kind, b.col, b.name, b.light});
    for (const PortLight& l : port->data.lights)
        c.aids.push_back({l.c / NM, MarkKind::light, "", l.name, l.character});
    for (const Contour& depth : port->data.contours) {
        auto& made = c.contours.emplace_back(parse_real(depth.depth).value_or(0));
        for (const Polyline& line : depth.lines) made.lines.push_back(in_nm(line));
    }
    for (const Sounding& s : port->data.soundings) c.soundings.push_back({s.x / NM, s.y / NM, s.depth});
    if (auto bytes = read_file(ports / (port->id + ".radar")))
        if (auto raster = read_radar(*bytes)) c.radar = std::move(*raster);
    c.port = std::move(port);
    return c;
}
