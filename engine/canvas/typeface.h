#pragma once
#include "engine/canvas/font.h"
#include <memory>

// Font files, shaping and glyph pictures. Any thread may call these.
namespace typeface {

struct Glyph {
    uint16_t id;
    uint8_t cut;      // which file at which weight
    float x, y;       // from the start of the line, in ems, tracking not counted
    uint32_t letter;  // how many letters stand before it: each adds the tracking once
    uint32_t at;      // its first byte in the text
};

struct Line {
    std::vector<Glyph> glyphs;
    float width = 0;       // ems
    uint32_t letters = 0;  // tracking stands between them, not after the last

    double units(const Font& f, double size) const
    {
        return width * size + f.tracking * (letters > 1 ? letters - 1 : 0);
    }
};

// Shaped once; the same text at any size is found again.
std::shared_ptr<const Line> shape(const Font&, std::string_view text);

struct Metrics {
    float ascent = 0, descent = 0, capital = 0;  // ems
};
Metrics metrics(Typeface);

struct Picture {
    int w = 0, h = 0;
    int left = 0, top = 0;  // of its upper left corner from the pen, y up
    std::vector<uint8_t> coverage;
};

struct Look {
    float pixels = 16;    // height of the em
    float shift = 0;      // of the pen within its pixel, 0..1
    float outline = 0;    // px that a halo reaches beyond the letter
    bool upright = true;  // fitted to whole pixels in height: sharp, but only when not turned
};

void draw(const Glyph&, const Look&, Picture&);

// In ems, y up, from the glyph's own origin.
std::vector<std::vector<glm::dvec2>> outlines(const Glyph&, int steps);

}
