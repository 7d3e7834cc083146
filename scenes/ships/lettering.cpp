#include "scenes/ships/lettering.h"
#include "base/sim_math.h"
#include "engine/mesh/painted.h"
#include <algorithm>
#include <glm/geometric.hpp>

using glm::dvec2, glm::dvec3;

namespace {

// The ship's program needs the height of what is painted: uv2.x.
void note_height(Batch& b, size_t from, double height)
{
    for (Batch::Surf& s : b.surfs)
        if (s.key == Role::letters)
            for (size_t i = from; i < s.vertices.size(); ++i) s.vertices[i].uv2.x = float(height);
}

void paint(Batch& b, std::string_view text, double capital, Color c, const PaintedOn& on)
{
    uint8_t key = b.key;
    b.key = Role::letters, b.col = c;
    uint32_t first
        = paint(b, lettering({.weight = 700, .tracking = 0.04f}, text, b.coarse ? 1 : 2), capital, on);
    note_height(b, first, capital);
    b.key = key;
}

// A place on the shell. To starboard one reads toward the bow, to port toward the stern.
PaintedOn shell(const HullForm& h, double xl, double yk, double side, double lift)
{
    return [=, &h](dvec2 p) {
        double x = xl + side * p.x, y = yk + p.y;
        dvec3 n = h.nrm(x, y, side);
        return std::pair(h.pt(x, y, side) + n * lift, n);
    };
}

// Strokes of a figure one unit high and 0.6 wide, the uppermost first, then clockwise; the last in the
// middle.
constexpr std::string_view FIGURES[]
    = {"abcdef", "bc", "abdeg", "abcdg", "bcfg", "acdfg", "acdefg", "abc", "abcdefg", "abcdfg"};
struct Stroke {
    dvec2 from, to;
};
constexpr Stroke STROKES[] = {
    {{0, 0.86}, {0.6, 1}},
    {{0.46, 0.43}, {0.6, 1}},
    {{0.46, 0}, {0.6, 0.57}},
    {{0, 0}, {0.6, 0.14}},
    {{0, 0}, {0.14, 0.57}},
    {{0, 0.43}, {0.14, 1}},
    {{0, 0.43}, {0.6, 0.57}},
};

// A stroke of something that is `size` high.
void patch(Batch& b, const PaintedOn& on, dvec2 from, dvec2 to, double size)
{
    uint32_t v[4];
    const dvec2 corners[] = {from, {to.x, from.y}, to, {from.x, to.y}};
    for (int i = 0; i < 4; ++i) {
        auto [p, n] = on(corners[i]);
        v[i] = b.vtx(p, n);
    }
    b.quad_i(v[0], v[1], v[2], v[3]);
    note_height(b, v[0], size);
}

void figure(Batch& b, const PaintedOn& on, dvec2 at, double size, int digit)
{
    for (char c : FIGURES[digit])
        patch(b, on, at + STROKES[c - 'a'].from * size, at + STROKES[c - 'a'].to * size, size);
}

// Lines `wide` m across from point to point.
void strokes(Batch& b, const PaintedOn& on, std::initializer_list<dvec2> points, double wide, double size)
{
    for (auto p = points.begin(); p + 1 != points.end(); ++p) {
        const dvec2 way = glm::normalize(p[1] - p[0]) * wide / 2.0, aside{-way.y, way.x};
        uint32_t v[4];
        int i = 0;
        for (dvec2 corner :
            {p[0] - way - aside, p[1] + way - aside, p[1] + way + aside, p[0] - way + aside}) {
            auto [q, n] = on(corner);
            v[i++] = b.vtx(q, n);
        }
        b.quad_i(v[0], v[1], v[2], v[3]);
        note_height(b, v[0], size);
    }
}

void ring(Batch& b, const PaintedOn& on, double inner, double outer, int n, double size)
{
    for (int i = 0; i < n; ++i) {
        auto at = [&](int k, double r) {
            double a = 2 * SimMath::PI * k / n;
            return dvec2(std::cos(a), std::sin(a)) * r;
        };
        uint32_t v[4];
        int j = 0;
        for (dvec2 p : {at(i, inner), at(i, outer), at(i + 1, outer), at(i + 1, inner)}) {
            auto [q, nm] = on(p);
            v[j++] = b.vtx(q, nm);
        }
        b.quad_i(v[0], v[1], v[2], v[3]);
        note_height(b, v[0], size);
    }
}

// Signs for tugs and boats, a metre or two high, about their middle. `forward`: x toward the bow on both
// sides.
void bulb(Batch& b, const PaintedOn& forward)
{
    strokes(b, forward,
        {{-0.11, 0.68}, {-0.11, -0.16}, {0.09, -0.2}, {0.23, -0.29}, {0.285, -0.45}, {0.23, -0.61},
            {0.09, -0.7}, {-0.23, -0.74}},
        0.06, 1);
}

void thruster(Batch& b, const PaintedOn& on)
{
    ring(b, on, 0.51, 0.59, 24, 1);
    strokes(b, on, {{-0.41, 0}, {0.41, 0}}, 0.07, 1), strokes(b, on, {{0, -0.37}, {0, 0.37}}, 0.08, 1);
    for (double s : {-1.0, 1.0}) {
        strokes(b, on, {{0.27 * s, 0.13}, {0.41 * s, 0}, {0.27 * s, -0.13}}, 0.07, 1);
        strokes(b, on, {{-0.11, 0.32 * s}, {0.11, 0.15 * s}}, 0.06, 1);
    }
}

void pilot(Batch& b, const PaintedOn& on)
{
    constexpr double SEEN = 0.35;  // its lines are thin, and one often looks down along the side
    strokes(b, on, {{-1.02, -1.02}, {1.02, -1.02}, {1.02, 1.02}, {-1.02, 1.02}, {-1.02, -1.02}}, 0.08, SEEN);
    paint(b, "PILOT", 0.33, b.col, [&](dvec2 p) { return on(p + dvec2(0, 0.55)); });
    for (double x : {-0.29, 0.29}) strokes(b, on, {{x, 0.4}, {x, -0.93}}, 0.07, SEEN);
    for (int k = 0; k < 8; ++k)
        strokes(b, on, {{-0.29, 0.29 - 0.167 * k}, {0.29, 0.29 - 0.167 * k}}, 0.06, SEEN);
}

// Decimetres each 20 cm, whole metres with an M; a figure's foot stands at its draught, and it is 10 cm high.
// `low`: as far down as she can float.
void draughts(Batch& b, const HullForm& h, double xl, double side, double low)
{
    constexpr double SIZE = 0.1;
    double from = std::max(low, 0.6), to = std::min(h.d + 4.8, h.D - 0.4);
    PaintedOn on = shell(h, xl, 0, side, 0.03);
    for (int dm = int(std::ceil(from * 5)) * 2; dm < to * 10; dm += 2) {
        double y = dm / 10.0, x = 0;
        if (dm % 10) {
            figure(b, on, {x, y}, SIZE, dm % 10);
            continue;
        }
        for (char c : std::to_string(dm / 10)) figure(b, on, {x, y}, SIZE, c - '0'), x += 0.085;
        for (double leg : {0.0, 0.066}) patch(b, on, {x + leg, y}, {x + leg + 0.014, y + SIZE}, SIZE);
        patch(b, on, {x + 0.026, y + SIZE * 0.45}, {x + 0.054, y + SIZE}, SIZE);
    }
}

// The ring with its line through the water line, the deck line above, and the lines of the seasons forward of
// the ring: fresh water toward the stern, salt water toward the bow.
void load_line(Batch& b, const HullForm& h, double side)
{
    constexpr double LINE
        = 0.12;  // its lines are thin: from where this is too low to be seen, they would break up
    PaintedOn on = shell(h, 0, h.d, 1, 0.03);
    if (side < 0)
        on = [on](dvec2 p) {
            auto [q, n] = on(p);
            return std::pair(dvec3(-q.x, q.y, q.z), dvec3(-n.x, n.y, n.z));
        };
    ring(b, on, 0.125, 0.15, 24, LINE);
    patch(b, on, {-0.225, -0.025}, {0.225, 0}, LINE);
    patch(b, on, {-0.15, h.fb() - 0.025}, {0.15, h.fb()}, LINE);
    const double step = h.d / 48,
                 low = h.L < 100 ? -0.05 - step : -step;  // small ships: winter in the North Atlantic
    patch(b, on, {0.54, low - 0.025}, {0.565, 2 * step}, LINE);
    for (double y : {step, 0.0, -step, low}) patch(b, on, {0.565, y - 0.025}, {0.795, y}, LINE);
    for (double y : {2 * step, step}) patch(b, on, {0.31, y - 0.025}, {0.54, y}, LINE);
}

}

void paint(Batch& b, const HullForm& h, const HullMark& m)
{
    uint8_t key = b.key;
    b.key = Role::letters, b.col = m.color;
    if (m.kind == HullMark::text)
        paint(b, m.letters, m.capital, m.color, shell(h, m.xl, m.yk, m.side, 0.04));
    else if (m.kind == HullMark::draughts)
        draughts(b, h, m.xl, m.side, m.yk);
    else if (m.kind == HullMark::load_line)
        load_line(b, h, m.side);
    else if (m.kind == HullMark::bulb)
        bulb(b, [on = shell(h, m.xl, m.yk, m.side, 0.04), &m](dvec2 p) { return on({p.x * m.side, p.y}); });
    else
        (m.kind == HullMark::thruster ? thruster : pilot)(b, shell(h, m.xl, m.yk, m.side, 0.04));
    b.key = key;
}

static void mark(Slipway& s, Batch& b, HullMark m)
{
    for (double side : {1.0, -1.0}) {
        m.side = side, paint(b, s.model.hull, m);
        s.model.marks.push_back(m);
    }
}

void hull_text(Slipway& s, std::string_view text, double xl, double yk, double capital, Color c)
{
    if (!text.empty()) mark(s, s.fittings, {HullMark::text, std::string(text), xl, yk, capital, 1, c});
}

void wall_text(Batch& b, std::string_view text, const Pose& pose, double capital, Color c)
{
    if (!text.empty()) paint(b, text, capital, c, on_wall(pose));
}

void hull_marks(Slipway& s)
{
    const HullForm& h = s.model.hull;
    const Color pale{0.94f, 0.94f, 0.92f};
    const bool own = s.order.own;
    const double low = own ? 1 : h.d - 2;
    for (double xl : {h.L * 0.465, 6.0, -h.L * 0.415})
        mark(s, s.fine, {HullMark::draughts, {}, xl, low, 0.1, 1, pale});
    mark(s, s.fine, {HullMark::load_line, {}, 0, h.d, 0, 1, pale});
    if (!own) return;
    const double step = h.d / 48;
    for (auto [letters, x, y] : {std::tuple("T", 0.74, step), {"S", 0.74, 0.0}, {"W", 0.74, -step},
             {"TF", 0.38, 2 * step}, {"F", 0.35, step}})
        mark(s, s.fine, {HullMark::text, letters, x, h.d + y + 0.015, 0.115, 1, pale});
    if (h.bulb_len > 0) mark(s, s.fine, {HullMark::bulb, {}, h.L / 2 - 5.5, h.d + 2.4, 0, 1, pale});
    if (s.order.type == ShipType::container)
        mark(s, s.fine, {HullMark::thruster, {}, h.L / 2 - 13, h.d + 2.4, 0, 1, pale});
    mark(s, s.fine, {HullMark::pilot, {}, -10, h.D - 2.4, 0, 1, pale});
}

void hold_number(Batch& b, dvec3 centre, int number)
{
    uint8_t key = b.key;
    b.key = Role::letters, b.col = hex(0xe2e2ce);
    figure(
        b, [&](dvec2 p) { return std::pair(centre + dvec3(p.x, 0, -p.y), dvec3(0, 1, 0)); }, {-0.38, -0.64},
        1.28, number);
    b.key = key;
}
