#include "scenes/instruments/hud_autohide.h"
#include "base/sim_math.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"

using SimMath::smoothstep;

namespace {

constexpr double ROT_LIM = 5, RUDDER_LIM = 5;  // degrees a minute, degrees: more is manoeuvring
constexpr double SLIDE = 4, FADE = 1.25;       // of the way, a second

}

// The tab beside a panel, or in its place at the edge.
class HudAutoHide::Handle : public UIWidgets {
public:
    Handle(Side s, std::string_view l)
        : side(s)
        , label(l)
    {
        font = ShellUI::display(620);
    }

    Signal<> tapped;
    bool folded = false;

    bool hit(dvec2 p) const override
    {
        return p.x >= -6 && p.y >= -8 && p.x < size().x + 6 && p.y < size().y + 8;
    }

protected:
    void mark(Mark& m) const override { m.add(folded); }
    void release(dvec2 at) override
    {
        if (!moved && hit(at)) tapped();
    }
    void paint(const Dial& d) override
    {
        const Rect all{0, 0, size().x, size().y};
        d.rrect(all, 6, {0.035f, 0.065f, 0.12f, 0.7f}, Dial::GOLD.at(0.6), 1);
        const bool named = folded && !label.empty() && side == Side::down;
        const dvec2 c{named ? 13 : all.w / 2, all.h / 2};
        const double s = folded ? 5.25 : 4, way = folded ? -0.5 : 0.5;  // to where a tap sends it
        const dvec2 f = side == Side::down ? dvec2(0, 1) : dvec2(1, 0), across{f.y, f.x};
        const dvec2 v[] = {c - f * (s * way) - across * s, c + f * (s * way), c - f * (s * way) + across * s};
        d.canvas.polyline(v, d.K(Dial::GOLD.at(0.95)), 2);
        if (named) Writing::fitted(d, {0.6 * all.w, c.y}, label, 10, all.w - 25, Dial::INK);
    }

private:
    Side side;
    std::string label;
};

HudAutoHide::HudAutoHide(Control& h)
    : host(h)
{
}

void HudAutoHide::add(HudPanel id, Control& panel)
{
    const HudLabel row = hud_label(id);
    const Side side = id == HudPanel::conning ? Side::right : Side::down;
    const bool primary = id == HudPanel::helm || id == HudPanel::telegraph;
    Handle& handle = host.make<Handle>(side, row.name);
    items.push_back({id, &panel, side, row.grip, primary, &handle});
    taps.push_back(handle.tapped.connect([this, id] { toggle(id); }));
}

HudAutoHide::Item* HudAutoHide::find(HudPanel p)
{
    for (Item& i : items)
        if (i.id == p) return &i;
    return nullptr;
}

std::string_view HudAutoHide::manoeuvring(const HudBusyState& b, double since_order)
{
    if (since_order < ORDER_HOLD) return "order";
    if (std::abs(b.rot) > ROT_LIM) return "turning";
    if (std::abs(b.rudder) > RUDDER_LIM) return "rudder";
    if (b.pilotage) return "pilotage";
    if (b.alarm) return "alarm";
    if (b.emergency) return "emergency";
    return b.warning ? "warning" : "";
}

void HudAutoHide::step(double dt, const HudBusyState& busy)
{
    since_order = orders && busy.orders != *orders ? 0 : since_order + dt;
    orders = busy.orders;
    why = manoeuvring(busy, since_order);
    if (blocked)
        idle = 0;
    else if (enabled && !why.empty())
        wake();
    else if (enabled && (idle += dt) >= IDLE_SEC)
        for (Item& i : items) i.faded |= !i.primary && !i.collapsed && i.panel->visible;

    // Hiding takes its time, showing doesn't.
    for (Item& i : items) {
        i.slide = i.collapsed ? std::min(1., i.slide + SLIDE * dt) : 0;
        i.fade = i.faded && !i.collapsed ? std::min(1., i.fade + FADE * dt) : 0;
    }
}

void HudAutoHide::show(Item& i)
{
    i.collapsed = i.faded = false;
    i.slide = i.fade = 0;
}

void HudAutoHide::toggle(HudPanel p)
{
    Item* i = find(p);
    if (!i) return;
    if (i->hidden())
        show(*i);
    else
        i->collapsed = true;
    idle = 0;
    ShellUI::haptic(12);
}

void HudAutoHide::fold(HudPanel p, bool away)
{
    Item* i = find(p);
    if (!i) return;
    show(*i);
    i->collapsed = away, i->slide = away;
    idle = 0;
}

void HudAutoHide::wake()
{
    idle = 0;
    for (Item& i : items)
        if (i.faded) show(i);
    toolbar_wanted();
}

void HudAutoHide::set_enabled(bool on)
{
    idle = 0, enabled = on;
    if (!on)
        for (Item& i : items) i.faded = false;
}

void HudAutoHide::set_day_night(TimeOfDay m)
{
    for (Item& i : items) i.handle->set_day_night(m);
}

bool HudAutoHide::is_folded(HudPanel p) const
{
    const Item* i = find(p);
    return i && i->collapsed;
}

bool HudAutoHide::is_hidden(HudPanel p) const
{
    const Item* i = find(p);
    return i && i->hidden();
}

std::bitset<HUD_PANELS> HudAutoHide::folded() const
{
    std::bitset<HUD_PANELS> all;
    for (const Item& i : items) all[size_t(i.id)] = i.collapsed;
    return all;
}

void HudAutoHide::apply(const HudPlan& plan)
{
    for (Item& i : items) {
        const HudPlace& place = plan[i.id];
        const Rect home = place.drawn();
        const double e = smoothstep(0, 1, i.slide), f = smoothstep(0, 1, i.fade);
        const dvec2 size = host.size();
        i.panel->shift
            = e * (i.side == Side::right ? dvec2(size.x - home.x + 4, 0) : dvec2(0, size.y - home.y + 4));
        i.panel->tint.a = float((1 - e) * (1 - f));
        if (i.hidden() && !i.panel->input_off) cancel_panel(*i.panel);
        i.panel->input_off = i.hidden();
        i.handle->visible = place.shown;
        i.handle->folded = i.hidden();
        if (place.shown) place_handle(i, place);
    }
}

// Beside the panel while it shows; at the screen's edge once it is gone.
void HudAutoHide::place_handle(const Item& i, const HudPlace& place) const
{
    const Rect now = place.drawn().moved(i.panel->shift);
    Rect r = place.edge;
    if (!i.hidden()) {
        if (i.grip == Grip::top) r = {now.centre().x - 22, now.y - 18, 44, 16};
        if (i.grip == Grip::left) r = {now.x - 19, now.centre().y - 20, 16, 40};
        if (i.grip == Grip::right) r = {now.right() + 3, now.centre().y - 20, 16, 40};
    }
    const dvec2 all = host.size();
    r.x = std::max(2., std::min(r.x, all.x - 2 - r.w));
    r.y = std::max(2., std::min(r.y, all.y - HudPlan::FOOT - 2 - r.h));
    i.handle->place(r);
}

Rect HudAutoHide::handle(HudPanel p) const
{
    return find(p)->handle->on_screen();
}

std::vector<Rect> HudAutoHide::handles(std::vector<Rect> shown) const
{
    for (const Item& i : items)
        if (i.handle->visible) shown.push_back(i.handle->on_screen());
    return shown;
}
