#pragma once
#include <glm/vec3.hpp>
#include <span>
#include <vector>

// The upright walls of the wheelhouse with their windows, read by what is built within and outside.
struct Wall {
    bool across;                      // along x at a z; else along z at an x
    double at, from, to;              // its middle plane; its ends
    std::span<const double> windows;  // their middles
    double width, low, high;          // of a window
    double inward;                    // the side on which the room lies: 1 or -1

    // A point at a place along the wall, a height, and so far into the room from its middle plane.
    glm::dvec3 point(double along, double y, double in) const
    {
        double off = at + inward * in;
        return across ? glm::dvec3(along, y, off) : glm::dvec3(off, y, along);
    }
    glm::dvec3 size(double along, double y, double thick) const
    {
        return across ? glm::dvec3(along, y, thick) : glm::dvec3(thick, y, along);
    }
};
std::span<const Wall> walls();  // aft, starboard and port

// The wall without its windows, as upright rectangles.
struct Piece {
    double from, to, low, high;
};
std::vector<Piece> pieces(const Wall&);
