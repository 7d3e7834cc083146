// The repeater on a bridge wing.
#include "base/text.h"
#include "scenes/instruments/page_kit.h"
#include "scenes/instruments/writing.h"

using Ink = PageKit::Ink;

static void rudder(const PageKit& kit, const Rect& r, double angle)
{
    const bool stbd = angle > 0.5, port = angle < -0.5;
    const Ink ink = stbd ? PageKit::GREEN : port ? PageKit::RED : PageKit::VALUE;
    kit.txt({r.x, r.y}, "RUDDER", 12, PageKit::LABEL);
    kit.txt({r.right(), r.y},
        (stbd          ? "S "
                : port ? "P "
                       : "")
            + fixed(std::abs(angle)) + "°",
        18, ink, Align::right);

    const double x = r.x + r.w / 2, half = r.w / 2, y = r.y + 12, h = 16;
    auto at = [&](double degrees) { return x + std::clamp(degrees / MMGModel::RUDDER_MAX, -1., 1.) * half; };
    kit.canvas.rect({x - half, y, half, h}, kit.K(PageKit::RED).at(0.35));
    kit.canvas.rect({x, y, half, h}, kit.K(PageKit::GREEN).at(0.35));
    kit.canvas.rect({std::min(x, at(angle)), y, std::abs(at(angle) - x), h},
        kit.K(angle > 0 ? PageKit::GREEN : PageKit::RED));
    for (int a = -int(MMGModel::RUDDER_MAX); a <= MMGModel::RUDDER_MAX; a += 5)
        kit.canvas.line({at(a), y + h + 2}, {at(a), y + h + (a % 10 ? 6 : 9)}, kit.K(PageKit::LABEL), 1);
    kit.canvas.line({x, y - 3}, {x, y + h + 3}, kit.K(PageKit::VALUE), 1.5);
}

void draw_wing_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::wing);
    const Readings& own = p.own;
    const double W = kit.size.x, H = kit.size.y;
    kit.ground();
    kit.frame();

    const dvec2 gyro{0.47 * H, 0.49 * H};
    kit.txt({gyro.x, gyro.y - 0.36 * H - 13}, "GYRO", 12, PageKit::LABEL, Align::centre);
    kit.card(gyro, 0.36 * H, own.hdg);
    kit.txt({gyro.x, H - 14}, "HDG " + display_bearing(own.hdg), 17, PageKit::GOLD, Align::centre);

    const double x0 = 0.98 * H, w = W - x0 - 18;
    rudder(kit, {x0, 42, w, 40}, own.rudder);

    const double most = shaft_scale(own), r = 0.2 * H;
    kit.dial({x0 + 0.28 * w, 0.63 * H}, r, own.rpm, {-most, most}, "RPM", fixed(std::round(own.rpm)));

    const double x = x0 + 0.6 * w;
    kit.txt({x, 0.5 * H}, "ROT", 12, PageKit::LABEL);
    kit.txt({x, 0.5 * H + 22}, Writing::rate(own.rot) + "°/min", 18, W - 12 - x, PageKit::VALUE);
    kit.txt(
        {x, 0.5 * H + 46}, own.stw.live() ? fixed(own.stw.value, 1) + " kn" : "--- kn", 15, PageKit::VALUE);

    constexpr Ink LIT{hex(0xFFC24A), hex(0xC88A2A)}, OUT{hex(0x27343D), hex(0x0C0B0A)},
        DARK{hex(0x1A1206), hex(0x120C04)};
    const Rect plate{W - 18 - 0.4 * w, H - 44, 0.4 * w, 26};
    c.box(plate, {kit.K(own.whistle ? LIT : OUT), kit.K(PageKit::FRAME), 1, 3});
    kit.txt({plate.centre().x, plate.centre().y + 4.5}, "WHISTLE", 13, plate.w - 8,
        own.whistle ? DARK : PageKit::LABEL, Align::centre);
}
