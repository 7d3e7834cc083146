#include "scenes/world/hud.h"
#include "engine/ui/ui.h"

static Control& whole(Control& layer)
{
    Control& c = layer.make<Control>();
    c.name = "hud", c.hand = Control::Hand::pass;
    c.cover();
    return c;
}

Hud::Hud(Control& layer, World& w)
    : root(whole(layer))
    , telegraph(root.make<TelegraphDial>())
    , helm(root.make<HelmControl>())
    , world(w)
{
    Simulation& sim = w.sim;
    auto on = [&](auto& signal, auto call) { connections.push_back(signal.connect(call)); };
    on(helm.rudder_ordered, [&sim](double degrees) { sim.order(RudderOrder{degrees}); });
    on(helm.course_set, [&sim](double degrees) { sim.order(CourseOrder{degrees}); });
    on(helm.mode_changed, [&sim](HelmMode m) {
        if (m == HelmMode::hand)
            sim.order(RudderOrder{0});
        else
            sim.order(CourseOrder{std::round(sim.own().hdg)});
    });
    on(telegraph.order_changed, [&sim](Telegraph to) { sim.order(TelegraphOrder{to}); });
    on(telegraph.programme_cancel, [&sim] { sim.order(CancelProgramme{}); });
    on(sim.loaded, [this] { telegraph.reset(world.sim.own().telegraph); });
    telegraph.reset(sim.own().telegraph);
}

void Hud::update()
{
    const Readings now = world.sim.readings();
    telegraph.show(now);
    helm.show(now);

    state.view = root.size();
    state.phone = hud_for_phone(false, state.view);
    places = plan(state);
    place(HudPanel::telegraph, telegraph);
    place(HudPanel::helm, helm);
}

void Hud::place(HudPanel p, Control& c)
{
    const HudPlace& at = places[p];
    c.place(at.home);
    c.scale = at.scale, c.pivot = at.pivot, c.visible = at.shown;
}
