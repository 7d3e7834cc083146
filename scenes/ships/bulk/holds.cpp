/*
 * Builds the cargo deck, from hatches with their rolling covers to the fittings between them and
 * the pipes and walkways alongside. holds divides the cargo length into equal bays, describes each
 * opening in a Hatch and passes it to coaming, covers and the gear, then has between fill the
 * strips at the bay limits. along_the_deck draws what runs the full length, using the same
 * division to place its mooring bitts. Drawing state is shared through the batches: code that
 * changes a key sets it back to paint, while colours are set afresh before use.
 */
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/lettering.h"

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr double COAMING = 1.8;  // m, its height
// Both holds and along_the_deck divide by this, so hatches and bitts move together when it
// changes.
constexpr int HOLDS = 7;

// The places that share a length evenly, both ends included.
std::vector<double> spread(double from, double to, int n)
{
    std::vector<double> list;
    // A single place goes in the middle, which also avoids dividing by zero. From -6 to 6 with n 4
    // gives -6, -2, 2 and 6; n 0 gives an empty list.
    for (int k = 0; k < n; ++k) list.push_back(n < 2 ? (from + to) / 2 : from + (to - from) * k / (n - 1));
    return list;
}

// Takes the middle of the underside, whereas the batch's box wants the middle of the whole, hence
// the half height added.
void standing(Batch& b, dvec3 foot, dvec3 size, const dmat3& basis = dmat3(1))
{
    b.box(foot + dvec3(0, size.y / 2, 0), size, basis, false);
}

// The top of a cover. Its ribs are drawn by the ship's program, which knows them by uv2: across it 1.7 apart
// in u, along it where v is 2 or -2. As boxes their shaded sides would make patterns from the bridge.
void rib_plate(Batch& b, dvec3 middle, double w, double length)
{
    // For a length of 14 this gives 9 ribs and u 6.9. The plate then spans 0 to 13.8: eight spaces
    // of 1.7, with 0.1 to spare at each end. v runs from -4 to 4 across the width, so the lines at
    // 2 and -2 lie a quarter of the width in from the edges.
    int ribs = int(length / 1.7) + 1;
    double u = 0.85 * (ribs - 1) + 0.1, v = 4;
    dvec3 x{w / 2, 0, 0}, z{0, 0, length / 2};
    // Remembers how many hatch vertices there were before the quad, so that the loop below marks
    // the new ones alone. The caller must have set the batch's key to hatch, or the quad lands in
    // another surface and stays unmarked.
    size_t first = 0;
    for (const Batch::Surf& s : b.surfs)
        if (s.key == Role::hatch) first = s.vertices.size();
    b.quad_uv(middle - x - z, middle + x - z, middle + x + z, middle - x + z, {0, 1, 0}, {0.0, -v}, {0.0, v},
        {2 * u, v}, {2 * u, -v});
    for (Batch::Surf& s : b.surfs)
        if (s.key == Role::hatch)
            for (size_t i = first; i < s.vertices.size(); ++i) s.vertices[i].uv2.x = 1;
}

// Two halves that roll aside, with ribs on top.
void covers(Bulker& k, const Hatch& h, int hold)
{
    Batch& b = k.s.structure;
    for (double side : {-1.0, 1.0}) {
        // Leaves a gap of 6 cm between the two halves, 3 on each side of the centre line.
        double x = side * (h.panel_width / 2 + 0.03), w = h.panel_width;
        // Varies the shade so that neighbours differ: the first hold gets steps 0 and 2, the
        // second 3 and 1.
        b.key = Role::hatch, b.col = HATCH.lit(0.014 * ((7 * hold + int(side) + 1) % 4));
        b.bbox({x, h.deck_y + COAMING + 0.45, h.middle}, {w, 0.9, h.length + 0.5}, 0.14, dmat3(1), false);
        // The cover's box ends 2.7 m above the deck and h.top is at 2.75, so the plate lies 1.2 cm
        // over the box and doesn't flicker against it.
        rib_plate(b, {x, h.top - 0.038, h.middle}, w - 0.5, h.length - 0.3);
        b.key = Role::paint;
        // Numbers and corner marks are drawn for the own ship alone.
        if (k.s.order.own) {
            hold_number(
                k.s.fine, {x - side * 0.112 * w, h.top + 0.035, h.middle + h.length / 2 - 1.15}, hold + 1);
            k.s.fine.key = Role::letters, k.s.fine.col = hex(0xe7b555);
            for (double end : {-1.0, 1.0}) {  // corner marks for the crane driver
                dvec3 corner{x + side * (w / 2 - 0.5), h.top + 0.04, h.middle + end * (h.length / 2 - 0.4)};
                // Two bars form an angle at each outer corner. Their offsets make both end about 5
                // cm beyond the corner point, half a bar's width, so the angle closes without a
                // notch.
                k.s.fine.box(corner - dvec3(side * 0.42, 0, 0), {0.94, 0.012, 0.105}, dmat3(1), false);
                k.s.fine.box(corner - dvec3(0, 0, end * 0.47), {0.105, 0.012, 1.04}, dmat3(1), false);
            }
            k.s.fine.key = Role::paint;
        }
    }
}

void coaming(Bulker& k, const Hatch& h)
{
    Batch &b = k.s.structure, &fit = k.s.fittings;
    double hw = h.half_width, top = h.deck_y + COAMING;
    b.col = DECK_FIT;
    b.bbox({0, h.deck_y + COAMING / 2, h.middle}, {2 * hw, COAMING, h.length}, 0.07, dmat3(1), false);
    fit.col = DECK_FIT;
    for (double side : {-1.0, 1.0}) {
        double x = side * (hw + 0.3);
        // Sets the stiffeners about 1.5 m apart whatever the length: 14 m gives 10 of them over
        // 13.4 m, or 1.49 between them.
        for (double z : spread(-h.length / 2 + 0.3, h.length / 2 - 0.3, int(h.length / 1.5) + 1)) {
            fit.col = DECK_FIT;
            standing(fit, {side * (hw + 0.2), h.deck_y, h.middle + z}, {0.4, COAMING - 0.1, 0.07});
            k.gear.cleat({x, top, h.middle + z}, side > 0 ? 0 : 180);
        }
    }
    for (double end : {-1.0, 1.0}) {
        double face = h.middle + end * h.length / 2;
        for (double x : spread(-hw, hw, int(2 * hw / 1.6) + 1)) {
            fit.col = DECK_FIT;
            standing(fit, {x, h.deck_y, face + end * 0.2}, {0.07, COAMING - 0.1, 0.4});
            k.gear.cleat({x, top, face + end * 0.3}, -90 * end);
        }
        // The tracks on which the covers roll out to the side.
        for (double side : {-1.0, 1.0}) {
            // With B 32 the half width is 8, so a track goes from 8.3 to 13.9. Where less than a
            // metre would remain, as on a very narrow ship, the track and its supports are left
            // out.
            double from = hw + 0.3, to = k.B / 2 - 2.1, z = face - end * 0.5;
            if (to < from + 1) continue;
            fit.col = DECK_FIT, fit.box({side * (from + to) / 2, top - 0.1, z}, {to - from, 0.2, 0.26});
            for (double x : {from + (to - from) * 0.45, to - 0.15})
                standing(fit, {side * x, h.deck_y, z}, {0.18, COAMING - 0.2, 0.18});
            fit.col = {0.12f, 0.13f, 0.14f}, standing(fit, {side * (to - 0.2), top, z}, {0.4, 0.4, 0.35});
        }
    }
    fit.col = {0.22f, 0.3f, 0.42f};
    standing(fit, {0, h.deck_y, h.middle - h.length / 2 - 0.9}, {1.4, 0.55, 0.5});
}

// Vents, trunks and lamps between two holds.
void between(Bulker& k, int i, double z, double hw, double pitch)
{
    // Called once more than there are holds, as the strips before the first and after the last
    // count too. Here i is the number of the strip and z its middle.
    Batch& fit = k.s.fittings;
    for (double side : {-1.0, 1.0}) {
        k.gear.vent({3.2 * side, k.fb, z}, ENAMEL);
        k.gear.gooseneck({(hw + 1.7) * side, k.fb, z - 0.6}, 90 * side, DECK_FIT.lit(0.08));
        k.gear.hydrant(  // the aftmost clear of the accommodation ladder's winch
            {(k.B / 2 - 1.7) * side, k.fb, z + (i == HOLDS ? 2 : -0.6)}, -90 * side);
        k.gear.hosebox({(k.B / 2 - 0.95) * side, k.fb, z + 0.6}, {-side, 0, 0});
        fit.col = DECK_FIT, standing(fit, {7.6 * side * k.wide, k.fb, z}, {1.3, 0.9, 1.3});
        fit.col = HATCH, fit.bbox({7.6 * side * k.wide, k.fb + 0.95, z}, {1.45, 0.12, 1.45}, 0.04);
        // Puts air pipes a quarter of a bay to either side, so that each hold gets them at one and
        // three quarters of its length. The test drops those beyond the cargo area: with a pitch
        // of 20, the first strip loses the one 5 m ahead of it.
        for (double at : {z - pitch / 4, z + pitch / 4})
            if (at > k.cargo_fwd - 2 && at < k.cargo_aft + 2)
                k.gear.airpipe({(k.B / 2 - 1.35) * side, k.fb, at}, DECK_FIT);
        // Every second strip, 1, 3, 5 and 7, gets a post on each side with a ladder and a
        // floodlight on top.
        if (i % 2) {
            dvec3 foot{(hw + 3) * side, k.fb, z}, up{0, 7, 0};
            k.s.structure.col = ENAMEL, k.s.structure.cyl(foot, foot + up, 0.16, 0.12, 8);
            ladder(k.s.lines, foot + dvec3(0, 0, 0.3), 6.6, {0, 0, -1}, RAIL);
            k.gear.floodlight(foot + up);
        }
    }
    double x = k.B / 2 - 3.3;
    Batch& thin = k.s.lines;  // pipes, but from the bridge thinner than a pixel
    thin.col = {0.33f, 0.37f, 0.36f}, thin.line({-x, k.fb + 0.42, z + 1.3}, {x, k.fb + 0.42, z + 1.3}, 0.22);
    thin.col = PIPE_RED, thin.line({-x, k.fb + 0.42, z - 1.3}, {x, k.fb + 0.42, z - 1.3}, 0.18);
}

}

// A cargo length of 175 m gives bays of 25 with hatches of 18.5, leaving 6.5 between them; the
// first hatch has its middle 12.5 from the forward end.
void holds(Bulker& k)
{
    double pitch = (k.cargo_aft - k.cargo_fwd) / HOLDS, hw = 0.25 * k.B;
    for (int i = 0; i < HOLDS; ++i) {
        // The panels are 0.28 wider than half the opening, and with the 3 cm at the centre line
        // they reach 0.31 beyond the coaming. The top given here is the height on which covers
        // bases its plate, numbers and marks.
        Hatch h{i + 1, hw, 0.74 * pitch, k.cargo_fwd + pitch * (i + 0.5), k.fb, COAMING,
            k.fb + COAMING + 0.95, hw + 0.28};
        coaming(k, h), covers(k, h, i), k.gear.hatch(h);
    }
    for (int i = 0; i <= HOLDS; ++i) between(k, i, k.cargo_fwd + pitch * i, hw, pitch);
}

void along_the_deck(Bulker& k)
{
    Batch &fit = k.s.fittings, &fine = k.s.fine;
    double from = k.cargo_fwd - 5, to = k.front, x = k.B / 2 - 3.3, length = to - from, z = (from + to) / 2,
           fb = k.fb;
    auto pipe = [&](Color c, double px, double y, double r) {
        // Callers give a radius, but the line takes a full width, hence the doubling.
        k.s.lines.col = c, k.s.lines.line({px, fb + y, from}, {px, fb + y, to}, 2 * r);
    };
    pipe(PIPE_RED, -x, 0.55, 0.12);
    pipe({0.55f, 0.58f, 0.58f}, -x - 0.4, 0.55, 0.08), pipe({0.55f, 0.58f, 0.58f}, -x + 0.4, 0.55, 0.08);
    fit.col = {0.55f, 0.58f, 0.58f}, fit.box({x, fb + 0.5, z}, {0.6, 0.14, length});
    for (double side : {-1.0, 1.0}) {
        fit.col = k.deck_fit;
        for (double at = from; at < to; at += 5.5) standing(fit, {x * side, fb, at}, {1.2, 0.42, 0.1});
        fine.key = Role::letters, fine.col = YELLOW;
        for (double line : {1.9, 2.8})  // where one walks
            fine.quad({(k.B / 2 - line - 0.06) * side, fb + 0.015, from},
                {(k.B / 2 - line + 0.06) * side, fb + 0.015, from},
                {(k.B / 2 - line + 0.06) * side, fb + 0.015, to},
                {(k.B / 2 - line - 0.06) * side, fb + 0.015, to}, {0, 1, 0});
        fine.key = Role::paint;

        // The bitts stand at strips 1, 3 and 5. The last pair would fall on the end of the cargo
        // area and is put 3 m further aft.
        double pitch = (k.cargo_aft - k.cargo_fwd) / HOLDS;
        for (double at :
            {k.cargo_fwd + pitch, k.cargo_fwd + 3 * pitch, k.cargo_fwd + 5 * pitch, k.cargo_aft + 3}) {
            k.gear.bitt({(k.B / 2 - 1.5) * side, fb, at + 2});
            k.gear.chock({(k.B / 2 - 0.1) * side, fb + 0.4, at - 1}, {side, 0, 0});
        }

        // The accommodation ladder, stowed on its edge along the rail.
        double ladder_x = (k.B / 2 - 0.6) * side, mid = k.cargo_aft - 9;
        fit.col = {0.7f, 0.72f, 0.73f};
        fit.box({ladder_x, fb + 1.72, mid}, {0.14, 0.55, 15}),
            fit.box({ladder_x - 0.25 * side, fb + 1.45, mid}, {0.5, 0.06, 15});
        fit.col = ENAMEL;
        for (double at : {-6.0, 6.0}) standing(fit, {ladder_x - 0.3 * side, fb, mid + at}, {0.24, 2.6, 0.24});
        standing(fit, {ladder_x - 0.5 * side, fb, mid + 8.3}, {1.1, 1.2, 1.4});

        std::vector<dvec3> edge = deck_edge(k.h, side, 0.3, 6, 2.5);
        // The starboard rail goes on to the mirrored last point and so closes the stern. Done for
        // one side, or that stretch would be drawn twice.
        if (side > 0) edge.push_back({-edge.back().x, edge.back().y, edge.back().z});  // across the transom
        rail(k.s.lines, edge, RAIL);
    }
}
