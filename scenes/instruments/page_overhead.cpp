// The strip of dials over the front windows.
#include "base/text.h"
#include "scenes/instruments/page_kit.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/dial.h"

using namespace SimMath;

namespace {

constexpr double LEFT = -PI / 2 - PI, UP = -PI / 2;  // of an arc's angles

struct Strip {
    const PageKit& kit;
    const Readings& own;
    double r;

    void gyro(dvec2 c) const
    {
        kit.face(c, r);
        for (int a = 0; a < 360; a += 10)
            kit.tick(c, a - own.hdg, (a % 30 ? 0.88 : 0.8) * r, 0.97 * r, PageKit::VALUE, a % 30 ? 1 : 1.6);
        const char* names[] = {"N", "E", "S", "W"};
        for (int i = 0; i < 4; ++i) {
            const dvec2 at = c + Dial::dirv(90 * i - own.hdg) * (0.54 * r);
            kit.txt({at.x, at.y + 6}, names[i], 16, PageKit::GOLD, Align::centre);
        }
        kit.tick(c, 0, 0.7 * r, r, PageKit::RED, 3);
        kit.plate({c.x, c.y + 0.8 * r}, display_bearing(own.hdg), 16, 1.1 * r, PageKit::VALUE);
    }

    void wind(dvec2 c) const
    {
        kit.face(c, r);
        kit.canvas.arc(c, 0.9 * r, LEFT, UP, kit.K(PageKit::RED).at(0.6), 3);
        kit.canvas.arc(c, 0.9 * r, UP, UP + PI, kit.K(PageKit::GREEN).at(0.6), 3);
        if (own.anemometer != Reading::State::live) {
            figure(c, 0.42, "T ---", 14, PageKit::SKY);
            return figure(c, 0.66, "R ---", 15, PageKit::VALUE);
        }
        const double from = ang_diff(0, own.wind.angle);
        for (int a = 0; a < 360; a += 10)
            kit.tick(c, a, (a % 30 ? 0.92 : 0.85) * r, 0.97 * r, PageKit::VALUE, a % 30 ? 1 : 1.5);
        kit.tick(c, own.wind_from - own.hdg, 0.72 * r, 0.98 * r, PageKit::SKY, 4);
        kit.needle(c, from, 0.85 * r, PageKit::AMBER);
        kit.canvas.disc(c, 0.07 * r, kit.K(PageKit::BEZEL));
        // The figures keep out of the needle's way.
        const bool below = std::abs(from) <= 100;
        figure(c, below ? 0.42 : -0.46,
            "T " + three_figures(own.wind_from) + "° " + fixed(own.wind_kn) + " kn Bf" + fixed(own.beaufort),
            14, PageKit::SKY);
        figure(c, below ? 0.66 : -0.22,
            (from >= 0 ? "R S" : "R P") + fixed(std::abs(from)) + "° " + fixed(own.wind.speed) + " kn", 15,
            PageKit::VALUE);
    }

    void clock(dvec2 c) const
    {
        constexpr PageKit::Ink WHITE_FACE{hex(0xEEF1EC), hex(0x2B1C10)}, HANDS{hex(0x14181B), hex(0xB98A4E)};
        kit.face(c, r);
        kit.canvas.disc(c, r, kit.K(WHITE_FACE));
        for (int h = 0; h < 12; ++h)
            kit.tick(c, 30 * h, (h % 3 ? 0.86 : 0.8) * r, 0.95 * r, HANDS, h % 3 ? 2 : 3);
        const int minutes = int(std::floor(own.clock * 60 + 1e-6));
        kit.tick(c, minutes / 2., -0.1 * r, 0.5 * r, HANDS, 4);
        kit.tick(c, minutes * 6., -0.14 * r, 0.78 * r, HANDS, 2.5);
        kit.canvas.disc(c, 0.06 * r, kit.K(HANDS));
    }

    // Within the scale
    void figure(dvec2 c, double down, const std::string& text, double px, PageKit::Ink ink) const
    {
        const double far = std::max(down, 0.15 - down);  // its lower edge, or its upper one
        kit.txt({c.x, c.y + down * r}, text, px, 1.9 * r * std::sqrt(square(0.86) - far * far), ink,
            Align::centre);
    }
};

}

void draw_overhead_page(Canvas& c, const Picture& p)
{
    constexpr PageKit::Ink HOUSING{hex(0x6F7B82), hex(0x0C0D0E)}, PANEL{hex(0x1C2429), hex(0x050606)},
        SCREW{hex(0x97A2A8), hex(0x1D1F20)};
    const PageKit kit(c, p, Console::overhead);
    const Readings& own = p.own;
    kit.ground(HOUSING);
    const double w = kit.size.x / 7, h = kit.size.y, r = 0.38 * h;
    const Strip s{kit, own, r};
    auto next = [&, i = 0]() mutable {
        const Rect cell = Rect{w * i++, 0, w, h}.grown(-4);
        c.box(cell, {kit.K(PANEL), kit.K(PANEL).lit(0.12), 1, 6});
        for (double x : {cell.x + 10, cell.right() - 10})
            for (double y : {cell.y + 10, cell.bottom() - 10}) {
                c.disc({x, y}, 4, kit.K(SCREW));
                c.line({x - 2.5, y - 1.5}, {x + 2.5, y + 1.5}, kit.K(SCREW).dark(0.4), 1.2);
            }
        return dvec2(cell.centre().x, 0.48 * h);
    };
    kit.dial(next(), r, own.rudder, {-MMGModel::RUDDER_MAX, MMGModel::RUDDER_MAX}, "RUDDER",
        Writing::helm(own.rudder));
    kit.dial(next(), r, own.rot, {-60, 60}, "RATE OF TURN", Writing::rate(own.rot) + "°/min");
    s.gyro(next());
    const std::optional<double> log = own.stw.live() ? std::optional(own.stw.value) : std::nullopt;
    kit.dial(
        next(), r, log, {-6, log_scale(own), false}, "SPEED LOG", log ? fixed(*log, 1) + " kn" : "--- kn");
    s.wind(next());
    const double rpm = shaft_scale(own);
    kit.dial(next(), r, own.rpm, {-rpm, rpm}, "ENGINE RPM", fixed(std::round(own.rpm)));
    s.clock(next());
}
