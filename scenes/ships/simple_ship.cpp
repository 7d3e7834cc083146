#include "scenes/ships/simple_ship.h"
#include "base/random.h"
#include "base/sim_math.h"
#include "engine/mesh/batch.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"
#include <algorithm>

using glm::dvec3;
using namespace SimMath;

namespace ShipBuilder {

constexpr Color NAVY{0.05f, 0.11f, 0.22f}, GOLD{0.86f, 0.68f, 0.3f}, LAMP{1, 0.96f, 0.86f};

MaterialPtr mat(Color c, double rough, double metal, Color emit, double emit_e)
{
    auto m = std::make_shared<Material>();
    m->albedo = c, m->roughness = float(rough), m->metallic = float(metal), m->vertex_color = false;
    if (emit_e > 0) m->emission = emit, m->emission_energy = float(emit_e);
    return m;
}

static Node& body(Node& parent, const char* name, const Batch& b, dvec3 pos, MaterialPtr m)
{
    Node& n = parent.add(name, mesh(b.data()));
    n.pose.position = pos, n.material = std::move(m);
    return n;
}

Node& box(Node& parent, dvec3 size, dvec3 pos, MaterialPtr m)
{
    Batch b;
    b.box({}, size);
    return body(parent, "Box", b, pos, std::move(m));
}

Node& cyl(Node& parent, double r_top, double r_bot, double height, dvec3 pos, MaterialPtr m)
{
    Batch b;
    b.cyl({0, -height / 2, 0}, {0, height / 2, 0}, r_bot, r_top, 24);
    return body(parent, "Cylinder", b, pos, std::move(m));
}

// The half-breadth at a station and a height over the keel, as a share of half the beam.
static double half_breadth(double xl, double y, double L, double D, double d, double cb)
{
    const double yr = std::clamp(y / D, 0.0, 1.0), aft = -0.27 * L * cb / 0.81, fore = 0.3 * L * cb / 0.81;
    double f = 1;
    if (xl > fore) {
        const double stem = L / 2 + 0.45 * std::max(0.0, y - d),
                     t = std::clamp((xl - fore) / (stem - fore), 0.0, 1.0);
        f = std::pow(std::max(0.0, 1 - std::pow(t, std::lerp(1.6, 2.6, yr))), 0.55);
    } else if (xl < aft) {
        const double stern = -L / 2 - 0.35 * std::max(0.0, y - 0.75 * d),
                     t = std::clamp((aft - xl) / (aft - stern), 0.0, 1.0);
        const double keel = std::pow(std::max(0.0, 1 - std::pow(t, 1.3)), 1.4),
                     deck = std::sqrt(std::max(0.0, 1 - std::pow(t, 5.0))) * std::lerp(1, 0.82, t);
        f = std::lerp(keel, deck, smoothstep(0.25, 0.75, yr));
    }
    if (yr < 0.12) f *= 0.88 + 0.12 * std::sqrt(std::max(0.0, 1 - square(1 - yr / 0.12)));
    return f;
}

MeshPtr hull_mesh(double L, double B, double D, double d, double cb, const MaterialPtr& top,
    const MaterialPtr& bottom, const MaterialPtr& deck)
{
    constexpr int STATIONS = 121, HEIGHTS = 23;
    enum : uint8_t { TOP, BOTTOM, DECK };
    auto at = [&](int i, int j, double side) {
        const double xl = std::lerp(-L / 2 - 0.35 * D, L / 2 + 0.45 * D, double(i) / (STATIONS - 1)),
                     y = D * j / (HEIGHTS - 1);
        return dvec3(side * B / 2 * half_breadth(xl, y, L, D, d, cb), y - d, -xl);
    };
    Batch b;
    for (double side : {1.0, -1.0})
        for (int i = 0; i + 1 < STATIONS; ++i)
            for (int j = 0; j + 1 < HEIGHTS; ++j) {
                const dvec3 p = at(i, j, side), q = at(i + 1, j + 1, side);
                b.key = (p.y + q.y) / 2 < 0.6 ? BOTTOM : TOP;
                b.quad(p, at(i + 1, j, side), q, at(i, j + 1, side), {side, 0, 0});
            }
    b.key = DECK;
    for (int i = 0; i + 1 < STATIONS; ++i)
        b.quad(at(i, HEIGHTS - 1, 1), at(i + 1, HEIGHTS - 1, 1), at(i + 1, HEIGHTS - 1, -1),
            at(i, HEIGHTS - 1, -1), {0, 1, 0});
    const MaterialPtr materials[] = {top, bottom, deck};
    return mesh(b.data(materials));
}

static void nav_lights(Node& root, double B, double wing_y, dvec3 fore, double after_z, dvec3 stern)
{
    Node& lights = root.add("NavLights");
    auto lamp = [&](Color c, dvec3 at) {
        const LinearColor l = linear(c);
        lights.lamps.push_back({.position = at, .color = l * 1.6f, .size = 0.0055f});
        lights.lights.push_back({.position = at, .color = c, .energy = 0.35f, .range = 5});
    };
    lamp(LAMP, fore), lamp(LAMP, {0, wing_y + 6.5, after_z}), lamp(LAMP, stern);
    lamp({0.15f, 1, 0.45f}, {B / 2, wing_y + 0.8, after_z - 5.5});
    lamp({1, 0.12f, 0.08f}, {-B / 2, wing_y + 0.8, after_z - 5.5});
}

SimpleShip bulk_carrier(const ShipLooks& looks, double L, double B, double d, std::string_view name_text)
{
    const double D = 20 * L / 225, fb = D - d, house = L / 2 - 36, bridge_y = fb + 16.8;
    const MaterialPtr navy = mat(NAVY, 0.42, 0.25), deck = mat({0.27f, 0.33f, 0.29f}, 0.85),
                      gold = mat(GOLD, 0.35, 0.7), white = mat({0.88f, 0.89f, 0.88f}, 0.5),
                      hatch = mat({0.2f, 0.26f, 0.33f}, 0.6, 0.2),
                      glass = mat({0.02f, 0.03f, 0.04f}, 0.08, 0.6), red = mat({0.55f, 0.1f, 0.08f}, 0.6);
    SimpleShip ship{std::make_unique<Node>("BulkCarrier"), {}};
    Node& root = *ship.node;
    root.add("Hull", hull_mesh(L, B, D, d, 0.81, navy, mat({0.45f, 0.08f, 0.06f}, 0.7), deck));

    const double from = -L / 2 + 26, pitch = (house - 8 - from) / 7;
    for (int i = 0; i < 7; ++i) {
        const double z = from + pitch * (i + 0.5);
        box(root, {0.62 * B, 1.6, 0.78 * pitch}, {0, fb + 0.8, z}, hatch);
        box(root, {0.64 * B, 0.25, 0.8 * pitch}, {0, fb + 1.72, z}, hatch);
    }
    box(root, {0.78 * B, 2.6, 18}, {0, fb + 1.3, -L / 2 + 10}, deck);
    cyl(root, 0.35, 0.45, 12, {0, fb + 8.6, -L / 2 + 14}, white);
    for (double x : {-4.0, 4.0}) box(root, {3, 1.4, 2}, {x, fb + 3.3, -L / 2 + 8}, red);

    for (int k = 0; k < 6; ++k) {
        const double wide = 0.78 * B * (1 - 0.02 * k), y = fb + 2.8 * k;
        box(root, {wide, 2.8, 20}, {0, y + 1.4, house + 10}, white);
        const int panes = int(wide / 3);
        for (int i = 0; i < panes; ++i)
            box(root, {1.4, 1.1, 0.1}, {(i - (panes - 1) / 2.0) * 3, y + 1.6, house - 0.02}, glass);
    }
    box(root, {7, 12, 8}, {0, bridge_y + 5, house + 17}, mat(NAVY, 0.45, 0.3));
    box(root, {7.1, 1.4, 8.1}, {0, bridge_y + 8, house + 17}, gold);
    cyl(root, 0.2, 0.25, 6, {0, bridge_y + 6.2, house + 6}, white);
    box(root, {4.5, 0.12, 0.12}, {0, bridge_y + 8, house + 6}, mat({0.15f, 0.15f, 0.16f}));

    // The room of all ships, and her names.
    Slipway s(looks, {.type = ShipType::bulk, .dims = {L, B, d, D}, .own = true});
    wheelhouse(s, bridge_y, house);
    for (double side : {-1.0, 1.0})
        wall_text(s.fittings, name_text,
            {turn_y(side * PI / 2), {side * (B / 2 + 0.05), fb - 2.4, -L / 2 + 42}}, 1.6,
            {0.95f, 0.95f, 0.95f});
    wall_text(s.fittings, "TARNE", {turn_y(PI / 2), {3.56, bridge_y + 4, house + 17}}, 1.4, GOLD);
    ShipModel room = s.launch();
    for (const ShipPart& p : room.parts) {
        Node& n = root.add("Wheelhouse", p.mesh);
        n.pose = p.pivot, n.instances = p.instances, n.material = p.material, n.range.end = p.range;
    }
    ship.bridge = room.bridge;
    nav_lights(root, B, bridge_y + 2.8, {0, fb + 14.6, -L / 2 + 14}, house + 6, {0, fb + 3, L / 2 + 1});
    return ship;
}

SimpleShip container_ship(double L, double B, double d, unsigned seed)
{
    const double D = 24 * L / 260, fb = D - d, house = L / 2 - 0.28 * L;
    SimpleShip ship{std::make_unique<Node>("ContainerShip"), {}};
    Node& root = *ship.node;
    root.add("Hull",
        hull_mesh(L, B, D, d, 0.68, mat({0.12f, 0.13f, 0.15f}, 0.45, 0.2), mat({0.45f, 0.08f, 0.06f}, 0.7),
            mat({0.3f, 0.3f, 0.3f}, 0.8)));
    MaterialPtr colours[6];
    const Color paint[] = {{0.7f, 0.15f, 0.1f}, {0.1f, 0.3f, 0.6f}, {0.85f, 0.85f, 0.85f},
        {0.2f, 0.45f, 0.25f}, {0.75f, 0.55f, 0.15f}, {0.35f, 0.35f, 0.38f}};
    for (int i = 0; i < 6; ++i) colours[i] = mat(paint[i], 0.7, 0.1);

    Random random(seed);
    const int rows = int(B / 2.6) - 1;
    for (double z = -L / 2 + 30; z < L / 2 - 25;) {
        if (std::abs(z - house) < 12) {
            z += 14;
            continue;
        }
        const int most = random.range(3, 6);
        for (int row = 0; row < rows; ++row)
            for (int tier = 0, n = random.range(2, most); tier < n; ++tier)
                box(root, {2.4, 2.55, 12}, {-B / 2 + 2.6 * (row + 1), fb + 1.3 + 2.6 * tier, z},
                    colours[random.range(0, 5)]);
        z += 13;
    }
    const MaterialPtr white = mat({0.88f, 0.89f, 0.88f}, 0.5);
    for (int k = 0; k < 7; ++k) box(root, {0.55 * B, 2.8, 12}, {0, fb + 1.4 + 2.8 * k, house}, white);
    box(root, {B, 2.8, 8}, {0, fb + 21, house - 2}, white);
    box(root, {5, 10, 7}, {0, fb + 20, house + 26}, mat({0.75f, 0.2f, 0.1f}));
    nav_lights(root, B, fb + 22.4, {0, fb + 18, -L / 2 + 12}, house, {0, fb + 3, L / 2 + 1});
    return ship;
}

std::unique_ptr<Node> wheelhouse_interior(double B, dvec3 eye, double front_z)
{
    auto root = std::make_unique<Node>("Wheelhouse");
    const MaterialPtr frame = mat({0.82f, 0.83f, 0.82f}), console = mat({0.1f, 0.12f, 0.14f}),
                      screen = mat({0, 0.04f, 0.03f}, 0.3, 0, {0.05f, 0.35f, 0.25f}, 0.6);
    const double zf = front_z + 0.15, y0 = eye.y - 1.7, w = 0.94 * B;
    box(*root, {w, 1.05, 0.12}, {0, y0 + 0.525, zf}, frame),
        box(*root, {w, 0.45, 0.12}, {0, y0 + 2.875, zf}, frame);
    for (double x = 0.9; x < w / 2; x += 1.8)
        for (double side : {-1.0, 1.0}) box(*root, {0.08, 1.6, 0.1}, {side * x, y0 + 1.85, zf}, frame);
    box(*root, {4.6, 1, 1.1}, {0, y0 + 0.5, zf + 1.4}, console);
    box(*root, {4.7, 0.06, 1.2}, {0, y0 + 1.03, zf + 1.4}, frame);
    for (double x : {-1.3, 1.3}) box(*root, {0.9, 0.55, 0.06}, {x, y0 + 1.34, zf + 1.4}, screen);
    box(*root, {0.6, 0.45, 0.06}, {0, y0 + 1.29, zf + 1.4}, screen);
    return root;
}

}
