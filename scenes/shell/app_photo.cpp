// Photos of the paused exercise.
#include "base/file.h"
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"
#include "scenes/kit/device_save.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/busy.h"
#include <fmt/format.h>

using namespace ShellUI;
using From = Outlook::From;

void App::photo()
{
    if (here.screen != Screen::pause || !idle()) return;
    before_photo = world->outlook();
    look_from(PhotoView::orbit);
    show({.screen = Screen::photo});
}

void App::look_from(PhotoView view)
{
    struct Orbit {
        double pitch, dist;
    };
    const double L = world->sim.own().hull().L;
    const Orbit orbits[] = {{12, 218 * std::clamp(L / 225, 0.9, 1.6)}, {32, 2.05 * L}, {80, 1.3 * L}};
    Outlook o = world->outlook();
    if (o.glasses) o.raise_glasses(false);
    if (view <= PhotoView::top)
        o.go(From::orbit), o.orbit_pitch = orbits[int(view)].pitch, o.orbit_dist = orbits[int(view)].dist;
    else
        o.go(view == PhotoView::wing ? From::wing : From::bridge);
    world->look(o);
}

void App::leave_photo()
{
    if (before_photo) world->look(*before_photo);
    before_photo.reset();
    show({.screen = Screen::pause, .still = false});
}

// The program's name, in the lower right corner.
static void sign(View& view)
{
    const double w = std::max(240., std::floor(0.2 * view.size.x)), size = std::floor(0.085 * w);
    const dvec2 at{
        view.size.x - std::floor(0.02 * view.size.x), view.size.y - std::floor(0.03 * view.size.y)};
    const Font letters = display(700);
    Canvas c;
    c.begin(dvec2(view.size));
    c.text(at + 2., "TARNE VARIVAZOD", letters, size, BLACK.at(0.55), Align::right);
    c.text(at, "TARNE VARIVAZOD", letters, size, GOLD_LIGHT.at(0.88), Align::right);
    Layer layer;
    layer.add(c, {0, 0}, {0, 0, double(view.size.x), double(view.size.y)});
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    layer.draw(view.size);
}

void App::take_photo()
{
    if (here.screen == Screen::photo && idle()) tasks.run(capture());
}

// A picture of its own with all that the presets have, so nothing on the screen has to change.
Task App::capture()
{
    std::string name
        = fmt::format("TARNE_SIMULATOR_{}_{:06}.png", DeviceSave::stamp(), Frame::microseconds() % 1000000);
    Image image;
    {
        View view;
        view.size = engine.view.size, view.camera = world->camera;
        view.quality = draw_plan(graphics.caps, {.preset = Preset::high, .scale = 1}, view.size).view;
        engine.renderer->draw(world->scene, view);
        sign(view);
        image.width = view.size.x, image.height = view.size.y;
        gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
        image.bytes = gl::read_pixels(view.size);
    }
    for (size_t a = 3; a < image.bytes.size(); a += 4) image.bytes[a] = 255;

    Busy busy(*this, Activity::taking_photo);
    auto save = [image = std::move(image), name, folders = engine.folders] {
        const std::string bytes = png(image);
        const bool own = commit(folders.user / "photos" / name, bytes);
        const bool shared = folders.pictures && commit(*folders.pictures / "TARNE VARIVAZOD" / name, bytes);
        return std::pair(shared || own,
            shared    ? "Photo saved to Pictures / TARNE VARIVAZOD"
                : own ? "Photo saved in the app’s photo folder"
                      : "Photo not saved. Check free space and try again.");
    };
    auto saving = job(std::move(save));
    while (saving.alive()) co_await next_frame();
    const auto [saved, text] = saving.take();
    if (saved) feedback->play("confirm"), feedback->haptic(30);
    toasts.say(text, 3.5, saved ? hex(0x7FE4D0) : hex(0xFFB185));
}
