#include "scenes/harbour/yard.h"

using namespace SimMath;

namespace {

constexpr Color R{0.80f, 0.10f, 0.08f}, G{0.05f, 0.50f, 0.20f}, Y{0.95f, 0.78f, 0.10f},
    B{0.06f, 0.06f, 0.06f}, W{0.95f, 0.95f, 0.93f}, GREY{0.55f, 0.57f, 0.58f}, DARK{0.18f, 0.19f, 0.19f};

dvec3 up(double h)
{
    return {0, h, 0};
}

void ring(Batch& b, double h, double r, double tube)
{
    b.torus(up(h), {0, 1, 0}, r, tube, 16, 5);
}

void cone(Batch& b, double middle, bool points_up)
{
    b.cyl(up(middle - 0.3), up(middle + 0.3), points_up ? 0.34 : 0.01, points_up ? 0.01 : 0.34, 10);
}

void top_mark(Batch& b, MarkKind kind, Color lateral)
{
    auto cones = [&](bool upper, bool lower) {
        b.col = B;
        b.cyl(up(4.2), up(5.55), 0.035, 0.035, 5);
        cone(b, 5.3, upper), cone(b, 4.55, lower);
    };
    switch (kind) {
    case MarkKind::lat_port:
        b.col = lateral;
        return b.cyl(up(4.25), up(4.85), 0.27, 0.27, 10);
    case MarkKind::lat_stbd:
        b.col = lateral;
        return b.cyl(up(4.25), up(4.95), 0.34, 0.01, 10);
    case MarkKind::card_N:
        return cones(true, true);
    case MarkKind::card_E:
        return cones(true, false);
    case MarkKind::card_S:
        return cones(false, false);
    case MarkKind::card_W:
        return cones(false, true);
    case MarkKind::safe:
        b.col = R;
        return b.ball(up(4.6), 0.32);
    case MarkKind::special:
        b.col = Y;
        for (double side : {-1.0, 1.0}) b.box(up(4.6), {0.8, 0.1, 0.1}, turn_z(side * PI / 4));
        return;
    case MarkKind::isolated:
        b.col = B;
        b.cyl(up(4.2), up(5.3), 0.035, 0.035, 5);
        b.ball(up(4.5), 0.26), b.ball(up(5.1), 0.26);
        return;
    case MarkKind::light:
    case MarkKind::other:
        return;
    }
}

}

void buoy_body(MarkShape& shape, MarkKind kind, std::string_view col)
{
    Color low = B, high = B, band = B;
    double from = 0, to = 0;  // m, of a band on the hull
    Color lateral = col == "R" ? R : G;
    if (kind == MarkKind::lat_port || kind == MarkKind::lat_stbd) low = high = lateral;
    if (kind == MarkKind::card_N) low = Y;
    if (kind == MarkKind::card_E) low = Y, from = -0.2, to = 0.45;
    if (kind == MarkKind::card_S) high = Y;
    if (kind == MarkKind::card_W) high = Y, band = Y, from = -0.1, to = 0.45;
    if (kind == MarkKind::card_W) low = B;
    if (kind == MarkKind::safe) low = R, high = W;
    if (kind == MarkKind::special) low = high = Y;
    if (kind == MarkKind::isolated) band = R, from = -0.4, to = 0.4;

    auto& [b, d] = shape;
    b.col = low;
    b.cyl(up(-1.2), up(0.9), 1.35, 1.25, 14);
    b.cyl(up(0.9), up(1.15), 1.25, 0.8, 14);
    if (to > from) b.col = band, b.cyl(up(from), up(to), 1.345, 1.325, 14, false);
    if (kind == MarkKind::safe) {
        b.col = W;
        for (int i = 0; i < 4; ++i) {
            double a = i * PI / 2;
            b.box(dvec3(std::sin(a), 0, std::cos(a)) * 1.29 - up(0.15), {0.6, 2.1, 0.12}, turn_y(a));
        }
    }
    d.col = B, ring(d, 0.55, 1.36, 0.14);
    for (int i = 0; i < 3; ++i) {
        double a = i * 2 * PI / 3;
        dvec3 out{std::sin(a), 0, std::cos(a)};
        b.col = kind == MarkKind::safe && i == 1 ? R : high;
        b.cyl(out * 0.75 + up(1.1), out * 0.3 + up(3.4), 0.06, 0.05, 4, false);
    }
    d.col = kind == MarkKind::card_E ? Y : kind == MarkKind::card_W ? B : high;
    ring(d, 2.25, 0.53, 0.05);
    b.col = high;
    b.cyl(up(3.35), up(3.5), 0.5, 0.5, 8);
    b.col = GREY;
    b.box(up(2.8), {0.55, 0.55, 0.02}), b.box(up(2.8), {0.02, 0.55, 0.55});  // reflects radar
    b.cyl(up(3.5), up(4.05), 0.16, 0.14, 6, false);
    d.col = GREY, d.cyl(up(3.5), up(3.62), 0.2, 0.2, 10);
    d.col = {0.65f, 0.62f, 0.55f}, d.cyl(up(3.62), up(3.95), 0.17, 0.17, 10);
    d.col = GREY;
    d.cyl(up(3.95), up(4.05), 0.17, 0.1, 10), d.cyl(up(4.05), up(4.25), 0.03, 0.03, 5);
    top_mark(b, kind, lateral);
}

double light_tower(MarkShape& shape, double h, LightColour colour)
{
    auto& [b, d] = shape;
    bool harbour = h <= 15 && colour != LightColour::white;
    double foot = std::max(2.0, 0.06 * h), head = std::max(1.2, 0.035 * h), top = h - 3.2;
    auto radius = [&](double y) { return std::lerp(foot, head, std::clamp(y / top, 0.0, 1.0)); };
    auto band = [&](double from, double to, Color c) {
        b.col = c;
        b.cyl(up(from * top), up(to * top), radius(from * top) + 0.03, radius(to * top) + 0.03, 18, false);
    };
    if (harbour) {
        b.col = {0.72f, 0.71f, 0.68f};
        b.cyl(up(-6), up(1), foot + 1.4, foot + 1.2, 18);
        Color c = colour == LightColour::red ? R : colour == LightColour::green ? G : Y;
        b.col = {c.r * 0.75f, c.g * 0.75f, c.b * 0.75f};
        b.cyl(up(1), up(top), foot, head, 18);
        band(0.62, 0.75, W);
    } else {
        b.col = W;
        b.cyl(up(-6), up(top), foot, head, 18);
        band(0.30, 0.42, {0.75f, 0.12f, 0.10f}), band(0.62, 0.74, {0.75f, 0.12f, 0.10f});
        d.col = {0.3f, 0.32f, 0.33f};
        for (double f : {0.2, 0.5, 0.8}) d.box({0, f * top, radius(f * top)}, {0.6, 1, 0.1});
    }
    b.col = DARK;
    b.cyl(up(top), up(top + 0.35), head + 0.9, head + 0.9, 18);
    d.col = DARK, ring(d, top + 1.3, head + 0.85, 0.03);
    double lantern = 0.75 * head;
    for (int i = 0; i < 8; ++i) {
        double a = i * PI / 4;
        dvec3 out{std::sin(a), 0, std::cos(a)};
        d.cyl(out * (head + 0.85) + up(top + 0.35), out * (head + 0.85) + up(top + 1.3), 0.025, 0.025, 5);
        d.cyl(out * lantern + up(top + 0.9), out * lantern + up(top + 2.6), 0.04, 0.04, 5);
    }
    b.cyl(up(top + 0.35), up(top + 0.9), lantern, lantern, 14);
    if (!harbour) b.col = {0.62f, 0.10f, 0.08f};
    b.cyl(up(top + 2.6), up(top + 3.4), lantern + 0.15, 0.1, 14);
    d.col = b.col, d.ball(up(top + 3.6), 0.22, 8, 4);
    return top + 1.75;
}

// A lattice tower with a board by day: two of them in line lead up a channel.
void range_tower(MarkShape& shape, double h, dvec3 facing)
{
    auto& [b, d] = shape;
    b.col = {0.40f, 0.41f, 0.43f};
    auto leg = [&](int i, double y) {
        double r = std::lerp(2.0, 0.7, (y + 6) / (h + 6));
        return dvec3((i & 1) ^ (i >> 1) ? r : -r, y, i >> 1 ? r : -r);
    };
    for (int i = 0; i < 4; ++i) b.bar(leg(i, -6), leg(i, h), 0.16);
    d.col = b.col;
    for (double y = -2; y < h - 1; y += 4)
        for (int i = 0; i < 4; ++i) {
            int next = (i + 1) & 3;
            d.bar(leg(i, y), leg(next, y), 0.08);
            d.bar(leg(i, y), leg(next, std::min(y + 4, h)), 0.07);
        }
    b.box(up(h), {2.4, 0.15, 2.4});
    b.col = {1, 0.45f, 0.10f};
    glm::dmat3 turned = turn_y(std::atan2(facing.x, facing.z));
    b.box(up(h - 3.2) + facing, {3.6, 5.6, 0.12}, turned);
    b.col = B;
    b.box(up(h - 3.2) + facing * 1.07, {1, 5.6, 0.04}, turned);
}
