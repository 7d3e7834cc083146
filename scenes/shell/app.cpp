#include "scenes/shell/app.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"

namespace {

constexpr double SAVE_AFTER = 0.32;     // s after a slider's last move
constexpr double REFRESH_EVERY = 0.25;  // s, of the panels on the bridge

}

App::App(Engine& e)
    : engine(e)
    , settings(e.phone, e.folders.user / "settings.cfg")
    , desk{.navigator = *this,
          .engine = e,
          .settings = settings,
          .scores = {e.folders.user / "scores.cfg"},
          .exercises = {daily_grids(e.folders), Calendar::today()},
          .caps = render_caps(e.phone)}
    , shelf(e.folders.data)
    , overlay(sheet(Sheet::overlay))
    , toasts(overlay.root, sheet(Sheet::note))
    , modules(exercise_modules(desk))
    , backdrop(sheet(Sheet::backdrop).make<Backdrop>())
{
    settings.load();
    resize();
    connections.push_back(engine.input.close.connect([this] { quit(); }));
    connections.push_back(engine.input.back.connect([this] { back(); }));
    connections.push_back(
        engine.input.listen(Stage::controls, [this](const Event& event) { return ui.event(event); }));
    // Before the world, which hears only what is left.
    connections.push_back(
        engine.input.listen(Stage::world, [this](const Event& event) { return key(event); }));
    make_world(desk.ship());
    enter_menu_sea();
    show({.screen = Screen::notice});
}

bool App::live() const
{
    const ScreenEntry* entry = entry_of(here.screen);
    return world && entry && entry->live();
}

// What no control has taken. Behind a screen the world gets nothing.
bool App::key(const Event& e)
{
    if (e.kind == Event::Kind::key && e.key == SDLK_ESCAPE) {
        if (!e.repeat) back();
        return true;
    }
    return here.screen != Screen::play || !idle();
}

void App::resize()
{
    ui.resize(engine.view.size, engine.unit());
    const double before = ShellUI::s;
    ShellUI::fit(ui.size());
    insets = ShellUI::safe_insets(ui.size(), engine.view.size, {}, engine.phone);
    if (ShellUI::s != before && screen) show(here);
}

void App::update(double dt)
{
    resize();
    if (save_in > 0 && (save_in -= dt) <= 0) apply(false);
    if (live()) world->update(dt);
    if (run_over && idle()) end_exercise();
    toasts.frame(dt, here.screen == Screen::play, idle() && !dialog);
    if (here.screen != Screen::play) return;
    for (auto& m : modules) m->frame(dt);
    if ((refresh_in -= dt) > 0) return;
    refresh_in = REFRESH_EVERY;
    for (auto& m : modules) m->refresh(overlay);
}

void App::layout()
{
    ui.tick(engine.frame.dt);
    ui.layout();
    if (ui.compose()) engine.frame.changed = true;
}

Scene* App::scene()
{
    return live() || backdrop.wanted ? &world->scene : nullptr;
}

void App::draw_over(View& view)
{
    if (backdrop.wanted) backdrop.take(view);
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    ui.draw();
}

void App::apply(bool moving)
{
    save_in = moving ? SAVE_AFTER : 0;
    if (world) world->set_quality(graphics());
    for (auto& m : modules) m->settings(settings);
    if (!moving && !settings.save()) toast("Unable to save settings", 4);
}

Quality App::graphics() const
{
    Quality q{.preset = Preset(std::min(int(settings.quality), int(Preset::high))),
        .ultra = settings.quality == GraphicsLevel::ultra_4x};
    return q;
}

void App::toast(std::string_view text, double seconds)
{
    toasts.say(text, seconds);
}
