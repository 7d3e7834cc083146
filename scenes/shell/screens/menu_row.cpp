#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/screens/cards.h"

using namespace ShellUI;

ShellMenuRow::ShellMenuRow(std::string i, std::string t, std::string d, bool p, std::function<void()> action)
    : icon(std::move(i))
    , title(std::move(t))
    , desc(std::move(d))
    , primary(p)
{
    pressed = std::move(action);
    least = {px(246), px(primary ? 46 : 36)};
}

void ShellMenuRow::act()
{
    haptic(20);
    feedback->play("confirm");
    Press::act();
}

void ShellMenuRow::tick(double dt)
{
    double to = hovered() || down() ? 1 : 0, step = instant ? 1 : 6 * dt;
    warm += std::clamp(to - warm, -step, step);
}

void ShellMenuRow::draw(Canvas& c)
{
    double p = px(12), mid = size().y / 2;
    auto chevron = [&](double x, Color color, double k) {
        double s = px(4.5) * k;
        dvec2 line[] = {{x - 1.1 * s, mid - s}, {x - 0.1 * s, mid}, {x - 1.1 * s, mid + s}};
        c.polyline(line, color, std::max(1.5 * c.pixel(), px(1.6)));
    };
    Rect all{0, 0, size().x, size().y};
    if (primary) {
        BoxStyle face = box(mix(GOLD, GOLD_LIGHT, float(0.25 * warm)).at(0.97), GOLD_LIGHT.at(0.9), 8);
        face.shadow = NAVY_DEEP.at(0.5), face.spread = px(6);
        c.box(down() ? all.grown(-px(1.5)) : all, face);
        draw_icon(c, icon, {p + px(13), mid}, px(13), NAVY_DEEP);
        double x = p + px(38);
        c.text({x, mid - px(2)}, title, display(750, 1.1), px(13.5), NAVY_DEEP);
        c.text({x, mid + px(12.5)}, desc, display(600, 0.1), px(9), NAVY_DEEP.at(0.8));
        return chevron(size().x - p - px(4), NAVY_DEEP, 1 + 0.3 * warm);
    }
    c.box(all,
        box(mix(NAVY_SCOPE, NAVY_LIGHT, float(warm)).at(0.87 + 0.12 * warm), DIM.at(0.22 + 0.45 * warm), 7));
    double tall = (0.25 + 0.5 * warm) * size().y;
    c.rect({0, mid - tall / 2, px(2.5), tall}, TEAL.at(warm));
    draw_icon(c, icon, {p + px(13.5), mid}, px(10.5), mix(TEAL, GOLD_LIGHT, float(warm)));
    double x = p + px(35);
    Font head = display(680, icon == "wheel" ? 0 : 0.65), line = display(500);
    c.text({x, mid - px(1.5)}, cut(head, title, px(11), size().x - x - px(18)), head, px(11), INK);
    c.text({x, mid + px(11.5)}, cut(line, desc, px(9), size().x - x - px(20)), line, px(9), DIM);
    chevron(size().x - p, GOLD.at(0.45 + 0.55 * warm), 1 + 0.25 * warm);
}

std::unique_ptr<Control> wordmark()
{
    return std::make_unique<Drawing>(
        [](Canvas& c) {
            c.text({0, px(26)}, "TARNE", display(750, 3.6, Typeface::cinzel), px(27), GOLD_LIGHT);
            c.text({px(1), px(40)}, "VARIVAZOD", display(600, 4.6), px(9), INK);
        },
        dvec2(px(131), px(44)));
}

std::unique_ptr<Control> small_cross()
{
    return std::make_unique<Drawing>(
        [](Canvas& c) {
            dvec2 s = c.size();
            double b = std::max(1.2 * c.pixel(), 0.22 * s.x);
            c.rect({(s.x - b) / 2, 0, b, s.y}, GOLD_LIGHT);
            c.rect({0, 0.3 * s.y - b / 2, s.x, b}, GOLD_LIGHT);
        },
        dvec2(px(8), px(10)));
}
