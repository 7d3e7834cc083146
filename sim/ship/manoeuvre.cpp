#include "sim/ship/manoeuvre.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace SimMath;

constexpr double MS = 0.514444;      // m/s in a knot
constexpr double ENDS = 0.48;        // lengths from midships to the outer points
constexpr double NEAR_QUAY = 400;    // m
constexpr double ON_FENDERS = -5;    // m: further in she lies on the pier's other side
constexpr double CALLED_FROM = 120;  // m

ManoeuvreSample sample(const Vessel& ship, const BerthFace* face)
{
    const double h = ship.hdg * DEG, arm = ENDS * ship.length_m, turn = ship.rot * DEG / MS;
    const dvec2 ahead{std::sin(h), std::cos(h)}, starboard{ahead.y, -ahead.x}, at = ship.pos() * NM;
    ManoeuvreSample s;
    s.rot = ship.rot * 60;
    dvec2 normal = -starboard, origin = at;
    if (face && face->len > 0) {
        const double along = dot(at - face->root, face->along()), off = dot(at - face->root, face->normal);
        s.quay = along >= -arm && along <= face->len + arm && off >= ON_FENDERS && off <= NEAR_QUAY;
    }
    if (s.quay) {
        normal = face->normal, origin = face->root;
        s.side = dot(starboard, normal) > 0 ? -1 : 1;
        s.angle = std::asin(std::clamp(dot(ahead, normal), -1., 1.)) / DEG;
    }
    for (size_t i = 0; i < s.points.size(); ++i) {
        const dvec2 p = ahead * (arm * (1 - double(i))) + starboard * (s.side * ship.beam_m / 2);
        const dvec2 way = ship.vel() + turn * dvec2(p.y, -p.x);
        s.points[i] = {std::max(0., dot(at + p - origin, normal)), -dot(way, normal), dot(way, starboard)};
    }
    return s;
}

std::string DistanceCalls::call(const ManoeuvreSample& s, double t)
{
    if (!s.quay || t < next) return {};
    // The ends take turns at being nearer: he stays with one until the other clearly is.
    constexpr double CLEARLY = 3;  // m
    const size_t other = 2 - end;
    const size_t from = s.points[other].gap < s.points[end].gap - (trend == 2 ? 0 : CLEARLY) ? other : end;
    const auto& p = s.points[from];
    const long closing = std::lround(100 * p.speed);  // hundredths of a knot, as the card shows them
    const int metres = int(std::lround(p.gap)), way = closing > 3 ? 1 : closing < -3 ? -1 : 0;
    if (metres < 1 || p.gap >= CALLED_FROM) return {};
    const bool moved = std::abs(metres - gap) >= std::max(1, gap / 10);
    const bool turned = trend == 2 || way * trend < 0;  // a moment of rest is no news
    if (from == end && !turned && !moved) return {};
    end = from, gap = metres, trend = way, next = t + EVERY;
    constexpr const char* WAY[] = {"opening", "steady", "closing"};
    return fmt::format("{} {} m, {}", from == 0 ? "Forward" : "Aft", metres, WAY[way + 1]);
}
