#include "scenes/ships/rescue.h"
#include "engine/mesh/batch.h"
#include "scenes/ships/roles.h"
#include <algorithm>
#include <cmath>

using glm::dvec3;

MeshData lifebuoy(const MaterialPtr& material)
{
    constexpr int PARTS = 48;
    Batch b;
    b.key = Role::canvas;
    auto at
        = [](double turn, double r, double y) { return dvec3(r * std::cos(turn), y, r * std::sin(turn)); };
    auto line = [&](double turn) { return at(turn, 0.455 + 0.087 * std::abs(std::sin(2 * turn)), 0.045); };
    for (int i = 0; i < PARTS; ++i) {
        double from = 2 * std::numbers::pi * i / PARTS, to = 2 * std::numbers::pi * (i + 1) / PARTS;
        b.col = (i + 1) % 12 < 3 ? hex(0xe9eee5) : hex(0xff5011);
        Ring rings[2];
        for (int k = 0; k < 10; ++k) {
            double a = 2 * std::numbers::pi * k / 10, r = 0.36 + 0.084 * std::cos(a),
                   y = 0.048 + 0.084 * std::sin(a);
            rings[0].push_back(at(from, r, y)), rings[1].push_back(at(to, r, y));
        }
        b.loft(rings);
        b.col = hex(0xcbb490), b.cyl(line(from), line(to), 0.009, 0.009, 5, false);
        if (i % 12 == 0) b.col = hex(0xeef0eb), b.cyl(at(from, 0.42, 0.045), line(from), 0.022, 0.022, 6);
    }
    auto post = [&](double low, double high, double r0, double r1, uint32_t color, int seg = 12) {
        b.col = hex(color), b.cyl({0.68, low, 0}, {0.68, high, 0}, r0, r1, seg);
    };
    post(-0.07, 0.2, 0.115, 0.105, 0xdc6a1a);
    post(0.2, 0.81, 0.079, 0.052, 0xeae9dd, 10);
    for (double y : {0.24, 0.7, 0.805}) post(y, y + 0.024, 0.083, 0.083, 0x374655);
    post(0.82, 0.94, 0.056, 0.041, 0xf4ce79);
    b.col = hex(0xbd995c), b.cyl({0.455, 0.05, 0}, {0.68, 0.12, 0}, 0.012, 0.012, 6);
    return b.data(std::vector<MaterialPtr>(Role::COUNT, material));
}

MeshData pilot_ladder(const HullForm& h, double rise, double trim, const MaterialPtr& material)
{
    constexpr double Z = 10;
    double side = -h.B / 2, x = side - 0.135, top = h.fb(), foot = 1 - rise + Z * std::sin(trim);
    Batch b;
    b.key = Role::canvas, b.col = hex(0xd3bf8e);
    for (double z : {Z - 0.235, Z + 0.235})
        for (double off : {-0.025, 0.025})
            b.cyl({x + off, foot, z}, {x + off, top + 0.11, z}, 0.018, 0.018, 6);
    b.key = Role::paint;
    int steps = std::max(1, int(std::round((top - foot) / 0.33)));
    for (int i = 0; i < steps; ++i) {
        b.col = i < 4 ? hex(0x262d31) : hex(0xbc8b54);
        b.box({x, foot + i * (top - foot) / steps, Z}, {0.145, 0.05, i % 9 == 4 ? 1.82 : 0.61});
    }
    for (double z : {Z - 0.235, Z + 0.235}) {
        dvec3 post{side + 0.065, top, z}, head = post + dvec3(0, 1.25, 0);
        b.col = hex(0xf7eee2), b.bar(post, head, 0.073);
        b.col = hex(0xe9a839), b.bar(head, head + dvec3(0.5, 0, 0), 0.072);
    }
    b.col = hex(0xf6c243);
    for (double z : {Z - 0.89, Z + 0.89}) b.box({side - 0.052, top - 0.48, z}, {0.044, 0.83, 0.12});
    return b.data(std::vector<MaterialPtr>(Role::COUNT, material));
}
