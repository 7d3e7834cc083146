/*
 * Draws a round gauge from a rounded copy of the ship's readings. show reduces the readings to the
 * steps the dial can display, stores them and asks for a redraw if they differ from the stored
 * ones. paint then lays down the rim and face, hands over to the painter for the gauge's kind and
 * covers the result with glass. The painters read nothing but the stored copy and a Face, which
 * turns shares of the radius into positions, so one set of proportions serves all sizes.
 */
#include "scenes/instruments/analog_gauge.h"
#include "base/text.h"
#include "scenes/instruments/metal.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"

using SimMath::norm360;
using Writing::fitted;

namespace {

constexpr Color LIGHT_RED{1, 0.7f, 0.64f}, LIGHT_GREEN{0.75f, 0.96f, 0.82f};
constexpr Color BOX{0.02f, 0.03f, 0.045f, 0.94f};
constexpr double ASTERN = -6;  // kn, where the log's scale begins

}

// What all kinds are drawn with: lengths in radii, angles in clock degrees.
struct AnalogGauge::Face {
    const Dial& d;
    dvec2 c;
    double R;
    // Decides between the full and the reduced set of figures. It is computed from R and so must
    // be declared after it. With the 0.96 used in paint, a square of 125 is the smallest that
    // counts as big.
    bool big = R >= 60;

    dvec2 at(double angle, double r) const { return c + Dial::dirv(angle) * (r * R); }
    dvec2 below(double y) const { return c + dvec2(0, y * R); }
    void tick(double a, double from, double to, Color col, double w) const
    {
        // The lower limit keeps fine marks visible on small dials: 0.012 of a radius of 40 would
        // be 0.48 wide.
        d.tick(c, a, from * R, to * R, col, std::max(w * R, 0.8));
    }
    void arc(double r, double from, double to, Color col, double w) const
    {
        d.arc(c, r * R, from, to, col, w * R);
    }
    void text(dvec2 p, std::string_view s, double size, double room, Color col) const
    {
        fitted(d, p, s, size * R, room * R, col);
    }
    void box(double y, double w, double h, Color edge) const
    {
        d.rrect(around(below(y), w * R, h * R), 0.07 * R, BOX, edge, 1);
    }
};

// At 15 kn this gives 18.75, rounded up to 21. The minimum of 6 leaves a scale ahead of zero even
// when the service speed is 0.
double log_top(double service_kn)
{
    return std::max(std::ceil(service_kn * 1.25 / 3) * 3, 6.);
}

AnalogGauge::AnalogGauge(Kind k)
    : kind(k)
{
    least = {44, 44};
}

void AnalogGauge::show(const Readings& r)
{
    auto to = [](double step, double v) { return std::round(v / step) * step; };
    // Fields that a kind doesn't use keep their defaults, so they can't make the comparison below
    // fail.
    Shown next;
    switch (kind) {
    case Kind::gyro:
        next.value = to(0.1, r.hdg);
        break;
    case Kind::speed:
        next.value = r.stw.live() ? to(0.1, r.stw.value) : 0;
        next.dead = r.stw.state == Reading::State::dead;
        next.top = log_top(r.service_kn);
        break;
    case Kind::wind:
        next.dead = r.anemometer == Reading::State::dead;
        // Leaves the other fields at their defaults, so a dead sensor's changing values cause no
        // redraws.
        if (next.dead) break;
        next.value = to(0.5, r.wind.angle), next.rel_kn = std::round(r.wind.speed);
        next.true_kn = std::round(r.wind_kn), next.true_rel = to(0.5, norm360(r.wind_from - r.hdg));
        next.bf = r.beaufort;
    }
    if (next == now) return;
    now = next;
    redraw();
}

void AnalogGauge::release(dvec2 at)
{
    // A drag, or a finger lifted outside the gauge, isn't a tap.
    if (moved || !Rect{0, 0, size().x, size().y}.contains(at)) return;
    ShellUI::haptic(15);
    tapped();
}

void AnalogGauge::paint(const Dial& d)
{
    const Face f{d, size() / 2., 0.96 * std::min(size().x, size().y) / 2};
    const double R = f.R;
    d.shadow(f.c, R);
    Metal::bezel(d, f.c, R, 0.9 * R);
    d.disc(f.c, 0.89 * R, Dial::FACE);
    d.circ(f.c, 0.9 * R, Dial::GOLD.at(0.85), std::max(0.7, 0.016 * R));
    kind == Kind::gyro ? paint_gyro(f) : kind == Kind::speed ? paint_speed(f) : paint_wind(f);
    d.glass(f.c, 0.89 * R);
}

// The card turns, the lubber mark stays.
void AnalogGauge::paint_gyro(const Face& f) const
{
    const double h = now.value;
    // Each mark is drawn at its own bearing minus the heading, which brings the heading to the
    // top: at 090 the E stands at angle 0.
    for (int a = 0; a < 360; a += f.big ? 5 : 10) {
        if (a % 30 == 0)
            f.tick(a - h, 0.72, 0.86, Dial::INK, 0.024);
        else
            f.tick(a - h, a % 10 ? 0.81 : 0.77, 0.86, Dial::DIM, 0.012);
    }
    for (int a = 0; a < 360; a += 30) {
        if (a % 90 == 0)
            f.d.txt_rot(f.at(a - h, 0.585), a - h, {std::string_view(&"NESW"[a / 90], 1)},
                std::max(0.2 * f.R, Writing::least(f.d)), Dial::GOLD);
        else if (f.big)
            f.d.txt_rot(f.at(a - h, 0.585), a - h, {three_figures(a).substr(0, 2)}, 0.14 * f.R, Dial::INK);
    }
    f.box(0, 0.8, 0.36, Dial::GOLD.at(0.7));
    f.text(f.c, bearing_text(h), 0.25, 0.76, Dial::INK);
    if (f.big) f.text(f.below(0.3), "GYRO", 0.085, 0.4, Dial::DIM);
    f.d.marker(f.c, 0, 0.7 * f.R, 0.9 * f.R, 6, Dial::GOLD);
    f.d.line(f.below(-0.88), f.below(-0.56), Dial::GOLD.at(0.9), std::max(0.8, 0.016 * f.R));
}

void AnalogGauge::paint_speed(const Face& f) const
{
    // Spreads the scale over 270 degrees, centred on the top. With an end of 18 kn, zero lies at
    // -135 + 6 / 24 * 270 = -67.5.
    const auto angle = [&](double v) { return -135 + (v - ASTERN) / (now.top - ASTERN) * 270; };
    const int step = now.top <= 21 ? 3 : 5;
    f.arc(0.84, angle(ASTERN), angle(0), Dial::RED.at(0.9), 0.035);
    f.arc(0.84, angle(0), angle(now.top), Dial::GREEN.at(0.85), 0.035);
    for (int v = int(ASTERN); v <= now.top; ++v) {
        if (v % (2 * step) == 0)
            f.tick(angle(v), 0.66, 0.82, Dial::INK, 0.028);
        else if (v % step == 0)
            f.tick(angle(v), 0.71, 0.82, Dial::INK, 0.014);
        else if (f.big)
            f.tick(angle(v), 0.75, 0.82, Dial::DIM, 0.014);
    }
    const int every = f.big ? step : 2 * step;
    // Starts at the first multiple of step that is on the scale, as the log begins at -6 and that
    // is no multiple of 5. On a small dial to 18 kn, the figures at -6 and 18 fall at 135 degrees
    // either way and are left out.
    for (int v = step == 3 ? -6 : -5; v <= now.top; v += every)
        if (f.big || std::abs(angle(v)) < 110)  // small dials: room for the speed between the scale's ends
            f.text(f.at(angle(v), 0.52), fixed(v), f.big ? 0.13 : 0.17, 0.4, v < 0 ? LIGHT_RED : Dial::INK);

    const std::string value = now.dead ? "—" : fixed(now.value, 1);
    // The value comes in tenths, so -0.1 turns red while a rounding remainder near zero doesn't.
    const Color ink = now.dead ? Dial::DIM : now.value < -0.05 ? Color{1, 0.62f, 0.56f} : Dial::INK;
    f.text(f.below(0.47), value, f.big ? 0.24 : 0.3, 0.8, ink);
    f.text(f.below(0.72), f.big ? "LOG kn" : "kn", f.big ? 0.085 : 0.13, 0.5, Dial::DIM);

    // Beyond either end the needle stops half a knot past the scale, which tells an excess from a
    // reading exactly at the end. Without a sensor it rests at zero, dimmed.
    const double to = now.dead ? 0 : std::clamp(now.value, ASTERN - 0.5, now.top + 0.5);
    f.d.needle(f.c, angle(to), 0.74 * f.R, 0.04 * f.R, now.dead ? Dial::DIM : Dial::INK, 0.16 * f.R);
    Metal::turned(f.d, f.c, 0.085 * f.R, Dial::GOLD);
    f.d.disc(f.c, 0.035 * f.R, {0.1f, 0.08f, 0.04f});
}

void AnalogGauge::paint_wind(const Face& f) const
{
    const double R = f.R, rel = norm360(now.value);
    f.arc(0.84, 0, 180, Dial::GREEN.at(0.85), 0.04);
    f.arc(0.84, 180, 360, Dial::RED.at(0.85), 0.04);
    for (int a = 0; a < 360; a += f.big ? 10 : 30)
        if (a % 30)
            f.tick(a, 0.76, 0.82, Dial::DIM, 0.012);
        else
            f.tick(a, 0.71, 0.82, Dial::INK, 0.024);
    for (int a = 0; f.big && a < 360; a += 30)
        f.text(f.at(a, 0.6), fixed(a > 180 ? 360 - a : a), 0.105, 0.3,
            a % 180 == 0  ? Dial::INK
                : a < 180 ? LIGHT_GREEN
                          : LIGHT_RED);

    const double s = (f.big ? 0.4 : 0.42) * R;
    const dvec2 ship[] = {f.c + dvec2(0, -s), f.c + dvec2(0.3 * s, -0.5 * s), f.c + dvec2(0.3 * s, 0.85 * s),
        f.c + dvec2(-0.3 * s, 0.85 * s), f.c + dvec2(-0.3 * s, -0.5 * s)};
    f.d.poly(ship, {0.1f, 0.13f, 0.18f});
    f.d.outline(ship, Dial::DIM.at(0.9), std::max(0.7, 0.016 * R));

    // Within half a degree of dead ahead or dead astern neither side is named and the colour is
    // neutral.
    const bool port = rel > 180.5 && rel < 359.5;
    const bool starboard = rel > 0.5 && rel < 179.5;
    const Color side = port ? Dial::RED : starboard ? Dial::GREEN : Dial::INK;
    if (!now.dead) {
        // The arrow flies with the wind: from the rim to the figures before the ship.
        const dvec2 from = glm::abs(Dial::dirv(rel));
        const bool aft = rel > 90 && rel < 270;
        // Half the width of the readout's box, and how far it reaches from the centre, less above
        // than below because it sits low. The big box is 0.62 by 0.44 around 0.05, which gives
        // 0.31, 0.17 and 0.27. These must follow any change to the boxes in paint_wind_readout.
        const double wide = f.big ? 0.31 : 0.43, high = f.big ? (aft ? 0.27 : 0.17) : aft ? 0.4 : 0.16;
        // Finds where a line from the centre leaves that box, as the nearer of its side and its
        // end. The 1e-3 avoids a division by zero when the wind is square to either. On a small
        // dial with wind from 90 this is 0.43, and the arrow's tip stops at 0.46.
        const double to_box = std::min(wide / std::max(from.x, 1e-3), high / std::max(from.y, 1e-3));
        const double head = std::clamp(to_box + 0.03, f.big ? 0.44 : 0.36, 0.58);
        // The wider black stroke has to come first to be left as a rim around the coloured one.
        f.tick(rel, head + 0.1, 0.8, BLACK.at(0.6), 0.085);
        f.tick(rel, head + 0.1, 0.8, side, 0.05);
        const dvec2 across = Dial::dirv(rel + 90) * (0.11 * R), base = f.at(rel, head + 0.2);
        const dvec2 arrow[] = {f.at(rel, head), base + across, base - across};
        f.d.poly(arrow, side);
        f.d.outline(arrow, BLACK.at(0.7), 0.7);
        f.d.marker(f.c, now.true_rel, 0.9 * R, 0.76 * R, 7, Dial::GOLD);
    }
    paint_wind_readout(f, rel, side);
}

void AnalogGauge::paint_wind_readout(const Face& f, double rel, Color side) const
{
    const std::string kn = fixed(now.rel_kn), true_kn = fixed(now.true_kn), bf = fixed(now.bf);
    if (now.dead) {
        f.box(0.08, f.big ? 0.62 : 0.78, f.big ? 0.3 : 0.36, Dial::GOLD.at(0.6));
        return f.text(f.below(0.08), "—", f.big ? 0.19 : 0.23, 0.5, Dial::DIM);
    }
    if (!f.big) {
        f.box(0.12, 0.86, 0.56, Dial::GOLD.at(0.6));
        f.text(f.below(-0.01), "R " + kn + " kn", 0.2, 0.8, Dial::INK);
        const std::string force = " Bf" + bf, wind = "T " + true_kn;
        // Measured at the smallest permitted letters: if even those don't fit, the Beaufort force
        // is dropped and the wind speed stays readable.
        const bool room = f.d.txt_w(wind + force, Writing::least(f.d)) < 0.8 * f.R;
        f.text(f.below(0.25), room ? wind + force : wind, 0.18, 0.8, Dial::GOLD);
        return;
    }
    // Counts from the bow to either side, so 300 becomes 60 and reads P 060°.
    const double off = std::round(rel > 180 ? 360 - rel : rel);
    const char* letter = side == Dial::RED ? "P " : side == Dial::GREEN ? "S " : "";
    f.box(0.05, 0.62, 0.44, Dial::GOLD.at(0.6));
    f.text(f.below(-0.08), "REL " + kn + " kn", 0.115, 0.58, Dial::INK);
    f.text(f.below(0.055), letter + three_figures(off) + "°", 0.13, 0.58, side);
    f.text(f.below(0.185), "T " + true_kn + (f.R < 120 ? " Bf" : " kn · Bf ") + bf, 0.085, 0.58, Dial::GOLD);
}
