/*
 * Draws a pill-shaped key and turns touches into signals; what it shows is set from outside. The
 * owner answers pressed and released with set(), and keeps level, ready and armed up to date.
 * tick() runs the clock for the moving looks and takes an outcome back to idle, while look()
 * chooses colours and text for paint().
 */
#include "scenes/crew/mic_key.h"
#include "base/text.h"
#include "scenes/kit/shell_ui.h"
#include <cmath>

namespace {

constexpr double FLASH = 1.4;  // s, how long the outcome shows

}

struct MicKey::Look {
    Color face{0.03f, 0.08f, 0.16f, 0.82f}, border = Dial::GOLD.at(0.6), ink = ShellUI::GOLD_LIGHT;
    std::string_view text = "MIC";
    bool strong = false;  // a wider border
};

MicKey::MicKey()
{
    name = "mic_key";
    tip = "Voice command: hold and speak the order (e.g. \"starboard ten\")";
    font = ShellUI::font(1.2, 0.6);
}

void MicKey::set(State s)
{
    now = s;
    if (s == State::ok || s == State::again) flash = FLASH;
    redraw();
}

void MicKey::interrupt()
{
    // Named with its class, because a plain call would go to the override below, which calls
    // interrupt() again.
    UIWidgets::cancel_pointer();
    const bool listens = now == State::listening || now == State::thinking;
    // An armed key counts as listening between utterances too, but not while it is asking.
    if (listens || (armed && now != State::asking)) interrupted();
}

void MicKey::cancel_pointer()
{
    if (ptr >= 0) interrupt();
}

// A thumb may miss it a little.
bool MicKey::hit(dvec2 p) const
{
    // A key of 74 by 28 takes x from -3 to below 77, and y from -6 to below 30.
    return p.x >= -3 && p.y >= -6 && p.x < size().x + 3 && p.y < size().y + 2;
}

void MicKey::press(dvec2)
{
    ShellUI::haptic(14);
    pressed();
}

void MicKey::tick(double dt)
{
    t += dt;
    if (flash > 0) {
        flash -= dt;
        // The state is tested too, since a new one may have come before the time ran out.
        if (flash <= 0 && (now == State::ok || now == State::again)) set(State::idle);
    }
    if (now == State::listening || now == State::thinking || now == State::asking) redraw();
}

MicKey::Look MicKey::look() const
{
    Look l;
    if (hands_free) l.text = armed ? "HF ON" : "HF MIC";
    // While armed, the outcomes aren't shown: "✓" and "RETRY" give way to "HF ON".
    const bool waits = armed && (now == State::idle || now == State::ok || now == State::again);
    if (waits) return {hex(0x0B484D), hex(0x56DED5), l.ink, "HF ON"};
    constexpr std::string_view DOTS[] = {"·", "·  ·", "·  ·  ·"};
    switch (now) {
    case State::idle:
        break;
    case State::listening: {
        // Swings between 0 and 1 about once a second. Below, it counts for 0.3 at most, so the key
        // breathes in silence and a louder voice takes over.
        const double pulse = 0.5 + 0.5 * std::sin(6 * t);
        l = {mix({0.55f, 0.07f, 0.06f, 0.92f}, {0.75f, 0.12f, 0.08f, 0.95f},
                 float(std::max(level, 0.3 * pulse))),
            {1, 0.55f, 0.45f, 0.95f}, {1, 0.95f, 0.9f},
            !ready      ? "WAIT"
                : armed ? "LIVE"
                        : "LISTEN",
            true};
        break;
    }
    case State::thinking:
    case State::asking:
        l.face = {0.2f, 0.15f, 0.03f, 0.92f}, l.border = ShellUI::GOLD_LIGHT;
        // Each step lasts a quarter of a second: at t = 0.6, 4 * t is 2.4, which gives the third
        // text.
        l.text = DOTS[size_t(4 * t) % 3];
        break;
    case State::ok:
        l = {{0.04f, 0.22f, 0.12f, 0.92f}, {0.45f, 0.9f, 0.6f, 0.95f}, {0.75f, 1, 0.82f}, "✓", true};
        break;
    case State::again:
        l = {{0.26f, 0.17f, 0.02f, 0.94f}, {1, 0.75f, 0.3f, 0.95f}, {1, 0.85f, 0.5f}, "RETRY", true};
        break;
    }
    return l;
}

static void microphone(const Dial& d, double h, Color ink)
{
    // All but the line widths scales with the key's height: at 28 the capsule is about 6.2 wide
    // and 11.8 high.
    const double wide = 0.22 * h, high = 0.42 * h;
    const dvec2 c{0.62 * h, 0.44 * h}, cradle = c + dvec2(0, 0.05 * high);
    const double radius = 0.95 * wide, foot = c.y + 0.36 * h + 0.25 * high;
    d.rrect({c.x - wide / 2, c.y - high / 2, wide, high}, wide / 2, ink);
    d.arc(cradle, radius, 100, 260, ink, 1.6);  // clock angles: below
    d.line({c.x, cradle.y + radius}, {c.x, foot}, ink, 1.6);
    d.line({c.x - 0.55 * wide, foot}, {c.x + 0.55 * wide, foot}, ink, 1.6);
}

void MicKey::paint(const Dial& d)
{
    const Look l = look();
    const double w = size().x, h = size().y;
    d.rrect({0, 0, w, h}, h / 2, l.face, l.border, l.strong ? 2 : 1);
    if (now == State::listening) {
        const double g = 2 + 4 * level;
        d.rrect(Rect{0, 0, w, h}.grown(g), h / 2 + g, CLEAR,
            Color{1, 0.45f, 0.35f}.at(float(0.55 * (0.4 + level))), 2);
    }
    microphone(d, h, l.ink);
    const double size = char_count(l.text) <= (hands_free ? 4 : 3) ? 11 : 9;
    // Centred in what the microphone leaves free: at 74 by 28 that is x = 48.5, not 37.
    d.txt({(1.12 * h + w - 0.3 * h) / 2, h / 2}, l.text, size, l.ink);
}
