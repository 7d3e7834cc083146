/*
 * Keeps a stack of canvases as one texture and paints anew only the rectangles where the pieces
 * differ from those of the last call. draw() sizes the texture, compare() matches the new pieces
 * with the ones in shown and gathers what differs through soil(), and paint() redraws each such
 * rectangle from the pieces that meet it. cover() builds the tiles that lay the texture on the
 * target. boxes runs parallel to the pieces, so compare() has to run before paint() and cover().
 */
#include "engine/ui/kept.h"
#include "engine/render/gl.h"
#include "engine/render/gpu.h"
#include <algorithm>
#include <cmath>

// Whole pixels.
static Rect box_of(const KeptPicture::Piece& p)
{
    // Inside out to begin with, so that the first vertex sets all four; without vertices l stays
    // above r and the box is empty.
    float l = 1e9f, t = 1e9f, r = -1e9f, b = -1e9f;
    for (const Canvas::Vertex& v : p.canvas->vertices)
        l = std::min(l, v.x), r = std::max(r, v.x), t = std::min(t, v.y), b = std::max(b, v.y);
    if (l > r) return {};
    const double x = std::floor(l) + p.at.x, y = std::floor(t) + p.at.y;
    // Vertices from 2.3 to 7.1 on a piece at 10 give x = 12 and a right edge of 18, thus a width
    // of 6.
    const Rect box = Rect{x, y, std::ceil(r) + p.at.x - x, std::ceil(b) + p.at.y - y}.within(p.clip);
    const double left = std::floor(box.x), top = std::floor(box.y);
    return box.empty() ? Rect{}
                       : Rect{left, top, std::ceil(box.right()) - left, std::ceil(box.bottom()) - top};
}

// What is drawn elsewhere may differ in every frame.
static bool lives(const Canvas& c)
{
    return std::ranges::any_of(c.batches,
        [](const Canvas::Batch& b) { return b.image && (!b.image->image.width || b.image->keep); });
}

void KeptPicture::resize(glm::ivec2 pixels)
{
    if (pixels == size) return;
    size = pixels;
    texture = std::make_shared<Texture>();
    texture->gpu = std::make_shared<GpuTexture>();
    texture->gpu->name = gl::texture(size, GL_RGBA8, GL_NEAREST);
    texture->gpu->size = size;
    picture = gl::framebuffer(texture->gpu->name);
    gl::ClearBufferfv(GL_COLOR, 0, &CLEAR.r);
    // With nothing known as shown, compare() takes each piece for new and soils its box on the
    // empty texture.
    shown.clear(), boxes.clear();
}

void KeptPicture::soil(const Rect& box)
{
    if (box.empty()) return;
    Rect all = box;
    // No two rectangles in changed meet. One that has grown by a union may now meet some that were
    // passed before, so the search starts over.
    for (size_t i = 0; i < changed.size();)
        if (changed[i].meets(all)) {
            all = all.united(changed[i]);
            changed.erase(changed.begin() + long(i)), i = 0;
        } else {
            ++i;
        }
    changed.push_back(all);
}

// Pieces come and go in the midst of the others, which keep their order.
void KeptPicture::compare(std::span<const Piece> now)
{
    const size_t least = std::min(now.size(), shown.size());
    // From A B C to A X B C, same is 1 and after is 2, so only X is measured and painted. The
    // limit of least - same keeps a piece from counting at both ends.
    size_t same = 0, after = 0;
    while (same < least && now[same] == shown[same]) ++same;
    while (after < least - same && now[now.size() - 1 - after] == shown[shown.size() - 1 - after]) ++after;
    std::swap(boxes, before);
    boxes.assign(now.size(), {});
    changed.clear();
    for (size_t i = 0; i < now.size(); ++i) {
        const bool tail = i >= now.size() - after;
        // Pieces of the tail have moved by the difference in count: with 3 before and 4 now, the
        // one at 2 was at 1.
        const size_t was = tail ? i + shown.size() - now.size() : i;
        const bool known = i < same || tail || (now.size() == shown.size() && now[i] == shown[i]);
        boxes[i] = known ? before[was] : box_of(now[i]);
        if (!known || lives(*now[i].canvas)) soil(boxes[i]);
    }
    // Where a piece has gone or changed, its old place must be painted too, or its remains would
    // stay in the texture.
    for (size_t i = same; i < shown.size() - after; ++i)
        if (now.size() != shown.size() || !(now[i] == shown[i])) soil(before[i]);
    shown.assign(now.begin(), now.end());
}

void KeptPicture::paint(std::span<const Piece> pieces, const Rect& part)
{
    gl::Enable(GL_SCISSOR_TEST);
    gl::Scissor(int(part.x), int(part.y), int(part.w), int(part.h));
    gl::ClearBufferfv(GL_COLOR, 0, &CLEAR.r);
    gl::Disable(GL_SCISSOR_TEST);
    patch.clear();
    // The scissor held only for the clearing; here each piece's clip is cut to the part instead.
    for (size_t i = 0; i < pieces.size(); ++i)
        if (boxes[i].meets(part))
            patch.add(*pieces[i].canvas, pieces[i].at, pieces[i].clip.within(part), pieces[i].tint);
    patch.draw(size, true);
}

// Only where something lies: the rest would be blended for nothing.
void KeptPicture::cover()
{
    constexpr int TILE = 16;
    const int across = (size.x + TILE - 1) / TILE, down = (size.y + TILE - 1) / TILE;
    std::vector<bool> full(size_t(across * down));
    for (const Rect& b : boxes)
        for (int y = int(b.y) / TILE; y * TILE < b.bottom(); ++y)
            for (int x = int(b.x) / TILE; x * TILE < b.right(); ++x) full[size_t(y * across + x)] = true;
    tiles.begin(dvec2(size));
    // Neighbouring full tiles become one image: with 0 1 1 0 1 the runs reach from 16 to 48 and
    // from 64 to 80.
    for (int y = 0; y < down; ++y)
        for (int x = 0, end; x < across; x = end + 1) {
            for (end = x; end < across && full[size_t(y * across + end)]; ++end) { }
            const Rect run = Rect{double(x * TILE), double(y * TILE), double((end - x) * TILE), TILE}.within(
                {0, 0, double(size.x), double(size.y)});
            if (end > x) tiles.image(texture, run, run);
        }
    whole.clear();
    whole.add(tiles, {0, 0}, {0, 0, double(size.x), double(size.y)});
}

void KeptPicture::draw(std::span<const Piece> pieces, glm::ivec2 pixels)
{
    GLint target = 0;
    gl::GetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    resize(pixels);
    compare(pieces);
    // The tiles depend on where the boxes lie, not on what is in the texture, so a mere repaint
    // leaves them as they are.
    if (boxes != before) cover();
    if (!changed.empty()) gl::BindFramebuffer(GL_FRAMEBUFFER, picture);
    for (const Rect& part : changed) paint(pieces, part);
    gl::BindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
    whole.draw(size);
}
