#include "scenes/instruments/hud_room.h"
#include <algorithm>
#include <cmath>
#include <utility>

using View = HudState::View;
using enum HudPanel;

namespace {

constexpr double BAR = 46, TAB = 26;  // units at scale 1: the toolbar's height; that of its tab
constexpr double SCOPE = 310. / 270;  // of the radar: width to height
constexpr double CHART_TOP = 58;

struct Planner : HudRoom {
    using HudRoom::HudRoom;

    const double k = s.phone ? 1 : 1.38;  // a PC's controls are larger
    const double bar = s.phone ? 1 : 1.12;
    const bool radar = s.open == View::radar, chart = s.open == View::chart;
    const double small = s.layout == HudLayout::compact || chart ? 0.72 : 1;

    void top_row()
    {
        const double w = 650 * bar, h = BAR * bar;
        p[HudPanel::toolbar] = {{ui.centre().x - w / 2, ui.y + 4, w, h}, 1, {w / 2, 0}, true};
        const dvec2 need = s.need(conning);
        const double y = ui.y + 4 + std::lerp(BAR * bar, TAB * bar, s.toolbar_away) + 6;
        p[conning] = {{ui.right() - HudPlan::MARGIN - need.x, y, need.x, need.y}, 1, {need.x, 0},
            need.x > 0 && s.open == View::none};
    }

    void controls()
    {
        sidebar = chart ? std::clamp(0.27 * ui.w, 220., 300.) : 0;
        const double th = std::min(348 * k, std::max(210., ui.h - HudPlan::FOOT - 143));
        const double tw = std::round(th * 184 / 348);
        p[telegraph]
            = {{ui.right() - HudPlan::MARGIN - tw - sidebar, ui.bottom() - HudPlan::FOOT - th, tw, th},
                radar ? std::min(small, 0.78) : small, {tw, th}, true};

        const bool clear = s.layout == HudLayout::clear;
        const double hw = (clear ? 264 : 284) * k, hh = (clear ? 120 : 140) * k;
        p[helm] = {{ui.centre().x - hw / 2 - sidebar / 2, ui.bottom() - HudPlan::FOOT - 2 - hh, hw, hh},
            small, {hw / 2, hh}, true};

        const double gh = 76 * k, gw = 3 * (gh - 10) + 2 * 4 + 10;
        p[strip] = {{ui.x + HudPlan::MARGIN, ui.bottom() - HudPlan::FOOT - 2 - gh, gw, gh}, 1, {0, gh},
            s.layout != HudLayout::compact && s.open == View::none};
    }

    // The signals' keys stand on the gauges, and the radar on them.
    void left_side()
    {
        const HudPlace& gauges = p[strip];
        double foot = HudPlan::FOOT + 2 + 6;
        if (gauges.shown)
            foot += s.is_folded(strip) ? (s.layout == HudLayout::clear ? 30 : gauges.home.h) : gauges.home.h;
        const dvec2 keys = s.need(signals);
        p[signals] = {{ui.x + HudPlan::MARGIN, ui.bottom() - foot - keys.y, keys.x, keys.y}, 1, {0, keys.y},
            keys.x > 0};

        const double top = ui.y + CHART_TOP - 2;
        const double free = ui.bottom() - foot - keys.y - 6 - top;
        const Rect wheel = p[helm].drawn();
        double most = 270 * k;
        if (s.is_folded(radar_keys)) most = std::max(most, (wheel.x - ui.x - 26) / SCOPE);
        double x = ui.x + HudPlan::MARGIN;
        most = std::min(
            most, std::max((wheel.x - 6 - x) / SCOPE, wheel.y - 22 - top));  // beside the helm or above
        double h = std::clamp(free, 144., std::max(most, 144.));
        if (radar && s.focus && s.is_folded(radar_keys)) {
            h = std::min(ui.h - 108, (ui.w - 100) / SCOPE);
            // In the middle, or as far left as its keys and the boards beside it need.
            const double boards = s.need(left_column).x,
                         taken = s.need(radar_keys).x + (boards > 0 ? boards + 20 : 6);
            x = std::max(x, std::min(ui.centre().x - h * SCOPE / 2 - 25, ui.right() - taken - h * SCOPE));
        }
        p[HudPanel::radar] = {{x, top, h * SCOPE, h}, 1, {0, 0}, radar};
        const dvec2 need = s.need(radar_keys);
        p[radar_keys] = {{x + h * SCOPE + 6, top, need.x, need.y}, 1, {0, 0}, radar && need.x > 0};

        const dvec2 row = s.need(chart_keys);
        p[chart_keys]
            = {{ui.x + HudPlan::MARGIN, ui.y + CHART_TOP + 34, row.x, row.y}, 1, {0, 0}, chart && row.x > 0};
        p[chart_sidebar]
            = {{ui.right() - sidebar, ui.y + CHART_TOP, sidebar, ui.h - CHART_TOP}, 1, {0, 0}, chart};
    }

    // The application's two columns of boards.
    void boards()
    {
        const dvec2 left = s.need(left_column);
        Rect at{ui.x + HudPlan::MARGIN, ui.y + 56, left.x, left.y};
        if (radar) at.x = ui.right() - HudPlan::MARGIN - left.x;
        if (chart) at.y = scale_bar().bottom();
        // On a low screen a long board shrinks a little rather than cover what stands below it.
        double foot = ui.bottom() - HudPlan::FOOT;
        for (HudPanel below : {signals, strip, helm, telegraph}) {
            const Rect r = p[below].drawn();
            const bool meets = r.x < at.right() && r.right() > at.x;
            if (p[below].shown && !s.is_folded(below) && meets) foot = std::min(foot, r.y - 4);
        }
        p.left_foot = foot;
        const double fits = left.y > foot - at.y && !radar ? std::clamp((foot - at.y) / left.y, 0.72, 1.) : 1;
        p[left_column] = {at, fits, {0, 0}, left.x > 0};

        const dvec2 values = s.need(readouts);
        p[readouts]
            = {{ui.x + HudPlan::MARGIN + (left.x > 0 ? left.x + 6 : 0), ui.y + 62, values.x, values.y}, 1,
                {0, 0}, values.x > 0 && !radar && !chart};
    }

    // What the boards of tugs, lines and anchor never cover, whatever stands open.
    std::vector<Rect> kept_free() const
    {
        std::vector<Rect> all;
        for (int i = 0; i < HUD_PANELS; ++i) {
            const HudPanel id = HudPanel(i);
            const Rect r = p.places[i].drawn();
            if (!p.places[i].shown) continue;
            if (!s.folded[i] && id == signals)  // its handle is at the right
                all.push_back({r.x - 6, r.y - 6, r.w + 6 + HANDLE, r.h + 12});
            else if (id == orders || id == mic)
                all.push_back(r);
            else if (!s.folded[i])
                all.push_back(r.grown(has_handle(id) ? HANDLE : id == wing_keys ? 0 : 6));
            else if (id == conning)  // the tabs of what is folded
                all.push_back({ui.right() - 34, r.centre().y - 28, 40, 56});
            else if (id == signals)
                all.push_back({ui.x, r.bottom() - 34, 100, 40});
        }
        if (!s.is_folded(telegraph)) {  // with the order that the lever would give, and the guarded key above
            const HudPlace& lever = p[telegraph];
            const Rect r = lever.drawn();
            const double beside = (25 + 1.04 * lever.home.w) * lever.scale, above = 40 * lever.scale;
            all.push_back({r.x - beside, r.y - above, r.w + beside, r.h + above});
        }
        if (chart) {  // she herself, ahead of her as far as she is shown off the middle
            const double half = 0.17 * s.view.y;
            all.push_back({(s.view.x - sidebar) / 2 - half, 0.42 * s.view.y - half, 2 * half, 2 * half});
            all.push_back(scale_bar());
        }
        if (s.outboard) {
            const double most = (s.phone ? 0.25 : 0.35) * ui.w;
            all.push_back({s.outboard > 0 ? ui.right() - most : ui.x, ui.y, most, ui.h});
        }
        return all;
    }

    // At the edge of the view, rather smaller than further in. Without room they aren't there.
    HudPlace out_of_the_way(dvec2 need) const
    {
        const bool aims = s.phone && s.sight_to > 0;  // through the glasses: there the view has it all
        if (need.x <= 0 || aims) return {};
        const std::vector<Rect> full = kept_free();
        const bool to_right = s.outboard ? s.outboard < 0 : s.open != View::none;
        const Rect room{ui.x + HudPlan::MARGIN, ui.y + 56, ui.w - 2 * HudPlan::MARGIN - sidebar,
            ui.h - 56 - HudPlan::FOOT - 32};
        HudPlace best;
        double least = 1e9;
        const auto look = [&](double x, double y, double scale) {
            const Rect r{x, y, need.x * scale, need.y * scale};
            const double in = to_right ? room.right() - r.right() : x - room.x,
                         cost = in + 500 * (1 - scale) + 0.1 * (y - room.y);
            constexpr double TOUCHES = 0.1;
            if (cost >= least || r.x < room.x - TOUCHES || r.right() > room.right() + TOUCHES
                || r.y < room.y - TOUCHES || r.bottom() > room.bottom() + TOUCHES)
                return;
            const Rect inner = r.grown(-TOUCHES);
            if (std::ranges::any_of(full, [&](const Rect& f) { return f.meets(inner); })) return;
            least = cost;
            best = {{x, y, need.x, need.y}, scale, {0, 0}, true};
        };
        for (double scale : {1., 0.85, 0.7, 0.62}) {
            if (s.phone && scale < 1) break;  // a thumb must hit the keys
            const double w = need.x * scale, h = need.y * scale;
            std::vector<double> across{room.x, room.right() - w}, down{room.y, room.bottom() - h};
            for (const Rect& f : full) {
                across.push_back(f.right()), across.push_back(f.x - w);
                down.push_back(f.bottom()), down.push_back(f.y - h);
            }
            for (double x : across)
                for (double y : down) look(x, y, scale);
        }
        return best;
    }

    // Below the conning strip, beside whatever else stands there.
    Rect wing_room() const
    {
        double left = ui.x + HudPlan::MARGIN, right = ui.right() - HudPlan::MARGIN - sidebar;
        const double top = p[conning].shown ? p[conning].home.bottom() + 6 : ui.y + 56;
        double bottom = p[helm].drawn().y - HANDLE;
        // Six rows fit above the telegraph, or they stand beside it.
        const Rect lever = p[telegraph].drawn();
        const bool over = lever.y - top - 40 >= 6 * 38;
        if (over)
            bottom = std::min(bottom, lever.y - 6);
        else if (!s.is_folded(telegraph))
            right = std::min(right, lever.x - HANDLE);
        constexpr HudPanel others[] = {HudPanel::radar, radar_keys, left_column, readouts};
        const auto beside = [&](const Rect& r) { return r.y < top + 40 && r.bottom() > top; };
        for (HudPanel other : others) {
            const Rect r = p[other].drawn();
            if (!p[other].shown || !beside(r)) continue;
            if (other == HudPanel::radar || other == radar_keys || r.centre().x < ui.centre().x)
                left = std::max(left, r.right() + 6);
            else
                right = std::min(right, r.x - 6);
        }
        constexpr double ENOUGH = 400;  // for all keys in a row
        for (HudPanel other : others) {
            const Rect r = p[other].drawn();
            const bool below = r.y >= top + 40 && r.right() > left && r.x < right;
            if (!p[other].shown || !below) continue;
            if (right - r.right() > ENOUGH)
                left = r.right() + 6;
            else
                bottom = std::min(bottom, r.y - 6);
        }
        return {left, top, std::max(0., right - left), std::max(0., bottom - top)};
    }

    // Rather without the keys of orders than without tugs and lines
    void gear_boards()
    {
        const dvec2 need = s.need(right_column);
        p[right_column] = out_of_the_way(need);
        if (p[right_column].shown || need.x <= 0) return;
        const bool written = std::exchange(p[orders].shown, false),
                   spoken = std::exchange(p[mic].shown, false);
        p[right_column] = out_of_the_way(need);
        const auto free = [&](HudPanel key) {
            return !p[right_column].shown || !p[key].home.meets(p[right_column].drawn());
        };
        p[orders].shown = written && free(orders), p[mic].shown = spoken && free(mic);
    }

    // The boards stand beside its keys, and a log of bearings only where they leave room.
    void wing()
    {
        const Rect room = wing_room();
        const dvec2 keys = s.need(wing_keys), log = s.need(wing_log);
        p[wing_keys] = {{room.right() - keys.x, room.y, keys.x, keys.y}, 1, {keys.x, 0}, keys.x > 0};
        gear_boards();
        p[wing_log] = {{room.right() - log.x, room.y + keys.y + 3, log.x, log.y}, 1, {log.x, 0}, log.x > 0};
        if (p[right_column].shown && p[wing_log].drawn().meets(p[right_column].drawn()))
            p[wing_log].shown = false;

        const dvec2 sights = s.need(sight_log);
        double x = ui.x + HudPlan::MARGIN;
        for (HudPanel beside : {left_column, readouts})
            if (p[beside].shown) x = std::max(x, p[beside].drawn().right() + 6);
        const Rect at{x, ui.y + 62, sights.x, sights.y};
        bool fits = sights.x > 0;
        for (HudPanel other : {conning, wing_keys, wing_log, right_column})
            fits = fits && !(p[other].shown && p[other].drawn().meets(at));
        p[sight_log] = {at, 1, {0, 0}, fits};
    }

    // What comes and goes in the middle: as high as there is room, smaller when there is none.
    void messages()
    {
        // Beside radar and chart one that has no other room takes that of the boards.
        const auto put = [&](HudPanel id, double top) {
            const dvec2 need = s.need(id);
            if (s.open != View::none && need.x > 0 && p[right_column].shown && !free_place(need, top))
                p[right_column].shown = false;
            p[id] = squeezed_in(need, top);
        };
        put(close_quarters, 78), put(radar_alarm, 92);
        put_emergency();
        on_the_corner(order_keys), on_the_corner(order_row);
        if (s.need(vhf).x > 0) in_hand(vhf, 0.42);
        // It can wait for who is at keys of his own.
        const bool busy = p[order_keys].shown || p[order_row].shown || p[vhf].shown
            || (p[emergency].shown && emergency_open());
        if (!busy)
            put(toast, 58);
        else if (s.need(toast).x > 0)
            p[toast] = free_place(s.need(toast), 58).value_or(HudPlace{});
        const double above = std::max(p[wing_keys].home.bottom() + HANDLE - ui.y, 0.3 * ui.h);
        // What is aimed at stays free: on a low screen a long message stands beside the glasses.
        if (s.sight_to > 0) aimed_at = Rect{ui.centre().x - 20, s.view.y / 2 - 20, 40, 40};
        const dvec2 note = s.need(wing_note);
        p[wing_note] = squeezed_in(note, s.sight_to > 0 ? s.sight_to + 4 - ui.y : above);
        if (aimed_at && note.x > 0 && p[wing_note].drawn().meets(*aimed_at)) {
            const Rect log = p[sight_log].home;
            const Rect beside{log.x, p[sight_log].shown ? log.bottom() + 6 : log.y, note.x, note.y};
            const HudPlace over = std::exchange(p[wing_note], {});
            const bool free
                = std::ranges::none_of(occupied(), [&](const Rect& r) { return r.meets(beside); });
            p[wing_note] = free ? HudPlace{beside, 1, {0, 0}, true} : over;
        }
        if (p[wing_note].shown && p[wing_note].drawn().meets(p[wing_log].drawn())) p[wing_log].shown = false;
    }

    // Folded it is a message, on the chart a low one: a man overboard is looked for there. Open, it has keys.
    bool emergency_open() const { return s.need(emergency).y > 60 * k; }

    void put_emergency()
    {
        const dvec2 need = s.need(emergency);
        if (need.x <= 0) return;
        if (!emergency_open())
            p[emergency] = chart ? over_chart(need) : squeezed_in(need, 54);
        else if (const auto at = chart ? std::nullopt : free_place(need, 54, 1))
            p[emergency] = *at;
        else
            in_hand(emergency, chart ? 1 : 0);
    }

    HudPlace over_chart(dvec2 need) const
    {
        double foot = s.is_folded(helm) ? ui.bottom() - HudPlan::FOOT - 30 : p[helm].drawn().y - HANDLE;
        if (p[mic].shown) foot = std::min(foot, p[mic].home.y - 4);
        const double x = ui.centre().x - sidebar / 2 - need.x * small / 2;
        return {{std::max(x, ui.x + HudPlan::MARGIN), foot - need.y * small, need.x, need.y}, small, {0, 0},
            true};
    }

    // On the wheel's corners: the key of the written orders, and that of the spoken ones
    void helm_orders()
    {
        const Rect wheel = p[helm].drawn();
        const dvec2 key = s.need(orders), speak = s.need(mic);
        const bool here = p[helm].shown && !s.is_folded(helm) && s.sight_to <= 0;
        p[orders] = {{wheel.x + 2, wheel.y - 2 - key.y, key.x, key.y}, 1, {0, 0},
            here && s.open == View::none && key.x > 0};
        const double beside = wheel.centre().x + 24;  // the helm's handle
        p[mic] = {{std::max(beside, wheel.right() - 2 - speak.x), wheel.y - 2 - speak.y, speak.x, speak.y}, 1,
            {0, 0}, here && speak.x > 0};
    }

    // Above them, as large as the other controls if the boards leave the room; the larger it is, the more of
    // those are in the way. Rather smaller than far from the wheel, but never too small for a finger.
    void on_the_corner(HudPanel id)
    {
        const dvec2 need = s.need(id);
        if (need.x <= 0 || !p[helm].shown || s.is_folded(helm)) return;
        const double foot = p[helm].drawn().y - 8 - std::max(s.need(orders).y, s.need(mic).y),
                     middle = p[helm].drawn().centre().x;
        const auto within = [&](const Rect& room, double size) {
            const double w = need.x * size, most = std::max(room.x, room.right() - w);
            return HudPlace{{std::clamp(middle - w / 2, room.x, most), foot - need.y * size, need.x, need.y},
                size, {0, 0}, true};
        };
        double best = 0;
        for (double size = k; size >= LEAST; size -= 0.04) {
            const Rect room = beside_boards(foot - need.y * size, foot);
            if (room.w < need.x * size || room.y > foot - need.y * size) continue;
            const HudPlace at = within(room, size);
            const double good = size - std::abs(at.drawn().centre().x - middle) / 400;
            if (good > best) best = good, p[id] = at;
        }
        if (best > 0) return;
        // Without room it has that of the boards, and an alarm stands where it still can.
        const Rect room = HudRoom::middle();
        const double size = std::min(room.w / need.x, (foot - ui.y - 54) / need.y);
        p[id] = within(room, std::clamp(size, LEAST, 1.));
        make_way(id);
        if (!p[emergency].shown || !p[emergency].drawn().meets(p[id].drawn())) return;
        if (emergency_open())
            p[id].shown = false;
        else {
            p[emergency].shown = false;
            p[emergency] = free_place(s.need(emergency), 54).value_or(HudPlace{});
        }
    }

    // Over the helm, clear of everything; higher, lower, narrower or aside where that is full.
    void words()
    {
        if (s.plates[0].x <= 0) return;
        constexpr double REACH = 240, STEP = 4;
        const std::vector<Rect> full = occupied();
        const double lowest = ui.bottom() - HudPlan::FOOT - 34;  // over the handles of what is folded
        double foot = lowest;
        if (p[helm].shown && !s.is_folded(helm)) foot = p[helm].drawn().y - 6;
        for (HudPanel other : {orders, mic, order_keys, order_row})
            if (p[other].shown) foot = std::min(foot, p[other].drawn().y - 6);
        const double middle = ui.centre().x - sidebar / 2;
        double best = 1e9;
        for (const dvec2 size : s.plates) {
            if (size.x <= 0) continue;
            const double slim = 0.6 * (s.plates[0].x - size.x);
            const auto look = [&](double y) {
                const double cost = slim + std::abs(y + size.y - foot);
                if (cost >= best || y < ui.y + 6 || y + size.y > lowest) return;
                const auto x = free_x(full, y, size, middle);
                if (!x) return;
                const double all = cost + 0.3 * std::abs(*x + size.x / 2 - middle);
                if (all >= best) return;
                best = all;
                p[subtitle] = {{*x, y, size.x, size.y}, 1, {0, 0}, true};
            };
            for (double d = 0; d <= REACH && d + slim < best; d += STEP)
                look(foot - size.y - d), look(foot - size.y + d);
        }
    }

    HudPlan made()
    {
        ui = {s.inset.left, s.inset.top, s.view.x - s.inset.left - s.inset.right,
            s.view.y - s.inset.top - s.inset.bottom};
        p.ui = ui;
        top_row(), controls(), left_side(), boards(), helm_orders(), wing(), messages(), words();
        return p;
    }
};

}

bool hud_for_phone(bool phone, dvec2 view)
{
    return phone || view.y < 560 || view.x < 1080;
}

HudPlan plan(const HudState& s)
{
    return Planner(s).made();
}

double signals_room(const HudState& s)
{
    const HudPlan p = plan(s);
    return p[helm].drawn().x - p.ui.x - HudPlan::MARGIN - 34;  // for the handles of both
}

Rect wing_room(const HudState& s)
{
    Planner planner(s);
    planner.made();
    return planner.wing_room();
}
