#include "sim/port/berths.h"
#include "base/hash.h"
#include "sim/port/port.h"
#include <algorithm>

namespace {

constexpr double END_MARGIN = 15;  // m of the face kept free at the pier's head
constexpr double CLEAR_BAND = 60;  // m of water off the face, beyond the ship's beam

double cross(dvec2 a, dvec2 b)
{
    return a.x * b.y - a.y * b.x;
}

double overall(double L)
{
    return 1.04 * L;
}

// Steps through a range, its end included when a step falls within a tenth of a metre of it.
template <class F> bool every_10_m(double from, double to, F ok)
{
    for (double v = from; v <= to + 0.1; v += 10)
        if (!ok(v)) return false;
    return true;
}

bool berth_clear(const PortWorld& port, const BerthFace& face, double x, double loa, double B, double need)
{
    dvec2 u = face.along();
    return every_10_m(x - loa / 2 - B, x + loa / 2 + B, [&](double along) {
        return every_10_m(2, CLEAR_BAND + B, [&](double out) {
            dvec2 p = face.root + u * along + face.normal * out;
            return port.depth_m(p) >= need && !port.is_land(p);
        });
    });
}

}

bool PierRect::holds(dvec2 m, double grown) const
{
    dvec2 r = m - c;
    return std::abs(r.x * along.x + r.y * along.y) < half_len + grown
        && std::abs(cross(r, along)) < half_w + grown;
}

std::optional<dvec2> PierRect::face(dvec2 m) const
{
    const dvec2 right = SimMath::right_of(along);
    const double ahead = glm::dot(m - c, along), aside = glm::dot(m - c, right);
    if (half_w - std::abs(aside) > half_len - std::abs(ahead)) return {};
    return aside < 0 ? -right : right;
}

dvec2 pier_axis(const Pier& p)
{
    return SimMath::vec_from_course(p.hdg, 1);
}

dvec2 pier_right(const Pier& p)
{
    dvec2 o = pier_axis(p);
    return {o.y, -o.x};
}

Polyline pier_corners(const Pier& p)
{
    dvec2 o = pier_axis(p) * (p.len / 2), a = pier_right(p) * (p.w / 2);
    return {p.c + o + a, p.c + o - a, p.c - o - a, p.c - o + a};
}

int crane_side_of(const PortData& d, const Pier& p)
{
    dvec2 o = pier_axis(p), a = pier_right(p);
    double sum = 0;
    for (auto& crane : structures_of<Crane>(d)) {
        dvec2 r = crane.c - p.c;
        double across = glm::dot(r, a);
        if (std::abs(across) < p.w && std::abs(glm::dot(r, o)) < 0.6 * p.len) sum += across;
    }
    return sum >= 0 ? 1 : -1;
}

// The 40 m nearest the root are never a berth. A free berth's ship lies 10 m towards the head.
static BerthFace face_of(const Pier& p, int side, int number)
{
    dvec2 o = pier_axis(p), n = pier_right(p) * double(side), off = p.c + n * (p.w / 2 + 2);
    return {off - o * (p.len / 2 - 40), off + o * (p.len / 2), off + o * (number ? 10.0 : 0.0), n,
        SimMath::norm360(p.hdg + 180), p.len - 40, number};
}

std::vector<BerthFace> free_berths(const PortData& d)
{
    std::vector<BerthFace> faces;
    int k = 0;
    for (auto& p : structures_of<Pier>(d))
        if (++k % 2) faces.push_back(face_of(p, crane_side_of(d, p), k));
    return faces;
}

std::vector<BerthFace> all_faces(const PortData& d)
{
    auto faces = free_berths(d);
    for (auto& p : structures_of<Pier>(d))
        for (int side : {1, -1}) faces.push_back(face_of(p, side, 0));
    return faces;
}

std::vector<MooredBerth> berth_list(const PortData& d, std::string_view id)
{
    std::vector<MooredBerth> berths;
    int k = 0;
    for (auto& p : structures_of<Pier>(d)) {
        if (++k % 2) continue;
        int side = crane_side_of(d, p);
        MooredBerth b;
        b.pier = k;
        b.L = std::clamp(p.len - 85, 150.0, 300.0);  // from 15 m inside the head to 70 m inside the root
        b.B = 0.181 * b.L;
        b.c = p.c + pier_axis(p) * (p.len / 2 - 15 - b.L / 2)
            + pier_right(p) * (side * (p.w / 2 + b.B / 2 + 1.8));  // 1.8 m of fenders
        b.bow_out = (fnv1a(id) + k) % 2;
        b.hdg = SimMath::norm360(p.hdg + (b.bow_out ? 0 : 180));
        b.side = b.bow_out ? -side : side;
        berths.push_back(b);
    }
    return berths;
}

double berth_stop_along(const PortWorld& port, const BerthFace& face, double L, double B, double draught)
{
    double loa = overall(L);
    double first = glm::dot(face.centre - face.root, face.along());
    double last = face.len - loa / 2 - END_MARGIN;
    for (double x = first; x <= last; x += 5)
        if (berth_clear(port, face, x, loa, B, draught + 1)) return x;
    return std::clamp(first, loa / 2, std::max(last, loa / 2));
}

bool berth_fits(const PortWorld& port, const BerthFace& face, double L, double B, double draught)
{
    double loa = overall(L), stop = berth_stop_along(port, face, L, B, draught);
    return stop - loa / 2 >= 0 && stop + loa / 2 + END_MARGIN <= face.len + 0.01
        && berth_clear(port, face, stop, loa, B, draught + 1);
}
