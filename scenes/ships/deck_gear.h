#pragma once
#include "engine/mesh/batch.h"
#include <span>

// Rails and ladders: drawn as lines, into Slipway::lines.

// A guard rail along points on the deck, with a stanchion at least every 1.5 m.
void rail(Batch& lines, std::span<const glm::dvec3> way, Color, double height = 1.05, bool closed = false);
inline void rail(
    Batch& lines, std::initializer_list<glm::dvec3> way, Color c, double height = 1.05, bool closed = false)
{
    rail(lines, std::span(way.begin(), way.size()), c, height, closed);
}

// An inclined stair from deck to deck, with handrails.
void stair(Batch& lines, glm::dvec3 foot, glm::dvec3 head, double width, Color);

// A ladder up a wall that one faces while climbing.
void ladder(Batch& lines, glm::dvec3 foot, double height, glm::dvec3 facing, Color);

// Points along the edge of the main deck, from the forecastle to the transom's corner: `step` apart, `fine`
// where the hull narrows.
struct HullForm;
std::vector<glm::dvec3> deck_edge(const HullForm&, double side, double inboard, double step, double fine);
