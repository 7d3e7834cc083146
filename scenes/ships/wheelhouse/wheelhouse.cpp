#include "scenes/ships/wheelhouse/wheelhouse.h"
#include "scenes/ships/wheelhouse/room.h"
#include "scenes/ships/wheelhouse/walls.h"
#include "scenes/ships/wheelhouse/wings.h"

using glm::dvec2, glm::dvec3;
using namespace RoomSize;
using namespace RoomPaint;

namespace {

// How the front glass leans.
const double SLOPE = std::atan2(RAKE, HEAD - SILL), SLANT = std::hypot(RAKE, HEAD - SILL);

void outer_walls(Slipway& s)
{
    Batch &b = s.structure, &fit = s.fittings;
    const glm::dmat3 lean = turn_x(-SLOPE);
    b.col = EXT;
    b.box({0, SILL / 2, 0}, {2 * SIDE, SILL, 0.14}), b.box({0, 2.9, -RAKE}, {2 * SIDE, 0.4, 0.14});
    b.bbox({0, 3.16, 3.7}, {2 * EAVES, 0.22, 10.6}, 0.07);
    for (const Wall& w : walls())
        for (Piece p : pieces(w))
            b.box(w.point((p.from + p.to) / 2, (p.low + p.high) / 2, 0),
                w.size(p.to - p.from, p.high - p.low, 0.14));
    for (double side : {-1.0, 1.0}) {  // where they meet the leaning front
        const dvec2 plate[] = {{0.07, SILL}, {0.07, HEIGHT}, {-0.49, HEIGHT}, {-0.49, HEAD}, {-0.07, SILL}};
        double x = side * (SIDE - 0.07);
        b.prism(plate, x - 0.07, x + 0.07, 0);
    }
    if (s.order.far) {  // one can't look in from there
        b.key = Role::glass, b.col = Palette::GLASS;
        const double x = WIDTH / 2;
        b.quad({-x, SILL, -0.02}, {x, SILL, -0.02}, {x, HEAD, -0.02 - RAKE}, {-x, HEAD, -0.02 - RAKE},
            {0, 0, -1});
        for (const Wall& w : walls())
            for (double c : w.windows)
                b.quad(w.point(c - w.width / 2, w.low, 0), w.point(c + w.width / 2, w.low, 0),
                    w.point(c + w.width / 2, w.high, 0), w.point(c - w.width / 2, w.high, 0),
                    w.point(0, 0, -1) - w.point(0, 0, 0));
        b.key = Role::paint;
        return;
    }
    fit.col = FRAME;
    for (int k = 0; k < 14; ++k)
        fit.box(dvec3(-11.375 + PANE * k, (SILL + HEAD) / 2, -RAKE / 2 - 0.01) + lean * dvec3(0, 0, -0.03),
            {0.075, SLANT + 0.04, 0.05}, lean);
    fit.box({0, 2.76, -0.46}, {WIDTH, 0.07, 0.06}, lean);
    fit.col = TRIM;
    for (const Wall& w : walls())
        for (double c : w.windows) {
            double h = w.high - w.low;
            for (double end : {-1.0, 1.0})
                fit.box(w.point(c + end * (w.width / 2 + 0.015), (w.low + w.high) / 2, -0.075),
                    w.size(0.05, h + 0.08, 0.03));
            for (double y : {w.low - 0.015, w.high + 0.015})
                fit.box(w.point(c, y, -0.075), w.size(w.width + 0.08, 0.05, 0.03));
        }
}

// A door to each wing; its window is the wall's.
void doors(Slipway& s)
{
    Batch& b = s.fittings;
    for (double side : {-1.0, 1.0}) {
        double x = side * SIDE;
        b.col = TRIM;
        for (double z : {1.22, 2.28}) b.box({x, 1.05, z}, {0.05, 2.1, 0.07});
        b.box({x, 2.12, 1.75}, {0.05, 0.07, 1.13}), b.box({x, 0.1, 1.75}, {0.05, 0.05, 1});
        b.col = EXT.dark(0.93);
        b.box({x, 0.645, 1.75}, {0.02, 1.05, 0.99}), b.box({x, 2.035, 1.75}, {0.02, 0.11, 0.99});
        for (double z : {1.335, 2.165}) b.box({x, 1.575, z}, {0.02, 0.81, 0.16});
        b.key = Role::metal, b.col = {0.55f, 0.56f, 0.57f},
        b.box({x + side * 0.012, 0.3, 1.75}, {0.01, 0.26, 0.92});
        b.cyl({x, 1.05, 2.16}, {x + side * 0.07, 1.05, 2.16}, 0.016, 0.016, 8);
        b.box({x + side * 0.07, 1.05, 2.1}, {0.022, 0.022, 0.15}), b.key = Role::paint;
    }
}

WindowFront window_front(dvec3 floor)
{
    WindowFront f;
    f.sill = floor + dvec3(0, SILL, -0.02), f.head = floor + dvec3(0, HEAD, -0.02 - RAKE);
    f.normal = {0, std::sin(SLOPE), std::cos(SLOPE)};
    f.width = WIDTH, f.pane = PANE;
    for (double x : {-2 * PANE, 0.0, 2 * PANE}) f.wiped.push_back({x - PANE / 2 + 0.11, x + PANE / 2 - 0.11});
    f.clear_view = {-PANE, PANE};
    return f;
}

void wipers(Slipway& s, const WindowFront& f)
{
    const glm::dmat3 lean = turn_x(-SLOPE);
    Batch b;
    b.uvs = 1, b.col = FRAME;
    b.bbox({}, {0.022, SLANT - 0.3, 0.02}, 0.006, lean);
    b.bbox(lean * dvec3(0.05, SLANT / 2 - 0.13, 0), {0.16, 0.05, 0.04}, 0.012, lean);
    MeshPtr blade = mesh(b.data(s.materials));
    Batch rims;  // of the screens that spin: a ring on the glass, a motor in its middle
    rims.uvs = 1, rims.col = FRAME;
    for (double x : f.clear_view) {
        const dvec3 middle = f.sill + (f.head - f.sill) * 0.55 + dvec3(x, 0, 0);
        rims.torus(middle, f.normal, 0.182, 0.009, 28, 5);
        rims.cyl(middle - f.normal * 0.01, middle + f.normal * 0.05, 0.032, 0.026, 12);
        rims.box(middle + lean * dvec3(0, -0.1, 0.025), {0.018, 0.17, 0.012}, lean);
    }
    s.model.parts.push_back(
        {.id = PartId::fine, .mesh = mesh(rims.data(s.materials)), .range = 45, .shadow = false});
    for (dvec2 pane : f.wiped) {
        dvec3 middle = (f.sill + f.head) / 2.0;
        s.model.parts.push_back({.id = PartId::wiper, .mesh = blade, .range = 350, .shadow = false});
        s.model.parts.back().pivot.position = dvec3(pane.x, middle.y - 0.02, middle.z) - f.normal * 0.035;
    }
}

}

void wheelhouse(Slipway& s, double y, double front, bool sidelights)
{
    const Pose at{glm::dmat3(1), {0, y, front}};
    const RoomModel& room = *s.looks.room;
    Wheelhouse& w = s.model.bridge.emplace();
    w.room = at;
    w.eye = at * CONN, w.wing_eye = at * dvec3(s.B / 2 - 0.75, 1.8, 1.2);
    w.sidelight = at * sidelight_place(s.B);
    w.front = window_front(at.position);
    for (const ScreenPlace& p : room.screens) w.screens.push_back({p.id, at * p.pose, p.size});

    for (Batch* b : {&s.structure, &s.fittings, &s.fine}) b->xf = at;
    outer_walls(s), wings(s, sidelights);
    if (!s.order.far) doors(s);
    for (Batch* b : {&s.structure, &s.fittings, &s.fine}) b->xf = {};
    if (s.order.far) return;

    auto hang = [&](PartId id, const MeshPtr& m, const Pose& pivot, float range, bool shadow = false) {
        s.model.parts.push_back({.id = id, .mesh = m, .pivot = at * pivot, .range = range, .shadow = shadow});
    };
    hang(PartId::room, room.in, {}, s.order.own ? 350 : 70, s.order.own);
    s.model.parts.back().light = room.light_in;
    hang(PartId::glass, room.glass, {}, 0);
    s.model.parts.back().material = s.looks.window;
    if (!s.order.own) return;

    hang(PartId::trim, room.fine, {}, 15);  // from a broad ship's wing nobody tells it
    s.model.parts.back().light = room.light_fine;
    hang(PartId::wheel, room.wheel, room.wheel_at, 350), hang(PartId::lever, room.lever, room.lever_at, 350);
    wipers(s, w.front);
    const std::tuple<LocalLight::Use, float, Color> lamps[]
        = {{LocalLight::Use::room, 0.25f, {1, 0.95f, 0.88f}},
            {LocalLight::Use::battery, 0.15f, {1, 0.92f, 0.78f}},
            {LocalLight::Use::emergency, 0.45f, {0.92f, 0.95f, 1}}};
    for (auto [use, energy, color] : lamps)
        s.model.lamps.push_back(
            {use, {.position = at * dvec3(0, 2.65, 4), .color = color, .energy = energy, .range = 12}});
}
