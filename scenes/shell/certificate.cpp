/*
 * Lays out one certificate page from CertificateData and puts it out either as the bytes of a PDF
 * or on a canvas. draw_page() speaks only to Paper, so both share a single layout in points;
 * FilePaper passes the calls on to a PdfWriter, ScreenPaper to a Canvas that
 * CertificateView::draw() has scaled beforehand. Later shapes lie over earlier ones, so the white
 * ground has to come first. The table grows with the number of legs and returns its foot, from
 * which the overall lines hang, while signatures and notices stand at fixed heights.
 */
#include "scenes/shell/certificate.h"
#include "base/names.h"
#include "base/pdf.h"
#include "base/text.h"
#include "scenes/kit/shell_ui.h"
#include <fmt/format.h>

namespace {

constexpr double W = 842, H = 595;  // A4 on its side, in points; y down
constexpr Color NAVY = hex(0x0B1F3F), GOLD = hex(0xB8912A), GREY{0.36f, 0.4f, 0.46f},
                LIGHT{0.93f, 0.95f, 0.97f};
constexpr double TABLE = 622;  // wide

// One page for the file and for the screen.
struct Paper {
    // Callers fill this by position, as in {8.5, WHITE, true, c.align, c.room}, so a new field
    // belongs at the end or every such list shifts.
    struct Style {
        double size;
        Color color;
        bool bold = false;
        Align align = Align::left;
        double room = W - 80;  // set smaller until it fits
    };

    virtual ~Paper() = default;
    virtual void face(const Rect&, Color) = 0;
    virtual void frame(const Rect&, Color, double width) = 0;
    virtual void disc(dvec2, double r, Color) = 0;
    virtual void ring(dvec2, double r, Color, double width) = 0;
    virtual void polygon(std::span<const dvec2>, Color) = 0;
    virtual void polyline(std::span<const dvec2>, Color, double width) = 0;
    virtual void text(dvec2, std::string_view, Style) = 0;

    // The two ends live only for this call; polyline() gets a span over them and must be done with
    // it when it returns.
    void line(dvec2 a, dvec2 b, Color color, double width)
    {
        const dvec2 ends[] = {a, b};
        polyline(ends, color, width);
    }
};

struct FilePaper : Paper {
    PdfWriter pdf{W, H};

    void face(const Rect& r, Color c) override { pdf.rect(r.x, r.y, r.w, r.h, c); }
    void frame(const Rect& r, Color c, double width) override { pdf.rect(r.x, r.y, r.w, r.h, {}, c, width); }
    void disc(dvec2 at, double r, Color c) override { pdf.circle(at.x, at.y, r, c); }
    void ring(dvec2 at, double r, Color c, double width) override { pdf.circle(at.x, at.y, r, {}, c, width); }
    void polygon(std::span<const dvec2> p, Color c) override { pdf.polygon(p, c); }
    void polyline(std::span<const dvec2> p, Color c, double width) override { pdf.polyline(p, c, width); }
    void text(dvec2 at, std::string_view s, Style t) override
    {
        const double wide = PdfWriter::text_width(s, t.size, t.bold);
        // Width grows in proportion to size, so one division is enough: text 300 wide at size 9.5
        // in a room of 250 comes out at about 7.9. Text that fits keeps its size.
        if (wide > t.room) t.size *= t.room / wide;
        // The cast goes by number, so Align and PdfWriter::Align must list their values in the
        // same order.
        pdf.text(at.x, at.y, s, t.size, t.color, t.bold, PdfWriter::Align(t.align));
    }
};

struct ScreenPaper : Paper {
    Canvas& c;

    explicit ScreenPaper(Canvas& canvas)
        : c(canvas)
    {
    }
    // At least one pixel, or the hairlines of 0.6 and 0.8 points would fade when the page is shown
    // small.
    double thick(double width) const { return std::max(c.pixel(), width); }
    void face(const Rect& r, Color color) override { c.rect(r, color); }
    void frame(const Rect& r, Color color, double width) override
    {
        const dvec2 corners[] = {r.at(), {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}};
        c.polyline(corners, color, thick(width), true);
    }
    void disc(dvec2 at, double r, Color color) override { c.disc(at, r, color); }
    void ring(dvec2 at, double r, Color color, double width) override
    {
        c.circle(at, r, color, thick(width));
    }
    void polygon(std::span<const dvec2> p, Color color) override { c.polygon(p, color); }
    void polyline(std::span<const dvec2> p, Color color, double width) override
    {
        c.polyline(p, color, thick(width));
    }
    void text(dvec2 at, std::string_view s, Style t) override
    {
        const Font font = ShellUI::font(0, t.bold ? 0.7 : 0);
        // Measured with the screen's own font, so a long text may shrink here by another factor
        // than in the file.
        const double wide = font.width(s, t.size);
        if (wide > t.room) t.size *= t.room / wide;
        c.text(at, s, font, t.size, t.color, t.align);
    }
};

void emblem(Paper& p)
{
    const dvec2 middle{92, 84};
    p.disc(middle, 30, NAVY);
    p.ring(middle, 26.5, GOLD, 1);
    std::vector<dvec2> ship{{-17, -2}, {-15, -15}, {-6, -15}, {-6, -2}, {17, -2}, {10, 15}, {-13, 15}}, wave;
    for (dvec2& point : ship) point += middle;
    p.polygon(ship, GOLD);
    // Thirteen points, 3 apart, run from x 74 to 110, which is 18 to either side of the middle at
    // 92. At that height, 20 below the centre, the disc of radius 30 is still about 22 wide on
    // each side.
    for (int i = 0; i < 13; ++i) wave.emplace_back(74 + 3 * i, 104 + 1.6 * std::sin(1.05 * i));
    p.polyline(wave, WHITE, 1.2);
}

// Returns its foot.
double table(Paper& p, const CertificateData& d)
{
    struct Column {
        const char* heading;
        double x, room;
        Align align;
    };
    // For a left-aligned column x is its left edge, for a right-aligned one its right edge: SCORE
    // fills 567 to 627, RESULT 634 to 724, and the table ends at 732. Change x and room together,
    // or neighbours overlap.
    constexpr Column COLUMNS[] = {{"#", 118, 18, Align::left}, {"SCENARIO", 140, 250, Align::left},
        {"CONDITIONS", 400, 100, Align::left}, {"TIME", 510, 50, Align::left},
        {"SCORE", 627, 60, Align::right}, {"RESULT", 724, 90, Align::right}};
    constexpr double LEFT = 110, ROW = 18, BASE = 12.5;

    double y = 270;
    p.face({LEFT, y, TABLE, ROW}, NAVY);
    for (auto& c : COLUMNS) p.text({c.x, y + BASE}, c.heading, {8.5, WHITE, true, c.align, c.room});
    for (size_t i = 0; i < d.legs.size(); ++i) {
        y += ROW;
        if (i % 2) p.face({LEFT, y, TABLE, ROW}, LIGHT);
        const CertificateData::Leg& leg = d.legs[i];
        // In the order of COLUMNS, and as many: the loop below takes both by the same index, and
        // its k == 4 sets the score in bold.
        const std::string cells[] = {std::to_string(i + 1), leg.title, leg.conditions, leg.time,
            fmt::format("{} / 100", leg.score), leg.grade};
        for (size_t k = 0; k < std::size(COLUMNS); ++k) {
            const Column& c = COLUMNS[k];
            p.text({c.x, y + BASE}, cells[k], {9.5, NAVY, k == 4, c.align, c.room});
        }
    }
    // Until here y is the top of the last row drawn. No legs give a foot of 288, nine give 270 +
    // 18 * 10 = 450; the result line then stands at 492, just above the signature lines at 498.
    y += ROW;
    p.line({LEFT, y}, {LEFT + TABLE, y}, NAVY, 0.8);
    return y;
}

void draw_page(Paper& p, const CertificateData& d)
{
    constexpr double MIDDLE = W / 2;
    // With the default room of 762 a centred line reaches from 40 to 802 at most, which keeps it
    // inside the gold frame at 30 and 812.
    const auto centred = [&](double y, std::string_view s, double size, Color color, bool bold = false) {
        p.text({MIDDLE, y}, s, {size, color, bold, Align::centre});
    };
    p.face({0, 0, W, H}, WHITE);
    p.frame({22, 22, 798, 551}, NAVY, 2.2);
    p.frame({30, 30, 782, 535}, GOLD, 0.8);
    emblem(p);
    p.text({136, 80}, Names::APP, {15, NAVY, true});
    p.text({136, 96}, "Ship bridge & radar trainer", {9.5, GREY});
    p.text({782, 80}, "Date: " + d.date, {10, NAVY, false, Align::right});
    p.text({782, 96}, fmt::format("Chain seed: {}", d.seed), {9, GREY, false, Align::right});

    centred(150, "TARNE VARIVAZOD — Certificate of Completion (Assessment mode)", 21, NAVY, true);
    p.line({361, 162}, {481, 162}, GOLD, 1.2);
    centred(190, "This is to record that", 11, GREY);
    // Passed through the PDF writer for the screen as well, so both show the same name. `name` is
    // only a view, so `printed` has to stay alive until the text is drawn. A name of nothing but
    // blanks counts as not entered.
    const std::string printed = PdfWriter::printed(d.name);
    const std::string_view name = trim(printed);
    p.text({MIDDLE, 222}, name.empty() ? "(name not entered)" : name, {24, NAVY, true, Align::centre, TABLE});
    p.line({221, 232}, {621, 232}, GREY, 0.6);
    centred(254,
        fmt::format("completed a timed assessment of {} scenario{} without guide, hints or track predictor:",
            d.legs.size(), d.legs.size() == 1 ? "" : "s"),
        10.5, GREY);

    const double foot = table(p, d);
    centred(foot + 26, fmt::format("Overall: {} / 100 — {}", d.overall, d.grade), 14, NAVY, true);
    centred(foot + 42, d.result, 9.5, GREY);
    // Each line is 220 long: the first begins at the table's left edge, 110, the second ends at
    // its right one, 732.
    for (auto [x, who] : {std::pair(110., "Trainee"), {512., "Instructor / assessor (if any)"}}) {
        p.line({x, 498}, {x + 220, 498}, GREY, 0.6);
        p.text({x, 510}, who, {8.5, GREY});
    }
    centred(536, Names::NOTICE, 9.5, NAVY, true);
    centred(551,
        "Generated on this device by TARNE VARIVAZOD. It records a training run only; it is not a "
        "certificate of competency or proficiency.",
        8, GREY);
}

}

std::string certificate_pdf(const CertificateData& data)
{
    FilePaper paper;
    paper.pdf.title = "TARNE VARIVAZOD - Certificate of Completion (Assessment mode)";
    draw_page(paper, data);
    return paper.pdf.bytes();
}

CertificateView::CertificateView(CertificateData d)
    : data(std::move(d))
{
    hand = Hand::ignore;
}

void CertificateView::draw(Canvas& c)
{
    if (size().x < 10) return;
    // The smaller ratio keeps the whole page visible, and what is left over is halved to centre
    // it. A control of 1000 by 595 gives k = 1 and a margin of 79 left and right.
    const double k = std::min(size().x / W, size().y / H);
    const auto page = c.place({{k, 0}, {0, k}, (size() - dvec2(W, H) * k) / 2.});
    ScreenPaper paper(c);
    draw_page(paper, data);
}
