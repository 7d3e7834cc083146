#include "apps/datamake/ports/harbour.h"
#include "apps/datamake/ports/field.h"
#include "apps/datamake/ports/polygons.h"
#include "base/same_math.h"
#include <fmt/format.h>

namespace {

struct Axes {
    dvec2 along, right;
};

Axes axes(double hdg)
{
    double s = Same::sin(hdg * SimMath::DEG), c = Same::cos(hdg * SimMath::DEG);
    return {{s, c}, {c, -s}};
}

dvec2 rounded(dvec2 m)
{
    return {std::floor(m.x * 10 + 0.5) / 10, std::floor(m.y * 10 + 0.5) / 10};
}

// A line that runs beside another, `off` metres to its left.
Polyline beside(const Polyline& line, double off)
{
    Polyline out;
    for (size_t i = 0; i < line.size(); i++) {
        dvec2 in = glm::normalize(i > 0 ? line[i] - line[i - 1] : line[1] - line[0]);
        dvec2 on = glm::normalize(i + 1 < line.size() ? line[i + 1] - line[i] : line[i] - line[i - 1]);
        dvec2 normal = glm::normalize(dvec2(-in.y - on.y, in.x + on.x));
        out.push_back(rounded(line[i] + normal * (off / (normal.y * in.x - normal.x * in.y))));
    }
    return out;
}

}

std::vector<dvec2> crane_places(const Pier& pier, int count, int side)
{
    auto [along, right] = axes(pier.hdg);
    double head = pier.len / 2 - 45, root = -pier.len / 2 + 75;
    std::vector<dvec2> places;
    for (int k = 0; k < count; k++) {
        double t = root + (head - root) * (k + 0.5) / count;
        places.push_back(rounded(pier.c + along * t + right * (side * (pier.w / 2 - 12))));
    }
    return places;
}

std::vector<dvec2> tank_places(dvec2 middle, double hdg, double r, int along, int across)
{
    auto [forward, right] = axes(hdg);
    std::vector<dvec2> places;
    for (int i = 0; i < along; i++)
        for (int k = 0; k < across; k++)
            places.push_back(rounded(
                middle + (forward * (i - (along - 1) / 2.0) + right * (k - (across - 1) / 2.0)) * (3.0 * r)));
    return places;
}

std::optional<Terminal> terminal(const PortData& data)
{
    auto piers = structures_of<Pier>(data);
    if (piers.empty()) return {};
    auto [along, right] = axes(piers[0].hdg);
    auto across = [&, r = right](const Pier& p) { return glm::dot(p.c, r); };

    double front = -1e30, heads = -1e30, left = 1e30, rightmost = -1e30;
    for (auto& p : piers) {
        double at = glm::dot(p.c, along);
        front = std::max(front, at - p.len / 2 + 30);  // the piers' roots stand on the quay
        heads = std::max(heads, at + p.len / 2);
        left = std::min(left, across(p) - p.w / 2), rightmost = std::max(rightmost, across(p) + p.w / 2);
    }
    double quay_left = left - 220, quay_right = rightmost + 220;
    if (piers.size() > 1) {  // the pilot station stands beyond the last pier
        double last = across(piers.back()), step = last - across(piers[piers.size() - 2]);
        double station = last + 0.55 * step + (step > 0 ? 60 : -60);
        quay_left = std::min(quay_left, station - 20), quay_right = std::max(quay_right, station + 20);
    }
    auto at = [a = along, r = right](
                  double forward, double to_right) { return rounded(a * forward + r * to_right); };
    auto rectangle = [&](double from, double to, double l, double r) -> Polyline {
        return {at(from, l), at(from, r), at(to, r), at(to, l)};
    };
    return Terminal{rectangle(front - 330, front, quay_left, quay_right),
        rectangle(front, heads + 200, left - 150, rightmost + 150), along};
}

void lay_out(PortTss& t)
{
    double lane = t.sep_hw + t.lane_w / 2, edge = t.sep_hw + t.lane_w;
    t.sep_n = beside(t.center, t.sep_hw), t.sep_s = beside(t.center, -t.sep_hw);
    t.wb_lane = beside(t.center, lane), t.eb_lane = beside(t.center, -lane);
    t.north_edge = beside(t.center, edge), t.south_edge = beside(t.center, -edge);
}

std::vector<PortBuoy> channel_pairs(const PortData& d)
{
    constexpr double OUTSIDE = 25;  // m beyond the channel's edge
    auto& channel = *d.channel;
    auto quay = terminal(d);
    double off = channel.half_w.value_or(160) + OUTSIDE;
    auto left = beside(channel.pts, off), right = beside(channel.pts, -off);

    std::vector<PortBuoy> buoys;
    auto pair = [&](dvec2 to_port, dvec2 to_starboard, bool bend) {
        auto clear = [&](dvec2 m) {
            return !quay || (nearest_on(quay->basin, m, true).d > 250 && !inside(quay->basin, m));
        };
        if (!clear(to_port) || !clear(to_starboard)) return;
        size_t n = buoys.size() + 1;
        const char* port = d.iala == "A" ? "R" : "G";  // the colour to port
        const char* starboard = d.iala == "A" ? "G" : "R";
        auto light = [&](const char* colour) {
            return bend      ? fmt::format("Q {}", colour)
                : n % 4 == 1 ? fmt::format("Fl {} 4s", colour)
                             : fmt::format("Fl(2) {} 6s", colour);
        };
        buoys.push_back({to_port.x, to_port.y, MarkKind::lat_port, port, light(port), std::to_string(n)});
        buoys.push_back({to_starboard.x, to_starboard.y, MarkKind::lat_stbd, starboard, light(starboard),
            std::to_string(n + 1)});
    };
    for (size_t i = 0; i < channel.pts.size(); i++) {
        pair(left[i], right[i], i > 0 && i + 1 < channel.pts.size());
        if (i + 1 == channel.pts.size()) break;
        int parts = int(std::ceil(glm::distance(channel.pts[i], channel.pts[i + 1]) / 2750));
        for (int k = 1; k < parts; k++) {
            double t = double(k) / parts;
            pair(rounded(left[i] + (left[i + 1] - left[i]) * t),
                rounded(right[i] + (right[i + 1] - right[i]) * t), false);
        }
    }
    return buoys;
}
