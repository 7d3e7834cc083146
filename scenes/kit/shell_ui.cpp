#include "scenes/kit/shell_ui.h"
#include "engine/ui/ui.h"
#include <cmath>
#include <map>

namespace ShellUI {

void fit(dvec2 view)
{
    s = std::clamp(std::min(view.y / 420, view.x / 880), 0.85, 1.7);
}

double px(double v)
{
    return std::round(v * s);
}

int pxi(double v)
{
    return int(px(v));
}

Sides safe_insets(dvec2 view, dvec2 window, const Rect& safe, bool phone)
{
    Sides in;
    if (window.x > 0 && window.y > 0 && !safe.empty()) {
        const double k = view.x / window.x;
        in = {safe.x * k, safe.y * k, (window.x - safe.right()) * k, (window.y - safe.bottom()) * k};
    }
    const Sides least = phone ? Sides{14, 0, 14, 6} : Sides{};
    return {std::max(in.left, least.left), std::max(in.top, least.top), std::max(in.right, least.right),
        std::max(in.bottom, least.bottom)};
}

static float spread(double tracking)
{
    return float(std::round(tracking * s * 0.72));
}

Font font(double tracking, double bold)
{
    return {Typeface::open_sans, float(400 + 400 * std::clamp(bold, 0., 1.)), spread(tracking)};
}

Font display(double weight, double tracking, Typeface face)
{
    return {face, float(weight), spread(tracking)};
}

std::unique_ptr<Label> dlabel(std::string text, double size, Color color, double weight, double tracking)
{
    return std::make_unique<Label>(std::move(text), display(weight, tracking), pxi(size), color);
}

std::unique_ptr<Label> label(std::string text, double size, Color color, double tracking, double bold)
{
    return std::make_unique<Label>(std::move(text), font(tracking, bold), pxi(size), color);
}

std::unique_ptr<Label> wrap_label(std::string text, double size, Color color, double min_width)
{
    auto l = label(std::move(text), size, color);
    l->wraps = true;
    l->upright = Fill::begin;
    if (min_width > 0) l->least.x = px(min_width);
    return l;
}

BoxStyle box(Color face, Color border, double radius, double border_width)
{
    return {face, border, border_width > 0 ? std::max(1., px(border_width)) : 0, px(radius)};
}

std::unique_ptr<Panel> panel(double opacity, double padding)
{
    BoxStyle b = box(NAVY_SCOPE.at(opacity), DIM.at(0.27), 9);
    b.shadow = BLACK.at(0.35);
    b.spread = pxi(10);
    return std::make_unique<Panel>(b, px(padding));
}

// ---- buttons

// Made once a kind and scale; buttons point to them.
static const ButtonStyle& style(int which, ButtonStyle (*make)(int))
{
    static std::map<std::pair<int, double>, ButtonStyle> made;
    auto [i, is_new] = made.try_emplace({which, s});
    if (is_new) i->second = make(which);
    return i->second;
}

static ButtonStyle kind_style(int which)
{
    auto b = [](Color face, Color border) { return box(face, border, 9, border.a > 0 ? 1 : 0); };
    const BoxStyle off = b({0.05f, 0.08f, 0.13f, 0.6f}, FAINT.at(0.3));
    const Color red{0.25f, 0.06f, 0.06f, 0.85f}, bright_red{0.33f, 0.08f, 0.08f, 0.9f};
    BoxStyle normal, hovered, pressed;
    Color text = INK;
    switch (Kind(which)) {
    case Kind::primary:
        normal = b(GOLD, GOLD_LIGHT), hovered = b(GOLD.lit(0.15), GOLD_LIGHT),
        pressed = b(GOLD_DARK.lit(0.15), GOLD);
        text = NAVY_DEEP;
        break;
    case Kind::ghost:
        normal = b(CLEAR, CLEAR), hovered = b(WHITE.at(0.06), CLEAR), pressed = b(GOLD.at(0.18), CLEAR);
        text = GOLD_LIGHT;
        break;
    case Kind::danger:
        normal = b(red, BAD.at(0.7)), hovered = b(bright_red, BAD), pressed = b(BAD.at(0.6), BAD);
        break;
    case Kind::secondary:
        normal = b(NAVY.at(0.96), DIM.at(0.38)), hovered = b(NAVY_LIGHT.at(0.96), TEAL);
        pressed = b(GOLD.at(0.3), GOLD_LIGHT);
        break;
    }
    return {{normal, text}, {hovered, text}, {pressed, text}, {off, FAINT}, {pressed, text}, px(8)};
}

static ButtonStyle segment_style(int)
{
    const BoxStyle on = box(TEAL, TEAL.lit(0.25), 7);
    return {
        {box(NAVY_SCOPE.at(0.95), DIM.at(0.35), 8), INK},
        {box({0.06f, 0.13f, 0.25f, 0.95f}, GOLD.at(0.7), 8), INK},
        {on, NAVY_DEEP},
        {box({0.04f, 0.07f, 0.12f, 0.6f}, FAINT.at(0.25), 8), FAINT},
        {on, NAVY_DEEP},
        px(6),
    };
}

std::unique_ptr<Button> button(
    std::string text, Action action, Kind kind, double min_width, double height, double size)
{
    auto b
        = std::make_unique<Button>(std::move(text), font(0.8, 0.45), pxi(size), style(int(kind), kind_style));
    b->least = {px(min_width), px(height)};
    b->pressed = [action = std::move(action), kind] {
        const bool primary = kind == Kind::primary;
        feedback->haptic(primary ? 18 : 10);
        feedback->play(primary ? "confirm" : "tap");
        if (action) action();
    };
    return b;
}

std::unique_ptr<Button> segment(std::string text, double width, double height)
{
    auto b = std::make_unique<Button>(
        std::move(text), font(0.8, 0.4), pxi(height > 30 ? 11 : 9.5), style(-1, segment_style));
    b->least = {px(width), px(height)};
    return b;
}

void tapped()
{
    feedback->haptic(10);
    feedback->play("tap");
}

namespace {

    struct CoveringKey : Press {
        void draw(Canvas& c) override
        {
            if (hovered() || down())
                c.box({0, 0, size().x, size().y}, box(WHITE.at(0.04), GOLD_LIGHT.at(0.85), 8));
        }
    };

}

std::unique_ptr<Margin> key_over(std::unique_ptr<Control> face, Action action)
{
    auto whole = std::make_unique<Margin>();
    whole->add(std::move(face));
    auto& key = whole->make<CoveringKey>();
    key.name = "tap";
    key.pressed = [action = std::move(action)] {
        tapped();
        action();
    };
    return whole;
}

// ---- slider

void knob(Canvas& c, dvec2 centre, double d)
{
    const double r = d / 2, rim = std::min(2 * c.pixel(), r);
    c.disc(centre, r, GOLD_DARK);
    c.disc(centre, r - rim, GOLD_LIGHT, mix(GOLD_LIGHT, GOLD, (r - rim) / r));
}

std::unique_ptr<Slider> slider(double value, std::function<void(double)> action, double width)
{
    auto b = std::make_unique<Slider>();
    b->step = 0.05;
    b->value = b->snapped(value);
    b->changed = std::move(action);
    b->least = {px(width), px(34)};
    b->knob = pxi(22);
    b->face = [d = b->knob, high = 2 * px(3), radius = px(3)](Canvas& c, double share) {
        const double y = c.size().y / 2, x = d / 2 + share * (c.size().x - d);
        c.box({0, y - high / 2, c.size().x, high}, {DIM.at(0.25), CLEAR, 0, radius});
        c.box({0, y - high / 2, x, high}, {GOLD, CLEAR, 0, radius});
        knob(c, {x, y}, d);
    };
    return b;
}

// ---- layout

std::unique_ptr<Control> spacer(double width, double height, bool expand)
{
    auto c = std::make_unique<Control>();
    c->hand = Control::Hand::ignore;
    c->least = {px(width), px(height)};
    c->share_x = c->share_y = expand;
    return c;
}

std::unique_ptr<Row> hbox(double gap)
{
    return std::make_unique<Row>(pxi(gap));
}

std::unique_ptr<Column> vbox(double gap)
{
    return std::make_unique<Column>(pxi(gap));
}

std::unique_ptr<Margin> margin(double left, double top, double right, double bottom)
{
    return std::make_unique<Margin>(Sides{px(left), px(top), px(right), px(bottom)});
}

std::unique_ptr<Control> rule(double opacity)
{
    return std::make_unique<Drawing>(
        [opacity](Canvas& c) {
            c.rect({0, 0, c.size().x, c.size().y}, GOLD.at(opacity));
        },
        dvec2(0, std::max(1., px(1))));
}

std::unique_ptr<Row> header(std::string title, Action back, std::unique_ptr<Control> right)
{
    auto row = hbox(10);
    if (back) row->add(button("BACK", std::move(back), Kind::secondary, 76, 36, 12));
    row->add(label(std::move(title), 17, GOLD_LIGHT, 3, 0.6)).share_x = 1;
    if (right) row->add(std::move(right));
    return row;
}

std::unique_ptr<Scroll> scroll()
{
    auto area = std::make_unique<Scroll>();
    area->slack = pxi(14);
    area->bar = px(5);
    area->bar_color = DIM;
    return area;
}

void fade_in(Control& c, double duration, double slide)
{
    Ui* ui = c.shown() ? c.ui() : nullptr;
    c.shift = {0, 0};
    c.tint.a = 1;
    if (instant || !ui) return;
    ui->stop(c);
    c.tint.a = 0;
    ui->start({&c, duration, [&c](double t) { c.tint.a = float(t); }, Ease::sine});
    if (slide == 0) return;
    c.shift.y = px(slide);
    ui->start(
        {&c, duration, [&c, from = px(slide)](double t) { c.shift.y = from * (1 - t); }, Ease::cubic_out});
}

void fade_out_free(Handle<Control> c, double duration)
{
    if (!c || !c->parent()) return;
    Ui* ui = c->ui();
    auto leave = [c] {
        if (!c || !c->parent()) return;
        Ui* u = c->ui();
        auto gone = c->parent()->take(*c);
        if (u) u->free_later(std::move(gone));
    };
    if (instant || !ui || !c->shown()) return leave();
    ui->stop(*c);
    c->input_off = true;
    const float from = c->tint.a;
    ui->start({c, duration, [c, from](double t) { c->tint.a = from * float(1 - t); }, Ease::sine, 0, leave});
}

void haptic(int ms)
{
    feedback->haptic(ms);
}

}
