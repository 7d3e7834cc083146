#include "scenes/instruments/metal.h"
#include "base/sim_math.h"

using SimMath::DEG;

namespace Metal {

void bezel(const Dial& d, dvec2 c, double r_out, double r_in)
{
    constexpr int SECTORS = 48;
    const double w = r_out - r_in, r[] = {r_out, r_out - 0.38 * w, r_out - 0.62 * w, r_in};
    const auto light = [](double a) { return 0.5 + 0.5 * std::cos((a + 38) * DEG); };  // 1 towards the lamp
    const auto steel = [&](double v) {
        return d.K(d.M(mix({0.1f, 0.115f, 0.135f}, {0.93f, 0.95f, 0.98f}, v)));
    };
    for (int i = 0; i < SECTORS; ++i) {
        const double a = 360. * i / SECTORS, b = 360. * (i + 1) / SECTORS, la = light(a), lb = light(b);
        const dvec2 fa = Dial::dirv(a), fb = Dial::dirv(b);
        const auto band = [&](double r0, double r1, Color a0, Color a1, Color b0, Color b1) {
            d.canvas.triangle(c + fa * r0, c + fb * r0, c + fb * r1, a0, b0, b1);
            d.canvas.triangle(c + fa * r0, c + fb * r1, c + fa * r1, a0, b1, a1);
        };
        band(r[0], r[1], steel(0.1 + 0.6 * la * la), steel(0.2 + 0.75 * la), steel(0.1 + 0.6 * lb * lb),
            steel(0.2 + 0.75 * lb));
        band(r[1], r[2], steel(0.55 + 0.4 * la), steel(0.45 + 0.3 * la), steel(0.55 + 0.4 * lb),
            steel(0.45 + 0.3 * lb));
        band(r[2], r[3], steel(0.5 - 0.35 * la), steel(0.42 - 0.38 * la), steel(0.5 - 0.35 * lb),
            steel(0.42 - 0.38 * lb));
    }
    const double edge = std::max(1.2 * d.canvas.pixel(), 0.05 * w);  // soft, over the slopes' hard ones
    if (w > 7 * d.canvas.pixel())
        d.circ(c, r[1], hex(0xAEB6BD, 0.6), edge), d.circ(c, r[2], hex(0x565D63, 0.9), edge);
    d.circ(c, r_out, hex(0x0C1216, 0.85), std::max(0.8, 0.06 * w));
    d.circ(c, r_in, BLACK.at(0.85), std::max(0.8, 0.08 * w));
}

void turned(const Dial& d, dvec2 c, double r, Color metal)
{
    constexpr int SLICES = 32;
    auto shade = [&](int i) {
        const double a = 360. * i / SLICES;
        const double main = std::pow(std::abs(std::cos((a + 40) * DEG)), 6),
                     side = std::pow(std::abs(std::cos((a - 55) * DEG)), 12);
        return d.K(d.M(mix(metal.dark(0.55), metal.lit(0.45), 0.15 + 0.75 * main + 0.25 * side)));
    };
    const Color middle = d.K(d.M(metal.dark(0.8)));
    for (int i = 0; i < SLICES; ++i)
        d.canvas.triangle(c, c + Dial::dirv(360. * i / SLICES) * r,
            c + Dial::dirv(360. * (i + 1) / SLICES) * r, middle, shade(i), shade(i + 1));
    d.circ(c, r, d.M(metal.dark(0.35)), std::max(0.8, 0.05 * r));
}

void knurled(const Dial& d, dvec2 c, double r0, double r1, int n, double angle, Color metal)
{
    // Shades run from groove to ridge and back; a ridge is as bright as it lies to the light.
    const double r[] = {r0, r0 + 0.55 * (r1 - r0), r1};
    const auto shade = [&](int i, int band) {
        const double lit = 0.5 + 0.5 * std::cos((angle + 180. * i / n + 40) * DEG);
        const double v = i % 2 ? 0.35 + 0.65 * lit : 0.1;
        return d.K(d.M(mix(metal.dark(0.25), metal.lit(0.4), band == 1 ? v : 0.35 * v)));
    };
    for (int i = 0; i < 2 * n; ++i) {
        const dvec2 a = Dial::dirv(angle + 180. * i / n), b = Dial::dirv(angle + 180. * (i + 1) / n);
        for (int k = 0; k < 2; ++k) {
            const Color a0 = shade(i, k), a1 = shade(i, k + 1), b0 = shade(i + 1, k),
                        b1 = shade(i + 1, k + 1);
            d.canvas.triangle(c + a * r[k], c + b * r[k], c + b * r[k + 1], a0, b0, b1);
            d.canvas.triangle(c + a * r[k], c + b * r[k + 1], c + a * r[k + 1], a0, b1, a1);
        }
    }
    d.circ(c, r1, BLACK.at(0.7), std::max(0.8, 0.03 * r1));
    d.circ(c, r0, BLACK.at(0.6), std::max(0.7, 0.02 * r1));
}

void plate(const Dial& d, const Rect& r, double radius, Color face, Color border)
{
    d.rrect(r, radius, face, border, 1);
    d.line({r.x + radius, r.y + 1.4}, {r.right() - radius, r.y + 1.4}, WHITE.at(0.16), 1);
    d.line({r.x + radius, r.bottom() - 1.4}, {r.right() - radius, r.bottom() - 1.4}, BLACK.at(0.35), 1);
}

void bolt(const Dial& d, dvec2 c, double r, double slot)
{
    d.disc(c + dvec2(0, 0.25 * r), 1.15 * r, BLACK.at(0.4));
    d.canvas.disc(c, r, d.K(d.M(hex(0xB9C2C7))), d.K(d.M(hex(0x59646B))));
    d.line(c - Dial::dirv(slot) * (0.68 * r), c + Dial::dirv(slot) * (0.68 * r), hex(0x1A2024), 0.34 * r);
}

void lamp(const Dial& d, dvec2 c, double r, Color col, double glow)
{
    if (glow > 0) d.canvas.disc(c, 2.3 * r, d.K(col.at(0.42 * glow)), d.K(col.at(0)));
    d.canvas.disc(c, 1.35 * r, d.K(d.M(hex(0x8C979E))), d.K(d.M(hex(0x252C31))));
    const Color glass = mix(col.dark(0.22), col, glow);
    d.canvas.disc(c, r, d.K(glass.lit(0.5 * glow)), d.K(glass.dark(0.8)));
    d.disc(c - dvec2(0.32 * r, 0.36 * r), 0.24 * r, WHITE.at(0.25 + 0.35 * glow));
}

}
