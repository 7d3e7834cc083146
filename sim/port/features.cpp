#include "sim/port/features.h"
#include "base/text.h"
#include "sim/port/berths.h"
#include <algorithm>
#include <fmt/format.h>
#include <limits>

namespace {

// The nearest point of a polyline.
struct Nearest {
    double off = std::numeric_limits<double>::infinity();  // m, positive to the left of the line
    double along = 0;                                      // m from the line's start
    dvec2 way{0};                                          // of the nearest segment, not a unit vector
};

Nearest nearest(const Polyline& line, dvec2 pos)
{
    Nearest best;
    double before = 0;
    for (size_t i = 0; i + 1 < line.size(); i++) {
        dvec2 way = line[i + 1] - line[i], r = pos - line[i];
        double len = glm::length(way);
        double t = len > 0 ? std::clamp(glm::dot(r, way) / (len * len), 0.0, 1.0) : 0;
        double d = glm::length(r - way * t), cross = way.x * r.y - way.y * r.x;
        if (d < std::abs(best.off)) best = {d * ((cross > 0) - (cross < 0)), before + t * len, way};
        before += len;
    }
    return best;
}

std::optional<dvec2> point(std::string_view text)
{
    auto numbers = split(text, ',');
    if (numbers.size() != 2) return {};
    auto x = parse_real(numbers[0]), y = parse_real(numbers[1]);
    if (!x || !y) return {};
    return dvec2{*x, *y};
}

// The entry that `n` counts from `first`, or the nearest there is.
template <class T> const T* clamped(const std::vector<T>& list, std::string_view n, int first)
{
    auto k = parse_whole(n);
    if (list.empty() || !k) return nullptr;
    return &list[std::clamp<int64_t>(*k - first, 0, int64_t(list.size()) - 1)];
}

}

std::optional<dvec2> feature(const PortData& d, std::string_view name)
{
    auto colon = name.find(':');
    auto kind = name.substr(0, colon), which = colon == name.npos ? "" : name.substr(colon + 1);
    if (name == "pbg") return d.pbg;
    if (kind == "xy") return point(which);
    if (kind == "spot") {
        for (auto& a : d.anchorages)
            for (auto& s : a.spots)
                if (s.name == which) return s.c;
    } else if (kind == "chan") {
        if (d.channel)
            if (auto* p = clamped(d.channel->pts, which, 0)) return *p;
    } else if (kind == "buoy") {
        for (auto& b : d.buoys)
            if (b.name == which) return dvec2{b.x, b.y};
    } else if (kind == "berth" || kind == "berth_app") {
        auto faces = free_berths(d);
        if (auto* f = clamped(faces, which, 1))
            return kind == "berth" ? f->centre : f->head + f->along() * 1800.0 + f->normal * 250.0;
    }
    return {};
}

std::vector<std::string> feature_names(const PortData& d)
{
    std::vector<std::string> names;
    if (d.pbg) names.push_back("pbg");
    for (auto& a : d.anchorages)
        for (auto& s : a.spots) names.push_back("spot:" + s.name);
    if (d.channel)
        for (size_t k = 0; k < d.channel->pts.size(); k++) names.push_back(fmt::format("chan:{}", k));
    for (auto& b : d.buoys)
        if (!b.name.empty()) names.push_back("buoy:" + b.name);
    for (size_t n = 1; n <= free_berths(d).size(); n++) {
        names.push_back(fmt::format("berth:{}", n));
        names.push_back(fmt::format("berth_app:{}", n));
    }
    return names;
}

std::optional<dvec2> start_point(const PortData& d, const ScenarioStart& start)
{
    if (start.rel_to.empty()) return start.c;
    auto from = feature(d, start.rel_to);
    if (!from) return {};
    return *from + SimMath::vec_from_course(start.brg, start.dist_nm * SimMath::NM);
}

ChannelOffset channel_offset(const PortData& d, dvec2 pos)
{
    if (!d.channel) return {std::numeric_limits<double>::infinity()};
    auto n = nearest(d.channel->pts, pos);
    return {-n.off, n.along, SimMath::course_of(n.way), d.channel->half_w.value_or(160)};
}

TssPosition tss_where(const PortTss& tss, dvec2 pos)
{
    auto n = nearest(tss.center, pos);
    double d = std::abs(n.off);
    int zone = d < tss.sep_hw ? 0 : d < tss.sep_hw + tss.lane_w ? 1 : 2;
    return {n.off < 0 ? -zone : zone, SimMath::course_of(n.way), n.off};
}

double tss_flow(int zone, double axis)
{
    return SimMath::norm360(zone > 0 ? axis + 180 : axis);
}
