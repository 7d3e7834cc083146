#include "scenes/shell/boards/order_panel.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/palette.h"
#include <fmt/format.h>

using Kind = HelmOrder::Kind;
using fmt::format;

namespace {

constexpr double KEY = 36, GAP = 2, PAD = 5, WIDE = 338;  // units
constexpr Color PORT{0.98f, 0.42f, 0.38f}, STBD{0.42f, 0.88f, 0.55f},
    INK = ShellUI::INK, DIM = ShellUI::DIM, TEAL = ShellUI::TEAL, GOLD = ShellUI::GOLD_LIGHT;

constexpr double row(int n)
{
    return PAD + n * (KEY + GAP);
}

}

OrderPanel::OrderPanel()
{
    name = "order_panel", visible = false;
    using enum Page;
    double x = PAD;
    int on = -1, line = 0;
    auto key = [&](const std::string& id, const std::string& text, double w, Color ink, double size,
                   std::function<void()> act) {
        add(on, id, text, {x, row(line), w, KEY}, ink, size, std::move(act));
        x += w + GAP;
    };
    auto says = [&](const std::string& id, const std::string& text, double w, Color ink, double size,
                    const HelmOrder& o) { key(id, text, w, ink, size, [this, o] { give(o); }); };
    auto begin = [&](Page p, int n) { on = int(p), line = n, x = PAD; };

    key("tab_helm", "HELM", 76, INK, 12, [this] { turn_to(helm); });
    key("tab_engine", "ENGINE", 76, INK, 12, [this] { turn_to(engine); });
    key("tab_more", "HELM +", 74, TEAL, 12, [this] { turn_to(more); });
    x = PAD + WIDE - 46 - GAP - 40;
    key("pin", "PIN", 46, DIM, 12, [this] { pinned = !pinned; });
    key("close", "✕", 40, DIM, 14, [this] { close(); });

    begin(helm, 1);
    says("p35", "HARD\nPORT", 54, PORT, 11, {Kind::wheel, -35});
    for (int a : {20, 10, 5})
        says(format("p{}", a), format("P {}", a), KEY, PORT, 12, {Kind::wheel, double(-a)});
    for (int a : {5, 10, 20})
        says(format("s{}", a), format("S {}", a), KEY, STBD, 12, {Kind::wheel, double(a)});
    says("s35", "HARD\nSTBD", 0, STBD, 11, {Kind::wheel, 35});
    begin(helm, 2);
    says("midships", "MID", 40, INK, 12, {Kind::midships});
    says("steady", "STEADY", 54, INK, 11, {Kind::steady});
    for (int by : {-10, -1})
        key(format("c_{}", by), by == -10 ? "−10" : "−1", KEY, DIM, 12,
            [this, by] { set_course(course + by); });
    x += 42 + GAP;  // the course stands here
    for (int by : {1, 10})
        key(format("c_+{}", by), format("+{}", by), KEY, DIM, 12, [this, by] { set_course(course + by); });
    key("steer", "STEER", 0, GOLD, 12, [this] { give({.kind = Kind::steer, .course = course}); });

    begin(more, 1);
    says("p15", "PORT 15°", 92, PORT, 12, {Kind::wheel, -15});
    x = PAD + WIDE - 92;
    says("s15", "STBD 15°", 92, STBD, 12, {Kind::wheel, 15});
    begin(more, 2);
    for (int a : {5, 10, 15, 20})
        says(format("ease{}", a), format("EASE\nTO {}°", a), 54, TEAL, 11, {Kind::ease, double(a)});
    says("steady_as", "STEADY AS\nSHE GOES", 0, GOLD, 11, {Kind::steady_as});

    using enum Telegraph;
    auto engine_row = [&](int n, Color ink, std::initializer_list<Telegraph> to) {
        begin(engine, n), x += 60 + GAP;
        constexpr const char* names[] = {"D.SLOW", "SLOW", "HALF", "FULL"};
        for (size_t i = 0; i < to.size(); ++i) {
            const Telegraph t = to.begin()[i];
            says(
                "e_" + std::string(TELEGRAPH(t)), names[i], 52, ink, 11, {.kind = Kind::engine, .engine = t});
        }
    };
    engine_row(1, STBD, {DSLOW, SLOW, HALF, FULL});
    engine_row(2, PORT, {DSLOW_AST, SLOW_AST, HALF_AST, FULL_AST});
    add(int(engine), "e_STOP", "STOP", {x, row(1), PAD + WIDE - x, 2 * KEY + GAP}, GOLD, 13,
        [this] { give({.kind = Kind::engine, .engine = STOP}); });
    turn_to(helm);
}

// A width of 0 takes the rest of the row.
HudKey& OrderPanel::add(int on, const std::string& id, const std::string& text, Rect at, Color ink,
    double size, std::function<void()> act)
{
    if (at.w <= 0) at.w = PAD + WIDE - at.x;
    HudKey& key = make<HudKey>(text, dvec2(at.w, at.h), size);
    key.name = id, key.ink = ink;
    key.place(at);
    taps.push_back(key.tapped.connect(std::move(act)));
    keys.push_back({&key, on});
    by_name[id] = &key;
    return key;
}

dvec2 OrderPanel::needs() const
{
    return {WIDE + 2 * PAD, row(3) - GAP + PAD};
}

void OrderPanel::give(const HelmOrder& o)
{
    order(o);
    if (!pinned) close();
}

void OrderPanel::open(double heading)
{
    set_course(int(std::lround(heading)));
}

void OrderPanel::set_course(int c)
{
    course = (c % 360 + 360) % 360;
    redraw();
}

void OrderPanel::turn_to(Page to)
{
    page = to;
    for (Key& k : keys) k.key->visible = k.page < 0 || k.page == int(to);
    redraw();
}

void OrderPanel::show(const std::string& wheel_key, Telegraph lever, double rudder, double ordered)
{
    const std::string engine_key = "e_" + std::string(TELEGRAPH(lever));
    for (auto& [id, key] : by_name) key->lit = id == wheel_key || id == engine_key;
    by_name["tab_helm"]->lit = page == Page::helm;
    by_name["tab_engine"]->lit = page == Page::engine;
    by_name["tab_more"]->lit = page == Page::more;
    by_name["pin"]->lit = pinned;
    for (int a : {5, 10, 15, 20}) by_name[format("ease{}", a)]->disabled = std::abs(ordered) <= a + 0.5;
    const long degrees = std::lround(std::abs(rudder));
    const std::string text = format("RUDDER  {}{}°", !degrees ? "" : rudder < 0 ? "P " : "S ", degrees);
    if (std::exchange(rudder_text, text) != text) redraw();
}

void OrderPanel::set_day_night(TimeOfDay m)
{
    if (m == mode()) return;
    UIWidgets::set_day_night(m);
    for (Key& k : keys) k.key->set_day_night(m);
}

void OrderPanel::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 9, hex(0x09151F, 0.95), hex(0xEDBE72, 0.45), 1);
    const auto write = [&](double x, int line, const std::string& text, double size, double room, Color ink) {
        Writing::fitted(d, {x, row(line) + KEY / 2}, text, size, room, ink);
    };
    if (page == Page::helm)
        write(PAD + 40 + 54 + 2 * KEY + 4 * GAP + 21, 2, format("{:03}°", course), 14, 42, GOLD);
    else if (page == Page::more)
        write(PAD + WIDE / 2, 1, rudder_text, 12, 140, INK);
    else
        write(PAD + 30, 1, "AHEAD", 12, 56, STBD), write(PAD + 30, 2, "ASTERN", 12, 56, PORT);
}
