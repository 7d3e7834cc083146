#pragma once
#include "engine/canvas/typeface.h"
#include <unordered_map>

// Pictures of letters, made once at each size in use, side by side in one texture. Belongs to the frame
// thread.
class GlyphAtlas {
public:
    static constexpr int WIDTH = 2048, HIGHEST = 4096;
    static constexpr int WHITE = 1;  // this texel, in both directions, is full: plain faces use it
    static constexpr int DOT = 4, DOT_SIZE = 18;  // a round speck starts at (DOT, DOT), faint at its edge

    struct Slot {
        uint16_t u = 0, v = 0, w = 0, h = 0;
        int16_t left = 0, top = 0;
    };

    GlyphAtlas() { clear(); }
    const Slot& find(const typeface::Glyph&, const typeface::Look&);

    // Once a frame: an atlas that has overflowed starts afresh, and every canvas with an older edition must
    // be drawn anew.
    void tidy()
    {
        if (full) clear();
    }

    unsigned edition = 0;
    int height = 0;
    std::vector<uint8_t> coverage;         // WIDTH x height
    int changed_from = 0, changed_to = 0;  // rows the texture doesn't have yet

private:
    struct Shelf {
        int y, h, x;
    };

    void clear();
    bool place(int w, int h, Slot&);

    std::unordered_map<uint64_t, Slot> slots;
    std::vector<Shelf> shelves;
    typeface::Picture picture;
    int bottom = 0;
    bool full = false;
};

GlyphAtlas& glyph_atlas();
