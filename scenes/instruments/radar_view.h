#pragma once
#include "engine/ui/control.h"
#include "scenes/instruments/page.h"
#include "scenes/kit/ui_widgets.h"

// The main radar's page, large over the bridge's windows. It is drawn at its own size, not the wheelhouse's.
class RadarView : public Control {
public:
    std::function<void(Canvas&)> page;  // draws it, in the page's units
    int tap_mode = 0;                   // what a tap would mean: see ScreenTap
    Signal<dvec2> tapped;               // where on the page

    double unit() const { return 1 / on_view().x.x; }  // one of the view, in the page's
    void forget_tap() { tap.reset(); }
    dvec2 shown_at(dvec2 on_page) const { return on_view()(on_page); }

    bool event(const Event&) override;
    void draw(Canvas&) override;

private:
    Affine on_view() const;  // the page keeps its shape and stands in the middle

    ScreenTap tap;
};
