#include "scenes/shell/pictures/exercise_plot.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include <algorithm>
#include <fmt/format.h>

using namespace ShellUI;

void ShellPlot::set_scenario(const ScenarioRecord& sc, double own_kn)
{
    auto ships = Scenarios::initial_targets(sc, own_kn, 45);
    double minutes = 12;
    for (auto& ship : ships) minutes = std::max(minutes, ship.tcpa + 2);
    tracks.clear();
    auto track = [&](Color color, std::string label, dvec2 from, dvec2 kn, double hdg) {
        tracks.push_back({color, std::move(label), from, from + kn * (minutes / 60), hdg});
    };
    track(GOLD_LIGHT, "OWN", {}, SimMath::vec_from_course(45, own_kn), 45);
    for (auto& ship : ships) track(TEAL, ship.id, ship.rel, ship.vel, ship.hdg);
    redraw();
}

void ShellPlot::draw_scale(Canvas& c, double k, int step) const
{
    double thin = std::max(c.pixel(), px(1.2));
    dvec2 from{px(8), size().y - px(8)};
    c.line(from, from + dvec2(step * k, 0), DIM.at(0.8), thin);
    c.text(from - dvec2(0, px(3)), fmt::format("{} nm", step), font(0.5, 0.3), px(8.5), DIM.at(0.9));
    dvec2 north{size().x - px(13), px(22)};
    c.line(north + dvec2(0, px(8)), north - dvec2(0, px(7)), DIM.at(0.9), thin);
    c.polygon({north - dvec2(0, px(11)), north + dvec2(px(3.5), -px(4)), north + dvec2(-px(3.5), -px(4))},
        DIM.at(0.9));
    c.text(north + dvec2(-px(3), px(18)), "N", font(0.5, 0.3), px(8.5), DIM.at(0.9));
}

void ShellPlot::draw(Canvas& c)
{
    Rect all{0, 0, size().x, size().y};
    c.box(all, box(NAVY_SCOPE.at(0.92), GOLD.at(0.35), 8));
    dvec2 low{1e9}, high{-1e9};
    for (auto& t : tracks)
        for (dvec2 p : {t.from, t.to}) low = min(low, p), high = max(high, p);
    if (low.x > high.x || all.w < 8 * c.pixel()) return;

    double m = px(pad);
    dvec2 span = max(high - low, dvec2(0.4)), middle = (low + high) / 2.0;
    double k = std::max(1e-6, std::min((all.w - 2 * m) / span.x, (all.h - 2 * m) / span.y));
    auto at = [&](dvec2 p) { return size() / 2.0 + dvec2(p.x - middle.x, middle.y - p.y) * k; };

    int step = 10;
    for (int nm : {5, 2, 1})
        if (nm * k >= px(22)) step = nm;
    dvec2 reach = size() / (2 * k);
    for (double x = std::ceil((middle.x - reach.x) / step) * step; x < middle.x + reach.x; x += step)
        if (double sx = at({x, 0}).x; sx > px(2) && sx < all.w - px(2))
            c.line({sx, px(2)}, {sx, all.h - px(2)}, DIM.at(0.1));
    for (double y = std::ceil((middle.y - reach.y) / step) * step; y < middle.y + reach.y; y += step)
        if (double sy = at({0, y}).y; sy > px(2) && sy < all.h - px(2))
            c.line({px(2), sy}, {all.w - px(2), sy}, DIM.at(0.1));
    if (show_labels) draw_scale(c, k, step);

    double w = std::max(px(1.6), 1.2 * c.pixel());
    for (const Track& t : tracks) {
        const dvec2 start = at(t.from);
        c.line(start, at(t.to), t.color.at(0.28), 0.8 * w);
        c.polygon(ship_shape(start, t.hdg, px(6.5)), t.color);
        if (!show_labels) continue;
        double wide = font(0.5, 0.3).width(t.label, px(8.5));
        dvec2 text = start + dvec2(px(8), -px(6));
        if (text.x + wide > all.w - px(3)) text.x = start.x - px(8) - wide;
        text.x = std::clamp(text.x, px(3), std::max(px(3), all.w - px(3) - wide));
        text.y = std::clamp(text.y, px(10.5), std::max(px(10.5), all.h - px(4)));
        c.text(text, t.label, font(0.5, 0.3), px(8.5), t.color);
    }
    for (size_t i = 1; show_labels && i < tracks.size(); ++i)
        c.dashes(at(tracks[0].from), at(tracks[i].from), INK.at(0.25), 1, px(4), px(4));
}
