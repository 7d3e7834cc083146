#include "scenes/shell/pictures/exercise_plot.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/pictures/small_map.h"
#include <algorithm>
#include <fmt/format.h>

using namespace ShellUI;

void ShellPlot::set_ships(std::span<const PlacedTarget> ships, double own_kn)
{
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

void ShellPlot::draw(Canvas& c)
{
    Rect all{0, 0, size().x, size().y};
    c.box(all, box(NAVY_SCOPE.at(0.92), GOLD.at(0.35), 8));
    Reach reach;
    for (auto& t : tracks) reach.add(t.from), reach.add(t.to);
    if (reach.empty() || all.w < 8 * c.pixel()) return;
    SmallMap map{c, size()};
    map.fit(reach.middle(), max(reach.span(), dvec2(0.4)), px(show_labels ? 14 : 8));

    int step = 10;
    for (int nm : {5, 2, 1})
        if (nm * map.k >= px(22)) step = nm;
    map.net(step, DIM.at(0.1));
    if (show_labels) map.bar(step, fmt::format("{} nm", step), DIM.at(0.9)), map.north(DIM.at(0.9));

    double w = std::max(px(1.6), 1.2 * c.pixel());
    for (const Track& t : tracks) {
        const dvec2 start = map.at(t.from);
        c.line(start, map.at(t.to), t.color.at(0.28), 0.8 * w);
        c.polygon(ship_shape(start, t.hdg, px(6.5)), t.color);
        if (!show_labels) continue;
        const double wide = map.width(t.label, 8.5);
        const bool left = start.x + px(8) + wide > all.w - px(3);
        map.write(start + dvec2(left ? -px(8) - wide : px(8), -px(6)), t.label, 8.5, t.color);
    }
    for (size_t i = 1; show_labels && i < tracks.size(); ++i)
        c.dashes(map.at(tracks[0].from), map.at(tracks[i].from), INK.at(0.25), 1, px(4), px(4));
}
