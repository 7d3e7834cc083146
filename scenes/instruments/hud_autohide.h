#pragma once
#include "base/signal.h"
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"
#include <deque>

// Why the panels must stay, as the world sees it.
struct HudBusyState {
    struct Orders {
        Telegraph telegraph{};
        HelmMode helm{};
        int rudder = 0, course = 0;  // degrees
        bool operator==(const Orders&) const = default;
    } orders;
    double rot = 0, rudder = 0;  // degrees a minute, degrees
    bool pilotage = false, alarm = false, emergency = false, warning = false;
};

// Folds the bridge's panels away: by hand, with a handle beside each, and the lesser ones also by itself when
// nothing has happened for a while. Homes come from the plan; this only adds slide and fade.
class HudAutoHide {
public:
    static constexpr double IDLE_SEC = 20;
    static constexpr double ORDER_HOLD = 60;  // s that panels stay after an order

    explicit HudAutoHide(Control& host);

    void add(HudPanel, Control&);

    void step(double dt, const HudBusyState&);
    void apply(const HudPlan&);

    void toggle(HudPanel);             // by its handle
    void fold(HudPanel, bool folded);  // at once
    void wake();                       // a key: what has faded is there again
    void touched() { idle = 0; }       // a finger only keeps what shows
    void set_enabled(bool);
    void set_day_night(TimeOfDay);

    bool is_folded(HudPanel) const;
    bool is_hidden(HudPanel) const;  // folded or faded
    bool resting() const { return std::ranges::any_of(items, &Item::faded); }
    std::bitset<HUD_PANELS> folded() const;
    Rect handle(HudPanel) const;  // on the view
    // That show, added to what else one must keep clear of
    std::vector<Rect> handles(std::vector<Rect> others = {}) const;

    bool blocked = false;     // no exercise in play, or something covers the HUD
    std::string_view why;     // the last reason for keeping the panels; empty: none
    Signal<> toolbar_wanted;  // there is work: the toolbar's own time starts afresh

    static std::string_view manoeuvring(const HudBusyState&, double since_order);

private:
    class Handle;
    enum class Side { right, down };  // where a panel slides to
    struct Item {
        HudPanel id;
        Control* panel;
        Side side;
        Grip grip;
        bool primary;  // never fades by itself
        Handle* handle;
        double slide = 0, fade = 0;  // 0 to 1
        bool collapsed = false, faded = false;

        bool hidden() const { return collapsed || faded; }
    };
    Item* find(HudPanel);
    const Item* find(HudPanel p) const { return const_cast<HudAutoHide*>(this)->find(p); }
    void show(Item&);
    void place_handle(const Item&, const HudPlace&) const;

    Control& host;
    std::deque<Item> items;
    std::vector<Connection> taps;
    bool enabled = true;
    double idle = 0, since_order = INFINITY;  // s
    std::optional<HudBusyState::Orders> orders;
};
