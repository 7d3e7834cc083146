// The one world: built for an own ship, and what it shows behind the menu.
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/busy.h"
#include "scenes/shell/graphics.h"
#include "scenes/shell/pictures/mission_photo.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/shell_data.h"
#include "scenes/world/shelf.h"
#include "sim/ship/vessels.h"
#include <fmt/format.h>

using namespace ShellUI;

App::Card::Card(App& app, std::string title, std::string line)
    : card(&app.sheet(Sheet::card).add(loading_card(std::move(title), std::move(line))))
{
    app.engine.frame.changed = true;
}

App::Card::~Card()
{
    fade_out_free(card, 0);
}

// The new one stands before the old one goes.
void App::make_world(OwnShipChoice ship)
{
    auto next = std::make_unique<World>(engine, *shelf, *this, ship);
    auto panels
        = std::make_unique<Hud>(sheet(Sheet::hud), next->sim, *next, *this, engine.input, engine.phone);
    displays.reset();
    hud = std::move(panels);
    hud->chart.guide_draw = [this](ChartPen& pen) {
        for (auto& m : modules) m->draw(pen);
    };
    world = std::move(next);
    displays = std::make_unique<WheelhouseDisplays>(*world, *hud, engine.mixer);
    graphics.perf.reset(graphics.fps());  // another ship takes another time to draw
    ship_sound->follow(world->sim, *world);
    built = ship;
    desk.sim = &world->sim;
    desk.world = world.get();
    acknowledged = hud->telegraph.acknowledged.connect([this](Telegraph) { ship_sound->ring(); });
    collision = world->sim.collided.connect([this](const Contact&) {
        run_over = true;
        sounds.ring_out();
    });
    adjust_world();
    hud->root.visible = here.screen == Screen::play;
}

// As the settings say.
void App::adjust_world()
{
    const TrackAid aid = settings.track_aid_mode;
    world->set_quality(graphics.quality(!playing));
    shelf->trim(graphics.session.pressure ? 6 : graphics.session.lean() ? 16 : Shelf::MOST);
    world->adapts = false, world->signals_on = playing;
    world->swipe_invert = settings.invert_swipe;
    world->set_gyro(settings.gyro_look && desk.motion, settings.gyro_sens);
    world->track_aid = playing && desk.run.mode != Mode::assessment
        && (aid == TrackAid::on || (aid == TrackAid::automatic && ShellData::track_aid_auto(desk.record)));
    hud->set_layout(settings.hud_layout);
    hud->set_auto_hide(settings.auto_hide);
    hud->keeps_hour = playing && desk.run.mode == Mode::assessment;
    hud->frame_rate.visible = settings.show_fps;
    hud->frame_rate.settings = PRESET(graphics.quality(false).preset);
    hud->radar_light = settings.radar_light, hud->chart_light = settings.chart_light;
}

// What isn't shown can be had again.
void App::spare_memory()
{
    memory_short = false;
    MissionPhoto::forget();
    shelf->forget_port();
    apply(false);
    if (here.screen == Screen::settings) show(here);
}

BridgeLook App::bridge_look() const
{
    return {hud->mode().red, hud->data_on};
}

void App::set_bridge_look(BridgeLook to)
{
    hud->set_red(to.red);
    hud->data_on = to.data;
}

void App::enter_menu_sea()
{
    playing = run_over = false;
    menu_sea.enter(*world, desk.session.seascape);
    adjust_world();
}

void App::next_seascape()
{
    if (here.screen != Screen::menu || !idle() || menu_sea.cinema) return;
    sleep(false);
    desk.session.seascape = (desk.session.seascape + 1) % int(std::size(SEASCAPES));
    menu_sea.enter(*world, desk.session.seascape);
}

void App::choose_ship(OwnShipChoice ship)
{
    if (here.screen != Screen::menu || !idle() || menu_sea.cinema || ship == desk.ship()) return;
    settings.vessel = ship.type, settings.condition = ship.condition;
    apply(false);
    tasks.run(change_ship());
}

// After an exercise that has brought a ship of its own.
void App::sync_menu_ship()
{
    if (here.screen == Screen::menu && idle() && built != desk.ship()) tasks.run(change_ship());
}

Task App::change_ship()
{
    const OwnShipChoice ship = desk.ship();
    {
        Busy busy(*this, Activity::changing_ship);
        Card card(
            *this, std::string(Vessels::info(ship.type).title), Vessels::sub_text(ship.type, ship.condition));
        co_await frames(2);
        make_world(ship);
        enter_menu_sea();
        co_await frames(2);
    }
    if (here.screen == Screen::menu) show({.screen = Screen::menu});
}

// ---- cinema

static std::unique_ptr<Control> cinema_caption(const Simulation& sim, const Seascape& sea)
{
    auto caption = root(false);
    caption->hand = Control::Hand::ignore;
    shade(*caption, {0, 0.69}, {0, 1}, NAVY_DEEP.at(0), NAVY_DEEP.at(0.88));
    auto& column = fill(*caption, 0, {28, 8, 28, 21});
    column.add(spacer(0, 0, true));
    auto& row = column.add(hbox());
    auto& ship = row.add(vbox(2));
    ship.share_x = 1;
    const auto& info = Vessels::info(sim.own().ship_type);
    ship.add(dlabel(fmt::format("{}    /    {}   •   BF {}", info.title, sea.name, sim.sea->beaufort()), 8.5,
        GOLD_LIGHT));
    ship.add(dlabel(std::string(info.name), 18));
    auto& help = row.add(vbox(2));
    help.fill_y = Fill::end;
    for (const char* text : {"DRAG TO ORBIT    ·    PINCH TO ZOOM", "TAP TO RETURN"})
        help.add(dlabel(text, 8.5, DIM)).align = Align::right;
    return caption;
}

void App::cinema(bool on)
{
    if (here.screen != Screen::menu || !idle() || !screen || menu_sea.cinema == on) return;
    sleep(false);
    menu_sea.set_cinema(on);
    sounds.want(on ? 0.18 : 1, on ? 0.74 : 0);
    if (!on) guard = 0.26;
    fade_out_free(caption, 0.18);
    caption = {};
    ui.stop(*screen);
    auto fade = [s = screen, from = screen->tint.a, to = on ? 0.f : 1.f](
                    double t) { s->tint.a = from + (to - from) * float(t); };
    if (instant)
        fade(1);
    else
        ui.start({screen, 0.35, fade, Ease::sine});
    if (!on) return;

    caption = &sheet(Sheet::dialog).add(cinema_caption(world->sim, SEASCAPES[desk.session.seascape]));
    if (instant) return;
    caption->tint.a = 0;
    auto show_it = [c = caption](double t) { c->tint.a = float(t); };
    auto hide_it = [c = caption](double t) { c->tint.a = float(1 - t); };
    ui.start({caption, 0.42, show_it, Ease::sine, -0.35});
    ui.start({caption, 0.6, hide_it, Ease::sine, -3.45});
}
