#include "sim/port/bridges.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr double DECK = 3.2, PIER_STEP = 70, SEGMENT = 35;  // m
constexpr Color CONCRETE{0.74f, 0.73f, 0.70f}, DARK{0.52f, 0.52f, 0.50f}, STAY{0.85f, 0.85f, 0.83f};

// Axes: z along the bridge from its first end, x across, y up from the water.
struct BridgeBuilder {
    Yard& y;
    const PortBridge::BridgeSpan& s;
    dvec2 u = s.u;
    double length = glm::distance(s.a, s.b), middle = dot(s.span_c - s.a, u);

    dvec2 place(double v) const { return s.a + u * v; }

    // Over land the deck rides a few metres above the ground.
    double top(double v) const
    {
        double over_water = PortBridge::underside(s, v - middle) + DECK;
        if (!y.port.is_land(place(v))) return over_water;
        double ground = y.port.ground_y(place(v));
        return std::max(ground + 1.5, std::min(over_water, ground + 12));
    }

    void deck()
    {
        Batch& b = y.structures;
        b.key = Key::concrete;
        int n = std::max(int(length / SEGMENT), 2);
        double step = length / n;
        for (int i = 0; i < n; ++i) {
            double h0 = top(i * step), h1 = top((i + 1) * step);
            glm::dmat3 tilt = turn_x(-std::atan2(h1 - h0, step));
            dvec3 at{0, (h0 + h1) / 2, (i + 0.5) * step};
            b.col = CONCRETE, b.box(at - dvec3(0, DECK / 2, 0), {s.w, DECK, step + 0.6}, tilt);
            b.col = DARK;
            for (double side : {-1.0, 1.0})
                b.box(at + dvec3(side * (s.w / 2 - 0.3), 0.55, 0), {0.45, 1.1, step + 0.6}, tilt);
        }
    }

    void pier(double v, double thick)
    {
        Batch& b = y.structures;
        bool land = y.port.is_land(place(v));
        double foot = land ? y.port.ground_y(place(v)) : -12, head = top(v) - DECK;
        if (head - foot < 2) return;
        b.key = Key::concrete, b.col = CONCRETE.dark(0.95);
        for (double side : {-1.0, 1.0}) {
            double x = side * 0.55 * s.w / 2;
            b.cyl({x, foot, v}, {x, head - 1.2, v}, 0.5 * thick, 0.45 * thick, 12);
        }
        b.box({0, head - 1.2, v}, {s.w + 2, 2.4, thick + 1});
        if (thick < 5 || land) return;
        b.col = {0.90f, 0.90f, 0.88f};  // ships that miss the span meet this
        b.bbox({0, 1.2, v}, {1.4 * s.w, 4, 2.2 * thick}, 0.6);
    }

    void stays(double v)
    {
        Batch& b = y.structures;
        double deck = s.clear + DECK, head = deck + 0.22 * s.span_w;
        b.key = Key::concrete, b.col = CONCRETE;
        b.cyl({0, deck, v}, {0, head, v}, 2.6, 1.8, 12);
        b.key = Key::wire, b.col = STAY;
        for (int k = 0; k < 6; ++k)
            for (double way : {-1.0, 1.0})
                b.line({0, head - 2 - 1.6 * k, v}, {0, deck, v + way * (22 + 22 * k)}, 0.6);
    }

    void build()
    {
        double half = s.span_w / 2;
        y.structures.xf = {turn_y(std::atan2(u.x, -u.y)), y.at(s.a)};
        deck();
        for (double way : {-1.0, 1.0}) {
            pier(middle + way * (half + 6), 7);
            for (double v = middle + way * (half + PIER_STEP); v > 0 && v < length; v += way * PIER_STEP)
                pier(v, 3.6);
            if (s.span_w >= 330) stays(middle + way * (half + 6));
        }
        y.structures.xf = {};
    }
};

}

void build_bridges(Yard& y)
{
    for (const PortBridge::BridgeSpan& span : PortBridge::list(y.port.data)) BridgeBuilder{y, span}.build();
}
