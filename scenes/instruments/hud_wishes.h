#pragma once
#include "scenes/instruments/hud_plan.h"
#include <algorithm>
#include <cmath>
#include <initializer_list>

// Where a panel would stand if it were alone.
struct Wish {
    dvec2 at{0, 0};     // where its pivot is to be
    dvec2 pivot{0, 0};  // in parts of its size
    dvec2 size{0, 0};   // units; {0, 0}: there is nothing to show
    dvec2 cost{0, 0};   // of a unit away from there, across and down; {0, 0}: there or nowhere
    double scale = 1;

    Rect drawn() const
    {
        const dvec2 real = size * scale, corner = at - pivot * real;
        return {corner.x, corner.y, real.x, real.y};
    }
    HudPlace place() const
    {
        const dvec2 home = at - pivot * size;
        return {{home.x, home.y, size.x, size.y}, scale, pivot * size, true};
    }
};

// What each panel wishes for, one under the other as they choose; hud_plan.cpp gives them their places.
struct Wishes {
    using View = HudState::View;
    static constexpr double BAR = 46, TAB = 26;  // units at scale 1: the toolbar's height; that of its tab
    static constexpr double SCOPE = 310. / 270;  // of the radar: width to height
    static constexpr double CHART_TOP = 58, TOP = 54;  // below the toolbar, and what may move
    static constexpr double HANDLE = 22, NEAR = 6;     // units around a panel, with a handle and without

    const HudState& s;
    HudPlan p{};  // as far as it stands
    std::bitset<HUD_PANELS> chosen{};
    const double k = s.phone ? 1 : 1.38;  // a PC's controls are larger
    const double bar = s.phone ? 1 : 1.12;
    const bool radar = s.open == View::radar, chart = s.open == View::chart;
    const double small = s.layout == HudLayout::compact || chart ? 0.72 : 1;
    const Rect ui{s.inset.left, s.inset.top, s.view.x - s.inset.left - s.inset.right,
        s.view.y - s.inset.top - s.inset.bottom};
    const double sidebar = chart ? std::clamp(0.27 * ui.w, 220., 300.) : 0;
    const double left = ui.x + HudPlan::MARGIN, right = ui.right() - HudPlan::MARGIN - sidebar,
                 middle = ui.centre().x - sidebar / 2, foot = ui.bottom() - HudPlan::FOOT;

    // ---- the bridge's own

    Wish toolbar() const { return {{ui.centre().x, ui.y + 4}, {0.5, 0}, dvec2(650, BAR) * bar}; }
    // How far down it reaches, or its tab once it has slid away
    double below_toolbar() const { return ui.y + 4 + std::lerp(BAR, TAB, s.toolbar_away) * bar; }
    Wish telegraph() const
    {
        const double h = std::min(348 * k, std::max(210., ui.h - HudPlan::FOOT - 143));
        return {
            {right, foot}, {1, 1}, {std::round(h * 184 / 348), h}, {}, radar ? std::min(small, 0.78) : small};
    }
    Wish helm() const
    {
        const dvec2 size = s.layout == HudLayout::clear ? dvec2(264, 120) : dvec2(284, 140);
        return {{middle, foot - 2}, {0.5, 1}, size * k, {}, small};
    }
    Wish conning() const
    {
        if (s.open != View::none) return {};
        return {{right, below_toolbar() + 6}, {1, 0}, s.need(HudPanel::conning)};
    }
    Wish strip() const
    {
        if (s.layout == HudLayout::compact || s.open != View::none) return {};
        const double h = 76 * k;
        return {{left, foot - 2}, {0, 1}, {3 * (h - 10) + 2 * 4 + 10, h}};
    }
    Wish signals() const  // on the gauges, as wide as wheel and handles leave room
    {
        const double gauges = strip().size.y,
                     below = s.layout == HudLayout::clear && s.is_folded(HudPanel::strip) ? 30 : gauges,
                     free = helm().drawn().x - left - 34;
        dvec2 size = s.need(HudPanel::signals);
        for (dvec2 form : s.forms(HudPanel::signals))
            if (size.x > free && form.x > 0) size = form;
        return {{left, foot - 2 - NEAR - std::min(below, gauges)}, {0, 1}, size};
    }
    Wish weather() const
    {
        const Rect below = s.is_folded(HudPanel::signals) ? strip().drawn() : signals().drawn();
        return {{left, below.y - 4}, {0, 1}, s.need(HudPanel::weather)};
    }
    Wish whistle() const
    {
        return {{left, signals().drawn().y - NEAR}, {0, 1}, s.need(HudPanel::whistle), {1, 1}};
    }

    // ---- the open view

    // What is worked with beside it, as narrow as it gets
    double worked_with() const
    {
        double widest = 0;
        for (HudPanel id : {HudPanel::vhf, HudPanel::order_keys, HudPanel::emergency}) {
            double narrow = s.need(id).x;
            for (dvec2 form : s.forms(id))
                if (form.x > 0) narrow = std::min(narrow, form.x);
            widest = std::max(widest, narrow);
        }
        return widest;
    }
    Wish scope() const
    {
        if (!radar) return {};
        const double top = ui.y + CHART_TOP - 2, free = signals().drawn().y - NEAR - top;
        const Rect wheel = helm().drawn();
        double x = left, most = 270 * k;
        if (s.is_folded(HudPanel::radar_keys)) most = std::max(most, (wheel.x - ui.x - 26) / SCOPE);
        most = std::min(
            most, std::max((wheel.x - NEAR - x) / SCOPE, wheel.y - HANDLE - top));  // beside or above
        if (const double beside = worked_with(); beside > 0)
            most = std::min(most, (telegraph().drawn().x - beside - 3 * NEAR - x) / SCOPE);
        double h = std::clamp(free, 144., std::max(most, 144.));
        if (s.focus && s.is_folded(HudPanel::radar_keys)) {
            h = std::min(ui.h - 108, (ui.w - 100) / SCOPE);
            // In the middle, or as far left as its keys and the board beside it need.
            const double board = s.called == HudPanel::toolbar ? 0 : s.need(s.called).x,
                         taken = s.need(HudPanel::radar_keys).x + (board > 0 ? board + 20 : NEAR);
            x = std::max(x, std::min(ui.centre().x - h * SCOPE / 2 - 25, ui.right() - taken - h * SCOPE));
        }
        return {{x, top}, {0, 0}, {h * SCOPE, h}};
    }
    Wish scope_keys() const
    {
        const Rect by = scope().drawn();
        return {{by.right() + NEAR, by.y}, {0, 0}, radar ? s.need(HudPanel::radar_keys) : dvec2(0)};
    }
    Wish chart_row() const
    {
        return {{left, ui.y + CHART_TOP + 34}, {0, 0}, chart ? s.need(HudPanel::chart_keys) : dvec2(0)};
    }
    Wish chart_side() const
    {
        return {{ui.right() - sidebar, ui.y + CHART_TOP}, {0, 0}, {sidebar, chart ? ui.h - CHART_TOP : 0}};
    }
    Rect scale_bar() const  // a sixth of the view's height, and a few figures
    {
        return {ui.x, chart_row().drawn().bottom(), s.view.y / 6 + 70, 26};
    }

    // ---- boards

    // One under the other, as far as they are there
    Wish stacked(HudPanel id, std::initializer_list<HudPanel> above) const
    {
        double top = ui.y + 56;
        if (chart) top = scale_bar().bottom();
        for (HudPanel other : above) {
            const Rect it = p[other].drawn();
            if (chosen[size_t(other)] ? p[other].shown && (it.x < ui.centre().x) != radar : stands(other))
                top = chosen[size_t(other)] ? it.bottom() + NEAR : top + s.need(other).y + NEAR;
        }
        return {{radar ? right : left, top}, {radar ? 1. : 0., 0}, s.need(id)};
    }
    bool stands(HudPanel id) const { return s.need(id).x > 0 && (!s.aside[size_t(id)] || s.called == id); }
    Wish to_end() const { return stacked(HudPanel::end, {}); }
    // Called beside the radar, the guide stands above the exercise and in the place of END, which would leave
    // it no room there for an order and a warning. How much it says moves nobody.
    bool guided() const { return radar && s.called == HudPanel::guide; }
    Wish exercise() const
    {
        Wish w = stacked(HudPanel::left_column, {HudPanel::end});
        if (guided()) w.at.y += s.guide_most + NEAR;
        return w;
    }
    Wish coach() const
    {
        if (guided()) return stacked(HudPanel::guide, {});
        return stacked(HudPanel::guide, {HudPanel::end, HudPanel::left_column});
    }
    // Of all that stands there
    double beside() const
    {
        double w = 0;
        for (HudPanel id : {HudPanel::end, HudPanel::left_column, HudPanel::guide})
            if (stands(id)) w = std::max(w, s.need(id).x + NEAR);
        return w;
    }
    // At the edge of the view, where one doesn't look
    Wish gear() const
    {
        const bool at_right = s.outboard ? s.outboard < 0 : s.open != View::none;
        return {{at_right ? right : left, ui.y + 56}, {at_right ? 1 : 0, 0}, s.need(HudPanel::right_column),
            {1, 0.1}};
    }
    Wish figures() const
    {
        return {{left + beside(), ui.y + 62}, {0, 0},
            s.open == View::none ? s.need(HudPanel::readouts) : dvec2(0), {1, 1}};
    }

    // ---- on the wheel's corners, and over it

    bool steers() const { return !s.is_folded(HudPanel::helm) && s.sight.empty(); }
    Wish written() const
    {
        const Rect wheel = helm().drawn();
        return {{wheel.x + 2, wheel.y - 2}, {0, 1},
            steers() && s.open == View::none ? s.need(HudPanel::orders) : dvec2(0)};
    }
    Wish spoken() const
    {
        const Rect wheel = helm().drawn();
        const dvec2 size = s.need(HudPanel::mic);
        const double beside = wheel.centre().x + 24;  // the helm's handle
        return {
            {std::max(beside, wheel.right() - 2 - size.x), wheel.y - 2}, {0, 1}, steers() ? size : dvec2(0)};
    }
    Wish over_wheel(dvec2 size) const
    {
        const double keys = std::max(s.need(HudPanel::orders).y, s.need(HudPanel::mic).y);
        return {{middle, helm().drawn().y - 8 - keys}, {0.5, 1}, size, {1, 1}, k};
    }
    Wish order_panel() const { return over_wheel(steers() ? s.need(HudPanel::order_keys) : dvec2(0)); }
    Wish review() const { return over_wheel(steers() ? s.need(HudPanel::order_row) : dvec2(0)); }
    Wish radio() const
    {
        return {{middle, (ui.y + 54 + helm().drawn().y) / 2}, {0.5, 0.5}, s.need(HudPanel::vhf), {0.3, 0.3}};
    }

    // She waits while it is read.
    Wish watch() const
    {
        const double fits = std::min({1., (ui.w - 12) / std::max(s.need(HudPanel::handover).x, 1.),
            (ui.h - TOP - 12) / std::max(s.need(HudPanel::handover).y, 1.)});
        return {
            {ui.centre().x, (ui.y + TOP + foot) / 2}, {0.5, 0.5}, s.need(HudPanel::handover), {1, 1}, fits};
    }

    // ---- messages

    Wish from_above(HudPanel id, double top) const
    {
        return {{middle, ui.y + top}, {0.5, 0}, s.need(id), {1, 1}};
    }
    // Folded it stands low on the chart: a man overboard is looked for there.
    Wish alarm() const
    {
        const bool open = s.need(HudPanel::emergency).y > 60 * k;
        if (!chart || open) return from_above(HudPanel::emergency, 54);
        return {{middle, helm().drawn().y - HANDLE}, {0.5, 1}, s.need(HudPanel::emergency), {1, 1}};
    }
    Wish near_ship() const { return from_above(HudPanel::close_quarters, 78); }
    Wish of_radar() const { return from_above(HudPanel::radar_alarm, 92); }
    Wish message() const { return from_above(HudPanel::toast, 58); }
    Wish words() const
    {
        const double low = steers() ? helm().drawn().y - HANDLE : foot - 34;
        return {{middle, low}, {0.5, 1}, s.need(HudPanel::subtitle), {0.3, 1}};
    }

    // ---- out on a wing

    Wish beside_wing() const  // below the conning strip
    {
        const Rect figures = conning().drawn();
        const double top = figures.h > 0 ? figures.bottom() + NEAR : ui.y + 56;
        return {{right, top}, {1, 0}, s.need(HudPanel::wing_keys), {1, 1}};
    }
    Wish bearings() const
    {
        const Rect keys = beside_wing().drawn();
        return {{keys.right(), keys.bottom() + 3}, {1, 0}, s.need(HudPanel::wing_log), {1, 1}};
    }
    Wish sights() const
    {
        return {{left + beside(), ui.y + 62}, {0, 0}, s.need(HudPanel::sight_log), {1, 1}};
    }
    Wish note() const
    {
        const double above = std::max(beside_wing().drawn().bottom() + HANDLE - ui.y, 0.3 * ui.h);
        return from_above(HudPanel::wing_note, s.sight.empty() ? above : s.sight.bottom() + 4 - ui.y);
    }
};
