#include "engine/canvas/canvas.h"
#include "engine/canvas/clip.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/render/gpu.h"
#include <cmath>
#include <utility>

namespace {

constexpr Rect EVERYWHERE{-1e6, -1e6, 2e6, 2e6};
constexpr uint16_t FULL = GlyphAtlas::WHITE * 8 + 4;  // the middle of the white texel

}

void Canvas::begin(dvec2 size, double scale)
{
    extent = size;
    state = {{{scale, 0}, {0, scale}, {0, 0}}, EVERYWHERE, 1};
    base_scale = scale;
    vertices.clear(), indices.clear(), batches.clear();
    texts_used = 0;
    atlas = glyph_atlas().edition;
}

double Canvas::unit() const
{
    return std::sqrt(std::abs(state.place.x.x * state.place.y.y - state.place.x.y * state.place.y.x));
}

bool Canvas::upright() const
{
    return state.place.x.y == 0 && state.place.y.x == 0 && state.place.x.x > 0 && state.place.y.y > 0;
}

uint32_t Canvas::ink(Color c, double share) const
{
    return rgba8(c.faded(share * state.opacity));
}

uint32_t Canvas::vertex(dvec2 p, uint32_t color)
{
    vertices.push_back({float(p.x), float(p.y), FULL, FULL, color});
    return uint32_t(vertices.size() - 1);
}

void Canvas::speck(dvec2 c, double r, Color color)
{
    const double half = r * unit() + 0.5;
    spot(px(c), {half, 0}, {0, half}, false, color);
}

void Canvas::speck(dvec2 c, dvec2 a, dvec2 b, Color color)
{
    const dvec2 p = px(c);
    spot(p, px(c + a) - p, px(c + b) - p, false, color);
}

// The dot is solid to half its radius and then fades: three quarters of it are as good as the whole line.
void Canvas::hair(dvec2 a, dvec2 b, Color color, double width)
{
    const dvec2 from = px(a), half = (px(b) - from) / 2.;
    const double length = std::sqrt(half.x * half.x + half.y * half.y), w = width * unit();
    if (length < 1e-6) return;
    const dvec2 side = dvec2(-half.y, half.x) * (std::max(w, 1.) / 1.5 / length);
    spot(from + half, side, half, true, color.faded(std::min(w, 1.)));
}

// About a place, with its half axes. Drawn out, only the first one fades.
void Canvas::spot(dvec2 p, dvec2 a, dvec2 b, bool drawn_out, Color color)
{
    start(nullptr);
    const size_t first = indices.size();
    constexpr uint16_t A = GlyphAtlas::DOT * 8 + 4, B = A + (GlyphAtlas::DOT_SIZE - 1) * 8;
    const uint16_t top = drawn_out ? (A + B) / 2 : A, foot = drawn_out ? top : B;
    const uint32_t i = ink(color), v = uint32_t(vertices.size());
    auto corner = [&](dvec2 at, uint16_t x, uint16_t y) {
        vertices.push_back({float(at.x), float(at.y), x, y, i});
    };
    corner(p - a - b, A, top), corner(p + a - b, B, top), corner(p + a + b, B, foot),
        corner(p - a + b, A, foot);
    quad(v, v + 1, v + 2, v + 3);
    clip_from(first);
}

void Canvas::quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d)
{
    indices.insert(indices.end(), {a, b, c, a, c, d});
}

void Canvas::start(const TexturePtr& image, double blur)
{
    if (batches.empty() || batches.back().image != image || batches.back().blur != float(blur))
        batches.push_back({uint32_t(indices.size()), image, float(blur)});
}

void Canvas::clip_from(size_t index)
{
    if (!(state.clip == EVERYWHERE)) clip_triangles(vertices, indices, index, state.clip);
}

Canvas::Scope::Scope(Canvas& c, const State& next)
    : canvas(c)
    , before(std::exchange(c.state, next))
{
}

Canvas::Scope::~Scope()
{
    canvas.state = before;
}

Canvas::Scope Canvas::place(const Affine& a)
{
    return {*this, {state.place * a, state.clip, state.opacity}};
}

Canvas::Scope Canvas::move(dvec2 by)
{
    return place({{1, 0}, {0, 1}, by});
}

Canvas::Scope Canvas::turn(dvec2 about, double angle)
{
    const dvec2 x{std::cos(angle), std::sin(angle)}, y{-x.y, x.x};
    return place({x, y, about - x * about.x - y * about.y});
}

Canvas::Scope Canvas::scale(dvec2 pivot, double f)
{
    return place({{f, 0}, {0, f}, pivot * (1 - f)});
}

Canvas::Scope Canvas::clip(const Rect& r)
{
    const dvec2 a = px(r.at()), b = px({r.right(), r.y}), c = px({r.right(), r.bottom()}),
                d = px({r.x, r.bottom()});
    const double l = std::min({a.x, b.x, c.x, d.x}), t = std::min({a.y, b.y, c.y, d.y});
    const Rect around{l, t, std::max({a.x, b.x, c.x, d.x}) - l, std::max({a.y, b.y, c.y, d.y}) - t};
    return {*this, {state.place, state.clip.within(around), state.opacity}};
}

Canvas::Scope Canvas::fade(double opacity)
{
    return {*this, {state.place, state.clip, state.opacity * float(opacity)}};
}

static dvec2 size_of(const TexturePtr& t)
{
    if (!t) return {0, 0};
    return t->gpu ? dvec2(t->gpu->size) : dvec2(t->image.width, t->image.height);
}

void Canvas::image(const TexturePtr& image, const Affine& texels, Color tint)
{
    const dvec2 size = size_of(image);
    if (size.x > 0) picture(image, texels, {0, 0, size.x, size.y}, tint, 0);
}

void Canvas::image(const TexturePtr& image, const Rect& r, const Rect& part, Color tint)
{
    const dvec2 size = size_of(image);
    if (size.x <= 0 || r.empty()) return;
    const Rect from = part.empty() ? Rect{0, 0, size.x, size.y} : part;
    const dvec2 k{r.w / from.w, r.h / from.h};
    picture(image, {{k.x, 0}, {0, k.y}, {r.x - from.x * k.x, r.y - from.y * k.y}}, from, tint, 0);
}

void Canvas::blurred(const TexturePtr& image, const Rect& r, double texels)
{
    const dvec2 size = size_of(image);
    if (size.x > 0)
        picture(image, {{r.w / size.x, 0}, {0, r.h / size.y}, r.at()}, {0, 0, size.x, size.y}, WHITE, texels);
}

void Canvas::picture(const TexturePtr& image, const Affine& texels, const Rect& part, Color tint, double blur)
{
    start(image, blur);
    const size_t first = indices.size();
    const uint32_t color = ink(tint), v = uint32_t(vertices.size());
    for (dvec2 t : {part.at(), dvec2(part.right(), part.y), dvec2(part.right(), part.bottom()),
             dvec2(part.x, part.bottom())}) {
        const dvec2 p = px(texels(t));
        vertices.push_back(
            {float(p.x), float(p.y), uint16_t(std::lround(t.x * 8)), uint16_t(std::lround(t.y * 8)), color});
    }
    quad(v, v + 1, v + 2, v + 3);
    clip_from(first);
}
