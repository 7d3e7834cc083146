/*
 * Draws rails, stairs and ladders as plain lines in a batch, and finds the deck's edge for a rail
 * to follow. The drawing functions set the batch's colour and leave it changed, which the next
 * caller must allow for. deck_edge draws nothing: its points can go to rail as an open way.
 */
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/hull_form.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

using glm::dvec3;

void rail(Batch& b, std::span<const dvec3> way, Color col, double height, bool closed)
{
    b.col = col;
    // A closed way of 4 points has 4 segments, an open one 3. Below 2 points there are none, which
    // also keeps size() - 1 from wrapping round.
    size_t segments = way.size() < 2 ? 0 : closed ? way.size() : way.size() - 1;
    for (size_t i = 0; i < segments; ++i) {
        dvec3 from = way[i], to = way[(i + 1) % way.size()];
        double length = glm::distance(from, to);
        if (length < 0.05) continue;
        const std::pair<double, double> courses[]
            = {{height, 0.06}, {0.62 * height, 0.04}, {0.3 * height, 0.04}};
        for (auto [y, w] : courses) b.line(from + dvec3(0, y, 0), to + dvec3(0, y, 0), w);
        // 4 m makes ceil(2.67) = 3 bays of 1.33 m. The post at a segment's end is left to the next
        // one, save at the end of an open way.
        int n = std::max(1, int(std::ceil(length / 1.5))), last = !closed && i + 1 == segments ? n : n - 1;
        for (int k = 0; k <= last; ++k) {
            dvec3 p = mix(from, to, double(k) / n);
            b.line(p, p + dvec3(0, height, 0), 0.065);
        }
    }
}

void stair(Batch& b, dvec3 foot, dvec3 head, double width, Color col)
{
    dvec3 run = head - foot, up{0, 0.95, 0};
    double rise = run.y;
    run.y = 0;
    // A vertical run has no direction to normalise, so it takes +z.
    dvec3 along = glm::length(run) < 0.01 ? dvec3(0, 0, 1) : normalize(run),
          side = cross(along, dvec3(0, width / 2, 0));
    for (double s : {-1.0, 1.0}) {
        b.col = col;
        b.line(foot + side * s, head + side * s, 0.16);
        b.line(foot + side * s + up, head + side * s + up, 0.05);
        for (double t : {0.0, 0.5, 1.0}) {
            dvec3 p = mix(foot, head, t) + side * s;
            b.line(p, p + up, 0.045);
        }
    }
    b.col = col.dark(0.8);
    int n = std::max(2, int(rise / 0.24));
    for (int k = 1; k < n; ++k) {
        dvec3 p = mix(foot, head, double(k) / n);
        b.line(p - side, p + side, 0.12);
    }
}

void ladder(Batch& b, dvec3 foot, double height, dvec3 facing, Color col)
{
    dvec3 side = normalize(cross(facing, dvec3(0, 1, 0))) * 0.22;
    b.col = col;
    for (double s : {-1.0, 1.0}) b.line(foot + side * s, foot + side * s + dvec3(0, height, 0), 0.05);
    for (int k = 0; k < int(height / 0.3); ++k) {
        dvec3 p = foot + dvec3(0, 0.3 * (k + 0.5), 0);
        b.line(p - side, p + side, 0.03);
    }
}

std::vector<dvec3> deck_edge(const HullForm& h, double side, double inboard, double step, double fine)
{
    std::vector<dvec3> way;
    auto add = [&](double xl) {
        way.push_back({side * std::max(h.half(xl, h.D) - inboard, 0.0), h.fb(), -xl});
    };
    // Stops 0.5 m short of the transom, whose own point is added after; both steps must be
    // positive or the loop wouldn't end.
    for (double xl = h.x_b; xl > h.x_tr + 0.5; xl -= std::abs(xl) < 0.3 * h.L ? step : fine) add(xl);
    add(h.stern(h.D) + inboard);
    return way;
}
