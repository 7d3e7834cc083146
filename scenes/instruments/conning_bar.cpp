/*
 * Shows a row of labelled figures that a tap folds to fewer cells. show formats the readings into
 * cells and redraws when their text, their colours or the presence of a tidal stream changes.
 * shows decides which cells are visible, and both needs and paint go by it, so the room asked for
 * matches what is drawn. paint takes its scale from the height it is given.
 */
#include "scenes/instruments/conning_bar.h"
#include "base/text.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"

using State = Reading::State;

namespace {

constexpr double CELL_W = 70, HEIGHT = 40, WIDE = 1.5;
constexpr Color TEAL = hex(0x68DACD), LABEL = hex(0xC1D5E6);

// The order must match the cells built in show, and folding relies on the first three coming
// first.
enum { HDG, COG, SOG, STW, SET, UKC, WIND };

}

ConningBar::ConningBar()
{
    font = ShellUI::font(0, 0.18).tabular();
}

void ConningBar::show(const Readings& r)
{
    // A dead sensor gives a dash and one that merely has no reading gives the text in none, so the
    // two can be told apart.
    const auto live = [](const Reading& reading, std::string text, const char* none = "---") {
        return reading.state == State::dead ? "—" : reading.live() ? std::move(text) : none;
    };
    const auto ink = [](const Reading& reading, Color c) { return reading.live() ? c : Dial::DIM; };
    const Reading anemometer{0, r.anemometer};
    const double ukc = r.ukc.value, set = std::round(r.set.value / 5) * 5;
    // Below 0.05 kn the rate would print as 0.0 and its direction would mean little.
    const std::string drift
        = r.drift.value < 0.05 ? "SLACK" : three_figures(set) + "° · " + fixed(r.drift.value, 1) + " kn";
    const std::array<Cell, CELLS> now{{
        {"HDG", bearing_text(r.hdg) + "°", TEAL},
        {"COG", live(r.cog, bearing_text(r.cog.value) + "°"), Dial::INK},
        {"SOG kn", fixed(r.sog, 1), Dial::GOLD},
        {"STW kn", live(r.stw, fixed(r.stw.value, 1)), ink(r.stw, Dial::INK)},
        {"SET/DRIFT", live(r.drift, drift), ink(r.drift, Dial::INK), WIDE},
        {"UKC m", live(r.ukc, fixed(ukc, 1)),
            ink(r.ukc,
                ukc < 2       ? Dial::RED
                    : ukc < 5 ? Dial::AMBER
                              : Dial::GREEN)},
        {"WIND rel", live(anemometer, three_figures(r.wind.angle) + "° · " + fixed(r.wind.speed) + " kn"),
            ink(anemometer, Dial::INK), WIDE},
    }};
    const bool tide = r.drift.state != State::none;
    if (now == cells && tide == stream) return;
    cells = now, stream = tide;
    redraw();
}

bool ConningBar::shows(int cell) const
{
    // Folding in clear mode drops just the two wide cells. Otherwise it leaves heading, course and
    // speed over ground.
    if (folded && (clear_mode ? cell == SET || cell == WIND : cell > SOG)) return false;
    return cell != SET || stream;
}

dvec2 ConningBar::needs(double k) const
{
    double w = 0;
    for (int i = 0; i < CELLS; ++i)
        if (shows(i)) w += i == SET || i == WIND ? WIDE : 1;
    // With all cells shown that is 5 + 2 * 1.5 = 8 widths, or 560 at k = 1. The 4 is a margin of 2
    // at each end, and clear mode adds 20 for the arrow.
    return {w * CELL_W * k + (clear_mode ? 24 : 4), HEIGHT * k};
}

void ConningBar::release(dvec2 at)
{
    if (moved || !Rect{0, 0, size().x, size().y}.contains(at)) return;
    // Folded changes before the signal goes out, so a listener that asks for needs gets the new
    // width.
    folded = !folded;
    ShellUI::haptic(15);
    tapped();
}

void ConningBar::paint(const Dial& d)
{
    const double h = size().y, k = h / HEIGHT;
    d.panel({0, 0, size().x, h}, 8, 0.93, 0.48);
    if (clear_mode) {
        // The sign turns the arrow: it points left when folded and right when open.
        const double x = size().x - 12, to = folded ? -1.5 : 1.5;
        const dvec2 v[] = {{x - to, h / 2 - 5}, {x + to, h / 2}, {x - to, h / 2 + 5}};
        d.canvas.polyline(v, d.K(Dial::GOLD), 1.7);
    }
    const Dial caption{d.canvas, d.mode, ShellUI::display(600, 0.3)};
    double x = 2;
    for (int i = 0; i < CELLS; ++i) {
        if (!shows(i)) continue;
        const Cell& c = cells[i];
        const double w = CELL_W * k * c.width;
        if (i > 0) d.line({x, 6}, {x, h - 6}, Dial::GOLD.at(0.22), 1);
        if (i == HDG || i == SOG || i == UKC) d.line({x + 8, h - 3}, {x + w - 8, h - 3}, c.color.at(0.85), 2);
        Writing::fitted(caption, {x + w / 2, 0.26 * h}, c.label, std::max(8., 0.235 * h), w - 6, LABEL);
        // Under red light all figures are equally bright, and a warning is inverted.
        const bool red = d.mode == TimeOfDay::night, warns = red && c.color == Dial::RED;
        const Color ink = warns ? Dial::FACE : red && c.color != Dial::DIM ? Dial::INK : c.color;
        if (warns) d.rrect({x + 5, 0.43 * h, w - 10, 0.44 * h}, 3, Dial::INK);
        Writing::fitted(d, {x + w / 2, 0.64 * h}, c.value, 0.4 * h, w - 8, ink);
        x += w;
    }
}
