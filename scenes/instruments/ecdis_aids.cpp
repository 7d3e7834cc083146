#include "scenes/instruments/ecdis_ground.h"
#include <array>

namespace {

constexpr Color RED{0.85f, 0.12f, 0.1f}, GREEN{0.08f, 0.58f, 0.25f}, YELLOW{0.98f, 0.82f, 0.12f},
    DARK{0.08f, 0.08f, 0.1f};

constexpr double NAME = 9, LIGHT = 8;  // type sizes of a name and of a light's character

enum class Top { none, can, cone, up_up, down_down, up_down, down_up, ball, balls, cross };

struct Look {
    std::array<Color, 3> bands;  // from the bottom
    int n = 0;
    Top top = Top::none;
};

Look look(const ChartAid& a)
{
    switch (a.kind) {
        // clang-format off
    case MarkKind::lat_port: return {{a.col == "R" ? RED : GREEN}, 1, Top::can};
    case MarkKind::lat_stbd: return {{a.col == "R" ? RED : GREEN}, 1, Top::cone};
    case MarkKind::card_N:   return {{YELLOW, DARK}, 2, Top::up_up};
    case MarkKind::card_S:   return {{DARK, YELLOW}, 2, Top::down_down};
    case MarkKind::card_E:   return {{DARK, YELLOW, DARK}, 3, Top::up_down};
    case MarkKind::card_W:   return {{YELLOW, DARK, YELLOW}, 3, Top::down_up};
    case MarkKind::safe:     return {{RED, WHITE}, 2, Top::ball};
    case MarkKind::isolated: return {{DARK, RED, DARK}, 3, Top::balls};
    case MarkKind::special:  return {{YELLOW}, 1, Top::cross};
    case MarkKind::light:
    case MarkKind::other:    return {};
        // clang-format on
    }
    return {};
}

// A light that is seen from afar is looked up on every scale that it reaches across.
bool says_light(const ChartPen& pen, const ChartAid& a)
{
    constexpr double AFAR = 6;  // nm
    return pen.range <= (a.range >= AFAR ? a.range : 1.5);
}

struct Symbol {
    const ChartPen& pen;
    const Color black = pen.hour == TimeOfDay::night ? Color{0.4f, 0.35f, 0.3f} : Color{0.02f, 0.02f, 0.03f};

    Color band(Color c) const { return pen.K(ChartInk(c, c.dark(0.6))); }

    void pillar(dvec2 foot, dvec2 head, const Look& l) const
    {
        const dvec2 along = head - foot, side = glm::normalize(dvec2(-along.y, along.x)) * 3.6;
        auto edge = [&](double f, double s) { return foot + along * f + side * (s * (1 - 0.3 * f)); };
        for (int i = 0; i < l.n; ++i) {
            const double a = double(i) / l.n, b = double(i + 1) / l.n;
            pen.canvas.polygon({edge(a, -1), edge(b, -1), edge(b, 1), edge(a, 1)}, band(l.bands[size_t(i)]));
        }
        const dvec2 rim[] = {edge(0, -1), edge(1, -1), edge(1, 1), edge(0, 1)};
        if (l.n) pen.canvas.polyline(rim, black, 0.8, true);
        pen.canvas.line(foot + dvec2(-5, 0), foot + dvec2(6, 0), black, 1.2);
    }

    void cone(dvec2 c, bool up) const { cone(c, up, black); }
    void cone(dvec2 c, bool up, Color ink) const
    {
        const double h = up ? -2.4 : 2.4;
        pen.canvas.polygon({c + dvec2(0, h), c + dvec2(2.4, -h), c + dvec2(-2.4, -h)}, ink);
    }

    void top(dvec2 c, const Look& l) const
    {
        const dvec2 upper = c + dvec2(0, -4), lower = c + dvec2(0, 1);
        switch (l.top) {
            // clang-format off
        case Top::none:      return;
        case Top::can:       return pen.canvas.rect(around(c, 4, 4.4), band(l.bands[0]));
        case Top::cone:      return cone(c, true, band(l.bands[0]));
        case Top::up_up:     return cone(upper, true), cone(lower, true);
        case Top::down_down: return cone(upper, false), cone(lower, false);
        case Top::up_down:   return cone(upper, true), cone(lower, false);
        case Top::down_up:   return cone(upper, false), cone(lower, true);
        case Top::ball:      return pen.canvas.disc(c, 2, band(RED));
        case Top::balls:     return pen.canvas.disc(upper, 1.8, black), pen.canvas.disc(c, 1.8, black);
            // clang-format on
        case Top::cross:
            pen.canvas.line(c + dvec2(-2.5, -2.5), c + dvec2(2.5, 2.5), band(YELLOW), 1.6);
            pen.canvas.line(c + dvec2(-2.5, 2.5), c + dvec2(2.5, -2.5), band(YELLOW), 1.6);
        }
    }

    // A slim flare off the mark, clear of its bands and top mark: it carries a light.
    void flare(dvec2 from, Color c) const
    {
        const dvec2 to = from + dvec2(13, -5);
        const dvec2 wide = from + (to - from) * 0.7;
        const dvec2 side = glm::normalize(dvec2(from.y - to.y, to.x - from.x)) * 2.6;
        pen.canvas.polygon({from, wide + side, to, wide - side}, c);
    }
};

}

ChartMarks::ChartMarks(ChartPen& pen, std::span<const ChartAid> aids)
{
    const bool small = pen.range > 6;
    shown.reserve(aids.size());
    for (bool ashore : {true, false})
        for (const ChartAid& a : aids) {
            const dvec2 p = pen.plane.px(a.p);
            if ((a.kind == MarkKind::light) != ashore || !pen.near(p)) continue;
            const Rect box = around(p + dvec2(0, -3), 14, 16);
            const bool lateral = a.kind == MarkKind::lat_port || a.kind == MarkKind::lat_stbd;
            if (small && (lateral || ChartPen::meets(pen.symbols, box))) continue;
            pen.symbols.push_back(box);
            shown.push_back({&a, p, {}});
        }
    for (Mark& m : shown) {
        const bool lit = says_light(pen, *m.aid);
        if (pen.range > 3 && !lit) continue;
        const double name = pen.readable(NAME), light = pen.readable(LIGHT);
        dvec2 size{pen.font.width(m.aid->name, name), name};
        if (lit) size = {std::max(size.x, pen.font.width(m.aid->character, light)), name + 1 + light};
        m.name = pen.beside(m.px, size);
    }
}

void ChartMarks::draw(const ChartPen& pen) const
{
    const Symbol s{pen};
    const bool night = pen.hour == TimeOfDay::night;
    const Color magenta = pen.K(ChartPen::MAGENTA), lamp = night ? magenta.dark(0.6) : magenta;
    for (const auto& [aid, p, name] : shown) {
        const bool ashore = aid->kind == MarkKind::light;
        if (!aid->character.empty())
            s.flare(p + (ashore ? dvec2(2, -1) : dvec2(3, 0)), lamp.at(night ? 0.8 : 0.85));
        if (ashore) {
            pen.canvas.disc(p, 3, lamp);
            continue;
        }
        const Look l = look(*aid);
        const dvec2 head = p + dvec2(3, -9);
        s.pillar(p + dvec2(-4, 3), head, l);
        s.top(head + dvec2(1.5, -3.5), l);
    }
    for (const auto& [aid, p, name] : shown) {
        if (!name) continue;
        pen.name(*name, aid->name, NAME, pen.K(ChartPen::INK));
        if (says_light(pen, *aid))
            pen.name(*name + dvec2(0, pen.readable(NAME) + 1), aid->character, LIGHT, magenta.at(0.9));
    }
}
