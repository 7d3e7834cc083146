#include "scenes/instruments/ecdis_view.h"
#include <fmt/format.h>

HudKey& EcdisKeys::key(std::string text)
{
    HudKey& k = make<HudKey>(std::move(text), dvec2(64, 30), 12);
    k.place({double(children().size() - 1) * 68, 0, 64, 30});
    return k;
}

EcdisKeys::EcdisKeys(EcdisView& v)
    : view(v)
    , shorter(key("RANGE −"))
    , longer(key("RANGE +"))
    , north(key("N-UP"))
    , vector(key("VEC 6"))
    , add(key("ADD WP"))
    , fresh(key("NEW RTE"))
{
    hand = Hand::pass;
    auto on = [&](HudKey& k, auto call) { connections.push_back(k.tapped.connect(call)); };
    on(shorter, [this] { view.zoom(-1); });
    on(longer, [this] { view.zoom(1); });
    on(north, [this] { view.north_up = !view.north_up; });
    on(vector, [this] { view.next_vector(); });
    on(add, [this] { view.edit_route = !view.edit_route; });
    on(fresh, [this] { view.edit_route = true, new_route(); });
}

void EcdisKeys::set_day_night(TimeOfDay m)
{
    for (HudKey* k : {&shorter, &longer, &north, &vector, &add, &fresh}) k->set_day_night(m);
}

void EcdisKeys::tick(double)
{
    north.text = view.north_up ? "N-UP" : "C-UP";
    vector.text = fmt::format("VEC {}", view.vector_min);
    add.lit = view.edit_route;
}
