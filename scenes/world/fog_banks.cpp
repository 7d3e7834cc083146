#include "scenes/world/fog_banks.h"
#include "engine/scene/shapes.h"
#include <glm/geometric.hpp>

using namespace SimMath;

FogBanks::FogBanks(Node& parent)
    : node(parent.add("FogBanks"))
    , look(std::make_shared<Material>())
{
    MeshData card;
    add_card(card.surface(), 1, 1);
    node.mesh = mesh(std::move(card)), node.material = look;
    node.instances = std::make_shared<Instances>();
    node.instances->bounds = Box{glm::vec3(-20000, -100, -20000), glm::vec3(20000, 900, 20000)};
    node.free = true, node.casts_shadow = node.visible = false;
    look->program = std::make_shared<Program>("sea/fog_bank");
    look->blend = Material::Blend::alpha, look->two_sided = true, look->priority = -2;
    look->facing = Material::Facing::about_y;
}

void FogBanks::update(const Weather& w, dvec2 own)
{
    node.visible = w.kind == WeatherKind::fog;
    if (!node.visible) return;
    node.pose.position = {own.x * NM, 0, -own.y * NM};
    look->parameters["t"] = float(std::fmod(w.t, 3600));
    std::vector<Instance>& shown = node.instances->list;
    shown.clear();
    const dvec2 q = own - w.bank_origin - w.bank_v * w.t / 3600.;
    for (size_t i = 0; i < w.banks.size(); ++i) {
        const Weather::Bank& bank = w.banks[i];
        dvec2 d = bank.c - q;
        d -= Weather::BANK_TILE * round(d / Weather::BANK_TILE);
        const double r = bank.r * (1 + 0.25 * std::sin(w.t * bank.w + bank.ph)), far = length(d);
        const double share = smoothstep(0.6 * r, 1.1 * r, far) * (1 - smoothstep(7, 9, far));
        if (share <= 0.01) continue;
        const float high = float(320 + 90 * (i % 3)), wide = float(r * NM * 1.7);
        Instance& one = shown.emplace_back();
        one.transform = glm::mat4x3(wide, 0, 0, 0, high, 0, 0, 0, 1, d.x * NM, 0.45 * high, -d.y * NM);
        one.data = {share, 3.7 * double(i), 0, 0};
    }
    // far before near
    std::ranges::sort(shown, std::greater{}, [](const Instance& a) { return length(a.transform[3]); });
    node.instances->drawn = int(shown.size());
    ++node.instances->version;
}
