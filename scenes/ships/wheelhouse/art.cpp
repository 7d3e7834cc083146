/*
 * Paints the printed panels of a bridge console into one atlas image. console_art() takes the
 * panels in turn: it moves the origin to the panel's place, paints the plate, then on top of it
 * the keys that belong there. Shapes and letters alike end in Art::blend(), which mixes colour
 * into the first three channels and shine into the fourth. Coordinates are in px from the panel's
 * corner, and Art multiplies them by FINE to get pixels.
 */
#include "scenes/ships/wheelhouse/art.h"
#include "base/sim_math.h"
#include "engine/canvas/typeface.h"
#include <array>

using glm::dvec2;

namespace {

constexpr int FINE = 2;  // pixels of the picture to a px
constexpr Color LABEL{0.8f, 0.81f, 0.78f}, WELL{0.03f, 0.03f, 0.035f};

struct Art {
    Image image{int(ATLAS.x) * FINE, int(ATLAS.y) * FINE, 4, {27, 36, 41, 0}};
    dvec2 origin{0};  // of the panel being drawn

    // Pixels off the image and empty cover are dropped here, so callers may loop past an outline.
    // Nothing stops at a panel's border.
    void blend(int x, int y, Color c, double shine, double cover)
    {
        if (cover <= 0 || x < 0 || y < 0 || x >= image.width || y >= image.height) return;
        uint8_t* p = image.at(x, y);
        const double to[] = {c.r, c.g, c.b, shine};
        for (int i = 0; i < 4; ++i) p[i] = uint8_t(p[i] + (to[i] * 255 - p[i]) * std::min(cover, 1.0) + 0.5);
    }

    // With rounded corners.
    void box(const Rect& r, double radius, Color c, double shine = 0)
    {
        dvec2 middle = (origin + r.centre()) * double(FINE), half = r.size() * (FINE / 2.0);
        radius *= FINE;
        for (int y = int(middle.y - half.y) - 1; y <= int(middle.y + half.y) + 1; ++y)
            for (int x = int(middle.x - half.x) - 1; x <= int(middle.x + half.x) + 1; ++x) {
                // Signed distance in pixels from the pixel's centre to the rounded outline,
                // negative inside. 0.5 - away then makes an edge one pixel wide: right on the
                // outline the cover is 0.5.
                dvec2 q = glm::abs(dvec2(x + 0.5, y + 0.5) - middle) - half + radius;
                double away = glm::length(glm::max(q, 0.0)) + std::min(std::max(q.x, q.y), 0.0) - radius;
                blend(x, y, c, shine, 0.5 - away);
            }
    }
    void disc(dvec2 c, double r, Color col, double shine = 0)
    {
        // A square whose corner radius is half its side is a circle.
        box({c.x - r, c.y - r, 2 * r, 2 * r}, r, col, shine);
    }

    // Capitals of a height, their upper edge at `at.y`; narrower than `room`.
    enum Align { left, centre };
    void text(dvec2 at, std::string_view s, double capital, Color c, double shine, Align align = centre,
        double room = 1e9)
    {
        if (s.empty()) return;
        const Font font{.weight = 650};
        const float capitals = typeface::metrics(font.face).capital;
        double em = capital / capitals;
        auto line = typeface::shape(font, s);
        // Text too long for `room` shrinks as a whole. The baseline below still uses the full
        // `capital`, so it stays level with its neighbours.
        em = std::min(em, room / line->width);
        at = (origin + at) * double(FINE);
        double x0 = at.x - (align == centre ? line->width * em * FINE / 2 : 0), base = at.y + capital * FINE;
        typeface::Picture glyph;
        for (const typeface::Glyph& g : line->glyphs) {
            // The pen's whole part places the glyph and its fraction goes to the rasteriser as
            // `shift`; plain rounding would make the spacing uneven.
            double pen = x0 + g.x * em * FINE;
            typeface::draw(g, {.pixels = float(em * FINE), .shift = float(pen - std::floor(pen))}, glyph);
            for (int y = 0; y < glyph.h; ++y)
                for (int x = 0; x < glyph.w; ++x)
                    blend(int(std::floor(pen)) + glyph.left + x, int(std::round(base)) - glyph.top + y, c,
                        shine, glyph.coverage[size_t(y * glyph.w + x)] / 255.0);
        }
    }
};

void plate(Art& a, dvec2 size, std::string_view title)
{
    Rect r{2, 2, size.x - 4, size.y - 4};
    a.box(r, 3, {0.045f, 0.048f, 0.052f}), a.box(r.grown(-2), 2, {0.195f, 0.202f, 0.212f});
    for (double x : {8.0, r.w - 9})
        for (double y : {8.0, r.h - 9}) {
            a.disc({2 + x, 2 + y}, 2.5, {0.42f, 0.43f, 0.44f});
            a.box({x - 0.2, 1.6 + y, 4.4, 0.8}, 0, {0.2f, 0.2f, 0.21f});
        }
    a.text({20, 11}, title, 13, LABEL, 0.22, Art::left);
    a.box({18, 29, r.w - 32, 1}, 0, {0.4f, 0.41f, 0.42f});
}

void key(Art& a, const ConsoleKey& k)
{
    const Rect& r = k.at;
    // A lit lamp shines over its whole face, a lit LED key in its small window below.
    double shine = k.kind == ConsoleKey::lamp && k.lit ? 0.9 : 0;
    a.box(r.grown(2), 3, {0.025f, 0.027f, 0.03f});
    // Three layers leave a bevel: 2 px of dark at the bottom, 1.5 px of light at the top, the face
    // between.
    a.box(r, 1.5, k.face.dark(0.65), shine), a.box({r.x, r.y, r.w, r.h - 2}, 1.5, k.face.lit(0.22), shine);
    a.box({r.x, r.y + 1.5, r.w, r.h - 3.5}, 1.5, k.face, shine);
    if (k.kind == ConsoleKey::led)
        a.box({r.centre().x - 4, r.y + 4, 8, 4}, 1,
            k.lit ? Color{0.1f, 0.62f, 0.24f} : Color{0.05f, 0.12f, 0.06f}, k.lit);
    bool pale = std::max({k.face.r, k.face.g, k.face.b}) >= 0.6f;
    a.text({r.centre().x, r.centre().y - 3.5}, k.legend, 7,
        pale ? Color{0.05f, 0.05f, 0.05f} : Color{0.93f, 0.93f, 0.9f}, k.lit ? 0.3 : 0.12, Art::centre,
        r.w - 4);
    a.text({r.centre().x, r.bottom() + 5}, k.label, 7, LABEL, 0.18, Art::centre, 56);
}

void knob(Art& a, const ConsoleKey& k)
{
    dvec2 c = k.at.at();
    for (int i = 0; i <= 8; ++i) {
        // y points down in the image, so the marks run clockwise from lower left (-225) over the
        // top (-90 at i = 4) to lower right (45).
        double t = (-225 + 270 * i / 8.0) * SimMath::DEG;
        a.disc(c + dvec2(std::cos(t), std::sin(t)) * 17.0, 1.2, LABEL);
    }
    a.disc(c, 11, {0.04f, 0.042f, 0.046f});
    a.text({c.x, c.y + 22}, k.label, 7, LABEL, 0.18, Art::centre, 62);
}

void round(Art& a, const ConsoleKey& k)
{
    // For knobs and round keys `at` starts with the centre, not a corner, and here `w` is the
    // radius.
    dvec2 c = k.at.at();
    a.disc(c, k.at.w + 5.5, WELL), a.disc(c, k.at.w, k.face, k.lit ? 0.5 : 0);
    a.text({c.x, c.y + 36 + (k.at.w - 25) * 2}, k.label, 7, LABEL, 0.18);
}

void radio(Art& a)
{
    constexpr Color GREEN{0.45f, 0.95f, 0.6f};
    a.box({14, 38, 124, 50}, 2, {0.01f, 0.012f, 0.012f}),
        a.box({17, 41, 118, 44}, 1, {0.03f, 0.07f, 0.05f}, 0.8);
    a.text({24, 47}, "CH 16", 19, GREEN, 1, Art::left),
        a.text({24, 74}, "25W  DSC", 7, GREEN, 0.8, Art::left);
    a.text({16, 162}, "VOL / SQL", 7, LABEL, 0.18, Art::left);
}

}

Image console_art()
{
    // In the order of PrintedPanel, whose values index this table.
    constexpr std::string_view TITLES[] = {"NAV LIGHTS", "STEERING", "MAIN ENGINE", "ALARMS", "VHF DSC",
        "WHISTLE / ALARM", "WINDOWS", "BNWAS / DIMMER", "RADAR", "ECDIS"};
    Art a;
    for (int i = 0; i < 10; ++i) {
        Rect at = place_of(PrintedPanel(i));
        a.origin = at.at();
        plate(a, at.size(), TITLES[i]);
        if (PrintedPanel(i) == PrintedPanel::vhf) radio(a);
        if (i >= 8) a.disc({448, 72}, 30, WELL);  // the trackball's
        for (const ConsoleKey& k : console_keys()) {
            if (k.panel != PrintedPanel(i)) continue;
            if (k.kind == ConsoleKey::knob)
                knob(a, k);
            else if (k.kind == ConsoleKey::round)
                round(a, k);
            else
                key(a, k);
        }
    }
    // A member of a local object is not moved on return by itself; without std::move the whole
    // atlas would be copied.
    return std::move(a.image);
}
