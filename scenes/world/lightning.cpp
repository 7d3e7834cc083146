#include "scenes/world/lightning.h"
#include "engine/scene/shapes.h"
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::dvec3;

namespace {

TexturePtr round_glow()
{
    constexpr int N = 64;
    Image image(N, N, 4, {255, 255, 255, 0});
    for (int y = 0; y < N; ++y)
        for (int x = 0; x < N; ++x) {
            const double r = std::hypot(x + 0.5 - N / 2., y + 0.5 - N / 2.) / (N / 2.);
            image.at(x, y)[3] = uint8_t(255 * std::pow(std::max(1 - r, 0.), 2));
        }
    auto texture = std::make_shared<Texture>(std::move(image));
    texture->repeat = false;
    return texture;
}

// A ribbon that faces the eye, from point to point, ever thinner.
void ribbon(Surface& s, const std::vector<dvec3>& way, dvec3 across, double from, double to)
{
    for (size_t i = 0; i < way.size(); ++i) {
        const dvec3 half = across * (std::lerp(from, to, double(i) / double(way.size() - 1)) / 2);
        const uint32_t n = uint32_t(s.vertices.size());
        s.vertices.push_back({.position = way[i] - half});
        s.vertices.push_back({.position = way[i] + half});
        if (i + 1 < way.size())
            for (uint32_t k : {0u, 1u, 2u, 1u, 3u, 2u}) s.indices.push_back(n + k);
    }
}

std::vector<dvec3> crooked(Random& random, dvec3 from, dvec3 to, int parts, double wild)
{
    std::vector<dvec3> way;
    dvec3 off{0};
    for (int i = 0; i <= parts; ++i) {
        way.push_back(mix(from, to, double(i) / parts) + off);
        off += dvec3(random.real(-wild, wild), 0, random.real(-wild, wild));
    }
    return way;
}

}

double flash_after(const LightningStrike& s, double age)
{
    double most = 0;
    for (int i = 0; i < s.strokes; ++i)
        if (const double since = age - 0.11 * i; since >= 0 && age <= 1.2)
            most = std::max(most, s.flash * std::exp(-since / 0.06) * (i ? 0.7 : 1));
    return most;
}

Lightning::Lightning(Node& parent)
    : bolt(parent.add("Bolt"))
    , glow(parent.add("BoltGlow"))
    , halo(std::make_shared<Material>())
{
    auto light = std::make_shared<Material>();
    light->unlit = light->two_sided = true, light->fog = false;
    light->albedo = BLACK, light->emission = {0.85f, 0.88f, 1}, light->emission_energy = 8;
    bolt.material = light;
    halo->unlit = true, halo->fog = false, halo->blend = Material::Blend::add;
    halo->facing = Material::Facing::about_y, halo->texture = round_glow(), halo->priority = -2;
    MeshData card;
    add_card(card.surface(), 5200, 2600);
    glow.mesh = mesh(std::move(card)), glow.material = halo;
    for (Node* n : {&bolt, &glow}) n->free = true, n->casts_shadow = n->visible = false;
}

void Lightning::draw(dvec2 nm, double seed, dvec3 eye)
{
    Random random(uint64_t(seed * 1000) + 5);
    const dvec3 foot{nm.x * NM, 0, -nm.y * NM};
    dvec3 across = cross(foot - eye, dvec3(0, 1, 0));
    across = length(across) > 1 ? normalize(across) : dvec3(1, 0, 0);
    const double high = random.real(1400, 2000);
    const auto main = crooked(random, {0, high, 0}, {}, 18, 70);
    MeshData data;
    Surface& s = data.surface();
    ribbon(s, main, across, 20, 12);
    for (int i : {4, 7, 11}) {  // branches that don't reach the sea
        const dvec3 from = main[size_t(i)],
                    to
            = from + across * random.real(-500, 500) - dvec3(0, random.real(0.25, 0.6) * from.y, 0);
        ribbon(s, crooked(random, from, to, 7, 25), across, 8, 2);
    }
    bolt.mesh = mesh(std::move(data));
    bolt.pose.position = foot;
    top = foot + dvec3(0, high, 0);
    glow.pose.position = foot + dvec3(0, 0.85 * high, 0);
}

void Lightning::update(const Weather& weather, const View& v, const Camera& camera, Environment& env)
{
    flash = 0;
    if (weather.storm && !weather.strikes.empty()) {
        const LightningStrike& last = weather.strikes.back();
        // A strike's time counts from when its weather began.
        const double age = weather.t - last.t;
        flash = flash_after(last, age);
        if (flash > 0.02 && last.t != drawn) draw(last.pos, last.t, camera.pose.position), drawn = last.t;
    }
    if (for_ever) {
        if (flash < 0.85 && drawn != -2) draw(*for_ever, 1, camera.pose.position), drawn = -2;
        flash = std::max(flash, 0.85);
    }
    const double dark = v.tod == TimeOfDay::day ? 0.25 : v.tod == TimeOfDay::dusk ? 0.6 : 1;
    const double seen = v.bolts ? flash : 0;
    bolt.visible = seen > 0.12, glow.visible = seen > 0.02;
    halo->albedo = {0.55f, 0.58f, 0.75f, float(std::clamp(1.4 * seen * dark, 0., 1.))};
    env.storm = weather.storm || for_ever;
    env.flash.energy = seen > 0.01 ? float(seen * std::lerp(0.6, 1.6, dark)) : 0;
    env.flash.color = {0.82f, 0.86f, 1};
    if (seen > 0.01) env.flash.direction = normalize(top - v.ship);
    env.fog.energy = float(1 + flash * std::lerp(1.5, 16., dark * dark));
}
