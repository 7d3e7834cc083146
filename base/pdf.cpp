#include "base/pdf.h"
#include "base/local_time.h"
#include "base/text.h"
#include <algorithm>
#include <fmt/format.h>

using glm::dvec2;

namespace {

// clang-format off
// How far each character from 32 on leads, in thousandths of the size: regular, bold.
constexpr short WIDTHS[2][224] = {
    {
        278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278,
        556, 556, 556, 556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556,
        1015, 667, 667, 722, 722, 667, 611, 778, 722, 278, 500, 667, 556, 833, 722, 778,
        667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469, 556,
        333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556,
        556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584, 350,
        556, 350, 222, 556, 333, 1000, 556, 556, 333, 1000, 667, 333, 1000, 350, 611, 350,
        350, 222, 222, 333, 333, 350, 556, 1000, 333, 1000, 500, 333, 944, 350, 500, 667,
        278, 333, 556, 556, 556, 556, 260, 556, 333, 737, 370, 556, 584, 333, 737, 333,
        400, 584, 333, 333, 333, 556, 537, 278, 333, 333, 365, 556, 834, 834, 834, 611,
        667, 667, 667, 667, 667, 667, 1000, 722, 667, 667, 667, 667, 278, 278, 278, 278,
        722, 722, 778, 778, 778, 778, 778, 584, 778, 722, 722, 722, 722, 667, 667, 611,
        556, 556, 556, 556, 556, 556, 889, 500, 556, 556, 556, 556, 278, 278, 278, 278,
        556, 556, 556, 556, 556, 556, 556, 584, 611, 556, 556, 556, 556, 500, 556, 500,
    },
    {
        278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278,
        556, 556, 556, 556, 556, 556, 556, 556, 556, 556, 333, 333, 584, 584, 584, 611,
        975, 722, 722, 722, 722, 667, 611, 778, 722, 278, 556, 722, 611, 833, 722, 778,
        667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 333, 278, 333, 584, 556,
        333, 556, 611, 556, 611, 556, 333, 611, 611, 278, 278, 556, 278, 889, 611, 611,
        611, 611, 389, 556, 333, 611, 556, 778, 556, 556, 500, 389, 280, 389, 584, 350,
        556, 350, 278, 556, 500, 1000, 556, 556, 333, 1000, 667, 333, 1000, 350, 611, 350,
        350, 278, 278, 500, 500, 350, 556, 1000, 333, 1000, 556, 333, 944, 350, 500, 667,
        278, 333, 556, 556, 556, 556, 280, 556, 333, 737, 370, 556, 584, 333, 737, 333,
        400, 584, 333, 333, 333, 611, 556, 278, 333, 333, 365, 556, 834, 834, 834, 611,
        722, 722, 722, 722, 722, 722, 1000, 722, 667, 667, 667, 667, 278, 278, 278, 278,
        722, 722, 778, 778, 778, 778, 778, 584, 778, 722, 722, 722, 722, 667, 667, 611,
        556, 556, 556, 556, 556, 556, 889, 556, 556, 556, 556, 556, 278, 278, 278, 278,
        611, 611, 611, 611, 611, 611, 611, 584, 611, 611, 611, 611, 611, 556, 611, 556,
    },
};

// The characters above 255 that the fonts have, at their places there from 128 on; 0: none.
constexpr char16_t ABOVE_LATIN[32] = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0,      0x017D, 0,
    0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178,
};

// Letters without their marks; a point: it has no plain one.
struct Plain {
    char32_t from;
    std::string_view letters;
};
constexpr Plain PLAIN[] = {
    {0x100,
        "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlL"
        "lLlNnNnNnnNnOoOoOoOoRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs"
        "bBBb..OCc.DDd.EEEFfG...IKkl..NnOOo..Pp.....tTtTUu.VYyZz........."
        "....DDdLLlNNnAaIiOoUuUuUuUuUueAaAa..GgGgKkOoOo..jDDdGg..NnAa..Oo"
        "AaAaEeEeIiIiOoOoRrRrUuUuSsTt..HhNd..ZzAaEeOoOoOoOoYylnt...ACcLTs"
        "z..B..EeJj.qRrYy"},
    {0x1E00,
        "AaBbBbBbCcDdDdDdDdDdEeEeEeEeEeFfGgHhHhHhHhHhIiIiKkKkKkLlLlLlLlMm"
        "MmMmNnNnNnNnOoOoOoOoPpPpRrRrRrRrSsSsSsSsSsTtTtTtTtUuUuUuUuUuVvVv"
        "WwWwWwWwWwXxXxYyZzZzZzhtwyas..S.AaAaAaAaAaAaAaAaAaAaAaAaEeEeEeEe"
        "EeEeEeEeIiIiOoOoOoOoOoOoOoOoOoOoOoOoUuUuUuUuUuUuUuYyYyYyYy....Yy"},
};
// clang-format on

uint8_t code_of(char32_t c)
{
    if (c == 0xA0 || (c >= 0x2000 && c <= 0x200B) || c == 0x202F || c == 0x3000) return ' ';
    if (c < 0x80 || (c >= 0xA0 && c <= 0xFF)) return uint8_t(c);
    const auto found = std::ranges::find(ABOVE_LATIN, c);
    if (c > 0xFF && found != std::end(ABOVE_LATIN)) return uint8_t(0x80 + (found - ABOVE_LATIN));
    for (auto& [from, letters] : PLAIN)
        if (c >= from && c < from + letters.size() && letters[c - from] != '.')
            return uint8_t(letters[c - from]);
    return '?';
}

// At most two decimals, and none that say nothing.
std::string number(double v)
{
    std::string text = fixed(v, 2);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

std::string numbers(std::initializer_list<double> values)
{
    std::string text;
    for (double v : values) text += number(v) + " ";
    return text;
}

}

std::string PdfWriter::encoded(std::string_view text)
{
    std::string codes;
    while (!text.empty()) {
        const char32_t c = next_char(text);
        if (c < 0x300 || c > 0x36F)
            codes += char(code_of(c));  // a mark of its own belongs to the last letter
    }
    return codes;
}

std::string PdfWriter::printed(std::string_view text)
{
    std::string out;
    for (const char c : encoded(text)) {
        const auto code = uint8_t(c);
        append_char(out, code >= 0x80 && code < 0xA0 ? ABOVE_LATIN[code - 0x80] : code);
    }
    return out;
}

std::string PdfWriter::escape(std::string_view text)
{
    std::string out;
    for (const char c : encoded(text)) {
        if (c == '(' || c == ')' || c == '\\') out += '\\';
        if (c >= 32 && c <= 126)
            out += c;
        else
            out += fmt::format("\\{:03o}", uint8_t(c));
    }
    return out;
}

double PdfWriter::text_width(std::string_view text, double size, bool bold)
{
    int sum = 0;
    for (const char c : encoded(text))
        if (uint8_t(c) >= 32) sum += WIDTHS[bold][uint8_t(c) - 32];
    return sum * size / 1000;
}

void PdfWriter::fill_color(Color c)
{
    ops.push_back(numbers({c.r, c.g, c.b}) + "rg");
}

void PdfWriter::stroke_color(Color c)
{
    ops.push_back(numbers({c.r, c.g, c.b}) + "RG");
}

// Sets the colours; returns how what follows is painted.
const char* PdfWriter::paint(std::optional<Color> fill, std::optional<Color> stroke, double line_width)
{
    if (fill) fill_color(*fill);
    if (stroke) stroke_color(*stroke), ops.push_back(number(line_width) + " w");
    return fill && stroke ? "B" : fill ? "f" : "S";
}

void PdfWriter::path(std::span<const dvec2> points, std::string before, const char* after)
{
    for (size_t i = 0; i < points.size(); ++i)
        before += numbers({points[i].x, height - points[i].y}) + (i ? "l " : "m ");
    ops.push_back(std::move(before) + after);
}

void PdfWriter::polyline(std::span<const dvec2> points, Color color, double line_width)
{
    if (points.size() < 2) return;
    stroke_color(color);
    path(points, number(line_width) + " w ", "S");
}

void PdfWriter::polygon(std::span<const dvec2> points, Color fill)
{
    if (points.size() < 3) return;
    fill_color(fill);
    path(points, "", "h f");
}

void PdfWriter::rect(double x, double y, double w, double h, std::optional<Color> fill,
    std::optional<Color> stroke, double line_width)
{
    const char* how = paint(fill, stroke, line_width);
    ops.push_back(numbers({x, height - (y + h), w, h}) + "re " + how);
}

void PdfWriter::circle(
    double cx, double cy, double r, std::optional<Color> fill, std::optional<Color> stroke, double line_width)
{
    const char* how = paint(fill, stroke, line_width);
    const double y = height - cy, k = 0.5523 * r;
    ops.push_back(numbers({cx + r, y}) + "m " + numbers({cx + r, y + k, cx + k, y + r, cx, y + r}) + "c "
        + numbers({cx - k, y + r, cx - r, y + k, cx - r, y}) + "c "
        + numbers({cx - r, y - k, cx - k, y - r, cx, y - r}) + "c "
        + numbers({cx + k, y - r, cx + r, y - k, cx + r, y}) + "c " + how);
}

void PdfWriter::text(
    double x, double y, std::string_view text, double size, Color color, bool bold, Align align)
{
    const double w = text_width(text, size, bold);
    x -= align == Align::centre ? w / 2 : align == Align::right ? w : 0;
    fill_color(color);
    ops.push_back(fmt::format("BT {} {} Tf 1 0 0 1 {} {} Tm ({}) Tj ET", bold ? "/F2" : "/F1", number(size),
        number(x), number(height - y), escape(text)));
}

std::string PdfWriter::bytes() const
{
    std::string content;
    for (auto& op : ops) content += (&op == &ops.front() ? "" : "\n") + op;
    const std::tm now = local_time();
    const auto font = [](const char* name) {
        return fmt::format(
            "<< /Type /Font /Subtype /Type1 /BaseFont /{} /Encoding /WinAnsiEncoding >>", name);
    };
    const std::string objects[] = {
        "<< /Type /Catalog /Pages 2 0 R >>",
        "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
        fmt::format(
            "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 {} {}] /Resources << /Font << /F1 5 0 R /F2 6 "
            "0 R >> >> /Contents 4 0 R >>",
            number(width), number(height)),
        fmt::format("<< /Length {} >>\nstream\n{}\nendstream", content.size(), content),
        font("Helvetica"),
        font("Helvetica-Bold"),
        fmt::format("<< /Title ({}) /Producer (TARNE VARIVAZOD) /CreationDate "
                    "(D:{:04}{:02}{:02}{:02}{:02}{:02}) >>",
            escape(title), now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min,
            now.tm_sec),
    };

    std::string file = "%PDF-1.4\n%\xE2\xE3\xCF\xD3\n";  // the second line says that it isn't plain text
    std::string table = "0000000000 65535 f \n";
    const size_t n = std::size(objects);
    for (size_t i = 0; i < n; ++i) {
        table += fmt::format("{:010} 00000 n \n", file.size());
        file += fmt::format("{} 0 obj\n{}\nendobj\n", i + 1, objects[i]);
    }
    const size_t at = file.size();
    return file
        + fmt::format(
            "xref\n0 {}\n{}trailer\n<< /Size {} /Root 1 0 R /Info {} 0 R >>\nstartxref\n{}\n%%EOF\n", n + 1,
            table, n + 1, n, at);
}
