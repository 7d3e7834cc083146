#include "gallery.h"
#include "base/file.h"
#include "base/image.h"
#include "base/text.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"
#include "pages.h"
#include "sim/port/ports.h"
#include <algorithm>
#include <fmt/format.h>

namespace {

struct Showing : Application {
    const GalleryPicture& picture;
    Engine& engine;
    double seconds = 0;

    Showing(const GalleryPicture& p, Engine& e)
        : picture(p)
        , engine(e)
    {
    }
    void update(double dt) override
    {
        seconds += dt;
        engine.view.camera = picture.camera, engine.view.quality = picture.quality;
        if (picture.move) picture.move(seconds, engine.view.camera);
    }
    Scene* scene() override { return picture.scene; }
    void draw_over(View& v) override
    {
        if (picture.over) picture.over(v);
    }
};

}

bool Gallery::wants(std::string_view name) const
{
    return only.empty()
        || std::ranges::any_of(only, [&](auto& o) { return name.starts_with(o) || o.starts_with(name); });
}

void Gallery::show(const GalleryPicture& p)
{
    if (!wants(p.name)) return;
    if (folder.empty()) {
        if (!engine.running) return;
        engine.window->set_title(p.name);
        Showing showing(p, engine);
        bool next = false;
        Connection key = engine.input.listen(Stage::world, [&](const Event& e) {
            if (e.kind == Event::Kind::key && e.key == SDLK_ESCAPE) engine.running = false;
            return next |= (e.kind == Event::Kind::key && !e.repeat) || e.kind == Event::Kind::press;
        });
        while (engine.running && !next) engine.run_frame(showing);
        return;
    }
    View view;
    view.size = p.size, view.camera = p.camera, view.quality = p.quality;
    for (int i = 0; i < p.frames; ++i) {
        engine.frame.begin();
        engine.renderer->seconds = engine.frame.seconds;
        if (p.move) p.move((i + 1) / 30.0, view.camera);
        if (i + 1 == p.frames) {
            if (p.scene)
                engine.renderer->draw(*p.scene, view);
            else
                engine.renderer->clear(view, BLACK);
            if (p.over) p.over(view);
        }
        engine.frame.drawn();
        engine.frame.end();
    }
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    Image image;
    image.width = p.size.x, image.height = p.size.y;
    image.bytes = gl::read_pixels(p.size);
    for (size_t a = 3; a < image.bytes.size(); a += 4) image.bytes[a] = 255;
    auto file = folder / (p.name + ".png");
    if (!write_file(file, png(image))) fmt::print(stderr, "can't write {}\n", file.string());
    auto& c = engine.renderer->counts;
    if (p.scene)
        fmt::print("{}: {} draws, {} triangles\n", p.name, c.draws, c.triangles);
    else
        fmt::print("{}\n", p.name);
}

bool run_gallery(Engine& engine, const std::filesystem::path& folder, const std::vector<std::string>& only)
{
    for (auto& name : only) {
        const std::string_view page = split(name, '-')[0];
        if (std::ranges::find(pages, page, &GalleryPage::name) != std::end(pages)) continue;
        if (std::ranges::find(PORTS, page, &PortEntry::id) != std::end(PORTS)) continue;
        fmt::print(stderr, "There is no gallery page \"{}\".\n", name);
        return false;
    }
    std::error_code failed;  // then the first picture says so
    if (!folder.empty()) std::filesystem::create_directories(folder, failed);
    Gallery gallery(engine, folder, only);
    Connection close = engine.input.close.connect([&] { engine.running = false; });
    do {
        for (const GalleryPage& p : pages)
            if (gallery.wants(p.name)) p.draw(gallery);
        for (const PortEntry& port : PORTS)
            if (gallery.wants(port.id)) page_port(gallery, port.id);
    } while (folder.empty() && engine.running);
    return true;
}
