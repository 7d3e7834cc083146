#include "scenes/instruments/page_kit.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"

PageKit::PageKit(Canvas& c, DisplayMode m)
    : canvas(c)
    , mode(m)
    , font(ShellUI::font(0, 0.3).tabular())
{
}

void PageKit::ground() const
{
    canvas.rect({0, 0, canvas.size().x, canvas.size().y}, K(GROUND));
}

void PageKit::txt(dvec2 at, std::string_view text, double size, Ink ink, Align align) const
{
    canvas.text(at, text, font, size, K(ink), align);
}

void PageKit::bar(const Rect& r, double value, double most, std::string_view title, std::string_view text,
    std::optional<double> ordered) const
{
    canvas.box(r, {K(CELL), K(FRAME), 1});
    txt({r.x + 8, r.y + 16}, title, 13, LABEL);
    txt({r.right() - 8, r.y + 16}, text, 15, VALUE, Align::right);

    const double y = r.bottom() - 16, x = r.centre().x, half = r.w / 2 - 10;
    const double to = std::clamp(value / most, -1., 1.) * half;
    canvas.rect({x - half, y - 6, 2 * half, 12}, K(GROUND));
    canvas.rect({std::min(x, x + to), y - 6, std::abs(to), 12}, K(value >= 0 ? GREEN : RED));
    canvas.line({x, y - 9}, {x, y + 9}, K(VALUE), 1.5);
    if (!ordered) return;
    const double o = x + std::clamp(*ordered / most, -1., 1.) * half;
    canvas.polygon({{o - 5, y - 14}, {o + 5, y - 14}, {o, y - 7}}, K(AMBER));
}

void draw_rudder_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p.mode);
    kit.ground();
    kit.bar(Rect{0, 0, c.size().x, c.size().y}.grown(-6), p.own.rudder, 35, "RUDDER ANGLE",
        Writing::helm(p.own.rudder), p.own.rudder_demand);
}
