/*
 * Derives the height of the land from its distance to the coast, from eroded hills and from where
 * people built. The constructor gathers quays and low shores and fills both distance fields before
 * it calls carve, because uplift reads them while the hills grow. After that nothing changes, and
 * height blends shore, hills and level ground for each point asked. References to the source and
 * the coast and pointers into the source's drawing are kept, so both must outlive the object.
 */
#include "apps/datamake/ports/relief.h"
#include "apps/datamake/ports/rain.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"

namespace {

constexpr double CELL = 150;    // m between two nodes of the hills
constexpr double RANGE = 2400;  // m within which the highest top counts

double nearest(const auto& shapes, dvec2 m, auto distance)
{
    // Without any shapes everything is 1e9 m away, so the ramps of the callers see no town, quay
    // or low shore. Inside a shape the negative distance becomes 0.
    double d = 1e9;
    for (auto& shape : shapes) d = std::min(d, distance(shape, m));
    return std::max(d, 0.0);
}

}

Relief::Relief(const PortSource& source, const Coast& c, const std::optional<Terminal>& terminal)
    : s(source)
    , coast(c)
    , seed(fnv1a(source.id) + 200)
    , coarse(distance_field(c.ground, source.cut, CELL, source.cut))
{
    for (auto& q : coast.paved) quays.push_back({q, {}});
    for (auto& d : s.draw)
        if (d.land && d.rough && *d.rough <= 0.1) low.push_back(&d.shape);
    // Without a terminal the fine field still exists, over a token square.
    Box near = terminal ? box_of(terminal->quay).grown(6000) : Box{0, 0, 100, 100};
    fine = distance_field(c.ground, near, 25, source.cut);
    carve();
}

double Relief::inland(dvec2 m) const
{
    // The fine field is used only 50 m, two of its nodes, within its rim; elsewhere the coarse one
    // answers. Both are negative on land, hence the sign.
    return fine.box().grown(-50).holds(m) ? -fine.at(m) : -coarse.at(m);
}

double Relief::town(dvec2 m) const
{
    return nearest(s.towns, m, [](const Town& t, dvec2 p) { return t.shape.distance(p); });
}

double Relief::paved(dvec2 m) const
{
    return nearest(quays, m, [](const Shape& q, dvec2 p) { return q.distance(p); });
}

double Relief::soft(dvec2 m) const
{
    return nearest(low, m, [](const Shape* q, dvec2 p) { return q->distance(p); });
}

double Relief::levelled(dvec2 m) const
{
    return std::min(town(m), paved(m));
}

double Relief::rocky(dvec2 m) const
{
    double r = ramp(0.15, 0.6, coast_roughness(s, m));
    return r * ramp(0, 500, soft(m)) * ramp(0, 700, levelled(m));
}

bool Relief::walled(dvec2 m) const
{
    // The distance is taken without its sign, so points on either side of the drawn outline count.
    return std::any_of(s.draw.begin(), s.draw.end(),
        [&](auto& d) { return d.land && d.rough && *d.rough <= 0.03 && std::abs(d.shape.distance(m)) < 90; });
}

// How fast the ground rises against the rain, 0 to 1: ridges apart, nothing in the plains.
double Relief::uplift(dvec2 m) const
{
    // The place itself is shifted by slow noise before the ridges are looked up, which bends them.
    dvec2 p = m
        + s.ground.ridges * 0.5
            * dvec2(slow(m, 2 * s.ground.ridges, seed + 7), slow(m, 2 * s.ground.ridges, seed + 8));
    // A plain turn, since 0.6 and 0.8 squared add up to 1: it keeps lengths but takes the ridges
    // off the directions of the grid.
    p = {0.8 * p.x - 0.6 * p.y, 0.6 * p.x + 0.8 * p.y};
    double crest = slow(p, s.ground.ridges, seed), broad = slow(p, 4 * s.ground.ridges, seed + 1);
    double up = (0.3 + 0.7 * crest) * (0.4 + 0.6 * broad);
    for (auto& top : s.ground.summits)
        up += 0.7 * top.h / s.ground.hills * ramp(top.r, 0, glm::distance(top.at, m));
    up *= 1 - 0.8 * ramp(6000, 25000, -coarse.at(m));  // nobody sees further inland
    return up * ramp(300, 2000, levelled(m)) * ramp(0, 1200, soft(m));
}

// The hills at their heights: those that are seen from the sea reach what the source says.
void Relief::carve()
{
    hills = rained(
        coarse, [&](dvec2 m) { return uplift(m); }, seed + 10);
    int nx = hills.nx;
    // Whatever its place, each range reaches about the same height.
    Grid tops(hills.box().grown(2 * RANGE), RANGE);
    for (int j = 0; j < hills.ny; j++)
        for (int i = 0; i < nx; i++) {
            // Each node raises the nearest node of tops and its eight neighbours. The margin of 2
            // * RANGE keeps those neighbours on the grid.
            dvec2 m = (hills.node(i, j) - dvec2(tops.x0, tops.y0)) / RANGE;
            int x = int(m.x + 0.5), y = int(m.y + 0.5);
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++)
                    tops(x + dx, y + dy) = std::max(tops(x + dx, y + dy), hills(i, j));
        }
    smooth(tops, 3 * RANGE);
    // Limits how far low ground is stretched: where the greatest top is 100, a plain with a top of
    // 10 is divided by 50 and reaches a fifth of ground.hills, not all of it.
    double least = 0.5 * *std::max_element(tops.values.begin(), tops.values.end());
    for (int j = 0; j < hills.ny; j++)
        for (int i = 0; i < nx; i++)
            hills(i, j) *= float(s.ground.hills / std::max(tops.at(hills.node(i, j)), least));

    for (auto& top : s.ground.summits) {  // the named ones get their own height
        // Starting at 1 keeps the division below from blowing up where the summit has no hill yet.
        // With most 200 and top.h 300 the middle grows by half, fading to no change at top.r.
        // Summits are done in turn, so one that overlaps another starts from heights already
        // changed.
        float most = 1;
        for (int j = 0; j < hills.ny; j++)
            for (int i = 0; i < nx; i++)
                if (glm::distance(hills.node(i, j), top.at) < 0.35 * top.r)
                    most = std::max(most, hills(i, j));
        for (int j = 0; j < hills.ny; j++)
            for (int i = 0; i < nx; i++)
                if (double d = glm::distance(hills.node(i, j), top.at); d < top.r)
                    hills(i, j) *= float(1 + (top.h / most - 1) * ramp(top.r, 0.3 * top.r, d));
    }
}

double Relief::height(dvec2 m) const
{
    double in = inland(m);
    // The same 1.5 that shore starts from, so there is no step at the water's edge.
    if (in <= 0) return 1.5;
    double rock = rocky(m), level = levelled(m);
    double shore = 1.5 + ramp(0, 40, in) + (4 + 6 * slow(m, 800, seed + 5)) * rock * ramp(0, 90, in)
        + std::min(in, 400.0) * 0.006;
    double high = hills.at(m) * ramp(20, 300, in);
    high += std::min(0.25 * high, 14.0) * 0.5 * worn(m * 3.0, seed + 6);
    double wild = shore + high;
    // A ceiling that rises gently from 3.2 m at the water or a quay: 2000 m inland and 500 m from
    // a quay it is 3.2 + 0.002 * 1000 = 5.2 m. Lower ground stays as it is.
    double flat = std::min(wild, 3.2 + 0.002 * std::min({in, 2 * paved(m), 3000.0}));
    // Where people built, only flat counts; 900 m away the wild height is fully back.
    return flat + (wild - flat) * ramp(0, 900, level);
}
