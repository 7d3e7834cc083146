// Everything the renderer can do with a surface, in one place, by day, dusk and night.
#include "engine/scene/shapes.h"
#include "pages.h"

namespace {

template <class... Shape> MeshPtr body(void (*add)(Surface&, Shape...), std::type_identity_t<Shape>... shape)
{
    MeshData d;
    add(d.surface(), shape...);
    return mesh(std::move(d));
}

MaterialPtr material(Color albedo, float roughness = 0.8f, float metallic = 0)
{
    auto m = std::make_shared<Material>();
    m->albedo = albedo, m->roughness = roughness, m->metallic = metallic;
    return m;
}

// From rough to polished, painted above and bare metal below.
void balls(Node& stage)
{
    MeshPtr ball = body(add_ball, glm::vec3(0), 0.5f, 40);
    for (int row = 0; row < 2; ++row)
        for (int i = 0; i < 7; ++i) {
            Node& n = stage.add("Ball", ball);
            n.pose.position = {i * 1.2 - 7, 0.5 + row * 1.15, -row * 0.6};
            n.material = material(row ? hex(0xc8b070) : hex(0xa03028), 1 - float(i) / 6.2f, float(row));
        }
}

// 2,000 containers in one draw, each with a colour and a value of its own.
void yard(Node& stage)
{
    MeshPtr box = body(add_box, glm::vec3(0, 0.5f, 0), glm::vec3(1));
    auto list = std::make_shared<Instances>();
    constexpr uint32_t paints[] = {0x8c2119, 0x1a386b, 0xb8b9ba, 0x295c3d, 0xc76b1a, 0x4d5259};
    for (int i = 0; i < 2000; ++i) {
        int bay = i / 40, row = i / 5 % 8, tier = i % 5;
        if (tier > (bay * 7 + row * 3) % 5) tier = -10;  // lower stacks: the rest lie below the ground
        Instance one;
        one.transform = {{2.44f, 0, 0}, {0, 2.6f, 0}, {0, 0, 12.2f},
            {float(row) * 2.6f + float(bay % 10) * 26 - 128, float(tier) * 2.6f, -60 - float(bay / 10) * 14}};
        one.color = rgba8(hex(paints[(i * 7 + bay) % 6]));
        list->list.push_back(one);
    }
    Node& n = stage.add("Yard", box);
    n.instances = list;
    n.material = material(WHITE, 0.65f, 0.1f);
}

}

void page_stage(Gallery& gallery)
{
    Scene scene;
    Node& stage = scene.root;
    stage.add("Ground", body(add_plane, 3000.f, 3000.f, 30)).material = material(hex(0x787a76), 0.9f);
    balls(stage);
    yard(stage);

    Camera camera;
    camera.pose.position = {0, 3.2, 11};
    camera.pose.basis = look(camera.pose.position, {0, 1.6, 0});
    gallery.show({.name = "stage-day", .scene = &scene, .camera = camera});
}
