// The picture book of ships: every kind as other ships see her.
#include "scenes/ships/ships.h"
#include "engine/scene/shapes.h"
#include "pages.h"
#include "scenes/ships/ship_view.h"
#include <fmt/format.h>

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

// Degrees from her bow at which the camera stands.
constexpr std::pair<const char*, double> sides[] = {{"abeam", 90}, {"bow", 45}, {"stern", 135}};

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
    Camera c;
    c.fov = 24;
    double width = L * std::sin(a) + B * std::abs(std::cos(a));
    double away = width / 0.75 / (2 * std::tan(c.fov * 0.00872664625997165) * 16 / 9)
        + (L * std::abs(std::cos(a)) + B * std::sin(a)) / 2;
    c.pose.position = {away * std::sin(a), 20, -away * std::cos(a)};
    c.pose.basis = look(c.pose.position, {0, std::min(0.07 * L, 14.0), 0});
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
        for (auto [name, bearing] : sides)
            gallery.show({.name = fmt::format("ships-{}-{}", kind.name, name),
                .scene = &scene,
                .camera = from(bearing, ship->near)});
        view.show_far(true);
        gallery.show({.name = fmt::format("ships-{}-far", kind.name),
            .scene = &scene,
            .camera = from(90, ship->near)});
    }
}
