// Instrument pages as screens in the scene, near and far, slanted and round; a second view of the scene; the
// blurred still that stands behind menus.
#include "base/sim_math.h"
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"
#include "engine/scene/shapes.h"
#include "gallery.h"
#include "scenes/kit/dial.h"
#include "scenes/kit/shell_ui.h"
#include <fmt/format.h>

using SimMath::PI;

namespace {

void conning(Canvas& c)
{
    const Dial d{c, TimeOfDay::day, ShellUI::font(0, 0.3).tabular()};
    const Rect all{0, 0, c.size().x, c.size().y};
    c.rect(all, hex(0x0A1016));
    d.txt({12, 16}, "CONNING", 13, Dial::GOLD, Align::left);
    d.txt({all.w - 12, 16}, "12:47:05", 13, Dial::DIM, Align::right);
    d.line({0, 30}, {all.w, 30}, Dial::DIM.at(0.4), 1);
    constexpr std::pair<const char*, const char*> readings[] = {{"HDG", "047.0°"}, {"COG", "049.2°"},
        {"SOG", "12.4 kn"}, {"STW", "12.1 kn"}, {"DEPTH", "23.6 m"}, {"ROT", "−4.5°/min"}};
    double y = 52;
    for (auto [name, value] : readings) {
        d.txt({14, y}, name, 12, Dial::DIM, Align::left);
        d.txt({190, y}, value, 20, Dial::INK, Align::right);
        d.line({12, y + 20}, {192, y + 20}, Dial::DIM.at(0.2), 1);
        y += 48;
    }
    const dvec2 o{380, 180};
    d.circ(o, 130, Dial::DIM.at(0.6), 1);
    for (int a = 0; a < 360; a += 10) {
        d.tick(o, a - 47, a % 30 ? 122 : 116, 130, a % 30 ? Dial::DIM : Dial::INK, a % 30 ? 1 : 2);
        if (a % 30 == 0)
            d.txt_rot(o + Dial::dirv(a - 47) * 102., a - 47, {fmt::format("{:03}", a)}, 12, Dial::INK);
    }
    d.marker(o, 0, 130, 146, 3, Dial::GOLD);
    d.poly(
        {o + dvec2(0, -60), o + dvec2(16, -30), o + dvec2(16, 60), o + dvec2(-16, 60), o + dvec2(-16, -30)},
        hex(0x1B3A4C));
    d.needle(o, 22, 90, 3, Dial::GREEN);
    for (int i = -3; i <= 3; ++i)
        d.txt(
            o + dvec2(i * 30, 148), fmt::format("{}", std::abs(i * 10)), 9, i < 0 ? Dial::RED : Dial::GREEN);
}

void pelorus(Canvas& c)
{
    const Dial d{c, TimeOfDay::day, ShellUI::font(0, 0.3).tabular()};
    const dvec2 o = c.size() / 2.;
    d.disc(o, 126, Dial::FACE);
    for (int a = 0; a < 360; a += 5) {
        d.tick(o, a, a % 10 ? 112 : 104, 120, Dial::INK, a % 30 ? 1 : 2.5);
        if (a % 30 == 0) d.txt_rot(o + Dial::dirv(a) * 84., a, {fmt::format("{:03}", a)}, 16, Dial::INK);
    }
    d.needle(o, 64, 70, 5, Dial::GOLD, 70);
}

MaterialPtr screen(const Page& page, bool round = false)
{
    static const auto program = std::make_shared<Program>("screen");
    auto m = std::make_shared<Material>();
    m->program = program;
    m->parameters = {{"tex", page.texture}, {"tint", WHITE}, {"round_card", round}};
    return m;
}

Node& stand(Node& room, MaterialPtr face, glm::vec2 size, glm::dvec3 at, double back, double aside = 0)
{
    MeshData card, frame;
    add_card(card.surface(), size.x, size.y);
    add_box(frame.surface(), {0, 0, -0.02f}, {size.x + 0.03f, size.y + 0.03f, 0.03f});
    Node& n = room.add("Screen", mesh(std::move(frame)));
    n.pose = {turn_y(aside) * turn_x(-back), at};
    n.material = std::make_shared<Material>();
    n.material->albedo = hex(0x2A2E32);
    n.add("Face", mesh(std::move(card))).material = std::move(face);
    return n;
}

Image read_back(const View& v)
{
    Image i(v.size.x, v.size.y, 4);
    gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
    i.bytes = gl::read_pixels(v.size);
    for (size_t a = 3; a < i.bytes.size(); a += 4) i.bytes[a] = 255;
    return i;
}

TexturePtr picture(Image i)
{
    auto t = std::make_shared<Texture>(std::move(i));
    t->color = t->mipmaps = t->repeat = false;
    return t;
}

}

void page_page(Gallery& gallery)
{
    Page display({560, 344}, 1.5), card({256, 256}, 1.25);
    conning(display.begin()), display.finish();
    pelorus(card.begin()), card.finish();

    Scene scene;
    MeshData ground;
    add_plane(ground.surface(), 400, 400, 10);
    scene.root.add("Deck", mesh(std::move(ground))).material = std::make_shared<Material>();
    scene.root.children()[0]->material->albedo = hex(0x55605C);
    stand(scene.root, screen(display), {0.56f, 0.344f}, {-0.2, 1.33, -0.66}, 0.6, 0.2);
    stand(scene.root, screen(card, true), {0.2f, 0.2f}, {0.23, 1.26, -0.62}, 0.9, -0.2);
    stand(scene.root, screen(display), {0.56f, 0.344f}, {0.2, 1.9, -12}, 0);
    stand(scene.root, screen(display), {2.24f, 1.376f}, {2.4, 2.2, -12}, 0, -0.4);
    Camera eye;
    eye.pose.position = {0, 1.7, 0};
    eye.pose.basis = turn_x(-0.28);

    View second;
    second.size = {640, 360};
    second.camera.pose = {turn_y(0.9) * turn_x(-0.12), {4, 2.6, -6}};
    second.camera.fov = 40;
    gallery.engine.renderer->draw(scene, second);
    Image still = read_back(second);
    const TexturePtr beside = picture(still);
    while (still.width > 260) still = halve(still);
    const TexturePtr blurred = picture(std::move(still));

    Canvas c;
    Layer layer;
    auto over = [&](View& v) {
        c.begin(dvec2(v.size));
        c.image(beside, {1000, 16, 270, 152});
        c.blurred(blurred, {1000, 176, 270, 152}, 1.2);
        c.rect({1000, 176, 270, 152}, ShellUI::NAVY_DEEP.at(0.62));
        c.text({1012, 198}, "The blurred still", ShellUI::display(), 13, ShellUI::GOLD_LIGHT);
        // What binoculars leave of it.
        const Rect glasses{1000, 336, 270, 152};
        c.image(beside, glasses);
        for (int side : {-1, 1}) {
            const Rect half{
                glasses.centre().x - (side < 0 ? glasses.w / 2 : 0), glasses.y, glasses.w / 2, glasses.h};
            c.glow(half, glasses.centre() + dvec2(side * 0.24 * glasses.h, 0), 0.44 * glasses.h, CLEAR,
                0.48 * glasses.h, BLACK);
        }
        layer.clear();
        layer.add(c, {0, 0}, {0, 0, double(v.size.x), double(v.size.y)});
        gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
        layer.draw(v.size);
    };
    gallery.show({.name = "page",
        .scene = &scene,
        .camera = eye,
        .quality = {.samples = 4, .smooth = false},
        .over = over});
}
