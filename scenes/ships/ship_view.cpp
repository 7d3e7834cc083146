#include "scenes/ships/ship_view.h"
#include "base/sim_math.h"
#include "engine/scene/shapes.h"
#include "scenes/ships/roles.h"
#include "scenes/ships/wheelhouse/room.h"
#include <utility>

ShipView::ShipView(Node& parent, std::shared_ptr<const ShipTemplate> s)
    : node(parent.add("Ship"))
    , signals(node)
    , ship(std::move(s))
    , body(node.add("Body"))
    , near(body.add("Near"))
    , far(body.add("Far"))
{
    fill(near, ship->near);
    fill(far, ship->far);
    show_far(false);
    trim_sails(60);
}

ShipView::~ShipView()
{
    node.parent()->take(node);
}

void ShipView::fill(Node& to, const ShipModel& m)
{
    for (const ShipPart& p : m.parts) {
        Node& n = to.add("Part", p.mesh);
        n.pose = p.pivot, n.instances = p.instances, n.material = p.material;
        n.range.end = p.range, n.casts_shadow = p.shadow;
    }
}

void ShipView::place(const Pose& pose, double by)
{
    scale = by;
    node.pose = pose;
    body.pose.basis = glm::dmat3(scale);
}

LightRef ShipView::light_ref() const
{
    return scaled(ship->near.lights, scale);
}

void ShipView::burn(LocalLight::Use use, double share)
{
    if (std::exchange(burning[use], float(share)) == float(share)) return;
    body.lights.clear();
    for (const LocalLight& l : ship->near.lamps)
        if (const float lit = burning[l.use]; lit > 0) body.lights.emplace_back(l.light).energy *= lit;
}

void ShipView::work_lights(const Camera* eye)
{
    if (!ship->near.tow || (!eye && !work)) return;
    if (!work) work = &body.add("WorkLights");
    work->lamps.clear();
    burn(LocalLight::Use::deck, eye != nullptr);
    if (!eye) return;
    double size = 0.0048 * std::tan(eye->fov * SimMath::DEG / 2) / std::tan(30 * SimMath::DEG);
    for (const glm::dvec3& at : ship->near.tow->work_lights)
        work->lamps.push_back({.position = at, .color = {1, 0.86f, 0.62f}, .size = float(size)});
}

void ShipView::show_far(bool on)
{
    shows_far = on && !ship->far.parts.empty();
    near.visible = !shows_far, far.visible = shows_far;
}

static bool is_gear(const ShipPart& p)
{
    return p.id == PartId::gear || p.id == PartId::crew;
}

// m from the conn beyond which the part's light mesh will do on a small picture.
static double enough(PartId id)
{
    return id == PartId::fittings ? 0 : id == PartId::room || id == PartId::trim ? 12 : 40;
}

void ShipView::lighten(bool on)
{
    if (on == lightened) return;
    lightened = on;
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        if (const ShipPart& p = ship->near.parts[i]; p.light && !is_gear(p))
            near.children()[i]->mesh = on ? p.light : p.mesh;
}

void ShipView::choose_model(const Camera& c, int picture_height, double metres, double light)
{
    double pixel = 2 * std::tan(c.fov * SimMath::DEG / 2) / picture_height
        * glm::distance(c.pose.position, node.pose.position);
    show_far(metres > 0 && pixel > metres * (shows_far ? 0.92 : 1.08));
    lighten(light > 0 && pixel > light * (lightened ? 0.92 : 1.08));
}

void ShipView::stretch_ranges(double by)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        near.children()[i]->range.end = ship->near.parts[i].range * float(by);
}

// Each switch goes back only when well within its bound, so nothing flickers.
void ShipView::choose_gear(const Camera& c, const GearSight& s)
{
    const Pose back = inverse(node.pose);
    const glm::dvec3 p = back * c.pose.position,
                     eye = ship->near.bridge ? ship->near.bridge->eye : glm::dvec3(0);
    const HullForm& h = ship->near.hull;
    const double zoom = std::clamp(std::tan(c.fov * SimMath::DEG / 2) / 0.6, 0.075, 1.8);
    const double away = zoom
        * glm::length(glm::max(
            glm::dvec3(std::abs(p.x) - h.B / 2, p.y - eye.y, std::abs(p.z) - h.L / 2), glm::dvec3(0)));
    const double range = zoom * glm::distance(p, eye);
    const bool light
        = away > s.metres * (light_gear ? 0.88 : 1.12) || (s.eased && c.fov > (light_gear ? 31 : 37));
    const bool none = s.end > 0 && away > s.end * (no_gear ? 0.92 : 1.08);
    const bool small = s.eased && s.end > 0;  // on a small picture what is fine is told from her decks alone
    const bool outside = range > (small ? s.end / 2 : 120) * (no_room ? 0.9 : 1.1);
    for (size_t i = 0; i < ship->near.parts.size(); ++i) {
        const ShipPart& part = ship->near.parts[i];
        if (!part.light || is_gear(part)) continue;
        MeshPtr& shown = near.children()[i]->mesh;
        const bool will_do = range >= enough(part.id) * (shown == part.light ? 0.9 : 1.1);
        shown = s.small && light && will_do ? part.light : part.mesh;
    }
    if (light == light_gear && none == no_gear && outside == no_room) return;
    light_gear = light, no_gear = none, no_room = outside;
    for (size_t i = 0; i < ship->near.parts.size(); ++i) {
        const ShipPart& part = ship->near.parts[i];
        Node& n = *near.children()[i];
        if (is_gear(part)) {
            n.mesh = light && part.light ? part.light : part.mesh;
            n.visible = !none && n.mesh->triangles > 0 && (part.id != PartId::crew || on_deck);
        } else if (part.id == PartId::fine) {
            n.visible = !outside || !small;
        } else if (part.id == PartId::room || part.id == PartId::trim || part.id == PartId::wheel
            || part.id == PartId::lever) {
            n.visible = !outside;
        }
    }
}

void ShipView::call_on_deck(bool men)
{
    if (men == on_deck) return;
    on_deck = men;
    if (Node* n = part(PartId::crew)) n->visible = men && !no_gear;
}

void ShipView::paint(const MaterialPtr& all, const MaterialPtr& lines)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i) {
        const PartId id = ship->near.parts[i].id;
        near.children()[i]->material = id == PartId::lines || id == PartId::poles ? lines : all;
    }
}

void ShipView::seen_from(Aboard place)
{
    for (auto& part : near.children()) part->seen_from = uint8_t(place);
}

void ShipView::stands_before(Before what, const ShipLooks& looks)
{
    if (what == before) return;
    before = what;
    if (!large && ship->near.bridge) {
        large = &body.add("Large", looks.room->large);
        large->pose = ship->near.bridge->room;
        large->hides_much = large->only_shadow = true, large->casts_shadow = false;
    }
    if (large) large->visible = what == Before::room;
    for (PartId id : {PartId::structure, PartId::fittings})
        if (Node* n = part(id)) n->hides_much = what == Before::steel;
}

Node* ShipView::part(PartId id, int nth)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        if (ship->near.parts[i].id == id && nth-- == 0) return near.children()[i].get();
    return nullptr;
}

void ShipView::turn(PartId id, const glm::dmat3& by)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        if (ship->near.parts[i].id == id)
            near.children()[i]->pose.basis = ship->near.parts[i].pivot.basis * by;
}

// Close-hauled to running. With the wind right astern or ahead they stay where they are.
void ShipView::trim_sails(double wind)
{
    const double off = std::abs(wind);
    if (off > 8 && off < 170) lee = wind > 0 ? -1 : 1;
    const glm::dmat3 out = turn_y(lee * std::clamp(0.53 * off - 10, 4., 80.) * SimMath::DEG);
    for (auto [shown, model] : {std::pair(&near, &ship->near), {&far, &ship->far}}) {
        bool port = false;
        for (size_t i = 0; i < model->parts.size(); ++i) {
            if (model->parts[i].id != PartId::sails) continue;
            Node& sail = *shown->children()[i];
            port = !port, sail.visible = port == (lee < 0);
            sail.pose.basis = model->parts[i].pivot.basis * out;
        }
    }
}

Node& ShipView::show(const ScreenPlace& place, MaterialPtr page)
{
    static const MeshPtr face = [] {
        MeshData d;
        add_card(d.surface(), 1, 1);
        return mesh(std::move(d));
    }();
    Node& n = body.add("Page", face);
    n.pose = place.pose * Pose{glm::dmat3(1), {0, 0, 0.001}};
    n.pose.basis[0] *= place.size.x, n.pose.basis[1] *= place.size.y;
    n.material = std::move(page);
    n.range.end = 45, n.casts_shadow = false;
    return n;
}
