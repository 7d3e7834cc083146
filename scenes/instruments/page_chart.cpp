// The chart table's plain plot of ship and traffic. The full chart is a view of its own.
#include "base/text.h"
#include "scenes/instruments/displays.h"
#include "scenes/instruments/page_kit.h"

using namespace SimMath;

void draw_chart_page(Canvas& c, const Picture& p)
{
    const bool dusk = p.mode.tod == TimeOfDay::dusk;  // a white sheet would glare
    const PageKit::Ink SEA{dusk ? hex(0x97B3C0) : hex(0xBFDCE8), hex(0x060A10)};
    constexpr PageKit::Ink GRID{hex(0x86A8B8, 0.55), hex(0x1C2830, 0.8)}, TRACK{hex(0x1F3F78), hex(0x2C4468)},
        SHIP{hex(0x13181C), hex(0xB0701E)}, WAY{hex(0x1B7F3C), hex(0x1F7A42)},
        OTHER{hex(0xB0249A), hex(0x6E2460)}, INK{hex(0x1B2A33), hex(0x6E5A44)};
    const PageKit kit(c, p, Console::ecdis);
    const Readings& own = p.own;
    const double W = kit.size.x, H = kit.size.y, k = H / 8;
    const dvec2 middle{0.45 * W, 0.55 * H};
    auto at = [&](dvec2 nm) { return middle + dvec2(nm.x - own.pos.x, own.pos.y - nm.y) * k; };
    const auto within = c.clip({0, 0, W, H});
    kit.ground(SEA);

    for (int i = 0; i < 18; ++i) {
        const double x = std::floor(own.pos.x - 8) + i, y = std::floor(own.pos.y - 6) + i;
        c.line(at({x, own.pos.y - 10}), at({x, own.pos.y + 10}), kit.K(GRID), 1);
        c.line(at({own.pos.x - 12, y}), at({own.pos.x + 12, y}), kit.K(GRID), 1);
    }

    std::vector<dvec2> track;
    for (dvec2 q : p.kept.track) track.push_back(at(q));
    track.push_back(middle);
    c.polyline(track, kit.K(TRACK), 2);

    const dvec2 ahead = vec_from_course(own.hdg, 1) * dvec2(1, -1),
                side = right_of(ahead * dvec2(1, -1)) * dvec2(1, -1);
    const double L = std::max(own.L / NM * k, 18.), b = L * own.B / std::max(own.L, 1.) * 0.5 * 1.6;
    c.line(middle, middle + ahead * H, kit.K(SHIP).at(0.7), 1);
    c.line(middle, at(own.pos + own.vel * 0.1), kit.K(WAY), 2.5);
    c.polygon(
        {middle + ahead * (L / 2), middle + ahead * (L / 4) + side * b, middle - ahead * (L / 2) + side * b,
            middle - ahead * (L / 2) - side * b, middle + ahead * (L / 4) - side * b},
        kit.K(SHIP));

    for (const Contact& s : p.ships) {
        if (s.barge()) continue;
        const dvec2 q = at(s.pos), fore = vec_from_course(s.hdg, 1) * dvec2(1, -1), abeam{-fore.y, fore.x};
        c.polygon({q + fore * 12., q - fore * 7. + abeam * 6., q - fore * 7. - abeam * 6.}, kit.K(OTHER));
        c.line(q, at(s.pos + s.vel * 0.1), kit.K(OTHER), 1.5);
        kit.txt(q + dvec2(10, -6), cut(kit.font, s.id, 13, 90), 13, OTHER);
    }

    c.line({14, H - 22}, {14 + k, H - 22}, kit.K(INK), 2);
    for (double x : {14., 14 + k}) c.line({x, H - 26}, {x, H - 18}, kit.K(INK), 2);
    kit.txt({14 + k + 6, H - 17}, "1 NM", 13, INK);
    c.rect({0, 0, W, 27}, kit.K(SEA).at(0.85));  // no line strikes the figures out
    kit.txt({12, 20}, "TARNE TRAINING CHART · FICTIONAL AREA", 15, 0.6 * W, INK);
    kit.txt({12, 37}, "Not for navigation", 13, INK);
    kit.txt({W - 12, 20}, "HDG " + display_bearing(own.hdg) + "  SOG " + fixed(own.sog, 1), 15, INK,
        Align::right);
}
