/*
 * Assembles a sailing yacht: hull, cabin, cockpit, rig and lights. yacht() lays the keel first,
 * since the lines need the stern it yields, then sets cabin, mast and boom as shares of the length
 * and hands them on. Lines gives plating, toe rail and lifelines one shape, and Rig gives spars
 * and sails common points. The sails become parts of their own, each with a pivot. Batches keep
 * colour and role, so a function that switches the role sets it back to paint.
 */
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/traffic/small_craft.h"
#include <algorithm>
#include <cmath>

using glm::dvec3;
using namespace Palette;

namespace {

constexpr Color GELCOAT{0.94f, 0.94f, 0.92f}, SPAR{0.8f, 0.81f, 0.82f}, WIRE{0.15f, 0.15f, 0.16f},
    SAIL{0.93f, 0.92f, 0.88f}, TEAK{0.62f, 0.5f, 0.34f};

// Sharp at the stem, broadest abaft the mast, drawn in toward the transom; her deck's edge rises to both
// ends. s: 0 at the transom, 1 at the stem.
struct Lines {
    double L, B, fb, stern;

    // Two arcs meet at s = 0.42 with value 1 and no slope, as long as entry is above 1, so no
    // knuckle shows. With transom 0.7, s = 0.21 gives 1 - 0.3 * 0.25 = 0.925; with entry 2, s =
    // 0.71 gives 0.75. Beyond s = 1 the breadth would turn negative.
    static double plan(double s, double transom, double entry)  // share of the half-beam
    {
        constexpr double BROADEST = 0.42;
        if (s < BROADEST) return 1 - (1 - transom) * SimMath::square(1 - s / BROADEST);
        return 1 - std::pow((s - BROADEST) / (1 - BROADEST), entry);
    }
    double sheer(double s) const
    {
        constexpr double LOWEST = 0.35;
        // Both branches are 0 at s = 0.35. For L = 12 the edge rises 0.46 m to the stem and 0.14 m
        // to the transom.
        double up = s > LOWEST ? 0.038 * SimMath::square((s - LOWEST) / (1 - LOWEST))
                               : 0.012 * SimMath::square(1 - s / LOWEST);
        return fb + up * L;
    }

    // From the deck's edge by the strake under it and the topsides to the waterline, the bilge and the keel
    static constexpr int ROWS = 8;
    dvec3 at(double s, int row) const
    {
        struct Row {
            double breadth, transom, entry, fore,
                aft;  // fore, aft: m a metre of length from stem and transom
        };
        constexpr Row rows[ROWS]
            = {{1, 0.7, 2, 0, 0}, {1, 0.7, 2, 0.004, 0.001}, {0.985, 0.66, 1.9, 0.025, 0.006},
                {0.93, 0.56, 1.7, 0.055, 0.014}, {0.91, 0.52, 1.65, 0.062, 0.016},
                {0.89, 0.48, 1.6, 0.068, 0.018}, {0.55, 0.25, 1.5, 0.11, 0.06}, {0.01, 0.01, 1.5, 0.15, 0.1}};
        const Row& r = rows[row];
        // The upper three rows follow the sheer, the others lie level. 0.55 * deck has to stay
        // above 0.16, or the rows would cross.
        const double deck = sheer(s),
                     heights[ROWS]
            = {deck, deck - 0.12, 0.55 * deck, 0.16, 0.07, -0.05, -0.028 * L, -0.04 * L};
        // s is a share of each row's own length, since every row has its own ends: the keel runs
        // from 0.1 L ahead of the stern to 0.15 L abaft the stem.
        return {B / 2 * r.breadth * plan(s, r.transom, r.entry), heights[row],
            std::lerp(stern - r.aft * L, -L / 2 + r.fore * L, s)};
    }
    dvec3 edge(double s, double side, double in = 0) const
    {
        dvec3 p = at(s, 0);
        // Near the stem the inset can exceed the half-breadth; stopping at 0 keeps the two sides
        // from crossing.
        return {side * std::max(p.x - in, 0.0), p.y, p.z};
    }
};

void hull(Trader& t, const Lines& l)
{
    const Color side = t.paint.hull, strake = side.r > 0.5f ? NAVY : GELCOAT,
                boot = side.r > 0.5f ? NAVY : GELCOAT;
    const Color bands[Lines::ROWS - 1] = {strake, side, side, boot, ANTIFOUL, ANTIFOUL, ANTIFOUL};
    plank(t.s, bands, t.deck, [&](double s, int row) { return l.at(s, row); });
    Batch& f = t.s.fittings;
    f.col = ANTIFOUL, f.box({0, -0.07 * t.L, 0.02 * t.L}, {0.25, 0.07 * t.L, 0.14 * t.L});  // keel and rudder
    f.box({0, -0.05 * t.L, t.stern - 0.1 * t.L}, {0.08, 0.08 * t.L, 0.04 * t.L});
    f.col = TEAK;  // toe rail
    constexpr int PIECES = 24;
    for (double u : {-1.0, 1.0})
        for (int i = 0; i < PIECES; ++i)
            f.bar(l.edge(double(i) / PIECES, u, 0.03) + dvec3(0, 0.03, 0),
                l.edge(double(i + 1) / PIECES, u, 0.03) + dvec3(0, 0.03, 0), 0.06);
}

// Two wires on thin stanchions, between a pulpit at the bow and one at the stern.
void lifelines(Trader& t, const Lines& l)
{
    Batch& w = t.s.lines;
    constexpr double HIGH = 0.62, IN = 0.07;  // m
    const dvec3 up{0, HIGH, 0}, half = 0.52 * up;
    const double last = 0.9, step = 1.9 / t.L;
    auto tube = [&](dvec3 a, dvec3 b) { w.col = SPAR, w.line(a, b, 0.03); };
    for (double side : {-1.0, 1.0}) {
        // Rounded down, so the gaps are 1.9 m or more: L = 12 gives 5.68, hence 5 gaps of 2.16 m
        // and 6 stanchions a side. L has to be at least 2.12 m, since foot() divides by n.
        const int n = int(last / step);
        auto foot = [&](int i) { return l.edge(0.01 + last * i / n, side, IN); };
        for (int i = 0; i <= n; ++i) {
            tube(foot(i), foot(i) + up);
            // tube() has left the colour at SPAR, so the wires set theirs after each stanchion.
            w.col = {0.55f, 0.56f, 0.57f};
            if (i < n)
                for (dvec3 high : {up, half}) w.line(foot(i) + high, foot(i + 1) + high, 0.012);
        }
        const dvec3 bow = l.edge(0.985, side, 0) + dvec3(0.12 * side, 0, 0);
        // Each side draws half of the pulpit, to a point on the centreline 0.1 m further forward,
        // where the halves meet.
        tube(foot(n) + up, bow + up), tube(bow + up, bow * dvec3(0, 1, 1) + up - dvec3(0, 0, 0.1));
        tube(foot(n) + half, bow + half), tube(bow, bow + up);
        const dvec3 quarter = foot(0);
        tube(quarter + up, quarter * dvec3(0.25, 1, 1) + up),
            tube(quarter + half, quarter * dvec3(0.25, 1, 1) + half);
    }
}

void cabin(Trader& t, double front, double back)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    double fb = t.fb, middle = (front + back) / 2, half = (back - front) / 2;
    int n = t.s.order.far ? 1 : 4;
    b.col = GELCOAT;
    b.loft(std::array{rrect(0, fb, middle, 0.3 * t.B, half, 0.5, 0, n),
               rrect(0, fb + 0.5, middle + 0.1, 0.27 * t.B, half - 0.2, 0.5, 0, n),
               rrect(0, fb + 0.55, middle + 0.1, 0.25 * t.B, half - 0.3, 0.45, 0, n)},
        false, true);
    // The cabin's side leans inward: at fb + 0.3 it stands at 0.3 - 0.03 * 0.6 = 0.282 of the
    // beam, so 0.287 sets the panes just outside it.
    for (double side : {-1.0, 1.0})
        for (double u : {0.25, 0.5, 0.75})
            t.s.windows.window(
                {0.287 * t.B * side, fb + 0.3, front + 2 * half * u}, {0.06, 0.16, 0.45}, false);
    f.key = Role::glass, f.col = GLASS, f.box({0, fb + 0.57, front + 1.1}, {0.5, 0.05, 0.5});
    f.key = Role::paint;
    for (double side : {-1.0, 1.0}) {  // hand rails on the coachroof
        f.col = TEAK, f.box({0.2 * t.B * side, fb + 0.6, middle + 0.2}, {0.05, 0.05, 1.4 * half});
    }
}

void cockpit(Trader& t, double from)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    double fb = t.fb, length = 0.18 * t.L, z = from + 0.1 * t.L;
    for (double side : {-1.0, 1.0}) {
        double x = 0.27 * t.B * side;
        b.col = GELCOAT, b.bbox({x, fb + 0.25, z}, {0.28, 0.5, length}, 0.08);
        f.col = TEAK, f.box({x - 0.3 * side, fb + 0.3, z}, {0.4, 0.06, length - 0.3});
        f.key = Role::metal, f.col = SPAR;  // sheet winch
        f.cyl({x, fb + 0.5, z - 0.2 * length}, {x, fb + 0.68, z - 0.2 * length}, 0.1, 0.07, 10);
        f.key = Role::paint;
    }
    f.key = Role::deck, f.col = TEAK, f.box({0, fb + 0.12, z}, {0.48 * t.B, 0.16, 0.16 * t.L});
    f.key = Role::paint;
    const dvec3 wheel{0, fb + 0.95, z + 0.28 * length};
    f.col = GELCOAT, f.cyl({0, fb + 0.2, wheel.z - 0.15}, {0, fb + 1, wheel.z - 0.15}, 0.1, 0.08, 8);
    f.col = SPAR, f.torus(wheel, {0, 0, 1}, 0.45, 0.02, 20, 4);
    // Three bars through the hub, 60 degrees apart, make six spokes.
    for (int i = 0; i < 3; ++i) {
        dvec3 r = turn_z(i * 1.0472) * dvec3(0.45, 0, 0);
        f.bar(wheel - r, wheel + r, 0.02);
    }
    // The helmsman, who keeps the lookout.
    const dvec3 man{0.1, fb + 0.2, wheel.z + 0.4};
    f.col = hex(0x25303c), f.cyl(man, man + dvec3(0, 0.85, 0), 0.16, 0.18, 8);
    f.col = hex(0xc23a22), f.cyl(man + dvec3(0, 0.8, 0), man + dvec3(0, 1.45, 0), 0.22, 0.18, 8);
    f.bar(man + dvec3(-0.2, 1.3, 0), wheel + dvec3(-0.3, 0.3, 0.05), 0.09);
    f.bar(man + dvec3(0.2, 1.3, 0), wheel + dvec3(0.3, 0.3, 0.05), 0.09);
    f.col = hex(0xc99877), f.ball(man + dvec3(0, 1.62, 0), 0.12, 8, 6);
    f.col = WHITE, f.ball(man + dvec3(0, 1.65, 0.01), 0.125, 8, 4, 0);
}

// Points that wires, spars and cloth share, so that they meet. x is 0 in all three vectors, and
// sails() relies on that for the stay's axes.
struct Rig {
    double mast, top;  // z, y
    dvec3 boom_end, stemhead, hounds;
};

void spars(Trader& t, const Rig& r)
{
    Batch &b = t.s.structure, &w = t.s.lines;
    double fb = t.fb;
    // The mast starts at the height of the coachroof's edge, not at the deck. Its boom is drawn in
    // sails(), since it swings with the mainsail.
    b.col = SPAR, t.s.pole({0, fb + 0.5, r.mast}, {0, r.top, r.mast}, 0.11, 0.07, 8);
    double spreader = fb + 0.5 * (r.top - fb);
    w.col = WIRE, w.line(r.stemhead, r.hounds, 0.02);
    w.line({0, r.top, r.mast}, {0, fb + 0.7, t.stern - 0.2}, 0.02);
    for (double side : {-1.0, 1.0}) {
        const dvec3 chainplate{0.42 * t.B * side, fb, r.mast + 0.3},
            end{0.28 * t.B * side, spreader, r.mast + 0.15};
        w.line(chainplate, end, 0.02), w.line(end, r.hounds, 0.02);
        b.bar({0, spreader, r.mast}, end, 0.05);
    }
}

// Cloth, seen from both sides. `at(u, v)`: u from luff to leech, v from foot to head.
template <class At> void sail(Batch& b, int n, At at)
{
    b.key = Role::canvas, b.col = SAIL;
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
            double u0 = double(i) / n, u1 = double(i + 1) / n, v0 = double(j) / n, v1 = double(j + 1) / n;
            for (double facing : {-1.0, 1.0})
                b.quad(at(u0, v0), at(u1, v0), at(u1, v1), at(u0, v1), {facing, 0, 0});
        }
    // This marks all canvas in the batch, so each sail gets a batch of its own; the boom follows
    // later, in paint, and stays opaque.
    for (Batch::Surf& s : b.surfs)
        if (s.key == Role::canvas)
            for (Vertex& v : s.vertices) v.uv2.x = 1;  // light shines through
    b.key = Role::paint;
}

// Mainsail with its boom, and jib: each turns about its luff, and hangs there twice, first with its belly to
// port, then to starboard.
void sails(Trader& t, const Rig& r)
{
    const int n = t.s.order.far ? 2 : 7;
    auto hoist = [&](const Pose& luff, dvec3 tack, dvec3 head, dvec3 clew, double roach, double belly) {
        for (double lee : {-1.0, 1.0}) {
            Batch b;
            // Points come in the ship's axes and are stored relative to the luff; the same pose
            // becomes the part's pivot below.
            b.uvs = 1, b.coarse = t.s.order.far, b.xf = inverse(luff);
            sail(b, n, [=](double u, double v) {
                const dvec3 leech = mix(clew, head, v) + dvec3(0, 0, roach * 4 * v * (1 - v));
                // The belly vanishes at luff, leech and head. It is deepest at u = 0.5, v = 0.3,
                // with 0.7 * 0.7 = 0.49 of `belly`: 0.21 m for the mainsail when L = 12.
                return mix(mix(tack, head, v), leech, u)
                    + dvec3(lee * belly * 4 * u * (1 - u) * (1 - v) * (0.4 + v), 0, 0);
            });
            // Roach above 0 stands for the mainsail here; a jib given roach would get a boom as
            // well.
            if (roach > 0) b.col = SPAR, b.cyl({0, t.fb + 1.9, r.mast}, r.boom_end, 0.08, 0.07, 8);
            t.s.add(PartId::sails, b, luff.position).pivot = luff;
        }
    };
    const dvec3 stay = normalize(r.hounds - r.stemhead), across{1, 0, 0};
    hoist({glm::dmat3(1), {0, 0, r.mast}}, {0, t.fb + 2.05, r.mast + 0.15}, {0, r.top - 0.6, r.mast + 0.1},
        r.boom_end + dvec3(0, 0.15, -0.2), 0.03 * t.L, 0.035 * t.L);
    // The frame's y axis lies along the stay, so that the jib can turn about it. `across` is at
    // right angles to the stay, as both its ends lie at x = 0, and the frame is a pure rotation.
    hoist({{across, stay, cross(across, stay)}, r.stemhead}, r.stemhead + dvec3(0, 0.25, 0.2),
        mix(r.stemhead, r.hounds, 0.92), {0, t.fb + 1, r.mast + 0.05 * t.L}, 0, 0.03 * t.L);
}

}

void yacht(Slipway& s, Fittings& gear)
{
    constexpr int LIVERIES[] = {4, 0, 3};
    HullForm form = form_of(s, Trader::fine);
    // Both heights are set before the keel is laid, which takes the form as input.
    form.fc_h = 0, form.bw_h = 0.05;
    Trader t = lay_own_keel(s, gear, form, TEAK, LIVERIES[s.order.seed % 3]);
    const Lines lines{s.L, s.B, s.fb, t.stern};
    hull(t, lines);
    double L = t.L, fb = t.fb, front = -0.16 * L, back = 0.14 * L, mast = -0.14 * L, top = fb + 1.25 * L;
    cabin(t, front, back), cockpit(t, back);
    const Rig rig{mast, top, {0, fb + 1.9, mast + 0.38 * L}, lines.edge(1, 0) + dvec3(0, 0.1, 0.25),
        {0, fb + 0.86 * (top - fb), mast}};
    spars(t, rig), sails(t, rig);
    lifelines(t, lines);
    // Her anchor hangs over a roller at the stem.
    const dvec3 roller = lines.edge(1, 0) + dvec3(0, 0.04, 0.05);
    s.fittings.col = SPAR, s.fittings.box(roller + dvec3(0, 0.03, 0.15), {0.12, 0.08, 0.6});
    s.fittings.col = MACH, s.fittings.bar(roller + dvec3(0, -0.3, -0.12), roller + dvec3(0, 0.08, 0.5), 0.05);
    s.fittings.box(roller + dvec3(0, -0.32, -0.06), {0.36, 0.05, 0.22}, turn_x(0.7));
    s.model.hawse
        = Hawse{.xl = L / 2 - 0.3, .yk = s.D + 0.2, .deck = roller, .gypsy = roller + dvec3(0, 0, 1)};

    dvec3 side = small_sidelights(s, {0.22 * t.B, fb + 0.95, -0.42 * L}, lines.sheer(0.9));
    s.fittings.col = ENAMEL, s.fittings.box({0, fb + 0.75, t.stern - 0.38}, {0.12, 0.12, 0.1});
    // The lantern hangs at 0.45 of the rig's height, just under the spreaders at 0.5; the 2.6 m
    // minimum takes over below a length of about 4.6 m.
    LightRef r = one_mast(
        t, {0, fb + std::max(2.6, 0.45 * (top - fb)), mast - 0.15}, side, {0, fb + 0.75, t.stern - 0.3});
    // Set after one_mast(), because the masthead is far above the lantern, and before the lights
    // go to the model.
    r.mast_top = dvec3(0, top, mast);
    s.model.lights = r;
    s.model.house = {.front = front, .deck_y = fb, .tier_height = 0.55, .bridge_y = fb};
}
