/*
 * Draws an enclosed lifeboat with everything on her, either for free fall or hanging in davits
 * with a boarding platform. enclosed_boat() points three of the ship's batches at the boat's
 * frame, and the helpers then work in her own metres: bow towards -z, gunwale near y = 0, and k =
 * ±1 for the side. The shell is lofted from one table of sections; most fittings have fixed places
 * that were matched to it by number. The helpers leave poses and keys as they found them, and the
 * batches get their old poses back at the end because the rest of the ship shares them.
 */
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/boats.h"
#include "scenes/ships/lettering.h"
#include <glm/geometric.hpp>

using glm::dvec3, glm::dmat3;
using SimMath::smoothstep, SimMath::PI;

namespace {

constexpr Color FRP = hex(0xeb5215), SHELL = hex(0xca3b0e), EDGE = hex(0xa63810), SEAL = hex(0x191f23),
                INOX = hex(0x96a5a6), TAPE = hex(0xe0e6d6), LENS = hex(0x203b4a), FALL = hex(0x343b3c),
                FLAME = hex(0xff8431), STEEL = hex(0xd8dcd6), PAD = hex(0x536460);

// clang-format off
struct Section { double z, w, h, y, keel; };  // w: half-breadth at the gunwale y; h: canopy above it
// From bow to stern, 8.5 m in all. `keel` is a height like y, not a depth below it, while h counts
// from y. The sections at -1.45 and 1.55 are equal, so the boat is straight-sided for 3 m between
// them.
constexpr Section SECTIONS[] = {
    {-4.25, 0.055, 0.35, 0.30,  -0.16}, {-4.14, 0.34, 0.49, 0.23, -0.44}, {-3.90, 0.66, 0.63, 0.14, -0.76},
    {-3.55, 0.96,  0.77, 0.072, -0.99}, {-3.18, 1.18, 0.96, 0.03, -1.13}, {-2.68, 1.38, 1.14, 0.01, -1.23},
    {-2.15, 1.45,  1.22, 0,     -1.29}, {-1.45, 1.45, 1.22, 0,    -1.30}, { 1.55, 1.45, 1.22, 0,    -1.30},
    { 2.36, 1.45,  1.22, 0,     -1.28}, { 2.95, 1.41, 1.16, 0.01, -1.22}, { 3.56, 1.32, 1.02, 0.035, -1.08},
    { 4.07, 1.16,  0.88, 0.065, -0.94}, { 4.22, 1.04, 0.84, 0.074, -0.88}, { 4.25, 0.93, 0.83, 0.08, -0.86},
};
// clang-format on

// Half outlines from the middle outward: a share of the half-breadth, then a height.
Ring bottom(const Section& s, double side)
{
    Ring r;
    // Negative, as the keel lies below the gunwale: a share of 1 gives the keel and 0 the gunwale.
    // Amidships the pair {0.69, 0.73} becomes x = 1.0, y = -0.95.
    double u = s.w * side, dd = s.keel - s.y;
    for (auto [x, y] : std::initializer_list<std::pair<double, double>>{
             {0.045, 1}, {0.11, 0.986}, {0.69, 0.73}, {0.78, 0.67}, {0.8, 0.635}, {0.974, 0.18}})
        r.push_back({x * u, s.y + y * dd, s.z});
    // The strake below the gunwale keeps its 0.055 m at each section instead of shrinking with the
    // depth.
    r.push_back({u, s.y - 0.055, s.z}), r.push_back({u, s.y, s.z});
    return r;
}
// Here a share of 1 is the roof and 0 the gunwale. It comes down at 0.976 of the half-breadth, a
// little inside the hull; belt() covers the step.
Ring canopy(const Section& s, double side)
{
    Ring r;
    for (auto [x, y] : std::initializer_list<std::pair<double, double>>{{0.17, 1}, {0.48, 0.993},
             {0.62, 0.965}, {0.7, 0.9}, {0.755, 0.8}, {0.966, 0.115}, {0.976, 0.042}, {0.976, 0}})
        r.push_back({x * s.w * side, s.y + y * s.h, s.z});
    return r;
}
// Here k is the side, -1 or 1, and turns the fixed offsets as well as the breadth. Both ends lie
// at 0.96 of the breadth, so the band's edges are buried in the shell.
Ring belt(const Section& s, double k)
{
    double u = s.w * k, y = s.y, z = s.z;
    return {{0.96 * u, y + 0.094, z}, {u + 0.026 * k, y + 0.091, z}, {u + 0.056 * k, y + 0.054, z},
        {u + 0.056 * k, y - 0.06, z}, {u + 0.032 * k, y - 0.106, z}, {0.96 * u, y - 0.106, z}};
}

// Joins the two halves of each section into one ring: port as it comes, then starboard backwards,
// so that the outline runs round without crossing itself. `half` must give the same number of
// points for each section, as the loft ties ring to ring.
void skin(Batch& b, Ring (*half)(const Section&, double))
{
    std::vector<Ring> rings;
    for (const Section& s : SECTIONS) {
        Ring port = half(s, -1), starboard = half(s, 1);
        port.insert(port.end(), starboard.rbegin(), starboard.rend());
        rings.push_back(std::move(port));
    }
    b.loft(rings, true, true);
}

// Dirt gathers along the gunwale and under the cupola.
void shade(Batch& b, size_t from)
{
    // The batch holds vertices already placed on the ship. Taking them back into the boat's frame
    // lets the dirt sit at the same spots wherever she hangs.
    Pose back = inverse(b.xf);
    for (Batch::Surf& s : b.surfs) {
        if (s.key != Role::paint) continue;
        for (size_t i = from; i < s.vertices.size(); ++i) {
            dvec3 q = back * dvec3(s.vertices[i].position);
            // Full up to 0.09 above the gunwale and gone at 0.27; halfway, at 0.18, it darkens by
            // 0.115.
            double rim = 1 - smoothstep(0.09, 0.27, q.y);
            // Centred on z = 1.56, between the two places a cupola may have, and only high on the
            // canopy. It starts at y = 0.84, far above where `rim` ends, so the two never add up.
            double brow = (1 - smoothstep(0.55, 1.42, std::abs(q.z - 1.56))) * smoothstep(0.84, 1.17, q.y);
            double worn = 0.04 * std::abs(std::sin(4 * q.z + 1.4 * q.y));
            // Replaces the colour instead of tinting it, and always starts from FRP. That is why
            // `from` has to leave out the hull, which is painted before.
            s.vertices[i].color = rgba8(FRP.dark(1 - 0.23 * rim - 0.16 * brow - worn));
        }
    }
}

// The number of painted vertices so far, or 0 if nothing is painted yet. Taken before a part is
// added, it tells shade() where that part begins.
size_t painted(const Batch& b)
{
    for (const Batch::Surf& s : b.surfs)
        if (s.key == Role::paint) return s.vertices.size();
    return 0;
}

void cupola(Batch& s, Batch& x, double cz)
{
    s.col = EDGE, s.bbox({0, 1.19, cz}, {1.62, 0.18, 1.65}, 0.05);
    s.col = FRP, s.bbox({0, 1.37, cz}, {1.53, 0.35, 1.56}, 0.06);
    s.col = FALL, s.bbox({0, 1.735, cz}, {1.39, 0.52, 1.43}, 0.04);
    for (int face = 0; face < 4; ++face) {
        dmat3 turned = yaw(90 * face);
        Pose before = s.xf;
        // Each face starts again from `before`, so the quarter turns don't add up. Within the loop
        // the origin is the cupola's middle and the face lies towards +z. Both batches take their
        // pose from s, so they must share one on entry.
        s.xf = x.xf = before * Pose{turned, {0, 0, cz}};
        for (double u : {-0.289, 0.289}) {
            s.key = Role::glass, s.col = LENS, s.box({u, 1.735, 0.719}, {0.535, 0.39, 0.034});
            // Back to paint at once, since the pillars that follow use the same batch.
            s.key = Role::paint;
            x.col = hex(0x698798), x.box({u, 1.85, 0.739}, {0.5, 0.02, 0.013});
        }
        s.col = FRP;
        for (double u : {-0.6, 0.6}) s.bar({u, 1.47, 0.61}, {u, 2, 0.61}, 0.16);
        s.bar({0, 1.5, 0.726}, {0, 1.98, 0.726}, 0.055);
        s.xf = x.xf = before;
    }
    s.col = EDGE, s.bbox({0, 1.994, cz}, {1.59, 0.09, 1.61}, 0.03);
    s.col = FRP, s.bbox({0, 2.063, cz}, {1.65, 0.132, 1.68}, 0.05);
    x.col = TAPE;
    // Two strips crossed on the roof. Its top is at 2.129 and theirs at about 2.14.
    for (double a : {-45.0, 45.0}) x.box({0, 2.135, cz}, {0.115, 0.013, 1.1}, yaw(a));
    x.col = FALL, x.cyl({0.54, 2.11, cz + 0.56}, {0.54, 2.23, cz + 0.56}, 0.115, 0.088);
    x.col = TAPE, x.cyl({0.54, 2.23, cz + 0.56}, {0.54, 2.34, cz + 0.56}, 0.075, 0.062);
    x.col = FALL, x.cyl({-0.55, 2.1, cz + 0.54}, {-0.55, 2.26, cz + 0.54}, 0.08, 0.046);
    x.bar({-0.55, 2.26, cz + 0.54}, {-0.55, 2.98, cz + 0.64}, 0.018);
}

void hatches(Batch& x)
{
    // Frame, seal and lid are stacked, each starting below the top of the one before, so no
    // daylight shows between them. The door in the stern is layered aft in the same way.
    x.col = EDGE, x.bbox({0, 1.236, -1.5}, {1.19, 0.1, 1.08}, 0.02);
    x.col = SEAL, x.box({0, 1.291, -1.5}, {1.11, 0.047, 1.02});
    x.col = FLAME, x.bbox({0, 1.341, -1.5}, {1.08, 0.09, 0.985}, 0.03);
    for (double u : {-0.38, 0.38}) {
        x.col = INOX, x.box({u, 1.4, -1.12}, {0.07, 0.05, 0.2});
        x.col = TAPE, x.box({u, 1.389, -1.6}, {0.1, 0.008, 0.5});
    }
    x.col = EDGE;
    for (int i = 0; i < 6; ++i) x.box({0, 1.226, -0.69 + 0.093 * i}, {0.56, 0.013, 0.045});

    // The last section ends at z = 4.25, so the frame is half sunk in the stern.
    dvec3 door{0, 0.08, 4.262};
    x.col = EDGE, x.bbox(door, {1.19, 1.385, 0.12}, 0.03);
    x.col = SEAL, x.box(door + dvec3(0, 0, 0.057), {1.107, 1.32, 0.05});
    x.col = FRP, x.bbox(door + dvec3(0, 0, 0.096), {1.04, 1.264, 0.07}, 0.02);
    x.col = FALL, x.box({0, 0.37, 4.392}, {0.61, 0.36, 0.03});
    x.col = LENS, x.box({0, 0.37, 4.404}, {0.51, 0.27, 0.02});
    x.col = INOX;
    for (double y : {-0.4, 0.4}) {
        x.box({-0.53, door.y + y, 4.4}, {0.12, 0.1, 0.05});
        x.box({0.426, door.y + y, 4.4}, {0.16, 0.05, 0.05});
    }
    x.bar({-0.2, -0.2, 4.43}, {0.25, -0.2, 4.43}, 0.03);
    x.col = TAPE;
    for (double u : {-0.75, 0.75}) x.box({u, 0.3, 4.27}, {0.12, 0.31, 0.02});
}

void side_windows(Batch& s, Batch& x, double k)
{
    // Square to the canopy's side, which amidships leans in 0.306 over a height of 0.836, or
    // 0.366. The angle of 0.35 in `tilt` is the arctangent of the same slope: change one and the
    // other has to follow, or the layers slide along the wall.
    dvec3 out = normalize(dvec3(k, 0.365, 0));
    dmat3 tilt = turn_z(0.35 * k);
    dvec3 door{1.264 * k, 0.552, 0.82};
    x.col = EDGE, x.bbox(door, {0.075, 1.325, 0.922}, 0.02, tilt);
    x.col = SEAL, x.box(door + out * 0.029, {0.075, 1.27, 0.872}, tilt);
    x.col = FRP, x.bbox(door + out * 0.052, {0.075, 1.215, 0.817}, 0.02, tilt);
    x.col = INOX;
    for (double y : {-0.245, 0.245}) x.box(door + tilt * dvec3(0.1 * k, y, 0.48), {0.05, 0.09, 0.16}, tilt);
    x.col = FALL, x.box(door + tilt * dvec3(0.12 * k, 0, -0.34), {0.05, 0.05, 0.2}, tilt);

    for (double z : {-1.79, -1.05, -0.31, 0.87, 1.93}) {
        // An exact comparison is sound here, as z comes from the same literal in the list. This
        // window belongs to the door: it is longer and is moved 0.095 outward to lie on the leaf.
        bool in_door = z == 0.87;
        double length = in_door ? 0.63 : 0.482;
        dvec3 at = dvec3(1.212 * k, 0.728, z) + out * (in_door ? 0.095 : 0.0);
        x.col = EDGE, x.box(at, {0.06, 0.417, length + 0.066}, tilt);
        x.col = SEAL, x.box(at + out * 0.035, {0.03, 0.376, length + 0.023}, tilt);
        s.key = Role::glass, s.col = LENS, s.box(at + out * 0.05, {0.03, 0.279, length - 0.06}, tilt);
        s.key = Role::paint;
    }
}

void side_gear(Batch& x, Batch& lines, double k, bool free_fall)
{
    // A grab line in festoons, its middle marked so that it shines in a searchlight.
    for (int j = 0; j < 8; ++j) {
        auto at = [&](int i) {
            double t = i / 6.0, z = -3.2 + 0.8 * (j + t), sag = std::sin(PI * t);
            // The hull's breadth by a simple rule: full to 2.2 m from the middle, then narrowing
            // faster forward than aft. At z = -3.2 it gives 1.184, where the table has 1.18. It
            // doesn't follow the table, so a new hull shape needs new factors.
            double w = 1.45 - std::max(0.0, std::abs(z) - 2.2) * (z < 0 ? 0.266 : 0.081);
            // At the ends of a festoon the sag is 0; at i = 3 it is 1, and the line hangs 0.31
            // lower and 0.043 further in.
            return dvec3(k * (w + 0.037 - 0.043 * sag), -0.064 - 0.31 * sag, z);
        };
        for (int i = 0; i < 6; ++i) {
            lines.col = i == 2 || i == 3 ? TAPE : hex(0xaa9f77);
            lines.line(at(i), at(i + 1), 0.046);
        }
        x.col = INOX, x.box(at(0), {0.09, 0.085, 0.069});
    }
    x.col = TAPE;
    for (double z : {-1.96, -0.7, 0.48, 1.91}) {
        x.box({1.048 * k, 1.072, z}, {0.034, 0.31, 0.174}, turn_z(0.72 * k));
        x.box({1.382 * k, 0.277, z}, {0.033, 0.109, 0.301}, turn_z(0.35 * k));
    }
    x.col = hex(0xfc862f);
    for (size_t i = 1; i + 1 < std::size(SECTIONS) - 0; ++i) {
        // This rail is taken from the sections themselves and so follows a change of the hull.
        const Section &a = SECTIONS[i], &b = SECTIONS[i + 1];
        if (i < 14) x.bar({k * a.w, a.y + 0.119, a.z}, {k * b.w, b.y + 0.119, b.z}, 0.044);
    }
    for (double z : {-1.98, -0.81, 0.24, 1.28, 2.25}) {
        x.col = EDGE, x.cyl({0.84 * k, 1.116, z}, {0.84 * k, 1.257, z}, 0.06, 0.04, 6);
        lines.col = INOX, lines.line({0.84 * k, 1.257, z}, {0.84 * k, 1.429, z}, 0.041);
    }
    lines.col = INOX;
    const dvec3 hand[] = {
        {0.84 * k, 1.03, -2.22}, {0.84 * k, 1.414, -1.99}, {0.84 * k, 1.414, 2.26}, {0.84 * k, 1.03, 2.49}};
    for (int i = 0; i < 3; ++i) lines.line(hand[i], hand[i + 1], 0.06);
    x.col = EDGE, x.bar({1.128 * k, -0.83, -1.99}, {1.128 * k, -0.83, 2.22}, 0.089);
    // What follows is for the free-fall boat alone; gear for both kinds belongs above.
    if (!free_fall) return;
    for (double z : {-2.36, 2.36}) {
        x.col = EDGE, x.box({0.71 * k, 1.16, z}, {0.17, 0.12, 0.325});
        x.col = INOX, x.torus({0.71 * k, 1.243, z}, {1, 0, 0}, 0.12, 0.03, 12, 5);
    }
}

// The propeller in its nozzle, the rudder and what guards them.
void stern_gear(Batch& x)
{
    dvec3 axle{0, -1.001, 4.177};
    x.col = FALL;
    x.torus(axle, {0, 0, 1}, 0.245, 0.034, 14, 5);
    x.cyl(axle - dvec3(0, 0, 0.424), axle + dvec3(0, 0, 0.056), 0.04, 0.04, 6);
    x.col = hex(0x897146);
    for (int i = 0; i < 3; ++i) {
        dmat3 turned = turn_z(i * 2 * PI / 3);
        // The blade is first twisted about its own length, then moved out and turned to its place.
        // Its tip is 0.208 from the axle, and the nozzle leaves 0.211.
        x.box(axle + turned * dvec3(0, 0.119, 0), {0.097, 0.178, 0.029}, turned * turn_y(0.48));
    }
    x.col = hex(0x683721), x.box({0, -0.939, 4.394}, {0.051, 0.569, 0.192});
    x.col = INOX;
    for (double u : {-0.25, 0.25}) x.bar({u, -0.352, 4.2}, {u, -0.352, 4.536}, 0.04);
    x.bar({-0.25, -0.352, 4.536}, {0.25, -0.352, 4.536}, 0.04);
}

// Whose boat she is, on both her bows. The letters keep their shape though the boat is stretched.
void name_plates(Slipway& ship, Batch& x, int number)
{
    for (double k : {-1.0, 1.0}) {
        // `out` leans up and towards the bow. `right` is level and square to it, and their cross
        // product points up the plate, so text reads from left to right on both sides.
        dvec3 out = normalize(dvec3(k, 0.364, -0.432)), right = normalize(dvec3(out.z, 0, -out.x)),
              at{1.196 * k, 0.54, -2.84};
        Pose plate{dmat3(right, cross(out, right), out), at};
        x.col = EDGE, x.bbox(at, {1.06, 0.351, 0.107}, 0.034, plate.basis);
        x.col = hex(0xe6e1cb), x.box(at + out * 0.05, {1.01, 0.31, 0.022}, plate.basis);
        // Only now, after the boxes: the pale plate ends 0.061 out, and the letters go 0.005 in
        // front of it.
        plate.position += out * 0.066;
        auto line = [&](const std::string& text, double y, double capital) {
            Pose line_at = plate;
            line_at.position = plate * dvec3(0, y, 0);
            wall_text(x, text, line_at, capital, hex(0x11181b));
        };
        line(ship.order.name, 0.03, 0.075),
            line(ship.order.port + "  " + std::to_string(number), -0.105, 0.075);
    }
}

void davits(Batch& s, Batch& x, Batch& lines, double k)
{
    for (double z : {-3.53, 3.53}) {
        // The foot stands at -k, the side towards the ship, and the arm reaches over to the boat's
        // middle at x = 0, where the falls hang down.
        dvec3 root{-1.905 * k, -2.3, z}, elbow{-1.79 * k, 2.735, z}, head{0, 3.29, z};
        s.col = PAD, s.box(root + dvec3(0, 0.04, 0), {0.9, 0.08, 1});
        s.col = STEEL, s.bbox(root + dvec3(0, 0.426, 0), {0.575, 0.852, 0.68}, 0.05);
        s.cyl(root, elbow, 0.196, 0.149, 10);
        s.bar(elbow, head, 0.3), s.bar(root + dvec3(0, 3.06, 0), head + dvec3(-0.5 * k, -0.1, 0), 0.165);
        s.bbox(head, {0.43, 0.46, 0.345}, 0.04);
        x.col = FALL, x.cyl(head - dvec3(0, 0.1, 0.2), head + dvec3(0, -0.1, 0.2), 0.175, 0.175, 10);
        lines.col = SEAL;
        // The two falls end at 1.9, inside the block, whose top is at 1.98.
        for (double u : {-0.127, 0.127}) lines.line(head + dvec3(u, -0.1, 0), {u, 1.9, z}, 0.046);
        x.col = hex(0xc28d32), x.bbox({0, 1.76, z}, {0.364, 0.44, 0.22}, 0.04);
        x.col = FALL, x.torus({0, 1.443, z}, {0, 0, 1}, 0.127, 0.038, 10, 5);
        x.col = INOX, x.bar({0, 0.864, z}, {0, 1.4, z}, 0.05);
        x.col = EDGE, x.box({0, 0.98, z * 0.94}, {0.35, 0.235, 0.38});
        x.col = INOX, x.cyl(root + dvec3(-0.2, 1.09, 0.3), root + dvec3(0.25, 1.09, 0.3), 0.21, 0.21, 10);
        lines.line(root + dvec3(0, 1.09, 0.3), elbow, 0.04), lines.line(elbow, head, 0.04);
    }
    for (double z : {-2.04, 2.04}) {
        s.col = STEEL, s.box({0, -2.15, z}, {3.05, 0.15, 0.36});
        for (double side : {-1.0, 1.0}) {
            dvec3 rest{0.92 * side, -1.09, z};
            s.col = STEEL;
            s.bar({0.4 * side, -2.2, z}, rest, 0.1), s.bar({1.45 * side, -2.2, z}, rest, 0.1);
            x.col = SEAL, x.box(rest, {0.964, 0.17, 0.39}, turn_z(0.54 * side));
            lines.col = hex(0x784423), lines.line({1.53 * side, -2.2, z}, {1.47 * side, -0.12, z}, 0.06);
        }
    }
    // The platform from which one boards, on brackets over the ship's side.
    s.col = PAD, s.box({-0.6 * k, -2.28, 0}, {5.18, 0.036, 10.99});
    s.col = STEEL, s.box({1.976 * k, -2.38, 0}, {0.082, 0.295, 11.04});
    for (double z : {-4.97, -2.52, 0.0, 2.52, 4.97}) s.bar({1.95 * k, -2.42, z}, {-2.87 * k, -4.06, z}, 0.14);
    for (double z : {-5.37, 5.37}) {
        lines.col = INOX;
        for (int j = 0; j < 5; ++j) {
            // Five posts 1.06 apart, from -2.36 to 1.88, which are also the ends of the rails
            // below; the three numbers belong together.
            double u = k * (-2.36 + 1.06 * j);
            lines.line({u, -2.28, z}, {u, -1.24, z}, 0.05);
        }
        for (double y : {0.36, 0.7, 1.03})
            lines.line({-2.36 * k, -2.28 + y, z}, {1.88 * k, -2.28 + y, z}, 0.05);
    }
}

}

// A side of 0 means free fall. Otherwise it has to be -1 or 1, because davits() multiplies by it.
void enclosed_boat(Slipway& ship, const Pose& frame, int side)
{
    Batch &s = ship.structure, &x = ship.fine, &lines = ship.lines;
    bool free_fall = side == 0;
    Pose stretched = frame;
    // Multiplied from the right, so the stretch acts along the boat's own axes however she is
    // turned: 8.5 m become 9, and the breadth of 2.9 becomes 3.0.
    if (free_fall) stretched.basis = frame.basis * dmat3(1.035, 0, 0, 0, 1, 0, 0, 0, 9 / 8.5);
    Pose before[] = {s.xf, x.xf, lines.xf};
    double bevel = s.auto_bevel;
    // Automatic bevels are off while the boat is drawn. The old value is put back with the poses
    // on the last line, so a return in between would leave the ship's batches changed.
    s.xf = x.xf = lines.xf = stretched, s.auto_bevel = 0;

    s.col = SHELL, skin(s, bottom);
    // Has to stand between hull and canopy: it marks where the canopy's vertices begin, and
    // shade() must run before more paint is added to s.
    size_t from = painted(s);
    s.col = FRP, skin(s, canopy), shade(s, from);
    s.col = SEAL, skin(s, belt);
    x.col = SEAL;
    x.bbox({0, 0.3, -4.247}, {0.21, 0.2, 0.115}, 0.038), x.bbox({0, 0.08, 4.246}, {1.93, 0.2, 0.115}, 0.038);
    for (double k : {-1.0, 1.0}) side_windows(s, x, k), side_gear(x, lines, k, free_fall);
    cupola(s, x, free_fall ? 1.44 : 1.61);
    // The boat on side -1 is number 2; the one on side 1 and the free-fall boat are number 1.
    hatches(x), stern_gear(x), name_plates(ship, x, side < 0 ? 2 : 1);
    if (free_fall) {
        for (double k : {-1.0, 1.0}) {
            x.col = FALL, x.box({1.16 * k, -1.195, 0.05}, {0.18, 0.16, 6.28});
            x.col = EDGE;
            for (double z : {-2.7, -1.6, 0.0, 1.6, 2.7})
                x.bar({0.94 * k, -0.68, z}, {1.16 * k, -1.17, z}, 0.145);
        }
    } else {
        davits(s, x, lines, side);
    }
    s.xf = before[0], x.xf = before[1], lines.xf = before[2], s.auto_bevel = bevel;
}
