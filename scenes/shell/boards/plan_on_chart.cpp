#include "scenes/shell/boards/plan_on_chart.h"
#include "base/text.h"

using namespace SimMath;

static constexpr Color RED{0.9f, 0.15f, 0.1f};

void draw_plan(ChartPen& pen, const GuidePlan& plan)
{
    const Color magenta = pen.K(ChartPen::MAGENTA), orange = pen.K(ChartPen::ROUTE);
    const auto px = [&](dvec2 m) { return pen.plane.px(m / NM); };
    const auto shape = [&](std::initializer_list<dvec2> m) {
        std::vector<dvec2> all;
        for (dvec2 p : m) all.push_back(px(p));
        return all;
    };
    const double metre = pen.plane.scale / NM;

    for (const GuidePlan::Gate& g : plan.gates) {
        const dvec2 at = px(g.at);
        if (!pen.near(at)) continue;
        for (dvec2 arm : {dvec2(5, 5), dvec2(5, -5)}) pen.line(at - arm, at + arm, orange, 1.4);
        pen.name_beside(at, g.label, 10, orange);
    }
    if (const auto& b = plan.berth; b.size() == 4) {
        const auto box = shape({b[0], b[1], b[2], b[3]});
        pen.canvas.polygon(box, magenta.at(0.22f));
        for (size_t i = 0; i < 4; ++i) pen.line(box[i], box[(i + 1) % 4], magenta, 1.6);
        pen.label((box[0] + box[2]) / 2. + dvec2(12, -10), "BERTH", 10, magenta);
    }
    if (plan.anchor) {
        const dvec2 at = px(plan.anchor->c);
        pen.anchor_glyph(at, 7, magenta);
        for (int a = 0; a < 360; a += 10)
            pen.canvas.arc(at, plan.anchor->r * metre, a * DEG, (a + 5) * DEG, magenta.at(0.75f), 1.2);
        pen.name_beside(at, plan.anchor->name + "  LET GO", 10, magenta, 12);
    }
    if (plan.pbg) {
        const dvec2 c = plan.pbg->c, ahead = vec_from_course(plan.pbg->hdg, 260),
                    port = vec_from_course(plan.pbg->hdg - 90, 1);
        pen.canvas.polygon(shape({c + port * 20. + ahead, c + port * 20. - ahead, c + port * 140. - ahead,
                               c + port * 140. + ahead}),
            magenta.at(0.18f));
        pen.label(px(c + port * 300.), "LEE  " + three_figures(plan.pbg->hdg) + "°", 10, magenta);
    }
    if (plan.mob) {
        const dvec2 at = px(plan.mob->c);
        pen.canvas.circle(at, 7, RED, 2);
        pen.canvas.disc(at, 2.5, RED);
        pen.canvas.circle(at, std::max(12., 150 * metre), RED.at(0.6f), 1);
        pen.label(at + dvec2(10, -8), "MOB", 11, RED);
    }
}
