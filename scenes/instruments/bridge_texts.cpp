/*
 * Shows the ship's figures, a close-quarters warning, a binocular mask, a notice and the frame
 * rate as text or shapes over the picture. The readouts and the warning turn their input into
 * finished strings first and compare these with the last ones, so that they redraw only when
 * something legible has changed. The warning also measures itself in several layouts, and when
 * painting it works out from its height which of them it was given.
 */
#include "scenes/instruments/bridge_texts.h"
#include "base/names.h"
#include "base/sim_math.h"
#include "base/text.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"
#include <algorithm>
#include <fmt/format.h>

DataReadouts::DataReadouts()
{
    hand = Hand::ignore;
}

void DataReadouts::show(const Readings& r, const std::optional<KeyTarget>& t)
{
    const double rot = std::round(r.rot);
    const std::array<Line, 8> now{{
        {"HDG", bearing_text(r.hdg) + "°"},
        {"STW kn", r.stw.live() ? fixed(r.stw.value, 1) : "—"},
        {"ROT °/min", (rot >= 0 ? "+" : "") + fixed(rot)},
        {"RUDDER", Writing::helm(r.rudder)},
        {t ? "TGT " + t->id + " nm" : "TGT nm", t ? fixed(t->range, 2) : "—"},
        {"BRG °", t ? bearing_text(t->bearing) : "—"},
        {"CPA nm", t ? fixed(t->cpa, 2) : "—"},
        {"TCPA min", t ? fixed(t->tcpa, 1) : "—"},
    }};
    if (now == lines) return;
    lines = now;
    redraw();
}

void DataReadouts::paint(const Dial& d)
{
    const double w = size().x / 2, h = size().y / 4;
    d.panel({0, 0, size().x, size().y}, 9, 0.7, 0.4);
    for (int i = 0; i < 8; ++i) {
        const double x = i % 2 * w + 9, y = i / 2 * h;
        Writing::fitted(d, {x, y + 0.27 * h}, lines[i].title, 9, w - 14, hex(0x9CB4C6), Align::left);
        Writing::fitted(d, {x, y + 0.66 * h}, lines[i].value, 17, w - 14, WHITE, Align::left);
    }
}

constexpr double SIZE = 14, LINE = 17, RIM = 11;  // of the warning's letters, lines and edges

CloseQuartersBanner::CloseQuartersBanner()
{
    font = ShellUI::font(0, 0.4).tabular();
    hand = Hand::ignore;
}

void CloseQuartersBanner::show(const std::optional<KeyTarget>& t)
{
    std::array<std::string, 4> now;
    // Without a target the four strings stay empty, and the cleared forms report that no room is
    // needed.
    if (t)
        now = {"CLOSE QUARTERS", "vessel " + t->id, fmt::format("CPA {} nm", fixed(t->cpa, 2)),
            fmt::format("in {} min", fixed(std::max(t->tcpa, 0.), 1))};
    if (now == parts) return;
    parts = std::move(now), forms = {};
    redraw();
    if (!t) return;
    for (size_t i = 0; i < 3; ++i) {
        // Layouts of 1, 2 and 4 lines, which are 28, 45 and 79 high. The remaining entries of
        // forms stay zero.
        const int n = 1 << i;
        for (const std::string& line : lines(n))
            forms[i].x = std::max(forms[i].x, std::ceil(font.width(line, SIZE)) + 32);
        forms[i].y = RIM + LINE * n;
    }
}

std::vector<std::string> CloseQuartersBanner::lines(int n) const
{
    const auto& [title, ship, near, soon] = parts;
    if (n == 4) return {title, ship, near, soon};
    const std::string who = title + "  ·  " + ship, how = near + " " + soon;
    if (n == 2) return {who, how};
    return {who + "  ·  " + how};
}

void CloseQuartersBanner::tick(double dt)
{
    // Wrapping at a full turn keeps the phase small without a jump in the sine. The opacity swings
    // between 0.76 and 1 about once a second.
    pulse = std::fmod(pulse + 6 * dt, 2 * SimMath::PI);
    tint.a = float(0.88 + 0.12 * std::sin(pulse));
}

void CloseQuartersBanner::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 5, hex(0x0A1B2C, 0.94), Dial::AMBER.at(0.5), 1);
    d.canvas.rect({0, 3, 4, size().y - 6}, d.K(Dial::AMBER));
    double y = (RIM + LINE) / 2;
    // Reverses the height set in show: (45 - 11) / 17 = 2 lines. A height that gives some number
    // other than 2 or 4 falls back to a single line.
    for (const std::string& line : lines(int(std::lround((size().y - RIM) / LINE)))) {
        Writing::fitted(d, {size().x / 2 + 2, y}, line, SIZE, size().x - 20, Dial::AMBER);
        y += LINE;
    }
}

// Two circles, in shares of the screen's height.
void Binoculars::draw(Canvas& c)
{
    const dvec2 s = size();
    const double aside = 0.24 * s.y, clear = 0.44 * s.y, black = 0.48 * s.y;
    // Each half of the screen is painted for its own lens. The circles overlap, so one painted
    // across the middle would blacken part of the other.
    for (int side : {0, 1})
        c.glow({side * s.x / 2, 0, s.x / 2, s.y}, {s.x / 2 + (side ? aside : -aside), s.y / 2}, clear, CLEAR,
            black, BLACK);
}

void Disclaimer::draw(Canvas& c)
{
    const Font font = ShellUI::font();
    const double text = shrunk(font, Names::NOTICE, 10, size().x - 12, 8);
    const double w = std::min(size().x, font.width(Names::NOTICE, text) + 24);
    c.box({(size().x - w) / 2, 1, w, size().y + 6}, {BLACK.at(0.82), CLEAR, 0, 5});
    c.text({size().x / 2, size().y - 4}, Names::NOTICE, font, text, WHITE.at(0.85), Align::centre);
}

FrameRate::FrameRate()
{
    hand = Hand::ignore, visible = false;
}

void FrameRate::tick(double dt)
{
    // Frame times are in ms, hence the factor for dt, which is in seconds.
    frames.record(took > 0 ? took : 1000 * dt);
    // Frames are recorded on each tick, but the text changes at most twice a second so that it can
    // be read.
    if ((since += dt) < 0.5) return;
    since = 0;
    // The floor of 0.1 ms prevents a division by zero below.
    const double mean = std::max(frames.mean(), 0.1), slow = std::max(frames.slowest(0.99), 0.1);
    std::string now = fmt::format("{} FPS · {} ms · 1% low {}{}{}", fixed(1000 / mean), fixed(mean, 1),
        fixed(std::floor(1000 / slow)), settings.empty() ? "" : " · ", settings);
    if (now != text) text = std::move(now), redraw();
}

void FrameRate::draw(Canvas& c)
{
    const Font font = ShellUI::font().tabular();
    const double size_ = shrunk(font, text, 10, size().x, 8);
    c.text({size().x, size().y - 4}, text, font, size_, Dial::GREEN, Align::right);
}
