// Everything the renderer can do with a surface, in one place, by day, dusk and night.
#include "base/sim_math.h"
#include "engine/canvas/label.h"
#include "engine/mesh/painted.h"
#include "engine/scene/particles.h"
#include "engine/scene/shapes.h"
#include "hours.h"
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

TexturePtr texture(int size, auto pixel)
{
    Image i(size, size, 4);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            uint32_t c = pixel(x, y);
            for (int k = 0; k < 4; ++k) i.at(x, y)[k] = uint8_t(c >> 8 * k);
        }
    return std::make_shared<Texture>(std::move(i));
}

// From rough to polished: paint below, bare metal above.
void balls(Node& stage)
{
    MeshPtr ball = body(add_ball, glm::vec3(0), 0.5f, 40);
    for (int row = 0; row < 2; ++row)
        for (int i = 0; i < 7; ++i) {
            Node& n = stage.add("Ball", ball);
            n.pose.position = {i * 1.2 - 9, 0.5 + row * 1.15, -row * 0.6};
            n.material = material(row ? hex(0xc8b070) : hex(0xa03028), 1 - float(i) / 6.2f, float(row));
        }
}

// 2,000 containers in one draw, each with a colour and a value of its own.
void yard(Node& stage)
{
    auto list = std::make_shared<Instances>();
    constexpr uint32_t paints[] = {0x8c2119, 0x1a386b, 0xb8b9ba, 0x295c3d, 0xc76b1a, 0x4d5259};
    for (int i = 0; i < 2000; ++i) {
        int stack = i / 5, row = stack % 8, bay = stack / 8 % 10, line = stack / 80, tier = i % 5;
        if (tier > (bay * 7 + row * 3 + line) % 5) tier = -10;  // lower stacks: the rest lie below the ground
        Instance one;
        one.transform = {{2.44f, 0, 0}, {0, 2.6f, 0}, {0, 0, 12.2f},
            {float(row) * 2.6f + float(bay) * 26 + 6, float(tier) * 2.6f, -60 - float(line) * 14}};
        one.color = rgba8(hex(paints[(i * 7 + stack) % 6]));
        one.data = {float(i % 8) / 8, 0, 0, 0};
        list->list.push_back(one);
    }
    Node& n = stage.add("Yard", body(add_box, glm::vec3(0, 0.5f, 0), glm::vec3(1)));
    n.instances = list;
    n.material = material(WHITE, 0.65f, 0.1f);
    n.material->program = std::make_shared<Program>("gallery_container");
}

// A coloured vertex a corner, a grating that is cut out, glass seen from both sides, a console that glows.
void panels(Node& stage, const float& glow)
{
    auto stand = [&](const char* name, double x, MaterialPtr m) -> Node& {
        Node& n = stage.add(name, body(add_card, 1.6f, 1.8f));
        n.pose = {turn_y(-0.25), {x, 1, 0}};
        n.material = std::move(m);
        return n;
    };
    MeshData corners;
    add_card(corners.surface(), 1.6f, 1.8f);
    constexpr uint32_t colors[] = {0xe0402f, 0xf0c020, 0x2060c0, 0x30a050};
    for (size_t i = 0; i < 4; ++i) corners.surfaces[0].vertices[i].color = rgba8(hex(colors[i]));
    stand("Corners", 0.6, material(WHITE)).mesh = mesh(std::move(corners));

    auto grating = material(hex(0xd8b030), 0.6f);
    grating->texture
        = texture(64, [](int x, int y) { return x % 16 < 3 || y % 16 < 3 ? 0xffffffff : 0x00ffffff; });
    grating->blend = Material::Blend::cut, grating->two_sided = true;
    stand("Grating", 2.6, grating);

    auto glass = material(Color{0.35f, 0.6f, 0.65f, 0.35f}, 0.05f);
    glass->blend = Material::Blend::alpha, glass->two_sided = true;
    stand("Glass", 4.6, glass).casts_shadow = false;

    auto console = material(hex(0x202428), 0.5f);
    console->emission_texture = texture(64, [](int x, int y) {
        bool key = x % 16 > 3 && y % 16 > 9;
        return key ? (x / 16 + y / 16) % 3 ? 0xff60e080u : 0xff3050ffu : 0xff000000u;
    });
    console->glow = &glow;
    stand("Console", 6.6, console);
}

// Posts at 0.5, 1, 2 and 5 nm: in fog of 2 nm the third is all but gone.
void posts(Node& stage)
{
    MeshPtr post = body(add_box, glm::vec3(0, 0.5f, 0), glm::vec3(1));
    int i = 0;
    for (double nm : {0.5, 1., 2., 5.}) {
        Node& n = stage.add("Post", post);
        double high = 90 * nm;
        n.pose.position = {-nm * SimMath::NM * (0.1 + 0.22 * i++), 0, -nm * SimMath::NM};
        n.pose.basis = glm::dmat3(high * 0.2, 0, 0, 0, high, 0, 0, 0, high * 0.2);
        n.material = material(hex(0x9c3020));
    }
}

void lights(Node& stage)
{
    Node& n = stage.add("Lights");
    for (int i = 0; i < 12; ++i) {
        glm::vec3 at(float(i) * 2.6f - 12, 2.8f, 1.5f - float(i % 3) * 2);
        Color c = i % 3 == 0 ? hex(0xffd090) : i % 3 == 1 ? hex(0x80b0ff) : hex(0xff6040);
        n.lights.push_back({.position = at, .color = c, .energy = 1.2f, .range = 6, .falloff = 1.2f});
        n.lamps.push_back({.position = at, .color = linear(c) * 1.5f});
        n.lamps.push_back({.position = at, .color = linear(c), .opacity = 0.2f, .size = 0.03f, .halo = true});
    }
    for (int i = 0; i < 10; ++i)
        n.lights.push_back({.position = {float(i) * 26 + 10, 16, -52},
            .color = hex(0xffd8a0),
            .energy = 12,
            .range = 40,
            .falloff = 1});
}

// A tank with its number painted around it, and a name floating above.
void tank(Node& stage)
{
    Batch b;
    b.col = hex(0xd8dad4), b.cyl({9.4, 0, -1}, {9.4, 2.4, -1}, 1, 1, 48);
    b.col = hex(0x203050);
    paint(b, lettering({.weight = 800}, "TANK 27"), 0.3, on_drum({9.4, 1.2, -1}, 1.015, 220));
    stage.add("Tank", mesh(b.data()));
    add_label(stage, {9.4, 3.1, -1}, "BALLAST", {.weight = 600}, 0.03, hex(0xffe0a0),
        Color{0.02f, 0.05f, 0.1f, 0.6f});
}

// Water thrown up, caught in mid-air.
std::unique_ptr<Particles> splash(Node& stage)
{
    auto drop = material(Color{0.9f, 0.95f, 1, 0.8f});
    drop->blend = Material::Blend::alpha, drop->unlit = true, drop->facing = Material::Facing::camera;
    drop->texture = texture(32, [](int x, int y) {
        double r = std::hypot(x - 15.5, y - 15.5) / 15.5;
        return 0x00ffffffu | uint32_t(std::max(1 - r, 0.) * 255) << 24;
    });
    ParticleKind kind{.count = 120,
        .radius = 0.3f,
        .spread = 25,
        .slow = 4,
        .fast = 9,
        .small = 0.5f,
        .large = 1.3f,
        .size_from = 0.4f,
        .alpha_from = 0.75f,
        .alpha_to = 0,
        .at_once = 0.85f};
    auto p = std::make_unique<Particles>(stage, kind, body(add_card, 0.5f, 0.5f), drop);
    p->place = {-2.5, 0, -6};
    p->burst();
    for (int i = 0; i < 20; ++i) p->step(1 / 30.0);
    return p;
}

}

void page_stage(Gallery& gallery)
{
    Scene scene;
    float glow = 1;
    Node& stage = scene.root;
    stage.add("Ground", body(add_plane, 20000.f, 20000.f, 60)).material = material(hex(0x787a76), 0.9f);
    balls(stage);
    yard(stage);
    panels(stage, glow);
    posts(stage);
    lights(stage);
    tank(stage);
    auto water = splash(stage);

    Environment& e = scene.environment;
    e.glow = 0.35f;
    ViewQuality high{.shadow_atlas = 4096, .occlusion = true, .sky_map = 256};
    Camera camera;
    camera.pose.position = {0, 3.2, 10};
    camera.pose.basis = look(camera.pose.position, {0, 2.2, 0});
    auto show = [&](const std::string& name) {
        gallery.show({.name = "stage-" + name, .scene = &scene, .camera = camera, .quality = high});
    };
    for (const Hour& h : hours) {
        light(e, h), glow = h.glow;
        stage.find("Lights")->visible = h.lights;
        show(h.name);
        if (h.lights) continue;
        e.fog = {.color = hex(0xb4bcc0), .density = float(3.9 / (2 * SimMath::NM)), .sky_share = 1};
        show("fog");
    }
}
