#include "base/file.h"
#include "base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/typeface.h"
#include "tests/temp_folder.h"
#include <cmath>
#include <gtest/gtest.h>

namespace {

constexpr double PI = 3.14159265358979;

// What lands on the screen, in square pixels at full opacity.
double ink(const Canvas& c)
{
    double sum = 0;
    for (size_t i = 0; i < c.indices.size(); i += 3) {
        const auto &a = c.vertices[c.indices[i]], &b = c.vertices[c.indices[i + 1]],
                   &d = c.vertices[c.indices[i + 2]];
        const double area = std::abs((b.x - a.x) * (d.y - a.y) - (b.y - a.y) * (d.x - a.x)) / 2;
        sum += area * ((a.color >> 24) + (b.color >> 24) + (d.color >> 24)) / 3 / 255;
    }
    return sum;
}

std::vector<dvec2> bays(int n, double r)
{
    std::vector<dvec2> p;
    for (int i = 0; i < n; ++i) {
        const double a = 2 * PI * i / n, out = r * (1 + 0.3 * std::sin(7 * a) + 0.1 * std::sin(31 * a));
        p.push_back({500 + out * std::cos(a), 500 + out * std::sin(a)});
    }
    return p;
}

double area(const std::vector<dvec2>& p)
{
    double twice = 0;
    for (size_t i = 0; i < p.size(); ++i) {
        const dvec2 a = p[i], b = p[(i + 1) % p.size()];
        twice += a.x * b.y - a.y * b.x;
    }
    return std::abs(twice) / 2;
}

}

// Soft edges take from a shape as much as they add: a line of half a pixel is faint, not thin.
TEST(Canvas, EveryShapeHasItsArea)
{
    const std::vector<dvec2> coast = bays(5000, 300);
    const dvec2 star[]
        = {{100, 100}, {160, 40}, {150, 130}, {220, 160}, {120, 180}, {90, 260}, {80, 170}, {20, 120}};
    struct Case {
        const char* what;
        std::function<void(Canvas&)> draw;
        double area;
    };
    const Case cases[] = {
        {"hairline",
            [](Canvas& c) {
                c.line({10, 10}, {110, 47}, WHITE, 0.5);
            },
            0.5 * std::hypot(100, 37)},
        {"line",
            [](Canvas& c) {
                c.line({10, 10}, {110, 47}, WHITE, 6);
            },
            6 * std::hypot(100, 37)},
        {"upright hairline",
            [](Canvas& c) {
                c.line({10, 10}, {10, 110}, WHITE, 1);
            },
            100},
        {"ring",
            [](Canvas& c) {
                c.circle({200, 200}, 80, WHITE, 3);
            },
            2 * PI * 80 * 3},
        {"disc",
            [](Canvas& c) {
                c.disc({200, 200}, 40.3, WHITE);
            },
            PI * 40.3 * 40.3},
        {"dot",
            [](Canvas& c) {
                c.disc({200, 200}, 1.5, WHITE);
            },
            PI * 1.5 * 1.5},
        {"box",
            [](Canvas& c) {
                c.box({10, 10, 100, 60}, {WHITE, CLEAR, 0, 9});
            },
            6000 - (4 - PI) * 81},
        {"concave", [&](Canvas& c) { c.polygon(star, WHITE); }, area({std::begin(star), std::end(star)})},
        {"coast", [&](Canvas& c) { c.shape(Canvas::Shape(coast), {}, WHITE); }, area(coast)},
        {"half faded",
            [](Canvas& c) {
                auto f = c.fade(0.5);
                c.rect({10, 10, 50, 50}, WHITE);
            },
            1250},
        {"clipped",
            [](Canvas& c) {
                auto k = c.clip({0, 0, 50, 1000});
                c.rect({10, 10, 80, 10}, WHITE);
            },
            400},
        {"doubled",
            [](Canvas& c) {
                auto k = c.scale({0, 0}, 2);
                c.disc({50, 50}, 20, WHITE);
            },
            PI * 40 * 40},
    };
    Canvas c;
    for (const Case& k : cases) {
        c.begin({1000, 1000});
        k.draw(c);
        EXPECT_NEAR(ink(c), k.area, 0.015 * k.area + 0.25) << k.what;
    }
}

TEST(Canvas, CornersOfALineAreFilledOnce)
{
    const dvec2 chevron[] = {{10, 10}, {60, 60}, {10, 110}};
    Canvas c;
    c.begin({200, 200});
    c.polyline(chevron, WHITE, 8);
    EXPECT_NEAR(ink(c), 2 * std::hypot(50, 50) * 8, 12);
}

TEST(Canvas, WhatIsCutStaysInItsPlace)
{
    Canvas c;
    c.begin({100, 100});
    auto clip = c.clip({0, 0, 50, 50});
    c.text({30, 30}, "Below", {}, 20, WHITE);
    c.rect({40, 0, 60, 100}, BLACK);
    EXPECT_EQ(c.vertices[c.indices.back()].color, rgba8(BLACK));
    for (uint32_t i : c.indices) EXPECT_LE(std::max(c.vertices[i].x, c.vertices[i].y), 50.001f);
}

TEST(Canvas, TellsWhatIsWrittenWhere)
{
    const Font f;
    Canvas c;
    c.begin({400, 300}, 1.5);
    c.text({200, 100}, "047.0", f, 20, WHITE, Align::centre);
    {
        auto turned = c.turn({50, 50}, PI / 2);
        c.text({50, 50}, "WING", f, 10, WHITE);
    }
    ASSERT_EQ(c.texts().size(), 2u);
    EXPECT_EQ(c.texts()[0].text, "047.0");
    EXPECT_NEAR(c.texts()[0].box.centre().x, 200, 0.01);
    EXPECT_NEAR(c.texts()[0].box.w, f.width("047.0", 20), 0.01);
    EXPECT_NEAR(c.texts()[1].box.h, f.width("WING", 10), 0.01);  // runs downward
}

TEST(Font, MeasuresWhatIsDrawn)
{
    const Font sans, title{Typeface::montserrat, 600};
    EXPECT_LT(title.width("VA", 100), title.width("V", 100) + title.width("A", 100) - 3);  // kerning
    EXPECT_NEAR(title.tabular().width("111.1", 20), title.tabular().width("888.8", 20), 1e-3);
    EXPECT_LT(title.width("111.1", 20), title.width("888.8", 20) - 5);
    EXPECT_GT(Font({Typeface::montserrat, 750}).width("Heading", 20), title.width("Heading", 20));
    EXPECT_NEAR(sans.width("Heading", 40), 2 * sans.width("Heading", 20), 1e-3);
    Font spaced = sans;
    spaced.tracking = 3;
    EXPECT_NEAR(spaced.width("ABC", 20), sans.width("ABC", 20) + 6, 1e-3);
    EXPECT_EQ(sans.width("", 20), 0);
}

// No screen may show the box of a missing sign, whatever its face.
TEST(Font, HasEverySignInUse)
{
    const std::string signs = "→←↺↻⇄≤≥≈★☆▶◀▸▾✓✗✕⚠⏱−×·°…—′″éŠøΔИ";
    for (Typeface face : {Typeface::open_sans, Typeface::montserrat, Typeface::cinzel})
        for (auto& g : typeface::shape({face}, signs)->glyphs) EXPECT_NE(g.id, 0) << signs.substr(g.at, 3);
}

TEST(Font, SurvivesAnyBytes)
{
    for (std::string_view bad : {"\xff\xfe", "ab\xc3", "\xf0\x9f\x98", "\x01\x02\n\t", "e\xcc\x81\xcc\x81"}) {
        Canvas c;
        c.begin({100, 100});
        c.text({0, 50}, bad, {}, 12, WHITE);
        EXPECT_GE(Font().width(bad, 12), 0);
    }
}

TEST(Font, SaysWhatIsNoFont)
{
    TempFolder folder;
    ASSERT_TRUE(write_file(folder / "OpenSans-VF.ttf", std::string(500, 'x')));
    set_font_folder(folder.path);
    int said = 0;
    {
        LogCapture log([&](LogLevel, std::string_view) { ++said; });
        Canvas c;
        c.begin({100, 100});
        c.text({0, 50}, "Heading", {}, 12, WHITE);
        EXPECT_TRUE(wrap({}, "Heading for the pilot", 12, 30).size());
    }
    set_font_folder("assets/fonts");
    EXPECT_GT(said, 0);
}

TEST(Font, BreaksLines)
{
    const Font f;
    struct Case {
        std::string text;
        double width;  // in letters M
        std::vector<std::string> lines;
    };
    const Case cases[] = {
        {"MMM MMM MMM", 7.9, {"MMM MMM", "MMM"}},
        {"MMM  MMM", 3.5, {"MMM", "MMM"}},
        {"M\n\nM", 9, {"M", "", "M"}},
        {"MMMMMMM M", 3.1, {"MMM", "MMM", "M M"}},
        {"MM-MM", 3.5, {"MM-", "MM"}},
        {"M", 0.1, {"M"}},
    };
    for (const Case& c : cases) {
        const auto lines = wrap(f, c.text, 20, c.width * f.width("M", 20));
        EXPECT_EQ(std::vector<std::string>(lines.begin(), lines.end()), c.lines) << c.text;
    }
    EXPECT_EQ(cut(f, "Heading", 20, 500), "Heading");
    const std::string shorter = cut(f, "Heading for the pilot", 20, 100);
    EXPECT_TRUE(shorter.ends_with("…"));
    EXPECT_LE(f.width(shorter, 20), 100);
    EXPECT_EQ(cut(f, "Heading for the pilot", 20, 25), "");
    EXPECT_EQ(shrunk(f, "Heading", 12, 500, 6), 12);
    EXPECT_EQ(shrunk(f, "Heading", 12.5, 10, 10), 10.5);
}

TEST(Font, LettersCanBePaintedOnAMesh)
{
    const Lettering l = lettering({Typeface::montserrat, 700}, "HO");
    double high = 0, area = 0;
    for (dvec2 p : l.points) high = std::max(high, p.y);
    for (size_t i = 0; i < l.triangles.size(); i += 3) {
        const dvec2 a = l.points[l.triangles[i]], b = l.points[l.triangles[i + 1]],
                    c = l.points[l.triangles[i + 2]];
        const double twice = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        EXPECT_LE(twice, 0) << "front faces run clockwise";
        area -= twice / 2;
    }
    EXPECT_NEAR(high, 1, 0.03);  // an O stands a little higher than an H
    ASSERT_EQ(l.starts.size(), 2u);
    EXPECT_GT(l.starts[1], 0.8);
    EXPECT_GT(area, 0.8);
    EXPECT_LT(area, 1.3);  // the O is open
}
