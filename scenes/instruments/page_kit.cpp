#include "scenes/instruments/page_kit.h"
#include "base/text.h"
#include "scenes/kit/dial.h"
#include "scenes/kit/shell_ui.h"

// Of labels on the displays before the conning position: eight pixels from there, in a window of 1080 lines
static constexpr double SMALL = 18;

PageKit::PageKit(Canvas& c, const Picture& p, Console id)
    : canvas(c)
    , mode(p.mode)
    , size(instrument_page(id).size)
    , font(ShellUI::font(0, 0.35).tabular())
{
}

std::string display_bearing(double degrees)
{
    return bearing_text(degrees) + "°";
}

void PageKit::ground(Ink i) const
{
    canvas.rect({0, 0, size.x, size.y}, K(i));
}

void PageKit::frame() const
{
    canvas.box(Rect{0, 0, size.x, size.y}.grown(-4), {CLEAR, K(FRAME), 2, 4});
}

void PageKit::txt(dvec2 at, std::string_view text, double px, Ink ink, Align align) const
{
    canvas.text(at, text, font, px, K(ink), align);
}

void PageKit::txt(dvec2 at, std::string_view text, double px, double width, Ink ink, Align align) const
{
    txt(at, text, shrunk(font, text, px, width, std::ceil(8 * canvas.pixel())), ink, align);
}

void PageKit::box(const Rect& r, std::string_view title, std::string_view value, std::string_view unit) const
{
    canvas.box(r, {K(CELL), K(FRAME), 1});
    txt({r.x + 8, r.y + 21}, title, SMALL, r.w - 16, LABEL);
    const double taken = unit.empty() ? 0 : font.width(unit, SMALL) + 6;
    txt({r.x + 8, r.bottom() - 12}, value, std::floor(r.h / 2), r.w - 16 - taken, VALUE);
    txt({r.right() - 8, r.bottom() - 12}, unit, SMALL, LABEL, Align::right);
}

void PageKit::bar(const Rect& r, double value, double most, std::string_view title, std::string_view text,
    std::optional<double> ordered) const
{
    canvas.box(r, {K(CELL), K(FRAME), 1});
    const double px = std::clamp(r.h - 100, SMALL, 44.);  // as large as the scale leaves room
    const double taken = font.width(text, px) + 8;
    txt({r.x + 8, r.y + 21}, title, SMALL, r.w - 16 - taken, LABEL);
    txt({r.right() - 8, r.y + 8 + 0.72 * px}, text, px, VALUE, Align::right);

    const double y = r.bottom() - 16, x = r.centre().x, half = r.w / 2 - 10;
    const double to = std::clamp(value / most, -1., 1.) * half;
    if (r.h > 70) {
        const ScaleSteps steps(2 * most, 8);
        for (int i = -int(most / steps.tick()); i * steps.tick() <= most; ++i) {
            const double q = x + i * steps.tick() / most * half;
            const bool figure = i % steps.parts == 0;
            canvas.hair({q, y - 17}, {q, y - (figure ? 25 : 21)}, K(LABEL), 1);
            if (figure)
                txt({std::clamp(q, r.x + 15, r.right() - 15), y - 30}, fixed(std::abs(i * steps.tick())), 16,
                    i ? LABEL : VALUE, Align::centre);
        }
    }
    canvas.rect({x - half, y - 6, 2 * half, 12}, K(GROUND));
    canvas.rect({std::min(x, x + to), y - 6, std::abs(to), 12}, K(value >= 0 ? GREEN : RED));
    canvas.line({x, y - 9}, {x, y + 9}, K(VALUE), 1.5);
    if (!ordered) return;
    const double o = x + std::clamp(*ordered / most, -1., 1.) * half;
    canvas.polygon({{o - 5, y - 14}, {o + 5, y - 14}, {o, y - 7}}, K(AMBER));
}

ScaleSteps::ScaleSteps(double range, double most)
{
    const double least = range / most, ten = std::pow(10, std::floor(std::log10(least)));
    const double lead = least / ten;  // 1 to 10
    figures = ten * (lead <= 1 ? 1 : lead <= 2 ? 2 : lead <= 5 ? 5 : 10);
    parts = lead > 1 && lead <= 2 ? 4 : 5;
}

void PageKit::plate(dvec2 at, std::string_view text, double px, double width, Ink ink) const
{
    const double least = std::ceil(8 * canvas.pixel()), fits = shrunk(font, text, px, width, least);
    const double w = font.width(text, fits) + 8;
    canvas.box({at.x - w / 2, at.y - 0.9 * fits, w, 1.14 * fits}, {K(INNER), CLEAR, 0, 3});
    txt(at, text, fits, ink, Align::centre);
}

void PageKit::tick(dvec2 c, double angle, double r0, double r1, Ink ink, double width) const
{
    const dvec2 out = Dial::dirv(angle);
    if (width < 2)
        canvas.hair(c + out * r0, c + out * r1, K(ink), width);
    else
        canvas.line(c + out * r0, c + out * r1, K(ink), width);
}

void PageKit::face(dvec2 c, double r) const
{
    const Color metal = K(BEZEL);
    canvas.disc(c, r + 5, metal);
    canvas.arc(c, r + 4, -2.75, -0.4, metal.lit(0.45), 1.5);  // lit from above
    canvas.arc(c, r + 4, 0.4, 2.75, metal.dark(0.45), 1.5);
    canvas.disc(c, r, K(FACE));
}

void PageKit::needle(dvec2 c, double angle, double r, Ink ink) const
{
    const dvec2 out = Dial::dirv(angle), side = Dial::dirv(angle + 90) * (0.045 * r);
    canvas.polygon({c + out * r, c + side, c - out * (0.16 * r), c - side}, K(ink));
}

void PageKit::dial(dvec2 c, double r, std::optional<double> value, const Scale& s, std::string_view title,
    std::string_view text) const
{
    constexpr double FROM = -135, TO = 135;
    face(c, r);
    canvas.disc(c, 0.72 * r, K(INNER));
    if (s.sides) {
        const double opacity = mode.night() ? 0.4 : 0.8, up = -SimMath::PI / 2;
        canvas.arc(c, 0.94 * r, up + FROM * SimMath::DEG, up, K(RED).at(opacity), 3);
        canvas.arc(c, 0.94 * r, up, up + TO * SimMath::DEG, K(GREEN).at(opacity), 3);
    }
    auto angle = [&](double v) {
        return FROM + (TO - FROM) * std::clamp((v - s.least) / (s.most - s.least), 0., 1.);
    };
    const ScaleSteps steps(s.most - s.least, 8);
    const double px = 0.15 * r;
    for (int i = int(std::ceil(s.least / steps.tick() - 1e-6)); i * steps.tick() < s.most + 1e-6; ++i) {
        const double v = i * steps.tick();
        const bool figure = i % steps.parts == 0;
        tick(c, angle(v), (figure ? 0.82 : 0.9) * r, 0.97 * r, VALUE, figure ? 1.5 : 1);
        if (!figure || px < 8 * canvas.pixel()) continue;
        const dvec2 at = c + Dial::dirv(angle(v)) * (0.68 * r);
        txt({at.x, at.y + 0.36 * px}, fixed(std::abs(v)), px, LABEL, Align::centre);
    }
    if (value) needle(c, angle(*value), 0.85 * r, AMBER);
    canvas.disc(c, 0.07 * r, K(BEZEL));
    txt({c.x, c.y + 0.61 * r}, title, 13, 0.8 * r, LABEL, Align::centre);
    txt({c.x, c.y + 0.85 * r}, text, 16, 0.95 * r, VALUE, Align::centre);
}

void PageKit::card(dvec2 c, double r, double heading, bool outer_ring) const
{
    face(c, r);
    for (int a = 0; a < 360; a += 5)
        tick(c, a - heading,
            (a % 30 == 0          ? 0.8
                    : a % 10 == 0 ? 0.86
                                  : 0.91)
                * r,
            0.97 * r, VALUE, a % 30 ? 1 : 1.6);
    for (int a = 0; a < 360; a += 30) {
        const bool main = a % 90 == 0;
        const double px = main ? 15 : 11;
        const dvec2 at = c + Dial::dirv(a - heading) * (0.64 * r);
        const char* names[] = {"N", "E", "S", "W"};
        txt({at.x, at.y + 0.36 * px}, main ? names[a / 90] : fixed(a / 10), px, main ? GOLD : LABEL,
            Align::centre);
    }
    canvas.polygon({{c.x - 6, c.y - 1.02 * r}, {c.x + 6, c.y - 1.02 * r}, {c.x, c.y - 0.84 * r}}, K(RED));
    if (outer_ring)
        for (int a = 0; a < 360; a += 10) tick(c, a - heading, r + 1, r + 5, VALUE, 1);
}

double log_scale(const Readings& r)
{
    return std::max(3., std::ceil(r.service_kn * 1.25 / 3) * 3);
}

double shaft_scale(const Readings& r)
{
    return std::max(5., std::ceil(r.rpm_full * 1.03 / 5) * 5);
}
