#pragma once
#include "scenes/instruments/hud_key.h"
#include "sim/crew/helm_order.h"
#include <functional>
#include <map>

// Every helm and engine order as a key, on three pages: what a press says is repeated and carried out like a
// spoken order. In its own design units; the HUD's plan scales it.
class OrderPanel : public UIWidgets {
public:
    enum class Page { helm, more, engine };

    OrderPanel();

    std::function<void(const HelmOrder&)> order;
    std::function<void()> close;
    bool pinned = false;  // stays open after an order

    void open(double heading);  // the course to steer begins there
    void show(const std::string& wheel_key, Telegraph, double rudder, double ordered);
    void turn_to(Page);
    void set_day_night(TimeOfDay) override;
    dvec2 needs() const;

protected:
    void paint(const Dial&) override;

private:
    struct Key {
        HudKey* key;
        int page;  // -1: on all
    };
    std::vector<Key> keys;
    std::map<std::string, HudKey*> by_name;
    std::vector<Connection> taps;
    Page page = Page::helm;
    int course = 0;
    std::string rudder_text;

    HudKey& add(int on, const std::string& name, const std::string& text, Rect at, Color ink, double size,
        std::function<void()> act);
    void give(const HelmOrder&);
    void set_course(int);
};
