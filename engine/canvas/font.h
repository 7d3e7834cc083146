#pragma once
#include <cstdint>
#include <filesystem>
#include <glm/vec2.hpp>
#include <string>
#include <string_view>
#include <vector>

enum class Typeface : uint8_t { open_sans, montserrat, cinzel };

// How a text looks, apart from size and colour: a small value, copied freely. All measures are in the units
// of `size`, which is the height of the type's em.
struct Font {
    Typeface face = Typeface::open_sans;
    float weight = 400;          // 300 light to 800 extra bold
    float tracking = 0;          // units added between letters
    bool equal_figures = false;  // for live readings: else they tremble when a 1 turns into a 2

    bool operator==(const Font&) const = default;

    double width(std::string_view text, double size) const;  // of one line, as it will be drawn
    double ascent(double size) const;                        // from the baseline to the top of the line
    double descent(double size) const;
    double line_height(double size) const { return ascent(size) + descent(size); }
    double capital(double size) const;  // height of an H

    Font tabular() const
    {
        Font f = *this;
        f.equal_figures = true;
        return f;
    }
};

// The text, its beginning and "…", or nothing, so that it fits into a width.
std::string cut(const Font&, std::string_view text, double size, double width);

// The size, lowered by whole units until the text fits into a width, but not below `least`.
double shrunk(const Font&, std::string_view text, double size, double width, double least);

// Lines that fit into a width. Breaks at blanks and after hyphens, within a word only when it doesn't fit a
// line alone, and at '\n'. The lines are parts of `text`.
std::vector<std::string_view> wrap(const Font&, std::string_view text, double size, double width);

// Where the font files lie; "assets/fonts" until told otherwise.
void set_font_folder(const std::filesystem::path&);

// A text as triangles, to be painted on a mesh: the baseline starts at (0, 0), x goes right and y up, and a
// capital is 1 high. Front faces run clockwise. `steps`: chords a curve; 1 will do for what is only seen from
// afar.
struct Lettering {
    std::vector<glm::dvec2> points;
    std::vector<uint32_t> triangles;
    std::vector<double> starts;  // x at which each letter begins
    double width = 0;
};
Lettering lettering(const Font&, std::string_view text, int steps = 3);
