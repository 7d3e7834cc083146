#include "scenes/ships/lettering.h"
#include "base/sim_math.h"
#include "engine/mesh/painted.h"
#include <algorithm>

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

// Decimetres each 20 cm, whole metres with an M; a figure's foot stands at its draught.
void draughts(Batch& b, const HullForm& h, double xl, double side)
{
    constexpr double SIZE = 0.1;
    double from = std::max(h.d - 2, 0.6), to = std::min(h.d + 4.8, h.D - 0.4);
    PaintedOn on = shell(h, xl, 0, side, 0.03);
    for (int dm = int(std::ceil(from * 5)) * 2; dm < to * 10; dm += 2) {
        double y = dm / 10.0, x = 0;
        if (dm % 10) {
            figure(b, on, {x, y}, SIZE, dm % 10);
            continue;
        }
        for (char c : std::to_string(dm / 10)) figure(b, on, {x, y}, SIZE * 1.6, c - '0'), x += 0.13;
        for (double leg : {0.0, 0.1}) patch(b, on, {x + leg, y}, {x + leg + 0.02, y + SIZE * 1.6}, SIZE);
        patch(b, on, {x + 0.04, y + SIZE * 0.8}, {x + 0.08, y + SIZE * 1.6}, SIZE);
    }
}

// The ring with its line through the water line, the deck line above, and the lines of the seasons forward of
// the ring: fresh water toward the stern, salt water toward the bow.
void load_line(Batch& b, const HullForm& h, double side)
{
    PaintedOn on = shell(h, 0, h.d, 1, 0.03);
    if (side < 0)
        on = [on](dvec2 p) {
            auto [q, n] = on(p);
            return std::pair(dvec3(-q.x, q.y, q.z), dvec3(-n.x, n.y, n.z));
        };
    constexpr int N = 24;
    for (int i = 0; i < N; ++i) {
        auto at = [&](int k, double r) {
            double a = 2 * SimMath::PI * k / N;
            return dvec2(std::cos(a), std::sin(a)) * r;
        };
        uint32_t v[4];
        int j = 0;
        for (dvec2 p : {at(i, 0.125), at(i, 0.15), at(i + 1, 0.15), at(i + 1, 0.125)}) {
            auto [q, n] = on(p);
            v[j++] = b.vtx(q, n);
        }
        b.quad_i(v[0], v[1], v[2], v[3]);
        note_height(b, v[0], 0.3);
    }
    patch(b, on, {-0.225, -0.025}, {0.225, 0}, 0.3);
    patch(b, on, {-0.15, h.fb() - 0.025}, {0.15, h.fb()}, 0.3);
    double low = -0.1 - 0.02 * h.d, step = h.d / 48;
    patch(b, on, {0.54, low}, {0.565, 2 * step}, 0.3);
    for (double y : {step, 0.0, -step, low}) patch(b, on, {0.565, y - 0.025}, {0.795, y}, 0.3);
    for (double y : {2 * step, step}) patch(b, on, {0.31, y - 0.025}, {0.54, y}, 0.3);
}

}

void paint(Batch& b, const HullForm& h, const HullMark& m)
{
    uint8_t key = b.key;
    b.key = Role::letters, b.col = m.color;
    if (m.kind == HullMark::text)
        paint(b, m.letters, m.capital, m.color, shell(h, m.xl, m.yk, m.side, 0.04));
    else if (m.kind == HullMark::draughts)
        draughts(b, h, m.xl, m.side);
    else
        load_line(b, h, m.side);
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
    for (double xl : {h.L * 0.465, 6.0, -h.L * 0.415})
        mark(s, s.fine, {HullMark::draughts, {}, xl, h.d, 0.1, 1, pale});
    mark(s, s.fine, {HullMark::load_line, {}, 0, h.d, 0, 1, pale});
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
