#include "scenes/instruments/hud_room.h"
#include <algorithm>
#include <cmath>

using enum HudPanel;

// A sixth of the view's height, and a few figures
Rect HudRoom::scale_bar() const
{
    return {ui.x, p[chart_keys].home.bottom(), s.view.y / 6 + 70, 26};
}

std::vector<Rect> HudRoom::occupied() const
{
    std::vector<Rect> full;
    for (int i = 0; i < HUD_PANELS; ++i)
        if (p.places[i].shown && !s.folded[i])
            full.push_back(p.places[i].drawn().grown(has_handle(HudPanel(i)) ? HANDLE : 6));
    if (aimed_at) full.push_back(*aimed_at);
    if (s.open == HudState::View::chart) {
        const double r = 0.07 * s.view.y;  // about her, as far as she is shown off the middle
        full.push_back({(s.view.x - sidebar) / 2 - r, 0.42 * s.view.y - r, 2 * r, 2.4 * r});
        full.push_back(scale_bar());
    }
    return full;
}

HudPlace HudRoom::squeezed_in(dvec2 need, double top) const
{
    if (need.x <= 0) return {};
    const double middle = ui.centre().x - sidebar / 2;
    return free_place(need, top).value_or(
        HudPlace{{middle - need.x / 2, ui.y + top, need.x, need.y}, 1, {0, 0}, true});
}

std::optional<HudPlace> HudRoom::free_place(dvec2 need, double top, double least) const
{
    const std::vector<Rect> full = occupied();
    const double middle = ui.centre().x - sidebar / 2;
    for (double scale : {1., 0.85, 0.7, 0.62}) {
        if (scale < least) break;
        for (double y = ui.y + top; y + need.y * scale < ui.bottom() - HudPlan::FOOT; y += 6) {
            const dvec2 size = need * scale;
            if (auto x = free_x(full, y, size, middle))
                return HudPlace{{*x, y, need.x, need.y}, scale, {0, 0}, true};
        }
    }
    return {};
}

std::optional<double> HudRoom::free_x(
    const std::vector<Rect>& full, double y, dvec2 size, double middle) const
{
    const auto free = [&](double x) {
        return x >= ui.x + 4 && x + size.x <= ui.right() - 4 - sidebar
            && std::ranges::none_of(full, [&](const Rect& r) {
                   return r.meets({x, y, size.x, size.y});
               });
    };
    std::optional<double> best;
    const auto look = [&](double x) {
        const double off = std::abs(x + size.x / 2 - middle);
        if (free(x) && (!best || off < std::abs(*best + size.x / 2 - middle))) best = x;
    };
    look(middle - size.x / 2);
    for (const Rect& r : full) look(r.right()), look(r.x - size.x);
    return best;
}

Rect HudRoom::middle() const
{
    Rect room{ui.x + HudPlan::MARGIN, ui.y + 54, ui.w - 2 * HudPlan::MARGIN - sidebar, 0};
    const Rect wheel = p[helm].drawn(), lever = p[telegraph].drawn();
    double foot = s.is_folded(helm) ? ui.bottom() - HudPlan::FOOT - 30 : wheel.y - HANDLE;
    for (HudPanel corner : {orders, mic})
        if (p[corner].shown) foot = std::min(foot, p[corner].home.y - 4);
    room.h = foot - room.y;
    if (const HudPlace& alarm = p[emergency]; alarm.shown)
        room = {room.x, alarm.drawn().bottom() + 4, room.w, foot - alarm.drawn().bottom() - 4};
    if (!s.is_folded(telegraph) && lever.y - HANDLE < room.bottom()) room.w = lever.x - HANDLE - room.x;
    return room;
}

void HudRoom::in_hand(HudPanel id, double high)
{
    const dvec2 need = s.need(id);
    const Rect room = HudRoom::middle();
    const double size = std::clamp(std::min(room.w / need.x, room.h / need.y), LEAST, 1.);
    const dvec2 drawn = need * size, free{std::max(0., room.w - drawn.x), std::max(0., room.h - drawn.y)};
    const double middle = std::clamp((ui.w - sidebar - drawn.x) / 2 + ui.x - room.x, 0., free.x);
    double least = 1e9;
    for (double y = 0; y <= free.y; y += 4)
        for (double x : {middle, 0., free.x}) {
            const Rect at{room.x + x, room.y + y, drawn.x, drawn.y};
            const double cost = 300. * double(in_the_way(id, at).size()) + std::abs(x - middle)
                + std::abs(y - high * free.y);
            if (cost < least) least = cost, p[id] = {{at.x, at.y, need.x, need.y}, size, {0, 0}, true};
        }
    make_way(id);
}

std::vector<HudPanel> HudRoom::in_the_way(HudPanel id, const Rect& at) const
{
    std::vector<HudPanel> all;
    for (int i = 0; i < HUD_PANELS; ++i) {
        const HudPanel other = HudPanel(i);
        const bool stays = other == id || other == HudPanel::toolbar || other == telegraph || other == helm
            || other == HudPanel::radar || other == chart_sidebar || other == emergency;
        if (!stays && p[other].shown && p[other].drawn().meets(at)) all.push_back(other);
    }
    return all;
}

void HudRoom::make_way(HudPanel id)
{
    for (HudPanel other : in_the_way(id, p[id].drawn())) p[other].shown = false;
}

Rect HudRoom::beside_boards(double top, double foot) const
{
    double left = ui.x + HudPlan::MARGIN, right = ui.right() - HudPlan::MARGIN, highest = ui.y + 58;
    if (p[conning].shown && !s.is_folded(conning)) highest = p[conning].home.bottom() + 6;
    for (HudPanel alarm : {close_quarters, radar_alarm, emergency})
        if (p[alarm].shown) highest = std::max(highest, p[alarm].drawn().bottom() + 4);
    for (HudPanel other : {signals, strip, left_column, readouts, wing_keys, telegraph, right_column}) {
        const Rect r = p[other].drawn();
        if (!p[other].shown || s.is_folded(other) || r.y > foot || r.bottom() + 4 < top) continue;
        if (r.centre().x < p[helm].drawn().centre().x)
            left = std::max(left, r.right() + 6);
        else
            right = std::min(right, r.x - (other == telegraph ? HANDLE : 6));
    }
    return {left, highest, std::max(0., right - left), foot - highest};
}
