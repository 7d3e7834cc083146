#include "base/sim_math.h"
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "gallery.h"
#include "scenes/kit/palette.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

constexpr double WIDTHS[] = {0.5, 0.75, 1, 1.5, 2, 3, 4, 6};

dvec2 way(double a)
{
    return {std::cos(a), std::sin(a)};
}

void strokes(Canvas& c)
{
    double x = 60;
    for (double w : WIDTHS) {
        const dvec2 star{x, 62}, ring{x, 158}, wave{x, 240};
        for (int i = 0; i < 15; ++i)
            c.line(star + way(i * 0.42 + 0.1) * 12., star + way(i * 0.42 + 0.1) * 46., i % 3 ? INK : GOLD, w);
        c.circle(ring, 40, TEAL, w);
        c.arc(ring, 28, -1, 2.4, GOLD, w);
        c.disc(ring, 1.5 * w, INK);
        const dvec2 zigzag[] = {wave + dvec2(-42, -10), wave + dvec2(-12, 30), wave + dvec2(-4, -20),
            wave + dvec2(6, 30), wave + dvec2(24, 0), wave + dvec2(44, 0)};
        c.polyline(zigzag, INK, w);
        c.dashes(wave + dvec2(-42, 44), wave + dvec2(44, 38), GOLD, w, 7, 5);
        x += 104;
    }
}

void faces(Canvas& c)
{
    for (int i = 0; i < 10; ++i)
        for (int light = 0; light < 2; ++light) {
            const Rect r{18. + 42 * i, 300. + 26 * light, 42, 26};
            c.rect(r, light ? hex(0xE8EDF0) : NAVY_DEEP);
            c.rect(r.grown(-5), WHITE.at((i + 1) / 10.));
        }
    BoxStyle shadowed{NAVY_SCOPE.at(0.9), DIM.at(0.27), 1, 9, BLACK.at(0.35), 10};
    c.box({460, 302, 100, 46}, shadowed);
    c.box({580, 302, 100, 46}, {GOLD, GOLD_LIGHT, 1, 9});
    c.rect({700, 302, 80, 46}, {700, 302}, GOLD, {780, 348}, TEAL);
    c.glow({800, 302, 80, 46}, {840, 325}, 8, WHITE, 44, NAVY_DEEP);
    c.triangle({900, 348}, {940, 302}, {980, 348}, BAD, GOOD, TEAL);
    auto turned = c.turn({1050, 325}, 0.3);
    c.box({1010, 308, 80, 34}, {NAVY, TEAL, 2, 8});
    c.rect({1030, 318, 40, 14}, GOLD);
}

// 5,000 points, islands of noise on noise: bays, spits and narrow inlets.
const Canvas::Shape& coast()
{
    static const Canvas::Shape shape = [] {
        std::vector<dvec2> p;
        for (int i = 0; i < 5000; ++i) {
            const double a = i * 2 * SimMath::PI / 5000;
            const double r = 1 + 0.3 * std::sin(7 * a) + 0.15 * std::sin(31 * a + 1) + 0.06 * std::sin(97 * a)
                + 0.03 * std::sin(301 * a);
            p.push_back(way(a) * r);
        }
        return Canvas::Shape(std::move(p));
    }();
    return shape;
}

void texts(Canvas& c)
{
    const Font plain{}, title{Typeface::montserrat, 620};
    double y = 372;
    for (double size : {7.5, 9., 10., 11., 12., 13., 15., 18.})
        c.text({20, y += size + 6}, "Heading 271.5° · 45.2 kn · Steady as she goes", plain, size, INK);
    y = 372;
    for (float w : {500, 510, 580, 620, 680, 750})
        c.text(
            {430, y += 18}, fmt::format("AVATAR To 11:47 weight {}", w), {Typeface::montserrat, w}, 13, INK);
    for (float w : {400, 500, 600, 700, 800})
        c.text({430, y += 15}, fmt::format("Open Sans {}", w), {Typeface::open_sans, w}, 11, DIM);

    c.text({20, 545}, "→ ← ↺ ↻ ⇄ ≤ ≥ ≈ ≠ ∞ ± × ÷ √ ° ′ ″ ² ³ ½ µ", plain, 14, GOLD_LIGHT);
    c.text({20, 568}, "★★☆ ▶ ◀ ▸ ▾ ● ○ ✓ ✗ ✕ ⚠ ⏱ • · … — “” ’ ›", plain, 14, GOLD_LIGHT);
    c.text(
        {20, 591}, "Δ Ω α β δ θ λ π φ ψ ω   Šimić Žuković Łódź Đorđe   Иванов Παπάς", plain, 14, GOLD_LIGHT);
    c.text({20, 640}, "TARNE", {Typeface::cinzel, 750, 4}, 30, GOLD_LIGHT);
    c.text({190, 640}, cut(title, "A text too long for its place ends in dots", 14, 200), title, 14, INK);
    c.line({390, 624}, {390, 644}, TEAL);

    double column = 20;
    for (std::string_view reading : {"111.1", "000.0", "471.7"})
        c.text({column, 672}, reading, title.tabular(), 20, INK),
            c.text({column, 696}, reading, title, 20, DIM), column += 74;

    const Rect sea{260, 655, 160, 50};
    c.rect(sea, {260, 655}, hex(0xEFF5FC), {420, 655}, hex(0x203040));
    c.text({270, 677}, "PILOT BOARDING 12.4 m", plain, 11, hex(0xB81F9E), WHITE.at(0.85), 2);
    c.text({270, 696}, "14°30.000'N", plain, 10, hex(0x33475F), WHITE.at(0.85), 2);
}

void turned_texts(Canvas& c)
{
    const Font f{Typeface::montserrat, 600};
    const dvec2 o{790, 490};
    for (int i = 0; i < 36; ++i) {
        auto turned = c.turn(o, (i * 10 + 4) * SimMath::DEG);
        c.line(o + dvec2(0, -92), o + dvec2(0, i % 3 ? -86 : -80), i % 3 ? DIM : INK, i % 3 ? 1 : 2);
        if (i % 3 == 0) c.text(o + dvec2(0, -64), fmt::format("{:02}", i), f, 12, INK, Align::centre);
    }
    auto clipped = c.clip({700, 600, 180, 100});
    c.disc({700, 600}, 70, GOLD);
    c.text({705, 690}, "Clipped at its place", f, 22, INK);
    c.circle({880, 700}, 60, TEAL, 6);
}

}

void page_canvas(Gallery& gallery)
{
    Canvas c;
    c.begin({1280, 720});
    c.rect({0, 0, 1280, 720}, NAVY);
    strokes(c);
    faces(c);
    texts(c);
    turned_texts(c);
    const Affine there{{105, 0}, {0, 105}, {1090, 545}};
    c.shape(coast(), there, hex(0xE3D19E));
    std::vector<dvec2> shore;
    for (dvec2 p : coast().points) shore.push_back(there(p));
    c.polyline(shore, hex(0x615138), 1.3, true);

    Layer layer;
    layer.add(c, {0, 0}, {0, 0, 1280, 720});
    gallery.show({.name = "canvas", .over = [&](View& v) {
                      gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                      layer.draw(v.size);
                  }});
}
