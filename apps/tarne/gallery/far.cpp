// 33 km from the origin, through binoculars: what is far must not flicker, what is near must not tremble.
#include "base/sim_math.h"
#include "engine/mesh/batch.h"
#include "engine/scene/scene.h"
#include "engine/scene/shapes.h"
#include "pages.h"

namespace {

constexpr glm::dvec3 HERE(33000, 0, 12000);

MaterialPtr paint(uint32_t color)
{
    auto m = std::make_shared<Material>();
    m->albedo = hex(color), m->roughness = 0.6f;
    return m;
}

// Pairs of plates half a metre apart, the front one orange, 10 km away.
void plates(Node& root)
{
    MeshData d;
    add_card(d.surface(), 46, 60);
    MeshPtr plate = mesh(std::move(d));
    MaterialPtr front = paint(0xe07020), behind = paint(0x204080);
    for (int i = 0; i < 8; ++i) {
        Node& pair = root.add("Pair");
        pair.pose.position = HERE + glm::dvec3(i * 56 - 600, 40, -10000);
        pair.add("Front", plate).material = front;
        Node& b = pair.add("Behind", plate);
        b.material = behind;
        b.pose.position = {8, 8, -0.5};
    }
}

// At 0.1, 1 and 6 nm: the same size on screen.
void lamps(Node& root)
{
    Node& n = root.add("Lamps");
    n.pose.position = HERE;
    int i = 0;
    for (double nm : {0.1, 1., 6.}) {
        double d = nm * SimMath::NM;
        n.lamps.push_back({.position = {d * (0.012 + 0.012 * i), 12 + d * 0.012, -d},
            .color = {1.5f, 1.4f, 1.2f},
            .size = 0.0068f * 0.1059f * 1.9f});
        ++i;
    }
}

// A console 0.7 m from the eye, with fine ruled lines.
Node& ship(Node& root)
{
    Batch b;
    b.col = hex(0x30363c);
    b.bbox({0, 11.5, -0.9}, {0.11, 0.1, 0.3}, 0.006);
    b.col = hex(0xd8dce0);
    for (int i = 0; i < 21; ++i)
        b.box({i * 0.005 - 0.05, 11.5505, -0.85}, {0.0008, 0.001, i % 5 ? 0.01 : 0.02});
    Node& s = root.add("Ship");
    s.add("Console", mesh(b.data()));
    return s;
}

}

void page_far(Gallery& gallery)
{
    Scene scene;
    MeshData sea;
    add_plane(sea.surface(), 60000, 60000, 120);
    Node& water = scene.root.add("Sea", mesh(std::move(sea)));
    water.material = paint(0x28404c);
    water.pose.position = HERE;
    plates(scene.root);
    lamps(scene.root);
    Node& own = ship(scene.root);
    scene.environment.fog = {.color = hex(0xc0d4e4), .density = 0.00002f};

    // She heaves and sways; the eye goes with her, so the console must stand still in the picture.
    Camera camera;
    camera.fov = 7;
    auto move = [&](double t, Camera& eye) {
        own.pose = {turn_y(0.0005 * std::sin(t)) * turn_x(0.0004 * std::sin(1.3 * t)),
            HERE + glm::dvec3(3.1 * t, 0.4 * std::sin(t), -7.3 * t)};
        eye.pose = own.pose * Pose{turn_x(0), {0, 11.57, 0}};
    };
    gallery.show({.name = "far", .scene = &scene, .camera = camera, .move = move, .frames = 30});
}
