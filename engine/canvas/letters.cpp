/*
 * Puts shaped text on a canvas as one textured rectangle per glyph. text() shapes and aligns the
 * line, notes its wording, size and box in `written`, and calls glyphs() once for the rim, if any,
 * and once for the letters. glyphs() settles at which size the pictures are needed, fetches each
 * from the glyph atlas and adds its corners, either snapped to the pixels or turned and stretched
 * with the canvas.
 */
#include "engine/canvas/canvas.h"
#include "engine/canvas/glyph_atlas.h"
#include <cmath>

void Canvas::glyphs(
    dvec2 at, const typeface::Line& line, const Font& font, double size, Color color, double rim)
{
    start(nullptr);
    const size_t first = indices.size();
    const uint32_t i = ink(color);
    const double k = unit();
    // Turned letters are drawn at twice their size, so that they stay sharp at every angle; huge ones are
    // stretched.
    constexpr double HIGHEST = 256;
    const bool straight = upright() && size * k <= HIGHEST;
    // Turned type of 20 pixels is drawn at 40; type of 512 pixels gives 0.5, is drawn at 256 and
    // stretched to double.
    const double fine = straight ? 1 : std::min(2., HIGHEST / (size * k));
    typeface::Look look{float(size * k * fine), 0, float(rim * k * fine), straight};
    if (look.pixels < 1) return;
    // Large letters don't gain from standing between pixels.
    const double places = look.pixels < 40 && straight ? 4 : 1;
    dvec2 pen = px(at);
    if (straight) pen.y = std::round(pen.y);

    for (const typeface::Glyph& g : line.glyphs) {
        const dvec2 from{g.x * size + g.letter * font.tracking, -g.y * size};
        dvec2 corner[4];
        const GlyphAtlas::Slot* s;
        if (straight) {
            // Snaps to the nearest quarter: 10.3 becomes 10.25, so the picture is drawn with a
            // shift of 0.25 and placed at pixel 10. Each letter thus needs at most four pictures
            // per size.
            const double x = std::floor((pen.x + from.x * k) * places + 0.5) / places;
            look.shift = float(x - std::floor(x));
            s = &glyph_atlas().find(g, look);
            const dvec2 p{std::floor(x) + s->left, pen.y + std::round(from.y * k) - s->top};
            corner[0] = p, corner[1] = p + dvec2(s->w, 0), corner[2] = p + dvec2(s->w, s->h),
            corner[3] = p + dvec2(0, s->h);
        } else {
            s = &glyph_atlas().find(g, look);
            const double texel = 1 / (k * fine);
            const dvec2 p = at + from + dvec2(s->left - 0.5, -s->top - 0.5) * texel;
            const dvec2 w{(s->w + 1) * texel, 0}, h{0, (s->h + 1) * texel};  // with half a texel of air
            corner[0] = px(p), corner[1] = px(p + w), corner[2] = px(p + w + h), corner[3] = px(p + h);
        }
        // Blank, or the atlas was full; either way there is nothing to show.
        if (!s->w) continue;
        const int air = straight ? 0 : 4;  // eighths of a texel
        // A picture at 100 and 10 wide, turned, reaches from 796 to 884, that is from 99.5 to
        // 110.5 texels, matching the w + 1 of the corners. The atlas is at most 4096 high, so
        // eighths fit into 16 bits.
        const int u0 = s->u * 8 - air, v0 = s->v * 8 - air, u1 = (s->u + s->w) * 8 + air,
                  v1 = (s->v + s->h) * 8 + air;
        const int uv[4][2] = {{u0, v0}, {u1, v0}, {u1, v1}, {u0, v1}};
        const uint32_t v = uint32_t(vertices.size());
        for (int c = 0; c < 4; ++c)
            vertices.push_back(
                {float(corner[c].x), float(corner[c].y), uint16_t(uv[c][0]), uint16_t(uv[c][1]), i});
        quad(v, v + 1, v + 2, v + 3);
    }
    clip_from(first);
}

void Canvas::text(dvec2 at, std::string_view text, const Font& font, double size, Color color, Align align)
{
    this->text(at, text, font, size, color, CLEAR, 0, align);
}

void Canvas::text(dvec2 at, std::string_view text, const Font& font, double size, Color color, Color rim,
    double width, Align align)
{
    if (text.empty() || size <= 0) return;
    const auto line = typeface::shape(font, text);
    const double w = line->units(font, size);
    at.x -= align == Align::left ? 0 : align == Align::centre ? w / 2 : w;

    // Entries are reused rather than made anew, so their strings can keep their memory.
    if (texts_used == written.size()) written.emplace_back();
    Text& note = written[texts_used++];
    note.text.assign(text);
    note.size = size * unit() / base_scale;
    Rect box;
    const double up = font.ascent(size), down = font.descent(size);
    // All four corners are converted, so that a turned text gets a box around its turned shape.
    for (dvec2 p : {at + dvec2(0, -up), at + dvec2(w, -up), at + dvec2(w, down), at + dvec2(0, down)}) {
        p = px(p) / base_scale;
        box = box == Rect{} ? Rect{p.x, p.y, 1e-9, 1e-9} : box.united({p.x, p.y, 1e-9, 1e-9});
    }
    note.box = box;

    // The rim goes first, so that the letters lie on top of it.
    if (rim.a > 0 && width > 0) glyphs(at, *line, font, size, rim, width);
    glyphs(at, *line, font, size, color, 0);
}
