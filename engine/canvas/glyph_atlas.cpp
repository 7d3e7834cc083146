/*
 * Packs pictures of glyphs into one single-channel image and remembers where each went. A glyph
 * asked for the first time is drawn, given room on a shelf, copied in, and its rows are marked as
 * changed; later requests return the kept slot. When no room is left a flag is set, and tidy()
 * then wipes everything and raises the edition, so slots and texture coordinates from before no
 * longer count.
 */
#include "engine/canvas/glyph_atlas.h"
#include <algorithm>
#include <cmath>
#include <cstring>

GlyphAtlas& glyph_atlas()
{
    static GlyphAtlas atlas;
    return atlas;
}

void GlyphAtlas::clear()
{
    ++edition;
    full = false;
    slots.clear(), shelves.clear();
    height = 512;
    coverage.assign(size_t(WIDTH) * height, 0);
    bottom = 24;  // above it the white texel and its neighbours, and the dot
    for (int y = 0; y < 3; ++y) std::memset(&coverage[size_t(y) * WIDTH], 255, 3);
    for (int y = 0; y < DOT_SIZE; ++y)
        for (int x = 0; x < DOT_SIZE; ++x) {
            // The centre lies at 8.5 and r reaches 1 at 8 texels from it: full up to 4 texels,
            // half at 6, nothing from 8 on.
            const double middle = (DOT_SIZE - 1) / 2.,
                         r = std::hypot(x - middle, y - middle) / (middle - 0.5);
            coverage[size_t(DOT + y) * WIDTH + DOT + x] = uint8_t(255 * std::clamp(2 - 2 * r, 0., 1.));
        }
    changed_from = 0, changed_to = height;
}

// On the lowest shelf that doesn't waste much; a texel of air on every side.
bool GlyphAtlas::place(int w, int h, Slot& slot)
{
    // With h = 15 a row of 16 is needed, and shelves from 16 up to 16 * 5 / 4 + 2 = 22 texels high
    // are accepted.
    auto fits
        = [&](const Shelf& s) { return h + 1 <= s.h && s.h <= (h + 1) * 5 / 4 + 2 && s.x + w + 1 <= WIDTH; };
    auto shelf = std::find_if(shelves.begin(), shelves.end(), fits);
    if (shelf == shelves.end()) {
        const int high = (h + 1 + 3) / 4 * 4;
        while (bottom + high > height) {
            if (height >= HIGHEST) return false;
            height *= 2;
            // The width stays the same, so old rows keep their place and slots handed out before
            // remain right.
            coverage.resize(size_t(WIDTH) * height);
            changed_from = 0, changed_to = height;
        }
        shelf = shelves.insert(shelves.end(), {bottom, high, 1});
        bottom += high;
    }
    slot.u = uint16_t(shelf->x), slot.v = uint16_t(shelf->y);
    slot.w = uint16_t(w), slot.h = uint16_t(h);
    shelf->x += w + 1;
    return true;
}

const GlyphAtlas::Slot& GlyphAtlas::find(const typeface::Glyph& g, const typeface::Look& look)
{
    // Pixels and outline count in eighths, so 13.5 becomes 108, and looks that round alike share a
    // picture.
    const uint64_t key = uint64_t(g.id) | uint64_t(g.cut) << 16 | uint64_t(std::lround(look.pixels * 8)) << 24
        | uint64_t(std::lround(look.outline * 8)) << 40 | uint64_t(look.shift * 4) << 52
        | uint64_t(look.upright) << 56;
    auto [at, is_new] = slots.try_emplace(key);
    Slot& slot = at->second;
    if (!is_new) return slot;

    typeface::draw(g, look, picture);
    // A blank glyph keeps its slot of zero size, which spares drawing it again.
    if (!picture.w || !picture.h) return slot;
    if (picture.w + 2 > WIDTH || !place(picture.w, picture.h, slot)) {
        full = true;
        return slot;
    }
    slot.left = int16_t(picture.left), slot.top = int16_t(picture.top);
    for (int y = 0; y < picture.h; ++y)
        std::memcpy(&coverage[size_t(slot.v + y) * WIDTH + slot.u], &picture.coverage[size_t(y) * picture.w],
            size_t(picture.w));
    if (changed_from >= changed_to) changed_from = slot.v, changed_to = slot.v;
    changed_from = std::min<int>(changed_from, slot.v);
    changed_to = std::max(changed_to, slot.v + picture.h);
    return slot;
}
