// The conning display, and the small ones beside it.
#include "base/text.h"
#include "scenes/instruments/page_kit.h"
#include "scenes/instruments/writing.h"

static std::string depth_text(const Reading& depth)
{
    return !depth.live() ? "---" : depth.value > 200 ? "DEEP" : fixed(depth.value, 1);
}

void draw_conning_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::conning);
    const Readings& own = p.own;
    kit.ground();
    const double w = (kit.size.x - 30) / 3, h = (kit.size.y - 30) / 3;
    auto cell = [&](int column, int row) { return Rect{8 + column * (w + 8), 8 + row * (h + 8), w, h}; };

    kit.box(cell(0, 0), "HEADING", display_bearing(own.hdg));
    kit.box(cell(1, 0), "COG", own.cog.live() ? display_bearing(own.cog.value) : "---");
    kit.box(cell(2, 0), "SOG", fixed(own.sog, 1), "KN");

    const Rect left = cell(0, 1);
    const double wide = 1.5 * w + 4;
    kit.bar({left.x, left.y, wide, h}, own.rudder, MMGModel::RUDDER_MAX, "RUDDER", Writing::helm(own.rudder),
        own.rudder_demand);
    kit.bar({left.x + wide + 8, left.y, 3 * w + 16 - wide - 8, h}, own.rot, 60, "RATE OF TURN",
        Writing::rate(own.rot) + "°/MIN");

    const std::string depth = depth_text(own.depth);
    kit.box(cell(0, 2), "STW (LOG)", own.stw.live() ? fixed(own.stw.value, 1) : "---", "KN");
    kit.box(cell(1, 2), "SHAFT RPM", Writing::with_sign(own.rpm));
    kit.box(cell(2, 2), "DEPTH · DRAFT " + fixed(own.dA, 1), depth,
        own.depth.live() && own.depth.value <= 200 ? "M" : "");
}

void draw_rudder_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::rudder);
    kit.ground();
    kit.bar(Rect{0, 0, kit.size.x, kit.size.y}.grown(-6), p.own.rudder, MMGModel::RUDDER_MAX, "RUDDER ANGLE",
        Writing::helm(p.own.rudder), p.own.rudder_demand);
}

void draw_autopilot_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::autopilot);
    const Readings& own = p.own;
    const double room = kit.size.x - 24;
    const bool steers = own.helm == HelmMode::autopilot;
    kit.ground();
    kit.frame();
    for (double y : {0.22, 0.73})
        c.hair({12, y * kit.size.y}, {kit.size.x - 12, y * kit.size.y}, kit.K(PageKit::FRAME));
    kit.txt(
        {12, 30}, steers ? "AUTOPILOT" : "HAND STEERING", 22, room, steers ? PageKit::GREEN : PageKit::AMBER);
    const double o = own.rudder_ordered;
    const std::string order = steers ? "SET  " + three_figures(own.course)
                                     : "RUDDER ORDER "
            + std::string(o > 0 ? "S"
                    : o < 0     ? "P"
                                : "")
            + fixed(std::abs(o));
    kit.txt({12, 0.62 * kit.size.y}, order + "°", 30, room, PageKit::VALUE);
    kit.txt({12, kit.size.y - 14}, "HDG " + display_bearing(own.hdg), 22, room, PageKit::LABEL);
}

void draw_gmdss_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::gmdss);
    kit.ground(PageKit::CELL);
    kit.frame();
    for (double y : {76., 124.}) c.hair({16, y}, {kit.size.x - 16, y}, kit.K(PageKit::FRAME));
    kit.txt({16, 60}, "VHF  CH 16", 26, PageKit::GREEN);
    kit.txt({16, 108}, "DSC  WATCH  CH 70", 18, PageKit::VALUE);
    kit.txt({16, 152}, "MMSI  TRAINING", 16, PageKit::LABEL);
}

void draw_pelorus_page(Canvas& c, const Picture& p)
{
    const PageKit kit(c, p, Console::pelorus);
    c.rect({0, 0, kit.size.x, kit.size.y}, BLACK);
    kit.card(kit.size / 2., 0.42 * kit.size.x, p.own.hdg);
}
