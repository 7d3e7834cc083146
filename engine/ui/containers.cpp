#include "engine/ui/containers.h"

namespace {

using Children = std::vector<std::unique_ptr<Control>>;

template <class Do> int each(const Children& all, Do f)
{
    int n = 0;
    for (auto& c : all)
        if (c->visible) f(*c), ++n;
    return n;
}

double gaps(int n, double gap)
{
    return n > 1 ? (n - 1) * gap : 0;
}

// Lengths that fill `whole`: each at least what it needs, and those with a share in proportion, as far as
// their needs allow.
void share_out(std::vector<double>& lengths, const std::vector<double>& shares, double whole)
{
    std::vector<bool> fixed(lengths.size());
    for (size_t i = 0; i < lengths.size(); ++i) fixed[i] = shares[i] <= 0;
    for (bool again = true; again;) {
        double room = whole, parts = 0;
        for (size_t i = 0; i < lengths.size(); ++i) fixed[i] ? room -= lengths[i] : parts += shares[i];
        if (parts <= 0) return;
        again = false;
        for (size_t i = 0; i < lengths.size(); ++i)
            if (!fixed[i] && lengths[i] > room * shares[i] / parts) fixed[i] = again = true;
        if (again) continue;
        for (size_t i = 0; i < lengths.size(); ++i)
            if (!fixed[i]) lengths[i] = room * shares[i] / parts;
    }
}

double widest(const Children& all)
{
    double w = 0;
    each(all, [&](Control& c) { w = std::max(w, c.needs_width()); });
    return w;
}

double highest(const Children& all, double width)
{
    double h = 0;
    each(all, [&](Control& c) {
        h = std::max(h, c.needs_height(c.fill_x == Fill::all ? width : c.needs_width()));
    });
    return h;
}

}

std::vector<double> Row::widths(double whole) const
{
    std::vector<double> w, shares;
    const int n
        = each(children(), [&](Control& c) { w.push_back(c.needs_width()), shares.push_back(c.share_x); });
    share_out(w, shares, whole - gaps(n, gap));
    return w;
}

double Row::content_width() const
{
    double w = 0;
    const int n = each(children(), [&](Control& c) { w += c.needs_width(); });
    return w + gaps(n, gap);
}

double Row::content_height(double width) const
{
    double h = 0;
    const std::vector<double> w = widths(width);
    size_t i = 0;
    each(children(), [&](Control& c) { h = std::max(h, c.needs_height(w[i++])); });
    return h;
}

void Row::arrange()
{
    const std::vector<double> w = widths(size().x);
    double x = 0;
    size_t i = 0;
    each(children(), [&](Control& c) { fit(c, {x, 0, w[i], size().y}), x += w[i++] + gap; });
}

double Column::content_width() const
{
    return widest(children());
}

double Column::content_height(double width) const
{
    double h = 0;
    const int n = each(children(), [&](Control& c) {
        h += c.needs_height(c.fill_x == Fill::all ? width : std::min(width, c.needs_width()));
    });
    return h + gaps(n, gap);
}

void Column::arrange()
{
    std::vector<double> h, shares;
    const int n = each(children(), [&](Control& c) {
        h.push_back(c.needs_height(c.fill_x == Fill::all ? size().x : std::min(size().x, c.needs_width())));
        shares.push_back(c.share_y);
    });
    share_out(h, shares, size().y - gaps(n, gap));
    double y = 0;
    size_t i = 0;
    each(children(), [&](Control& c) { fit(c, {0, y, size().x, h[i]}), y += h[i++] + gap; });
}

struct Grid::Lines {
    std::vector<double> widths, heights, shares;
};

Grid::Lines Grid::lines(double width) const
{
    Lines l;
    std::vector<double> wide(size_t(columns), 0.), part(size_t(columns), 0.);
    size_t i = 0;
    const int n = each(children(), [&](Control& c) {
        const size_t k = i++ % size_t(columns);
        wide[k] = std::max(wide[k], c.needs_width());
        part[k] = std::max(part[k], c.share_x);
    });
    if (width > 0) share_out(wide, part, width - gaps(std::min(n, columns), gap.x));
    l.widths = wide;
    i = 0;
    each(children(), [&](Control& c) {
        const size_t k = i % size_t(columns);
        if (k == 0) l.heights.push_back(0), l.shares.push_back(0);
        l.heights.back() = std::max(l.heights.back(), c.needs_height(wide[k]));
        l.shares.back() = std::max(l.shares.back(), c.share_y);
        ++i;
    });
    return l;
}

double Grid::content_width() const
{
    const Lines l = lines(0);
    double w = 0;
    for (double one : l.widths) w += one;
    return w + gaps(columns, gap.x);
}

double Grid::content_height(double width) const
{
    const Lines l = lines(width);
    double h = 0;
    for (double one : l.heights) h += one;
    return h + gaps(int(l.heights.size()), gap.y);
}

void Grid::arrange()
{
    Lines l = lines(size().x);
    share_out(l.heights, l.shares, size().y - gaps(int(l.heights.size()), gap.y));
    double x = 0, y = 0;
    size_t i = 0;
    each(children(), [&](Control& c) {
        const size_t column = i % size_t(columns), row = i / size_t(columns);
        if (column == 0 && row) x = 0, y += l.heights[row - 1] + gap.y;
        fit(c, {x, y, l.widths[column], l.heights[row]});
        x += l.widths[column] + gap.x;
        ++i;
    });
}

double Margin::content_width() const
{
    return widest(children()) + sides.left + sides.right;
}

double Margin::content_height(double width) const
{
    return highest(children(), width - sides.left - sides.right) + sides.top + sides.bottom;
}

void Margin::arrange()
{
    const Rect inner{
        sides.left, sides.top, size().x - sides.left - sides.right, size().y - sides.top - sides.bottom};
    each(children(), [&](Control& c) { fit(c, inner); });
}

void Panel::mark(Mark& m) const
{
    Margin::mark(m);
    m.add(style.face, style.border, style.width, style.radius, style.shadow, style.spread, style.drop);
}

double Middle::content_width() const
{
    return widest(children());
}

double Middle::content_height(double width) const
{
    double h = 0;
    each(children(), [&](Control& c) { h = std::max(h, c.needs_height(std::min(width, c.needs_width()))); });
    return h;
}

void Middle::arrange()
{
    each(children(), [&](Control& c) {
        const double w = std::min(size().x, c.needs_width()), h = c.needs_height(w);
        set_rect(c, {(size().x - w) / 2, (size().y - h) / 2, w, h});
    });
}
