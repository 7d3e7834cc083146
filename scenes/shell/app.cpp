#include "scenes/shell/app.h"
#include "base/key_file.h"
#include "base/local_time.h"
#include "base/log.h"
#include "engine/platform/facts.h"
#include "engine/render/gl.h"
#include "scenes/crew/hearing.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/film.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/world/shelf.h"

namespace {

constexpr double SAVE_AFTER = 0.32;     // s after a slider's last move
constexpr double REFRESH_EVERY = 0.25;  // s, of the panels on the bridge
constexpr double SLEEP_AFTER = 90;      // s without a hand on the menu
constexpr double GONE_AFTER = 300;      // s without a hand or a key: nobody is left to end a finished run

}

App::App(Engine& e, PcEngine* pc, bool unattended)
    : engine(e)
    , settings(e.phone, e.folders.user / "settings.cfg")
    , graphics(settings, render_caps(e.phone), MobileSession(e.folders.user / "mobile-session.cfg"), pc)
    , ears(e.phone ? std::make_unique<Hearing>(e.folders.data / "speech") : nullptr)
    , desk{.navigator = *this,
          .engine = e,
          .settings = settings,
          .scores = {e.folders.user / "scores.cfg"},
          .career = {e.folders.user / "progress.cfg"},
          .exercises = {daily_grids(e.folders), Calendar::today()},
          .graphics = graphics,
          .unattended = unattended,
          .ears = ears.get()}
    , overlay(sheet(Sheet::overlay))
    , toasts(overlay.root, sheet(Sheet::note))
    , modules(exercise_modules(desk, [this] { return hud.get(); }))
    , sounds(e.mixer, e.folders.data, e.phone)
    , backdrop(sheet(Sheet::backdrop).make<Backdrop>())
{
    settings.load();
    if (e.phone && !PcEngine::available() && !unattended) {
        graphics.session.start(graphics.caps.weak, system_facts(), e.view.size);
        if (graphics.session.first_look(settings) && !settings.save()) log_warning("Unable to save settings");
    }
    graphics.heat.log = e.folders.user / "soak_log.txt";
    // What can be read of a damaged file takes its place at once: he is told once.
    if (settings.damaged && !settings.save()) log_warning("Unable to save settings");
    const auto mend = [this](KeyFile& file) {
        scores_damaged |= file.damaged;
        return file.damaged;
    };
    for (auto& path : {desk.scores.path, desk.career.path})
        if (!edit_local(path, mend)) log_warning("A damaged file stays as it is");
    const auto take_over
        = [this](Career& c) { c.migrate(desk.scores.all(), Calendar::key_of(Calendar::today())); };
    if (!desk.career.edit(take_over)) log_warning("Could not save career");
    sounds.apply(settings);
    desk.motion = bool(sounds.motion());
    ShellUI::feedback = &sounds;
    resize();

    auto on = [&](auto& signal, auto call) { connections.push_back(signal.connect(call)); };
    on(engine.input.close, [this] { close_window(); });
    on(engine.input.ended, [this] {
        quit();
        keep_all();
    });
    on(engine.input.back, [this] { back(); });
    on(engine.input.paused, [this] { set_background(true); });
    on(engine.input.resumed, [this] { set_background(false); });
    on(engine.input.low_memory, [this] {
        graphics.session.low_memory();
        memory_short = graphics.session.enabled;
    });
    // A window that never had the focus isn't one that has lost it, and one that measures doesn't need it.
    on(engine.input.focus, [this](bool has) {
        if (has || (had_focus && !measuring())) set_background(!has);
        had_focus |= has;
    });
    auto listen = [&](Stage stage, bool (App::*call)(const Event&)) {
        connections.push_back(
            engine.input.listen(stage, [this, call](const Event& event) { return (this->*call)(event); }));
    };
    listen(Stage::application, &App::filter);
    connections.push_back(
        engine.input.listen(Stage::controls, [this](const Event& event) { return ui.event(event); }));
    listen(Stage::world, &App::key);  // before the world's own, which hears what is left
    ui.typing = [this](bool on_) { engine.input.text_input(on_); };
    tasks.run(launch());
}

App::~App()
{
    tasks.end_all();
    ShellUI::feedback = &ShellUI::silent;
}

bool App::live() const
{
    const ScreenEntry* entry = entry_of(here.screen);
    return world && entry && entry->live() && !background && !asleep && activity != Activity::saving_film;
}

// ---- the hand

// Sees every event first.
bool App::filter(const Event& e)
{
    using Kind = Event::Kind;
    quiet = 0;
    if (activity == Activity::starting || activity == Activity::changing_ship) return true;
    const bool hand = e.kind == Kind::press || e.kind == Kind::drag || e.kind == Kind::release;
    if (guard > 0 && hand) return true;
    if (e.kind == Kind::press) {
        if (repeats > 0 && glm::distance(e.at, pressed) < ShellUI::px(24)) return true;
        repeats = 0, pressed = e.at;
    }
    if (here.screen != Screen::menu) return false;
    if (menu_sea.cinema) {
        untouched = 0;
        if (menu_sea.event(e, ui.size())) cinema(false);
        return true;
    }
    if (e.kind == Kind::press || e.kind == Kind::key) sleep(false);
    return false;
}

// What no control has taken. Behind a screen the world gets nothing.
bool App::key(const Event& e)
{
    if (e.kind == Event::Kind::key_up) return false;  // a whistle held when the pause began must fall silent
    const bool goes_on = e.key == SDLK_SPACE && here.screen == Screen::pause && !dialog;
    if (e.kind == Event::Kind::key && (e.key == SDLK_ESCAPE || goes_on)) {
        const bool was_to_pause = guard > 0 && here.screen == Screen::debrief;
        if (!e.repeat && !was_to_pause) back(), repeats = 0;  // no click was meant for what it has closed
        return true;
    }
    if (here.screen == Screen::photo) return e.kind == Event::Kind::key;
    return here.screen != Screen::play || !idle();
}

void App::set_background(bool on)
{
    if (background == on || desk.unattended) return;
    if (on) {
        if (save_in > 0) apply(false);
        cinema(false);
        if (engine.phone && over()) end_exercise();  // there the system closes programs without a word
        if (here.screen == Screen::play) pause_unseen();
    }
    if (!engine.phone) sleep(on);  // its window may still be seen beside another
    background = on;
    graphics.session.background(on);
    set_cap();
}

// The menu stands still behind a picture of itself once nobody looks at it.
void App::sleep(bool on)
{
    untouched = 0;
    if (asleep == on || here.screen != Screen::menu) return;
    if (on) backdrop.wanted = true, backdrop.dim = Backdrop::ASLEEP;
    asleep = on;
    backdrop.visible = on;
    set_cap();
}

// A menu left open overnight has another exercise of the day, and another verse. So has the day's briefing:
// yesterday's exercise would do nothing for today's streak. Who only reads past midnight still sails it.
void App::follow_calendar()
{
    const bool briefed = here.screen == Screen::briefing && here.mode == Mode::daily;
    if ((here.screen != Screen::menu && !briefed) || !idle() || dialog || desk.unattended) return;
    if (desk.exercises.today() == Calendar::today() || (briefed && local_time().tm_hour < 1)) return;
    desk.exercises.set_today(Calendar::today());
    show({.screen = here.screen, .exercise = here.exercise, .mode = here.mode});
}

// ---- a frame

void App::resize()
{
    if (graphics.size != engine.view.size) set_cap();
    ui.resize(engine.view.size, engine.unit());
    const double before = ShellUI::s;
    ShellUI::fit(ui.size());
    insets = ShellUI::safe_insets(ui.size(), engine.view.size, {}, engine.phone);
    if (ShellUI::s != before) overlay.clear(), refresh_in = 0;
    if (ShellUI::s != built_at && screen && idle() && !dialog && here.screen != Screen::photo) show(here);
}

void App::set_cap()
{
    using Cap = Frame::Cap;
    Cap cap = Cap::fps30;
    if (background)
        cap = Cap::background;
    else if (here.screen == Screen::play)
        cap = graphics.fps() == 60 ? Cap::fps60 : graphics.fps() == 45 ? Cap::fps45 : Cap::fps30;
    else if (!live() && here.screen != Screen::boot && here.screen != Screen::intro)
        cap = Cap::on_change;
    const bool free = here.screen == Screen::play && world && world->benchmark.t;
    if (free != (engine.frame.cap == Cap::none)) engine.window->set_vsync(!free);
    engine.frame.cap = free ? Cap::none : cap;
    engine.frame.changed = true;
    graphics.pace(
        engine.view.size, engine.frame.fixed_dt > 0 ? engine.frame.fixed_dt : engine.window->period());
}

void App::update(double dt)
{
    resize();
    keep_pace();
    if (quiet > GONE_AFTER && !desk.unattended && over()) run_over = true;
    if (run_over && idle()) end_exercise();
    if (idle() && std::exchange(close_wanted, false)) close_window();
    if (quit_wanted && idle()) {
        keep_all();
        engine.running = quit_wanted = false;
    }
    if (memory_short && idle()) spare_memory();
    if (save_in > 0 && (save_in -= dt) <= 0) apply(false);
    follow_calendar();
    guard = std::max(0., guard - dt), repeats = std::max(0., repeats - dt), quiet += dt;
    sounds.frame(dt);
    if (backdrop.wanted) engine.frame.changed = true;

    if (live()) {
        if (here.screen == Screen::menu) {
            untouched += dt;
            if (untouched >= SLEEP_AFTER - 1 && menu_sea.cinema) cinema(false);
            if (untouched >= SLEEP_AFTER && idle() && !desk.unattended) sleep(true);
            menu_sea.frame(*world, dt, ui.size(), graphics.in_force().battery_saver);
        }
        if (world->gyro.enabled) world->held = sounds.motion().value_or(Phone::Motion{});
        world->update(dt);
        if (here.screen == Screen::replay) displays->update(dt, desk.film->picture(hud->picture()));
    }
    const bool on_deck = here.screen == Screen::play || menu_sea.cinema;
    if (ship_sound) ship_sound->update(dt, live() && idle() && on_deck);
    if (here.screen == Screen::play)
        show_bridge(dt);
    else
        toasts.frame(dt, false, idle() && !dialog && !background);
}

// First what stands on the panels, then their places.
void App::show_bridge(double dt)
{
    if (idle()) {
        for (auto& m : modules) m->frame(dt);
        if ((refresh_in -= dt) <= 0) {
            refresh_in = REFRESH_EVERY;
            for (auto& m : modules) m->refresh(overlay);
        }
    }
    const bool covered = hud && hud->strip.zoom();
    toasts.frame(dt, true, idle() && !dialog && !background && !covered);
    if (!live()) return;
    hud->state.inset = insets;
    hud->frame_rate.took = engine.frame.took.whole;
    toasts.tell(hud->state);
    for (auto& m : modules) m->tell(hud->state);
    overlay.tell(hud->state);
    hud->update(dt);
    overlay.root.visible = !hud->state.enlarged;
    displays->update(dt);
    const bool red = hud->mode().red || hud->mode().tod == TimeOfDay::night;
    overlay.place(hud->places), toasts.place(hud->places, red);
    overlay.light(red);
    for (auto& m : modules) m->place(hud->places, red);
}

void App::layout()
{
    ui.tick(engine.frame.dt);
    ui.layout();
    if (ui.compose()) engine.frame.changed = true;
}

// As large as the window allows.
static void show_whole(const View& picture, const View& window)
{
    const dvec2 from{picture.size}, to{window.size},
        half = from * std::min(to.x / from.x, to.y / from.y) / 2.;
    const glm::ivec2 a{to / 2. - half}, b{to / 2. + half};
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, picture.picture);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, window.picture);
    gl::BlitFramebuffer(
        0, 0, picture.size.x, picture.size.y, a.x, a.y, b.x, b.y, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

// Behind a card it is drawn once it stands, so that the card goes when everything is right.
Scene* App::scene()
{
    const bool shown = live() && (idle() || activity == Activity::taking_photo || playing);
    return world && (shown || backdrop.wanted) ? &world->scene : nullptr;
}

void App::draw_over(View& view)
{
    if (backdrop.wanted && engine.draws_3d) backdrop.take(view);
    if (filmed) show_whole(*filmed, view);
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    ui.draw();
}

// ---- settings and messages

void App::apply(bool moving)
{
    save_in = moving ? SAVE_AFTER : 0;
    sounds.apply(settings);
    if (world) adjust_world();
    for (auto& m : modules) m->settings(settings);
    set_cap();
    if (!moving && !settings.save()) toast("Unable to save settings", 4);
}

void App::set_layout(HudLayout layout)
{
    settings.hud_layout = layout;
    apply(false);
}

void App::toast(std::string_view text, double seconds)
{
    toasts.say(text, seconds);
    engine.frame.changed = true;
}

void App::report(std::string_view text, bool alarm)
{
    toasts.report(text, alarm);
    if (alarm && hud) hud->uncover();
    engine.frame.changed = true;
}
