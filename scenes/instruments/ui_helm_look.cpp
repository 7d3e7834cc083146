#include "base/text.h"
#include "scenes/instruments/metal.h"
#include "scenes/instruments/ui_helm.h"
#include "scenes/instruments/writing.h"

using Writing::fitted;

namespace {

constexpr Color AMBER_BAND = hex(0xFFA62B), TEAL = hex(0x66DAC9);
constexpr Color STEEL = hex(0x9AA6AE), RUBBER = hex(0x343B40), GUNMETAL = hex(0x5B666D);

// Which side a figure leans to
Color side(double v, Color neither = Dial::INK)
{
    return v > 0.5 ? Dial::GREEN : v < -0.5 ? Dial::RED : neither;
}

}

void HelmControl::paint(const Dial& d)
{
    const Parts p = parts();
    const Rect all{0, 0, size().x, size().y};
    d.canvas.box(all, {d.K(hex(0x142632)), d.K(hex(0x6F818E)), 1, 8, BLACK.at(0.4), 4, {0, 2}});
    d.line({9, 1.6}, {all.w - 9, 1.6}, hex(0x8195A0, 0.75), 1);
    paint_selector(d, p);
    paint_readouts(d, p);

    d.shadow(p.c, p.R);
    Metal::bezel(d, p.c, p.R, 0.945 * p.R);
    d.disc(p.c, 0.94 * p.R, Dial::FACE);
    d.circ(p.c, 0.945 * p.R, Dial::GOLD.at(0.85), std::max(0.7, 0.014 * p.R));
    paint_scales(d, p);
    if (ship.mode == HelmMode::hand)
        paint_wheel(d, p);
    else
        paint_knob(d, p);
    d.glass(p.c, 0.94 * p.R);
}

// A rotary switch between two lamps, and the button below it.
void HelmControl::paint_selector(const Dial& d, const Parts& p) const
{
    const bool by_hand = ship.mode == HelmMode::hand;
    const Rect& l = p.left;
    d.rrect(Rect{l.x + 2, l.y + 2, l.w - 2, l.h - 4}, 6, hex(0x0A1925), hex(0x304858), 1);

    const double room = p.button.y, kr = std::min(0.3 * l.w, 0.3 * room), text = 0.059 * size().y;
    const dvec2 k{l.x + l.w / 2 + 1, room - 1.15 * kr - 2};
    const double both = d.txt_w("AUTOHAND", std::max(text, Writing::least(d)));
    if (both < l.w - 9) {
        const auto ink = [&](bool on) {
            return !on ? Dial::DIM.at(night() ? 0.55 : 1) : night() ? WHITE : Dial::GOLD;
        };
        fitted(d, {l.x + 6, 0.14 * room}, "AUTO", text, l.w / 2, ink(!by_hand), Align::left);
        fitted(d, {l.right() - 4, 0.14 * room}, "HAND", text, l.w / 2, ink(by_hand), Align::right);
    } else
        fitted(d, {l.x + l.w / 2 + 1, 0.14 * room}, by_hand ? "HAND" : "AUTO", text, l.w - 6, Dial::GOLD);
    for (int s : {-1, 1}) {
        const bool lit = (s > 0) == by_hand;
        Metal::lamp(d, k + Dial::dirv(s * 42) * (1.42 * kr), std::max(1.8, 0.1 * kr),
            lit ? (by_hand ? Dial::AMBER : Dial::GREEN) : Dial::DIM, lit ? 1 : 0);
    }
    d.disc(k + dvec2(0, 0.1 * kr), 1.06 * kr, BLACK.at(0.5));
    const double a = by_hand ? 42 : -42;
    Metal::knurled(d, k, 0.8 * kr, kr, 24, a, STEEL);
    Metal::turned(d, k, 0.82 * kr, STEEL);
    // The lever: a bar across the knob, its pointing end bright.
    const dvec2 f = Dial::dirv(a), s{-f.y, f.x};
    const double w = 0.2 * kr;
    d.poly({k + f * (1.02 * kr) + s * (0.6 * w), k - f * (0.9 * kr) + s * w, k - f * (0.9 * kr) - s * w,
               k + f * (1.02 * kr) - s * (0.6 * w)},
        d.M(hex(0x2A3238)));
    d.line(k + f * (0.95 * kr) - s * (0.5 * w), k - f * (0.85 * kr) - s * (0.85 * w), WHITE.at(0.35), 0.8);
    d.line(k + f * (0.92 * kr), k + f * (0.35 * kr), Dial::INK, std::max(1.2, 0.1 * kr));

    const Rect& b = p.button;
    const bool down = zone == Zone::button;
    d.rrect(b.grown(1.5), 6, BLACK.at(0.5));
    Metal::plate(d, b, 5, down ? hex(0x304B58) : hex(0x1B3141), hex(0x4B6474));
    const double sink = down ? 1 : 0;
    d.rrect({b.x + 5, b.y + 3 + sink, b.w - 10, 2.4}, 1, by_hand ? Dial::GOLD : TEAL);
    fitted(
        d, {b.centre().x, b.y + 0.4 * b.h + sink}, by_hand ? "MID" : "HOLD", 0.31 * b.h, b.w - 8, Dial::INK);
    fitted(d, {b.centre().x, b.y + 0.75 * b.h + sink}, by_hand ? "SHIPS" : "HDG", 0.23 * b.h, b.w - 8,
        Dial::DIM);
}

void HelmControl::paint_readouts(const Dial& d, const Parts& p) const
{
    const bool by_hand = ship.mode == HelmMode::hand;
    const Rect r{p.right.x, p.right.y + 2, p.right.w - 2, p.right.h - 4};
    d.rrect(r, 6, hex(0x020D15), hex(0x314452), 1);
    struct Row {
        const char* caption;
        std::string value;
        Color color;
    };
    const Row rows[] = {
        {by_hand ? "ORDER" : "SET CRS",
            by_hand ? Writing::sided(ship.ordered) : three_figures(ship.course) + "°", Dial::GOLD},
        {"HDG", bearing_text(ship.hdg) + "°", Dial::INK},
        {"RUDDER", Writing::sided(ship.rudder), side(ship.rudder)},
        {"ROT °/min", Writing::turning(ship.rot), side(ship.rot)},
    };
    const double h = r.h / 4, x = r.centre().x;
    double y = r.y;
    for (const Row& row : rows) {
        if (y > r.y) d.line({r.x + 6, y}, {r.right() - 6, y}, hex(0x314452, 0.8), 1);
        fitted(d, {x, y + 0.24 * h}, row.caption, 0.22 * h, r.w - 6, Dial::DIM);
        fitted(d, {x, y + 0.67 * h}, row.value, (y > r.y ? 0.42 : 0.46) * h, r.w - 8, row.color);
        y += h;
    }
}

// Rate of turn above, rudder below; both to the right for starboard.
void HelmControl::paint_scales(const Dial& d, const Parts& p) const
{
    const dvec2 c = p.c;
    const double R = p.R;
    const auto turn = [](double rate) { return rate * 70 / 60; };
    const auto helm = [](double rudder) { return 180 - 2 * rudder; };

    d.arc(c, 0.915 * R, -70, 70, Dial::DIM.at(0.35), 0.03 * R);
    const double rate = turn(std::clamp(ship.rot, -66., 66.));
    if (std::abs(rate) > 0.4)
        d.arc(c, 0.915 * R, std::min(0., rate), std::max(0., rate), rate > 0 ? Dial::GREEN : Dial::RED,
            0.045 * R);
    for (int v = -60; v <= 60; v += 10)
        d.tick(c, turn(v), (v % 30 ? 0.83 : 0.79) * R, 0.89 * R, v % 30 ? Dial::DIM : Dial::INK,
            (v % 30 ? 0.014 : 0.026) * R);
    d.arc(c, 0.915 * R, 110, 180, Dial::GREEN.at(0.85), 0.035 * R);
    d.arc(c, 0.915 * R, 180, 250, Dial::RED.at(0.85), 0.035 * R);
    for (int v = -35; v <= 35; v += 5)
        d.tick(c, helm(v), (v % 10 ? 0.83 : 0.79) * R, 0.89 * R, v % 10 ? Dial::DIM : Dial::INK,
            (v % 10 ? 0.014 : 0.026) * R);
    d.circ(c, 0.6 * R, Dial::DIM.at(0.3), 0.8);
    const auto caption = [&](double x, double y, const char* text) {
        if (d.txt_w(text, Writing::least(d)) < 0.31 * R)
            fitted(d, c + dvec2(x, y) * R, text, 0.09 * R, 0.31 * R, Dial::DIM);
    };
    caption(-0.77, -0.085, "ROT"), caption(-0.77, 0.085, "RUD");
    caption(0.77, -0.085, "°/min"), caption(0.77, 0.085, "P · S");

    for (auto [a, color] :
        {std::pair{rate, side(ship.rot)}, {helm(std::clamp(ship.rudder, -37., 37.)), side(ship.rudder)}}) {
        d.tick(c, a, 0.76 * R, 0.905 * R, BLACK.at(0.7), 0.09 * R);
        if (color != Dial::INK) d.tick(c, a, 0.61 * R, 0.78 * R, color.at(0.4), 0.055 * R);  // under figures
        d.tick(c, a, 0.775 * R, 0.895 * R, color, 0.055 * R);
    }
    // Figures stay readable when a pointer stands on them.
    const double type = std::max(std::round(0.105 * R), Writing::least(d));
    const auto figure = [&](double a, int v, Color ink) {
        const dvec2 at = c + Dial::dirv(a) * (0.695 * R) + dvec2(0, 0.36 * type);
        d.canvas.text(
            at, fixed(std::abs(v)), d.font, type, d.K(ink), d.K(Dial::FACE), 0.18 * type, Align::centre);
    };
    for (int v = -60; v <= 60; v += 30) figure(turn(v), v, v ? Dial::DIM : Dial::INK);
    const double apart = glm::distance(Dial::dirv(helm(10)), Dial::dirv(helm(20))) * 0.695 * R;
    for (int v = -30, step = d.txt_w("20", type) * 1.15 < apart ? 10 : 30; v <= 30; v += step)
        figure(helm(v), v, v == 0 ? Dial::INK : v > 0 ? Color{0.75f, 0.96f, 0.82f} : Color{1, 0.7f, 0.64f});
    if (ship.mode == HelmMode::hand) d.marker(c, helm(ship.ordered), 0.8 * R, 0.935 * R, 5.5, Dial::GOLD);
}

void HelmControl::paint_wheel(const Dial& d, const Parts& p) const
{
    const dvec2 c = p.c;
    const double R = p.R, rim = 0.47 * R, half = 0.0625 * R;
    const double turned = 3 * (zone == Zone::wheel ? raw : ship.ordered);
    d.disc(c + dvec2(0, 0.03 * R), rim + half + 0.02 * R, BLACK.at(0.45));
    d.disc(c, rim, hex(0x0A1720));

    for (double spoke : {-90., 90., 180.}) {
        const dvec2 f = Dial::dirv(turned + spoke), s{-f.y, f.x};
        const double w = 0.055 * R, light = std::abs(std::cos((turned + spoke + 50) * SimMath::DEG));
        d.poly({c + f * (0.16 * R) + s * (1.3 * w), c + f * rim + s * (0.8 * w), c + f * rim - s * (0.8 * w),
                   c + f * (0.16 * R) - s * (1.3 * w)},
            d.M(mix(GUNMETAL, STEEL.lit(0.3), light)));
        d.line(
            c + f * (0.2 * R) + s * (0.3 * w), c + f * (rim - half) + s * (0.2 * w), WHITE.at(0.3), 0.02 * R);
    }
    Metal::knurled(d, c, rim - half, rim + half, 60, turned, RUBBER);
    d.arc(c, rim + 0.25 * half, -95, 15, WHITE.at(0.14), 0.5 * half);
    d.arc(c, rim, turned - 9, turned + 9, AMBER_BAND.at(0.4), 1.7 * half);
    d.arc(c, rim, turned - 6, turned + 6, AMBER_BAND, 1.7 * half);
    d.arc(c, rim + 0.3 * half, turned - 6, turned + 6, WHITE.at(0.35), 0.35 * half);

    Metal::turned(d, c, 0.265 * R, STEEL);
    d.disc(c, 0.225 * R, Dial::FACE);
    fitted(d, c - dvec2(0, 0.085 * R), "RUD", 0.085 * R, 0.3 * R, Dial::DIM);
    fitted(d, c + dvec2(0, 0.055 * R), Writing::sided(ship.ordered), 0.15 * R, 0.4 * R,
        side(ship.ordered, Dial::GOLD));
    if (zone == Zone::wheel) d.circ(c, 0.6 * R, Dial::GOLD, std::max(1.2, 0.022 * R));
}

void HelmControl::paint_knob(const Dial& d, const Parts& p) const
{
    const dvec2 c = p.c;
    const double R = p.R, r = 0.54 * R;
    const bool fast = zone == Zone::knob && spin > 300;
    d.disc(c + dvec2(0, 0.035 * R), r + 0.02 * R, BLACK.at(0.5));
    Metal::knurled(d, c, 0.44 * R, r, 36, grooves, GUNMETAL);
    Metal::turned(d, c, 0.45 * R, GUNMETAL);
    d.disc(c, 0.38 * R, Dial::FACE);
    d.circ(c, 0.38 * R, Dial::GOLD.at(0.6), std::max(0.7, 0.012 * R));
    d.disc(c + Dial::dirv(grooves) * (0.49 * R), 0.035 * R, Dial::GOLD);

    fitted(d, c - dvec2(0, 0.22 * R), "SET", 0.1 * R, 0.4 * R, Dial::DIM);
    fitted(d, c - dvec2(0, 0.02 * R), three_figures(ship.course) + "°", 0.23 * R, 0.66 * R, Dial::GOLD);
    if (fast)
        fitted(d, c + dvec2(0, 0.22 * R), "×10", 0.13 * R, 0.5 * R, Dial::AMBER);
    else if (d.txt_w("+1°", std::max(0.1 * R, Writing::least(d))) < 0.3 * R)
        for (int s : {-1, 1})
            fitted(d, c + dvec2(s * 0.2 * R, 0.18 * R), s < 0 ? "−1°" : "+1°", 0.1 * R, 0.24 * R, Dial::DIM);
    if (zone == Zone::knob) d.circ(c, 0.585 * R, Dial::GOLD, std::max(1.2, 0.022 * R));
}
