// From the first picture to the notice.
#include "base/job.h"
#include "scenes/shell/brand.h"
#include "scenes/shell/busy.h"
#include "scenes/world/shelf.h"

// Each step moves the bar by the work it was.
Task App::launch()
{
    constexpr double SLOW = 35;  // s
    std::optional<Busy> busy(std::in_place, *this, Activity::launching);
    engine.frame.cap = Frame::Cap::fps30;
    Brand::load(engine.folders.data);
    intro = &sheet(Sheet::screen).make<Intro>();
    screen = intro;
    intro->muted = settings.mute;
    connections.push_back(intro->finished.connect([this] { leave_intro(); }));
    connections.push_back(intro->mute_toggled.connect([this] {
        settings.mute = intro->muted;
        apply(false);
    }));

    // The dial turns while what every ship is made of is read.
    auto read
        = [data = engine.folders.data, phone = engine.phone] { return std::make_unique<Shelf>(data, phone); };
    auto reading = job(read);
    auto unpack = [data = engine.folders.data] { return std::make_shared<const ShipClips>(data); };
    auto unpacking = job(unpack);
    for (double waited = 0; reading.alive() || unpacking.alive() || waited < 0.5; waited += engine.frame.dt) {
        if (waited > SLOW) intro->note = "Still preparing the bridge.";
        if (quit_wanted) intro->note = "Closing simulator…";
        co_await next_frame();
    }
    shelf = reading.take();
    ship_sound = std::make_unique<ShipSound>(engine.mixer, unpacking.take());
    if (quit_wanted) co_return;

    intro->phase = Intro::Phase::loading;
    intro->note.clear();
    intro->progress = 0.3;
    co_await drawn_frame();
    make_world(desk.ship());
    intro->progress = 0.6;
    co_await drawn_frame();
    enter_menu_sea();
    menu_sea.frame(*world, 0, ui.size(), graphics.in_force().battery_saver);
    world->update(0);
    intro->progress = 0.85;
    co_await drawn_frame();
    // The first picture takes longest: the graphics driver prepares every program that it needs.
    backdrop.wanted = true;
    co_await drawn_frame();
    intro->progress = 1;
    co_await seconds(0.2);

    busy.reset();
    if (only_test > 0) co_return heat_test(only_test);
    if (settings.skip_intro) co_return show({.screen = Screen::notice});
    here = {.screen = Screen::intro};
    intro->play();
    sounds.play("intro");
}

void App::leave_intro()
{
    if (here.screen != Screen::intro) return;
    if (intro->left() > 0.5) sounds.stop("intro");
    show({.screen = Screen::notice});
}
