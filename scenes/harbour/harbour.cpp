#include "scenes/harbour/harbour.h"
#include "base/job.h"
#include "engine/scene/shapes.h"
#include "engine/scene/texture_file.h"
#include "scenes/harbour/yard.h"
#include "scenes/ships/signals.h"
#include "sim/sea/weather.h"

HarbourLooks::HarbourLooks(const std::filesystem::path& data)
{
    const std::map<std::string, TexturePtr> textures{
        {"grain", load_texture(data / "ships/steel.png", false)},
        {"woods", load_texture(data / "harbour/woods.png", false)},
        {"patches", load_texture(data / "sea/patches.png", false)},
    };
    auto made = [&](const char* program, std::initializer_list<const char*> reads) {
        auto m = std::make_shared<Material>();
        m->program = std::make_shared<Program>(program);
        for (const char* name : reads) m->parameters[name] = textures.at(name);
        return m;
    };
    const MaterialPtr coat = made("harbour/coat", {"grain"}), stone = std::make_shared<Material>();
    stone->roughness = 0.95f;
    const MaterialPtr line = made("line", {});
    line->blend = Material::Blend::alpha, line->priority = -1;
    solid = {coat, coat, stone, made("harbour/masonry", {"grain"}), line, coat, coat};
    apron = made("harbour/apron", {"grain"});
    reserve = made("harbour/reserve", {});
    building = made("harbour/building", {"grain"});
    land = made("harbour/land", {"grain", "woods", "patches"});
    patches = textures.at("patches");
    if (patches) patches->keep = true;  // woods grow by them, too
    leaves = made("harbour/leaves", {"woods"});
    leaves->blend = Material::Blend::cut, leaves->facing = Material::Facing::about_y;
    leaves->roughness = 0.95f;
    surf = made("harbour/surf", {"patches"});
    surf->blend = Material::Blend::alpha, surf->two_sided = true;
    numbers = made("harbour/numbers", {});
    box = made("harbour/box", {"grain"});
    lamp = made("harbour/lamp", {});
    lamp->blend = Material::Blend::add, lamp->fog = false;
    lamp->facing = Material::Facing::camera, lamp->constant_size = true;
    MeshData quad;
    add_card(quad.surface(), 1, 1);
    card = mesh(std::move(quad));
    Batch cube;
    cube.box({}, {1, 1, 1}, glm::dmat3(1), false);
    standing = mesh(cube.data());
}

void HarbourLooks::set_night(double night)
{
    for (const MaterialPtr& m : {building, apron, reserve, lamp, solid[paint]})
        m->program->shared["night"] = float(night);
}

Harbour::Harbour(const HarbourLooks& looks, std::shared_ptr<const PortWorld> p)
    : port(std::move(p))
    , surf(*looks.surf)
    , aside(std::make_unique<Node>("Port"))
    , root(aside.get())
{
    Yard yard{.looks = looks, .port = *port, .root = *root};
    // The land takes as long as all that stands on it, and knows nothing of that.
    Node bare("Shores");
    auto shores = job([&] {
        Yard land{.looks = looks, .port = *port, .root = bare};
        build_land(land), build_surf(land);
    });
    for (const Structure& s : port->data.structures) {
        if (auto* b = std::get_if<Breakwater>(&s)) build_breakwater(yard, *b);
        if (auto* t = std::get_if<Tank>(&s)) build_tank(yard, *t);
    }
    build_bridges(yard);
    build_piers(yard);
    build_quay_kit(yard);
    build_shore_buildings(yard);
    boxes = build_terminals(yard);
    build_reserve(yard);
    crane_parts = build_cranes(yard);
    lifts = build_lifts(yard);
    build_city(yard);
    yard.district.build(yard), wheel = yard.wheel;
    auto add = [&](const char* name, const Batch& b, float range) {
        if (b.surfs.empty()) return;
        Node& n = root->add(name, mesh(b.data(looks.solid)));
        n.range.end = range, n.casts_shadow = false;
    };
    add("Structures", yard.structures, 14000);
    add("Quays", yard.quays, 5000);
    place(*root, "Armour", yard.armour, unit_box(), looks.solid[HarbourLooks::rock],
        {.end = 1600, .fade = 300});
    blocks = place(*root, "Blocks", yard.blocks, looks.standing, looks.building, {.end = 16000});
    houses = place(*root, "Houses", yard.houses, looks.standing, looks.building, {.end = 5000});
    place(*root, "Roofs", yard.roofs, looks.standing, looks.building, {.end = 1800});
    Batch tank;
    tank_body(tank);
    place(*root, "Tanks", yard.tanks, mesh(tank.data()), looks.solid[HarbourLooks::paint], {.end = 14000});
    coast = shore(), skyline = yard.district.skyline(yard);
    trees = build_trees(yard), forest = build_forest(yard);
    marks = build_marks(yard);
    town_lights = build_town_lights(yard);
    yard_lights = &build_yard_lights(yard), shore_lamps = build_shore_lamps(yard);
    shores.take();
    while (!bare.children().empty()) root->add(bare.take(*bare.children()[0]));
    for (auto& n : root->children())
        if (n->range.end > 0 && n->range.end < 4500 && !n->only_shadow)
            small.push_back({n.get(), n->range.end, n->casts_shadow});
}

std::vector<Node*> place(Node& root, const char* name, const Boxes& all, const MeshPtr& shape,
    const MaterialPtr& material, Node::Range range)
{
    std::vector<Node*> placed;
    for (auto& [square, inst] : all.squares) {
        Node& n = root.add(name, shape);
        n.instances = inst.instances(), n.material = material;
        n.instances->loose = true, n.instances->bounds.emplace();
        for (const Instance& one : inst.list) n.instances->bounds->add(shape->bounds.moved(one.transform));
        n.range = range, n.casts_shadow = false;
        placed.push_back(&n);
    }
    return placed;
}

Boxes in_squares(const Inst& all, double side)
{
    Boxes parts{.side = side};
    for (const Instance& one : all.list)
        parts.at({one.transform[3].x, -one.transform[3].z}).list.push_back(one);
    return parts;
}

void Harbour::reach(const Reach& r)
{
    for (Node* n : boxes) n->range = {.end = float(r.stacks), .fade = float(0.13 * r.stacks)};
    for (Node* n : blocks) n->range.end = float(r.town);
    for (Node* n : houses) n->range.end = float(0.3 * r.town);
    for (Node* n : trees) n->range = {.end = float(r.trees), .fade = 800};
    forest.reach(r.trees);
    yard_lit = r.yard_lights;
    constexpr double LEAST = 3500;  // m, of stacks on the lowest preset
    for (Node* n : crane_parts) n->range.end = r.stacks > LEAST ? 4200 : 450;
    for (const Small& s : small) {
        if (s.range < 1000) s.node->range.end = float(s.range * std::min(r.stacks / LEAST, 2.0));
        s.node->casts_shadow = s.shadow && r.stacks > LEAST;
    }
}

Harbour::~Harbour()
{
    if (!aside) hide(*root->parent());
}

void Harbour::show(Node& parent)
{
    if (!aside) hide(*root->parent());
    parent.add(std::move(aside));
}

void Harbour::hide(Node& parent)
{
    if (!aside && root->parent() == &parent) aside = parent.take(*root);
}

std::vector<QuayInWater> Harbour::quays() const
{
    std::vector<QuayInWater> found;
    for (const Pier& p : structures_of<Pier>(port->data)) {
        dvec2 right = pier_right(p);
        found.push_back({{p.c.x, -p.c.y}, {right.x, -right.y}, p.w / 2, p.len / 2});
    }
    return found;
}

double Harbour::murky() const
{
    return port_looks(port->id).murky;
}

void Harbour::update(double time, const Camera& camera, const WaveField* waves, Daylight day, double vis_nm)
{
    if (waves) surf.parameters["bf"] = float(WaveField::beaufort_of(waves->raised_by));
    const bool dark = day.lamps() > 0;
    bool lit = dark || Weather::restricted(vis_nm);
    if (town_lights) town_lights->visible = dark;
    yard_lights->visible = dark && yard_lit;
    shore_lamps.update(camera, vis_nm, day);
    glm::dvec3 eye = camera.pose.position;
    lifts.update(time, eye), wheel.update(time, camera, day), forest.update(eye);
    for (PortMark& m : marks) {
        double away = std::hypot(m.place.x - eye.x, -m.place.y - eye.z);
        if (m.afloat && waves && away < 8000) {
            double x = m.place.x, z = -m.place.y, h = waves->height(x, z, time);
            double up_z = waves->height(x, z + 2, time) - h, up_x = waves->height(x + 2, z, time) - h;
            m.node->pose = {
                turn_z(std::clamp(0.35 * up_x, -0.35, 0.35)) * turn_x(std::clamp(-0.35 * up_z, -0.35, 0.35)),
                {x, 0.9 * h, z}};
        }
        m.node->lamps.clear();
        if (!lit || !m.character.on(time + m.phase)) continue;
        LightView seen
            = NavLights::observe(m.light, m.node->pose * m.light.pos, 0, eye, vis_nm, day, gathered(camera));
        add_lamp(m.node->lamps, m.light.pos, m.light.colour, seen, camera.fov, m.afloat ? 1.0 : 1.6);
    }
}
