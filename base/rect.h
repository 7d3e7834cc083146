#pragma once
#include <algorithm>
#include <glm/vec2.hpp>

using glm::dvec2;

// A rectangle of the screen: x to the right, y down.
struct Rect {
    double x = 0, y = 0, w = 0, h = 0;

    constexpr double right() const { return x + w; }
    constexpr double bottom() const { return y + h; }
    dvec2 at() const { return {x, y}; }
    dvec2 size() const { return {w, h}; }
    dvec2 centre() const { return {x + w / 2, y + h / 2}; }
    constexpr bool empty() const { return w <= 0 || h <= 0; }
    constexpr bool operator==(const Rect&) const = default;

    bool contains(dvec2 p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
    bool meets(const Rect& o) const
    {
        return x < o.right() && o.x < right() && y < o.bottom() && o.y < bottom();
    }

    Rect moved(dvec2 by) const { return {x + by.x, y + by.y, w, h}; }
    Rect grown(double by) const { return {x - by, y - by, w + 2 * by, h + 2 * by}; }  // shrinks when negative
    Rect within(const Rect& o) const
    {
        double l = std::max(x, o.x), t = std::max(y, o.y);
        return {l, t, std::max(0., std::min(right(), o.right()) - l),
            std::max(0., std::min(bottom(), o.bottom()) - t)};
    }
    Rect united(const Rect& o) const
    {
        if (empty()) return o;
        if (o.empty()) return *this;
        double l = std::min(x, o.x), t = std::min(y, o.y);
        return {l, t, std::max(right(), o.right()) - l, std::max(bottom(), o.bottom()) - t};
    }
};

inline Rect around(dvec2 centre, double w, double h)
{
    return {centre.x - w / 2, centre.y - h / 2, w, h};
}
