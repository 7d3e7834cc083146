// The picture book of ships: every kind as other ships see her.
#include "scenes/ships/ships.h"
#include "engine/scene/shapes.h"
#include "hours.h"
#include "pages.h"
#include "scenes/ships/ship_view.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

namespace {

// A kind and the length at which she is drawn.
struct Kind {
    const char* name;
    ShipType type;
    double length;
};
// clang-format off
constexpr Kind kinds[] = {
    {"bulk",      ShipType::bulk,      225},
    {"tanker",    ShipType::tanker,    240},
    {"container", ShipType::container, 260},
    {"general",   ShipType::general,   150},
    {"coaster",   ShipType::coaster,    85},
    {"pctc",      ShipType::pctc,      200},
    {"lng",       ShipType::lng,       285},
    {"lng_moss",  ShipType::lng_moss,  285},
    {"lpg",       ShipType::lpg,       205},
    {"ropax",     ShipType::ropax,     170},
    {"osv",       ShipType::osv,        78},
    {"trawler",   ShipType::trawler,    34},
    {"seiner",    ShipType::seiner,     26},
    {"tug",       ShipType::tug,        32},
    {"pilot",     ShipType::pilot,      18},
    {"yacht",     ShipType::yacht,      16},
    {"banca",     ShipType::banca,      15},
};
// clang-format on

MeshPtr water()
{
    MeshData d;
    add_plane(d.surface(), 12000, 12000, 60);
    return mesh(std::move(d));
}

// From 20 m up, so far off that she fills three quarters of the picture's width.
Camera from(double bearing, const ShipModel& ship)
{
    double a = bearing * 0.0174532925199433, L = ship.hull.L, B = ship.hull.B;
    glm::dvec3 toward{std::sin(a), 0, -std::cos(a)}, right{std::cos(a), 0, std::sin(a)};
    Camera c;
    c.fov = 24;
    double half = 0.75 * std::tan(c.fov * 0.00872664625997165) * 16 / 9, away = 0;
    for (double x : {-B / 2, B / 2})
        for (double z : {-L / 2, L / 2}) {
            glm::dvec3 corner{x, 0, z};
            away = std::max(away, glm::dot(corner, toward) + std::abs(glm::dot(corner, right)) / half);
        }
    c.pose.position = toward * away + glm::dvec3(0, 20, 0);
    c.pose.basis = look(c.pose.position, {0, std::min(0.07 * L, 14.0), 0});
    return c;
}

// From 40 m off her side; places as shares of her length from the stem.
Camera close(const ShipModel& ship, double eye, double at, double height)
{
    double L = ship.hull.L, B = ship.hull.B, away = std::min(40.0, 0.4 * L);
    Camera c;
    c.fov = 50;
    c.pose.position = {B / 2 + away, std::min(height, 0.1 * L), (eye - 0.5) * L};
    c.pose.basis = look(c.pose.position, {B / 4, std::min(height / 2, 0.05 * L), (at - 0.5) * L});
    return c;
}

}

void page_ships(Gallery& gallery)
{
    ShipLooks looks(gallery.engine.folders.data);
    Scene scene;
    auto sea = std::make_shared<Material>();
    sea->albedo = hex(0x12303c), sea->roughness = 0.25f;
    scene.root.add("Sea", water()).material = sea;

    for (const Kind& kind : kinds) {
        if (!builder_of(kind.type) || !gallery.wants(fmt::format("ships-{}", kind.name))) continue;
        ShipOrder order = traffic_ship(kind.type, kind.length);
        auto ship = std::make_shared<ShipTemplate>();
        ship->near = build_ship(looks, order);
        order.far = true;
        ship->far = build_ship(looks, order);
        for (auto [model, name] : {std::pair(&ship->near, ""), std::pair(&ship->far, ", far")}) {
            auto [triangles, draws] = cost(*model);
            fmt::print("{}{}: {} triangles in {} draws\n", kind.name, name, triangles, draws);
        }
        ShipView view(scene.root, ship);
        view.signals.show(looks, ColregLights::plan(view.light_ref(), NavStatus::underway));
        TimeOfDay tod = TimeOfDay::day;
        auto show = [&](std::string_view name, const Camera& camera) {
            if (tod == TimeOfDay::day)
                view.signals.douse();
            else
                view.signals.update({}, 0, camera, 0, tod);
            gallery.show({.name = fmt::format("ships-{}-{}", kind.name, name),
                .scene = &scene,
                .camera = camera,
                .quality = {.samples = 4},
                .frames = 7});
        };
        for (int i = 0; i < 3; ++i) {
            const Hour& h = hours[i];
            light(scene.environment, h);
            tod = TimeOfDay(i);
            looks.set_night(i == 0 ? 0 : i == 1 ? 0.55 : 1);
            view.burn(LocalLight::Use::house, i == 2), view.burn(LocalLight::Use::spill, i > 0);
            std::string hour = i ? fmt::format("-{}", h.name) : "";
            show("abeam" + hour, from(90, ship->near));
            show("bow" + hour, from(45, ship->near)), show("stern" + hour, from(135, ship->near));
            if (i == 0) scene.environment.sun.direction = {0.35, 0.2, 0.9};  // low, along her side
            show("close" + hour, close(ship->near, 0.2, 0.4, 12));
            if (i == 1) continue;
            show("close-bow" + hour, close(ship->near, -0.05, 0.07, 12));
            show("close-house" + hour, close(ship->near, 0.75, 0.85, 25));
            show("close-stern" + hour, close(ship->near, 1.1, 0.95, 12));
        }
        light(scene.environment, hours[0]), tod = TimeOfDay::day, looks.set_night(0);
        view.show_far(true);
        show("far", from(90, ship->near));
    }
}
