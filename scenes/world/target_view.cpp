#include "scenes/world/target_view.h"
#include "scenes/world/target_gear.h"
#include "sim/colreg_lights.h"
#include <cstdlib>

using namespace SimMath;
using glm::dvec3;

Pose afloat(const HullRecord& h, const ShipPose& p)
{
    return {turn_x(p.pitch + h.trim_angle()) * turn_z(-p.roll), {0, p.heave + h.rise, 0}};
}

dvec3 in_scene(dvec2 nm)
{
    return {nm.x * NM, 0, -nm.y * NM};
}

static Pose on_course(double heading, dvec3 at)
{
    return {turn_y(-heading * DEG), at};
}

TargetView::TargetView(Node& parent, Shelf& shelf, const Simulation& sim, size_t i)
    : index(i)
{
    const Vessel& v = sim.ships[i + 1];
    const TargetRecord& t = sim.targets[i];
    if (t.tow) rig_tow(parent, shelf.looks, *t.tow);
    auto built = shelf.ship(v.ship_type, v.length_m, t.seed);
    if (!built) return;
    ship = std::make_unique<ShipView>(parent, built);
    double scale = v.length_m / built->near.hull.L;
    ship->place({}, scale);

    LightOptions options = t.show;
    options.making_way &= v.nav_status != NavStatus::anchored;
    options.tow_len = v.tow_len;
    LightPlan plan = ColregLights::plan(ship->light_ref(), v.nav_status, options);
    ship->signals.show(shelf.looks, plan);
    if (plan.deck_lights || v.nav_status == NavStatus::moored) deck_lights(v.ship_type);

    auto hang = [&](MeshData data) {
        Node& n = ship->node.add("Gear", mesh(std::move(data)));
        n.range.end = 2500, n.casts_shadow = false;
    };
    if (v.nav_status == NavStatus::anchored || v.nav_status == NavStatus::aground || options.at_anchor)
        hang(anchor_cable(ship->model(), scale, shelf.looks.line));
    berthed = std::holds_alternative<BerthedPart>(t.part);
    const PortWorld* port = sim.port();
    if (!berthed || !port || !v.id.starts_with("BR")) return;
    auto berths = berth_list(port->data, port->id);
    size_t n = size_t(std::atoi(v.id.c_str() + 2)) - 1;
    if (n < berths.size())
        hang(mooring_ropes(ship->model(), scale, berths[n],
            on_course(v.hdg, in_scene(v.pos())) * afloat(v.hull(), {}), *port, shelf.looks.line));
}

TargetView::~TargetView()
{
    if (barge) barge->node.parent()->take(barge->node);
}

// In two rows along her deck, between the boxes of a container ship and her rails.
void TargetView::deck_lights(ShipType type)
{
    LightRef r = ship->light_ref();
    const double out = type == ShipType::container ? 0.485 : 0.3, up = type == ShipType::container ? 2.4 : 4;
    int n = std::clamp(int(r.L / 45), 2, 6);
    for (int k = 0; k < n; ++k)
        lamps.push_back({(k % 2 ? out : -out) * r.B, r.deck_y + up, -0.38 * r.L + k * 0.72 * r.L / (n - 1)});
    deck = &ship->node.add("DeckLights");
}

void TargetView::place(const Simulation& sim, const ShipPose& p)
{
    const HullRecord& h = sim.ships[index + 1].hull();
    heading = p.hdg;
    if (ship) ship->place(on_course(p.hdg, in_scene(p.pos)) * afloat(h, p), h.L / ship->model().hull.L);
    if (barge) place_tow(sim, p);
}

void TargetView::show_lights(const ShipLooks&, TimeOfDay tod, bool on)
{
    burning = on;
    if (barge) barge->lights->hang_shapes(tod != TimeOfDay::night);
    if (barge && !on) barge->lights->douse();
    if (!ship) return;
    ship->signals.hang_shapes(tod != TimeOfDay::night);
    ship->burn(LocalLight::Use::house, tod == TimeOfDay::night);
    ship->burn(LocalLight::Use::spill, on);
    ship->burn(LocalLight::Use::deck, on && deck);
    if (on) return;
    ship->signals.douse();
    if (deck) deck->lamps.clear();
}

void TargetView::look_from(const Camera& c, int picture_height, double far_pixel, double vis, TimeOfDay tod)
{
    if (ship) ship->choose_model(c, picture_height, far_pixel);
    if (!burning) return;
    if (ship) ship->signals.update(ship->node.pose, heading, c, vis, tod);
    if (deck) turn_deck_lights(c, vis, tod);
    if (barge) barge->lights->update(barge->node.pose, barge->heading, c, vis, tod);
}

// They count as lights of 2.5 miles.
void TargetView::turn_deck_lights(const Camera& c, double vis, TimeOfDay tod)
{
    deck->lamps.clear();
    double away = glm::distance(c.pose.position, ship->node.pose.position) / NM;
    double b = NavLights::brightness(NavLights::seen(2.5, away, vis, tod));
    if (b <= 0) return;
    double same = std::tan(c.fov * DEG / 2) / std::tan(30 * DEG), zoom = std::clamp(1 - c.fov / 60, 0.0, 1.0);
    for (const dvec3& at : lamps)
        deck->lamps.push_back({.position = at,
            .color = LinearColor{1, 0.57f, 0.21f} * 1.2f,
            .opacity = float(b),
            .size = float(0.0054 * same * (0.6 + 0.4 * b) * (1 + zoom))});
}

void TargetView::rig_tow(Node& parent, const ShipLooks& looks, const Tow& tow)
{
    auto paint = std::make_shared<Material>();
    paint->roughness = 0.9f;
    Node& node = parent.add("Barge", mesh(towed_barge(tow, paint)));

    barge.emplace(Barge{node, std::make_unique<ShipSignals>(node),
        std::make_unique<Ropes>(parent, looks.line,
            Ropes::Kind{.parts = 12, .radius = 0.09, .color = {0.1f, 0.1f, 0.1f}, .range = 3000})});
    barge->lights->show(looks, barge_lights(tow));
}

void TargetView::place_tow(const Simulation& sim, const ShipPose& p)
{
    const Tow& t = *sim.targets[index].tow;
    const Vessel& tug = sim.ships[index + 1];
    double now = sim.time() + sim.left, bridle = t.L / 2 + 6;
    barge->heading = t.hdg + 4 * std::sin(2 * PI * now / 70 + t.phase) * (t.taut ? 1 : 0.3);
    dvec2 apex = t.c + t.vel * sim.left + vec_from_course(t.hdg, bridle);
    dvec2 at = apex - vec_from_course(barge->heading, bridle);
    double up = sim.sea ? 0.8 * sim.sea->height(at.x, -at.y, now) : 0;
    barge->node.pose = on_course(barge->heading, {at.x, up, -at.y});
    barge->node.pose.basis *= turn_z(0.01 * std::sin(0.7 * now + t.phase));

    dvec2 stern = Tow::towing_point(tug) + (p.pos - tug.pos()) * NM;
    dvec3 from{stern.x, 2.4 + p.heave, -stern.y}, to{apex.x, 2.2 + up, -apex.y};
    barge->wire->begin(from);
    barge->wire->hang(0, from, to, t.sag);
    barge->wire->done();
}
