#include "scenes/world/window_glass.h"
#include "base/sim_math.h"
#include <glm/geometric.hpp>

using glm::dvec3;

WindowGlass::WindowGlass(Node& ship, const WindowFront& front, std::vector<Node*> b)
    : look(std::make_shared<Material>())
    , mask(std::make_shared<Texture>(Image(Wipers::TEX_W, 1, 1, {255})))
    , blades(std::move(b))
{
    const double high = distance(front.sill, front.head);
    const dvec3 up = (front.head - front.sill) / high, foot = front.sill - 0.012 * front.normal;
    MeshData data;
    Surface& s = data.surface();
    for (glm::dvec2 c : {glm::dvec2(0, 0), {1, 0}, {1, 1}, {0, 1}})
        s.vertices.push_back({.position = foot + dvec3(front.width * (c.x - 0.5), 0, 0) + up * (high * c.y),
            .normal = front.normal,
            .uv = c});
    s.indices = {0, 1, 2, 0, 2, 3};
    pane = &ship.add("GlassRain", mesh(std::move(data)));
    pane->range = {.end = 60}, pane->casts_shadow = false, pane->visible = false;
    pane->material = look;
    mask->color = mask->mipmaps = mask->repeat = false, mask->keep = true;
    look->program = std::make_shared<Program>("ships/glass_rain");
    look->blend = Material::Blend::alpha, look->two_sided = true, look->fog = false, look->priority = 1;

    std::vector<Wipers::Pane> panes;
    for (glm::dvec2 wiped : front.wiped) panes.push_back({wiped.x, wiped.y});
    std::vector<Wipers::Disc> discs;
    for (double x : front.clear_view) discs.push_back({x, 0.55 * high, DISC});
    wipers.setup(std::move(panes), std::move(discs), front.width);
    for (size_t i = 0; i < blades.size(); ++i) {
        homes.push_back(blades[i]->pose.position.x);
        travel.push_back(wipers.panes[i].x1 - wipers.panes[i].x0 - 0.03);
    }
    Parameters& p = look->parameters;
    p["width"] = float(front.width), p["glen"] = float(high);
    p["v0"] = float(wipers.v0), p["v1"] = float(wipers.v1);
    p["wet_mask"] = mask;
    p["lamp_at"] = std::vector<glm::vec4>(LAMPS);
    p["lamp_color"] = std::vector<glm::vec4>(LAMPS);
}

void WindowGlass::dry()
{
    water = splash = 0, impact_age = 0;
}

void WindowGlass::spray_hit(double strength)
{
    if (strength > 0.01) impact_age = 0, pattern = std::fmod(pattern + 7.137, 41);
    splash = std::clamp(std::max(splash, strength), 0., 1.);
}

void WindowGlass::update(double dt, const Weather& w)
{
    if (!pane) return;
    if (dt > 0) {
        water += (w.rain - water) * std::clamp(dt / (w.rain > water ? 4. : 70.), 0., 1.);
        impact_age = std::min(12., impact_age + dt);
        splash = std::max(splash - 0.25 * dt, 0.);
        wipers.step(dt, std::max(water, splash));
        run += w.flow * (0.35 * dt);
    }
    for (size_t i = 0; i < blades.size(); ++i)
        blades[i]->pose.position.x = homes[i] + travel[i] * wipers.blade();
    pane->visible = w.seen && (water > 0.01 || splash > 0.01);
    if (!pane->visible) return;

    const auto columns = wipers.mask();
    std::copy(columns.begin(), columns.end(), mask->image.bytes.begin());
    ++mask->version;
    Parameters& p = look->parameters;
    p["rain"] = float(water), p["splash"] = float(splash);
    p["impact"] = glm::vec2(impact_age, pattern);
    p["flow"] = glm::vec2(w.flow), p["run"] = glm::vec2(run);
    p["t"] = float(std::fmod(w.time, 3600)), p["detail"] = float(w.detail);
    const char* names[] = {"cv0", "cv1"};
    for (size_t i = 0; i < std::min<size_t>(2, wipers.discs.size()); ++i) {
        const Wipers::Disc& d = wipers.discs[i];
        p[names[i]] = glm::vec4(d.x, d.y, d.r, wipers.spin);
    }
}

void WindowGlass::catch_lights(std::span<const Glint> lights)
{
    if (!pane || !pane->visible) return;
    auto& at = std::get<std::vector<glm::vec4>>(look->parameters["lamp_at"]);
    auto& color = std::get<std::vector<glm::vec4>>(look->parameters["lamp_color"]);
    for (size_t i = 0; i < LAMPS; ++i) {
        const Glint g = i < lights.size() ? lights[i] : Glint{};
        at[i] = glm::vec4(g.toward, g.strength), color[i] = {g.color.r, g.color.g, g.color.b, 0};
    }
}
