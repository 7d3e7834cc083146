#pragma once
#include "base/color.h"
#include <glm/vec2.hpp>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Writes a document of one page: faces, lines, and texts in the two fonts that every viewer has, Helvetica
// and Helvetica-Bold. Points of 1/72 inch from the upper left corner, y down.
//
//     PdfWriter page;
//     page.text(421, 150, "Certificate", 21, NAVY, true, PdfWriter::Align::centre);
//     write_file(path, page.bytes());
class PdfWriter {
public:
    enum class Align { left, centre, right };

    explicit PdfWriter(double page_width = 842, double page_height = 595)  // A4, on its side
        : width(page_width)
        , height(page_height)
    {
    }

    double width, height;
    std::string title;
    std::vector<std::string> ops;  // the page's content, a line each

    void fill_color(Color);
    void stroke_color(Color);
    void rect(double x, double y, double w, double h, std::optional<Color> fill = {},
        std::optional<Color> stroke = {}, double line_width = 1);
    void circle(double cx, double cy, double r, std::optional<Color> fill = {},
        std::optional<Color> stroke = {}, double line_width = 1);
    void polygon(std::span<const glm::dvec2>, Color fill);
    void polyline(std::span<const glm::dvec2>, Color, double line_width = 1);
    // `y` is the baseline, `x` where it starts, has its middle or ends.
    void text(double x, double y, std::string_view, double size, Color, bool bold = false,
        Align align = Align::left);

    std::string bytes() const;

    static double text_width(std::string_view, double size, bool bold = false);
    // As the fonts encode it. A letter they lack becomes its plain one, and what has none a question mark.
    static std::string encoded(std::string_view);
    static std::string printed(std::string_view);  // the same in UTF-8
    static std::string escape(std::string_view);

private:
    const char* paint(std::optional<Color> fill, std::optional<Color> stroke, double line_width);
    void path(std::span<const glm::dvec2>, std::string before, const char* after);
};
