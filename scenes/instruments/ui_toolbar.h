#pragma once
#include "base/signal.h"
#include "scenes/kit/ui_widgets.h"

enum class ToolKey { bridge, wing, orbit, bino, clear, tod, scenario, radar, ecdis, speed, pause, menu };
constexpr int TOOL_KEYS = 12;

// What the keys show
struct ToolbarState {
    ToolKey view = ToolKey::bridge;  // bridge, wing or orbit
    bool bino = false, radar = false, ecdis = false, scenario = false, menu = false;
    enum class Clear { clear, focus, back } clear = Clear::clear;
    bool cleared = false;  // the layout CLEAR is on, or the open view has all the room
    TimeOfDay tod = TimeOfDay::day;
    double speed = 1;
    bool paused = false;
    bool operator==(const ToolbarState&) const = default;
};

// The row of keys at the top. Slides away when told to, or after a time without input, and leaves a tab.
class PremiumToolbar : public UIWidgets {
public:
    PremiumToolbar();

    Signal<ToolKey> action;

    void show(const ToolbarState&);
    void show_bar();
    void hide_bar() { want_hidden = true; }
    void hold() { idle = 0; }  // doesn't bring it back
    bool is_hidden() const { return away > 0.5; }
    double slide() const { return away; }  // 0 shown to 1 gone

    double auto_hide_sec = 0;  // 0: never by itself

    Rect key_rect(ToolKey) const;  // within the bar
    Rect tab_rect() const;

    void cancel_pointer() override;
    void tick(double dt) override;
    bool hit(dvec2) const override;

protected:
    void paint(const Dial&) override;
    void press(dvec2) override;
    void release(dvec2) override;

private:
    enum Part { nothing = -1, tab = -2, brand = -3 };  // or a key's index

    double s() const { return size().y / 46; }
    int part_at(dvec2) const;
    bool lit(ToolKey) const;
    std::string label(ToolKey) const;
    void paint_brand(const Dial&) const;
    void paint_key(const Dial&, ToolKey) const;

    ToolbarState state;
    double idle = 0;  // s
    double away = 0;
    bool want_hidden = false;
    int down = nothing;
};

// The signs on the keys, drawn within r of the centre.
void draw_tool_icon(const Dial&, ToolKey, const ToolbarState&, dvec2 centre, double r, Color);
