#include "scenes/ships/hull_form.h"
#include "base/sim_math.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

using SimMath::smoothstep, SimMath::square;
using std::clamp, std::lerp, std::max, std::min, std::pow, std::sqrt;

HullForm HullForm::bulker(double L, double B, double D, double d)
{
    HullForm h;
    h.L = L, h.B = B, h.D = D, h.d = d;
    h.xs_lo = L / 2 - 0.2 * L, h.xs_wl = L / 2 - 0.16 * L, h.xs_dk = L / 2 - 0.095 * L;
    h.xa_lo = -L / 2 + 0.3 * L, h.xa_dk = -L / 2 + 0.11 * L;
    h.x_tr = -L / 2 - 3.5, h.y_tr = d - 0.3;
    h.y_k = 0.4 * d, h.x_sp = -L / 2 + 7;
    h.x_a = -L / 2 + 0.14 * L, h.x_b = L / 2 - 17;
    return h;
}

HullForm HullForm::container(double L, double B, double D, double d)
{
    HullForm h;
    h.L = L, h.B = B, h.D = D, h.d = d;
    h.bilge = 3.4;
    h.xs_lo = L / 2 - 0.36 * L, h.xs_wl = L / 2 - 0.31 * L, h.xs_dk = L / 2 - 0.15 * L;
    h.p_wl = 1.3, h.q_wl = 0.95, h.p_dk = 2, h.q_dk = 0.58;
    h.rake = 0.55, h.forefoot = 7;
    h.bulb_len = 8, h.bulb_w = 3, h.bulb_top = 0.3;
    h.xa_lo = -L / 2 + 0.42 * L, h.xa_dk = -L / 2 + 0.1 * L;
    h.x_tr = -L / 2 - 5, h.y_tr = d + 0.5;
    h.y_k = 0.38 * d, h.x_sp = -L / 2 + 9;
    h.tr_dk = 0.92;
    h.x_a = -L / 2 + 0.16 * L, h.x_b = L / 2 - 22;
    h.bw_h = 1.4;
    return h;
}

double HullForm::wy(double y) const
{
    return clamp((y - d) / (D - d), 0.0, 1.5);
}

// On a low hull a line 0.6 m above the water would lie above her deck.
double HullForm::boot_top() const
{
    return d + min(0.6, fb() / 3);
}

double HullForm::stem_main(double y) const
{
    double a = y - d;
    return a <= 0 ? L / 2 - forefoot * square(1 - y / d) : L / 2 + rake * a + 0.012 * a * a;
}

double HullForm::stem(double y) const
{
    double v = (y - bulb_yc()) / bulb_ay(), s = stem_main(y);
    return std::abs(v) < 1 ? max(s, L / 2 - 1 + bulb_len * sqrt(1 - v * v)) : s;
}

double HullForm::stern(double y) const
{
    if (y >= y_tr) return x_tr - 0.08 * (y - y_tr);
    return y <= y_k ? x_sp : lerp(x_sp, x_tr, pow((y - y_k) / (y_tr - y_k), 1.6));
}

double HullForm::end_w(double y) const
{
    if (y >= y_tr) return lerp(tr_lo, tr_dk, clamp((y - y_tr) / (D - y_tr), 0.0, 1.0));
    return 0.012 + (tr_lo - 0.012) * smoothstep(y_tr - 3, y_tr, y);
}

double HullForm::half(double xl, double y) const
{
    double m = 1, w = wy(y);
    double xs = y < d ? lerp(xs_lo, xs_wl, clamp(y / d, 0.0, 1.0)) : lerp(xs_wl, xs_dk, w);
    double xa = lerp(xa_lo, xa_dk, clamp((y - y_k) / (D - y_k), 0.0, 1.0));
    if (xl > xs) {
        double st = stem_main(y);
        m = xl >= st
            ? 0
            : pow(max(0.0, 1 - pow((xl - xs) / (st - xs), lerp(p_wl, p_dk, w))), lerp(q_wl, q_dk, w));
    } else if (xl < xa) {
        double sn = stern(y), e = end_w(y), u = clamp((y - y_k) / (y_tr - y_k), 0.0, 1.0);
        m = xl <= sn ? e
                     : e
                + (1 - e)
                    * pow(max(0.0, 1 - pow((xa - xl) / (xa - sn), lerp(1.6, 3.2, u))), lerp(1.25, 0.7, u));
    }
    double hw = B / 2 * m;

    double rb = lerp(bilge, 0.7 * d, clamp(1 - m, 0.0, 1.0));  // rounder toward the ends
    if (y < rb) hw = max(0.0, hw - (rb - sqrt(rb * rb - square(rb - y))) * min(1.0, hw / rb));

    double v = (y - bulb_yc()) / bulb_ay();
    if (bulb_len > 0 && std::abs(v) < 1) {
        double r2 = 1 - v * v, x = xl - (L / 2 - 1);
        r2 = x > 0 ? r2 - square(x / bulb_len) : r2 * clamp(1 + x / 16, 0.0, 1.0);
        if (r2 > 0) hw = max(hw, bulb_w * sqrt(r2));
    }
    return hw;
}

glm::dvec3 HullForm::pt(double xl, double y, double side) const
{
    return {side * half(xl, y), y - d, -xl};
}

glm::dvec3 HullForm::nrm(double xl, double y, double side) const
{
    double hx = (half(xl + 0.25, y) - half(xl - 0.25, y)) / 0.5;
    double hy = (half(xl, y + 0.25) - half(xl, y - 0.25)) / 0.5;
    glm::dvec3 n = glm::normalize(glm::dvec3(1, -hy, hx));
    return {side * n.x, n.y, n.z};
}

glm::dvec3 HullForm::outside(glm::dvec3 p, double side, double gap) const
{
    const double keel = p.y + d, xl = -p.z;
    if (keel > 0 && keel < D + fc_h && xl > stern(keel) && xl < stem(keel))
        p.x = side * max(side * p.x, half(xl, keel) + gap);
    return p;
}
