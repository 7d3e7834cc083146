#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "gallery.h"
#include "scenes/kit/dial.h"
#include "scenes/kit/shell_ui.h"
#include <fmt/format.h>

namespace {

// Every part of a dial at once.
void dial(const Dial& d, dvec2 c, double r)
{
    constexpr double heading = 47;
    d.panel(around(c, 2.5 * r, 2.75 * r));
    d.shadow(c, r);
    d.bezel(c, r, 0.9 * r);
    d.circ(c, 0.9 * r, Dial::GOLD.at(0.85), 0.016 * r);
    d.disc(c, 0.89 * r, Dial::FACE);
    d.arc(c, 0.84 * r, 0, 70, Dial::GREEN.at(0.85), 0.035 * r);
    d.arc(c, 0.84 * r, -70, 0, Dial::RED.at(0.9), 0.035 * r);
    for (int a = 0; a < 360; a += 5) {
        const Color ink = a % 30 ? Dial::DIM : Dial::INK;
        d.tick(c, a - heading, (a % 30 ? a % 10 ? 0.77 : 0.74 : 0.7) * r, 0.81 * r, ink,
            (a % 30 ? 0.012 : 0.024) * r);
        if (a % 30) continue;
        const std::string figure = a % 90 ? fmt::format("{:02}", a / 10) : std::string(1, "NESW"[a / 90]);
        d.txt_rot(c + Dial::dirv(a - heading) * 0.6 * r, a - heading, {figure}, (a % 90 ? 0.12 : 0.17) * r,
            a % 90 ? Dial::INK : Dial::GOLD);
    }
    d.arc_txt(c, 0.42 * r, 0, "STEADY COURSE", 0.08 * r, Dial::DIM);
    d.marker(c, 0, 0.7 * r, 0.9 * r, 6, Dial::GOLD);
    d.marker(c, 60, 0.92 * r, 0.82 * r, 4, Dial::AMBER);
    d.rrect(around(c + dvec2(0, 0.28 * r), 0.8 * r, 0.3 * r), 0.06 * r, {0.02f, 0.03f, 0.045f, 0.94f},
        Dial::GOLD.at(0.7), 1);
    d.txt(c + dvec2(0, 0.28 * r), "047.0", 0.22 * r, Dial::INK);
    d.poly({c + dvec2(-0.1 * r, 0.55 * r), c + dvec2(0.1 * r, 0.55 * r), c + dvec2(0, 0.68 * r)}, Dial::RED);
    d.needle(c, -38, 0.66 * r, 0.04 * r, Dial::INK, 0.16 * r);
    d.disc(c, 0.085 * r, Dial::GOLD);
    d.disc(c, 0.035 * r, {0.1f, 0.08f, 0.04f});
    d.glass(c, 0.89 * r);
    d.txt(c + dvec2(-1.1 * r, 1.2 * r), "left", 12, Dial::DIM, Align::left);
    d.txt(c + dvec2(1.1 * r, 1.2 * r), "right", 12, Dial::DIM, Align::right);
    d.line(c + dvec2(-0.5 * r, 1.2 * r), c + dvec2(0.5 * r, 1.2 * r), Dial::GOLD, 1);
}

}

void page_hud(Gallery& gallery)
{
    const Font font = ShellUI::font(0, 0.18).tabular();
    Canvas c;
    c.begin({1280, 720});
    constexpr Color seas[] = {hex(0x7FA3B8), hex(0x4A4E63), hex(0x05070A)};
    for (int i = 0; i < 3; ++i) {
        const Dial d{c, TimeOfDay(i), font};
        const double x = 1280 / 3. * i;
        c.rect({x, 0, 1280 / 3. + 1, 720}, seas[i]);
        dial(d, {x + 213, 240}, 150);
        dial(d, {x + 120, 580}, 50);
        dial(d, {x + 300, 580}, 32);
    }
    Layer layer;
    layer.add(c, {0, 0}, {0, 0, 1280, 720});
    gallery.show({.name = "hud", .over = [&](View& v) {
                      gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                      layer.draw(v.size);
                  }});
}
