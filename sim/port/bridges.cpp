#include "sim/port/bridges.h"
#include "base/phrase.h"
#include <algorithm>
#include <fmt/format.h>

namespace PortBridge {

std::vector<BridgeSpan> list(const PortData& d)
{
    std::vector<BridgeSpan> spans;
    for (auto& b : structures_of<Bridge>(d))
        spans.push_back({b.name, b.pts[0], b.pts[1], glm::normalize(b.pts[1] - b.pts[0]), b.span_c, b.span_w,
            b.clear, b.w});
    return spans;
}

double underside(const BridgeSpan& span, double s)
{
    double off = std::abs(s) - span.span_w / 2;
    return off <= 0 ? span.clear : std::max(span.clear - GRADE * off, MIN_UNDER);
}

std::optional<BridgeCrossing> crossing(const BridgeSpan& span, dvec2 p0, dvec2 p1)
{
    dvec2 track = p1 - p0, bridge = span.b - span.a;
    if (glm::length(track) < 1e-6) return {};
    auto cross = [](dvec2 a, dvec2 b) { return a.x * b.y - a.y * b.x; };
    double turn = cross(track, bridge);
    if (turn == 0) return {};
    double t = cross(span.a - p0, bridge) / turn, along = cross(span.a - p0, track) / turn;
    if (t <= 0 || t > 1 || along < 0 || along > 1) return {};

    dvec2 p = p0 + track * t;
    double s = glm::dot(p - span.span_c, span.u);
    return BridgeCrossing{t, s, std::abs(s) <= span.span_w / 2, underside(span, s), p};
}

std::string strike_words(const BridgeSpan& span, const BridgeCrossing& at, double air_draught)
{
    return fmt::format("BRIDGE STRIKE! The mast has struck {} — air draught {:.1f} m, clearance {:.1f} m "
                       "there. Stop the engine!",
        title_case(span.name), air_draught, at.under);
}

double least_clearance(const PortData& d)
{
    auto spans = list(d);
    auto least
        = std::min_element(spans.begin(), spans.end(), [](auto& a, auto& b) { return a.clear < b.clear; });
    return least == spans.end() ? 0 : least->clear;
}

}
