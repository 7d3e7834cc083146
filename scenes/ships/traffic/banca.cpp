#include "scenes/ships/ships.h"
#include "scenes/ships/traffic/small_craft.h"

using glm::dvec3;
using namespace Palette;

// An outrigger boat of the Philippines: a slim hull between two floats of bamboo, an awning over her middle.
void banca(Slipway& s, Fittings& gear)
{
    constexpr Color BAMBOO{0.72f, 0.62f, 0.38f}, POST{0.3f, 0.26f, 0.22f},
        BANDS[] = {{0.1f, 0.35f, 0.75f}, {0.8f, 0.15f, 0.12f}, {0.1f, 0.55f, 0.4f}};
    constexpr int LIVERIES[] = {1, 3, 4};
    Trader t = lay_keel(s, gear, Trader::fine, {0.55f, 0.42f, 0.3f}, LIVERIES[s.order.seed % 3], 0.15);
    Batch &b = s.structure, &f = s.fittings;
    double L = t.L, B = t.B, fb = t.fb, from = -0.16 * L, to = 0.3 * L, out = 0.34 * L;

    for (double side : {-1.0, 1.0}) {
        f.col = BANDS[s.order.seed % 3];
        auto edge
            = [&](double xl) { return dvec3((t.h.half(xl, s.D - 0.12) + 0.01) * side, fb - 0.12, -xl); };
        for (int i = 0; i < 12; ++i) {
            dvec3 p = edge(L * (0.065 * i - 0.39)), q = edge(L * (0.065 * (i + 1) - 0.39)), up{0, 0.11, 0};
            f.quad(p - up, q - up, q + up, p + up, {side, 0, 0});
        }
        // Floats, held by arms that bend down to them.
        b.col = BAMBOO, b.cyl({out * side, 0.05, -0.36 * L}, {out * side, 0.05, 0.34 * L}, 0.11, 0.13, 8);
        b.cyl({out * side, 0.05, -0.36 * L}, {out * side, 0.32, -0.43 * L}, 0.11, 0.05, 8);
        for (double z : {-0.24 * L, 0.0, 0.2 * L}) {
            const dvec3 elbow{(out - 0.4) * side, fb + 0.35, z};
            b.cyl({0, fb + 0.25, z}, elbow, 0.07, 0.06, 6);
            b.cyl(elbow, {out * side, 0.12, z}, 0.06, 0.06, 6);
            s.lines.col = POST;
            s.lines.line({0.4 * B * side, fb + 1.6, z + 0.1}, {0.8 * out * side, fb + 0.32, z}, 0.02);
        }
        f.col = BAMBOO;  // a pole along the arms to walk on
        f.cyl({0.55 * out * side, fb + 0.36, -0.26 * L}, {0.55 * out * side, fb + 0.36, 0.22 * L}, 0.05, 0.05,
            6);
        for (double z : {from + 0.2, (from + to) / 2, to - 0.2})
            f.col = POST, f.cyl({0.45 * B * side, fb, z}, {0.45 * B * side, fb + 1.85, z}, 0.035, 0.035, 6);
        f.col = {0.5f, 0.36f, 0.22f};  // thwarts along the sides
        f.box({0.3 * B * side, fb + 0.35, (from + to) / 2}, {0.28 * B, 0.05, to - from - 0.8});
    }
    b.key = Role::canvas, b.col = {0.92f, 0.92f, 0.88f};
    b.box({0, fb + 1.85, (from + to) / 2}, {1.05 * B, 0.08, to - from});
    b.key = Role::paint;

    // Her engine under its box, the man at the tiller, the catch.
    f.col = hex(0x7b3a28), f.box({0, fb + 0.3, 0.16 * L}, {0.5 * B, 0.6, 0.9});
    f.col = {0.1f, 0.1f, 0.1f}, f.cyl({0.1, fb + 0.5, 0.16 * L}, {0.1, fb + 1.1, 0.19 * L}, 0.04, 0.04, 6);
    const dvec3 man{0, fb + 0.1, 0.36 * L};
    f.col = hex(0x2c3e58), f.box(man + dvec3(0, 0.25, -0.12), {0.4, 0.3, 0.6});
    f.box(man + dvec3(0, 0.05, -0.36), {0.34, 0.4, 0.13});                           // his shins
    f.col = hex(0x6b4a30), f.box({0, fb + 0.1, 0.36 * L + 0.04}, {0.5, 0.26, 0.3});  // what he sits on
    f.col = hex(0xd9c24a), f.cyl(man + dvec3(0, 0.35, 0), man + dvec3(0, 0.95, -0.05), 0.19, 0.17, 8);
    f.bar(man + dvec3(0.18, 0.85, 0), {0.2, fb + 0.6, 0.41 * L}, 0.08);
    f.col = hex(0x8f6446), f.ball(man + dvec3(0, 1.13, -0.05), 0.12, 8, 6);
    f.col = hex(0xd8c090), f.cyl(man + dvec3(0, 1.18, -0.05), man + dvec3(0, 1.3, -0.05), 0.27, 0.04, 10);
    f.col = POST, f.bar({0.2, fb + 0.6, 0.41 * L}, {0, fb + 0.4, t.stern}, 0.05);  // tiller
    f.col = hex(0x2b66a8), f.cyl({0, fb, -0.28 * L}, {0, fb + 0.6, -0.28 * L}, 0.2, 0.22, 10);
    fore_gear(t, 0.06);

    double lantern = from + 0.3;
    const double side = fb + 1.95;
    dvec3 mast = light_pole(s, {0, fb + 1.85, lantern}, side + ColregLights::v_sep(L), 0.05, BAMBOO);
    f.col = ENAMEL, f.box({0, side, from - 0.1}, {0.12, 0.16, 0.12});
    f.box({0, fb + 0.7, t.stern - 0.25}, {0.1, 0.12, 0.1});
    f.cyl({0, fb, t.stern - 0.3}, {0, fb + 0.7, t.stern - 0.3}, 0.03, 0.03, 6);
    // Both sidelights in one lantern on the middle line.
    s.model.lights = one_mast(t, mast, {0, side, from - 0.1}, {0, fb + 0.8, t.stern - 0.2});
    s.model.house = {.front = from, .deck_y = fb, .tier_height = 1.85, .bridge_y = fb};
}
