// The run as a film, from its debrief and back to it.
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"
#include "scenes/kit/device_save.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/brand.h"
#include "scenes/shell/busy.h"
#include "scenes/shell/film.h"
#include <fmt/format.h>

void App::show_film()
{
    const auto& track = desk.debrief.track;
    if (here.screen == Screen::debrief && idle() && track && track->count() > 1) tasks.run(open_film());
}

// Shown once its first picture is ready: ships and shore are seen from other places than before.
Task App::open_film()
{
    {
        Busy busy(*this, Activity::preparing_film);
        desk.film = std::make_shared<Film>(world->sim, desk.debrief.track);
        before_film = world->outlook();
        world->play(desk.film.get());
        world->update(0);
        co_await upload(engine, world->scene, world->plan.view);
    }
    show({.screen = Screen::replay});
}

void App::leave_film()
{
    world->play(nullptr);
    world->look(*before_film);
    world->update(0);
    desk.session.return_scroll = desk.session.list_scroll;
    show({.screen = Screen::debrief});
    desk.film.reset();
}

void App::save_film()
{
    if (here.screen == Screen::replay && idle()) tasks.run(shoot_film());
}

static Image sign(const View& view)
{
    constexpr double UNIT = 720 / 420.;  // as on a screen of 420 units
    Canvas c;
    c.begin(dvec2(view.size));
    Brand::watermark(c, dvec2(view.size) - dvec2(20, 18), UNIT);
    Layer layer;
    layer.add(c, {0, 0}, {0, 0, double(view.size.x), double(view.size.y)});
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    layer.draw(view.size);

    Image image;
    image.width = view.size.x, image.height = view.size.y;
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    image.bytes = gl::read_pixels(view.size);
    return image;
}

// A picture a frame, until all are saved, the disk is full or the window closes.
Task App::shoot_film()
{
    Busy busy(*this, Activity::saving_film);
    Film& film = *desk.film;
    View view;
    view.size = {1280, 720};
    view.quality = draw_plan(graphics.caps, {.preset = Preset::high, .scale = 1}, view.size).view;
    const std::string folder = DeviceSave::stamp();
    DeviceSave::SequenceInfo to;
    int written = 0;
    film.rewind();
    film.saving = true, filmed = &view;
    for (; written < Film::FRAMES && !quit_wanted; ++written) {
        world->update(double(written) / Film::RATE - film.at);
        const Picture picture = film.picture(hud->picture());
        displays->update(1. / Film::RATE, picture);
        for (int i = 0; i < 4; ++i) displays->update(0, picture);  // two at a time: none is saved blank
        view.camera = world->camera;
        engine.renderer->draw(world->scene, view);
        const Image image = sign(view);
        const std::string name = fmt::format("frame_{:03}.jpg", written);
        if (written == 0) to = DeviceSave::begin_sequence(engine.folders, image, name, folder);
        if (!to.ok || (written > 0 && !DeviceSave::save_jpg(image, to, name))) break;
        film.status = fmt::format("Saving frame {} of {}…", written + 1, Film::FRAMES);
        engine.frame.changed = true;
        co_await next_frame();
    }
    film.saving = false, filmed = nullptr;
    film.at = Film::LENGTH, film.playing = false;
    if (written == Film::FRAMES) {
        film.status
            = fmt::format("Saved {} frames ({} fps, {} × {}) to {}{}", written, Film::RATE, view.size.x,
                view.size.y, to.where, to.shared ? "" : " — this device did not allow the Pictures folder");
        ShellUI::feedback->play("confirm");
    } else if (written > 0)
        film.status = fmt::format(
            "Stopped after {} of {} frames (storage full?) — in {}", written, Film::FRAMES, to.where);
    else
        film.status = "Could not save the frames on this device.";
}
