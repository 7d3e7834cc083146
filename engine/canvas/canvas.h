#pragma once
#include "base/color.h"
#include "base/rect.h"
#include "engine/canvas/font.h"
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct Texture;
using TexturePtr = std::shared_ptr<Texture>;
namespace typeface {
struct Line;
}

enum class Align { left, centre, right };

// Where points go: x and y are the axes, `at` the place of (0, 0).
struct Affine {
    dvec2 x{1, 0}, y{0, 1}, at{0, 0};

    dvec2 operator()(dvec2 p) const { return x * p.x + y * p.y + at; }
    Affine operator*(const Affine& o) const
    {
        return {x * o.x.x + y * o.x.y, x * o.y.x + y * o.y.y, (*this)(o.at)};
    }
};

// A panel's face. Lengths in units.
struct BoxStyle {
    Color face = CLEAR, border = CLEAR;
    double width = 0;   // of the border, which lies inside the box
    double radius = 0;  // of the corners
    Color shadow = CLEAR;
    double spread = 0;  // how far the shadow reaches
    dvec2 drop{0, 0};   // of the shadow
};

// What a control, an instrument or a page looks like: triangles that stay until it is drawn anew. Everything
// has soft edges; colours are sRGB and blend in it. Units are the caller's, y goes down, and angles count in
// radians from the +x axis clockwise, as on a clock that starts at 3. Needs no window.
//
//     canvas.disc(c, r, FACE);
//     canvas.line(c, c + dvec2(0, -r), INK, 2);
//     canvas.text({c.x, c.y + 20}, "GYRO", font, 11, DIM, Align::centre);
class Canvas {
public:
    // A polygon cut into triangles once and drawn often, such as a coast. Concave ones too.
    struct Shape {
        std::vector<dvec2> points;
        std::vector<uint32_t> triangles;

        Shape() = default;
        explicit Shape(std::vector<dvec2> points);
    };

    // Forgets all and starts anew. `scale`: how many real pixels a unit has.
    void begin(dvec2 size, double scale = 1);

    dvec2 size() const { return extent; }
    double scale() const { return base_scale; }
    double pixel() const { return 1 / unit(); }  // a real one, in units: std::max(1.2 * canvas.pixel(), w)

    // A line never gets thinner than a real pixel: below that it fades.
    void line(dvec2 a, dvec2 b, Color, double width = 1);
    void polyline(std::span<const dvec2>, Color, double width = 1, bool closed = false);
    void dashes(dvec2 a, dvec2 b, Color, double width, double dash, double gap);
    void arc(dvec2 centre, double r, double from, double to, Color, double width = 1);
    void circle(dvec2 centre, double r, Color, double width = 1);

    // Two triangles each, where there are hundreds: a dot of up to two pixels or so, the same drawn out with
    // its half axes, a line of up to two pixels whose ends are cut off.
    void speck(dvec2 centre, double r, Color);
    void speck(dvec2 centre, dvec2 a, dvec2 b, Color);
    void hair(dvec2 a, dvec2 b, Color, double width = 1);
    void disc(dvec2 centre, double r, Color);
    void disc(dvec2 centre, double r, Color middle, Color edge);  // blended outward
    void ring(dvec2 centre, double r0, double r1,
        std::span<const Color>);                  // evenly spaced from r0 outward, blended
    void polygon(std::span<const dvec2>, Color);  // any that doesn't cross itself
    void polygon(std::initializer_list<dvec2> p, Color c) { polygon({p.begin(), p.size()}, c); }
    void shape(const Shape&, const Affine&, Color);
    void triangle(
        dvec2 a, dvec2 b, dvec2 c, Color ca, Color cb, Color cc);  // hard edges: several make a face
    void rect(const Rect&, Color);
    void rect(const Rect&, dvec2 from, Color a, dvec2 to, Color b);  // blended from point to point
    // Fills the rectangle: one colour within r0 of the centre, another beyond r1, blended between them.
    void glow(const Rect&, dvec2 centre, double r0, Color inner, double r1, Color outer);
    void box(const Rect&, const BoxStyle&);

    // `part` in texels; all of the image when empty.
    // An image of one channel that holds no colours says how much of the tint shows.
    void image(const TexturePtr&, const Rect&, const Rect& part = {}, Color tint = WHITE);
    void image(const TexturePtr&, const Affine& texels, Color tint = WHITE);  // where texel (x, y) goes
    void blurred(
        const TexturePtr&, const Rect&, double texels);  // nine taps that far apart; never see-through

    // One line of text; `at` is where its baseline starts, has its middle, or ends.
    void text(dvec2 at, std::string_view, const Font&, double size, Color, Align = Align::left);
    // The same with a rim of `width` around it: text over a chart.
    void text(dvec2 at, std::string_view, const Font&, double size, Color, Color rim, double width,
        Align = Align::left);

    // What follows is moved, turned, scaled, clipped or faded, on top of what already holds, until the
    // returned value dies:  auto turned = canvas.turn(centre, angle);
    class Scope;
    [[nodiscard]] Scope place(const Affine&);
    [[nodiscard]] Scope move(dvec2 by);
    [[nodiscard]] Scope turn(dvec2 about, double angle);
    [[nodiscard]] Scope scale(dvec2 pivot, double factor);
    [[nodiscard]] Scope clip(const Rect&);  // upright, whatever turns it
    [[nodiscard]] Scope fade(double opacity);

    // For tests, and for whoever must not cover a text: what is written, and where.
    struct Text {
        std::string text;
        Rect box;
        double size;
    };
    std::span<const Text> texts() const { return {written.data(), texts_used}; }

    // For the painter. Positions in real pixels; u and v in eighths of a texel of the glyph atlas or the
    // image.
    struct Vertex {
        float x, y;
        uint16_t u, v;
        uint32_t color;
        bool operator==(const Vertex&) const = default;
    };
    struct Batch {
        uint32_t first;    // index
        TexturePtr image;  // null: plain faces and text
        float blur = 0;    // texels
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Batch> batches;
    unsigned atlas = 0;  // the edition of the glyph atlas it was drawn with

private:
    struct State {
        Affine place;
        Rect clip;  // px
        float opacity;
    };
    struct Strip;

    double unit() const;  // px
    bool upright() const;
    dvec2 px(dvec2 p) const { return state.place(p); }
    uint32_t ink(Color, double share = 1) const;
    uint32_t vertex(dvec2 px, uint32_t color);
    void quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d);
    void spot(dvec2 px, dvec2 a, dvec2 b, bool drawn_out, Color);
    void start(const TexturePtr&, double blur = 0);
    void clip_from(size_t index);
    void stroke(std::span<const dvec2> px, Color, double width, bool closed);
    void face(std::span<const dvec2> px, std::span<const uint32_t> triangles, Color);
    void fan(std::span<const dvec2> px, Color);
    void rounded(const Rect&, double radius, int steps);
    void shade(const Rect&, double radius, int steps, const BoxStyle&, double scale);
    void band(dvec2 px, int chords, double r0, Color c0, double r1, Color c1);
    void glyphs(dvec2 at, const typeface::Line&, const Font&, double size, Color, double rim);
    void picture(const TexturePtr&, const Affine& texels, const Rect& part, Color tint, double blur);

    dvec2 extent{0, 0};
    double base_scale = 0;
    State state;
    std::vector<Text> written;
    size_t texts_used = 0;
    std::vector<dvec2> path, scratch;
    std::vector<uint32_t> fan_triangles;
};

class Canvas::Scope {
public:
    ~Scope();
    Scope(const Scope&) = delete;

private:
    friend Canvas;
    Scope(Canvas&, const State& next);
    Canvas& canvas;
    State before;
};
