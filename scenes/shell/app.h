#pragma once
#include "engine/ui/ui.h"
#include "scenes/kit/desk.h"
#include "scenes/shell/backdrop.h"
#include "scenes/shell/modules.h"
#include "scenes/shell/overlay.h"
#include "scenes/shell/toasts.h"
#include "scenes/world/world.h"

// What lies on what. The HUD is the lowest.
enum class Sheet { hud, overlay, backdrop, screen, dialog, note, card };

// What takes longer than a frame. One at a time; requests that come meanwhile are dropped, except for the end
// of a run and the closing of the window, which wait.
enum class Activity { idle, starting, changing_ship, taking_photo, leaving };

// The program: owns the one world, the screens around it, and whatever outlives both.
class App : public Application, public Shell, public Navigator {
public:
    explicit App(Engine&);

    // A frame
    void update(double dt) override;
    void layout() override;
    Scene* scene() override;
    void draw_over(View&) override;

    // Screens: router.cpp
    void go(const Where&) override;
    void show(const Where&) override;
    void back() override;
    bool offers(Screen) const override;
    void accept_notice() override;
    void open(std::unique_ptr<Control>) override;
    void close_dialog() override;
    void ask_quit() override;
    void quit() override;

    // A run: exercise.cpp
    void start(const ExerciseStart&) override;
    void pause() override;
    void resume() override;
    void restart() override;
    void end_exercise() override;
    void leave_debrief(Screen) override;
    void collided(std::string_view id) override;

    void choose_ship(OwnShipChoice) override;
    void apply(bool moving) override;
    void toast(std::string_view, double seconds) override;

    Screen at() const { return here.screen; }
    bool in_run() const { return playing; }
    bool idle() const { return activity == Activity::idle; }
    Control& sheet(Sheet s) { return ui.layer(int(s)); }

    Engine& engine;
    ShellSettings settings;
    Desk desk;
    Ui ui;
    Shelf shelf;
    std::unique_ptr<World> world;
    PlayOverlay overlay;
    Toasts toasts;
    Modules modules;

private:
    class Busy;
    struct Card;

    bool key(const Event&);
    bool live() const;
    void hold(const Where& next);
    void resize();

    Task begin(ExerciseStart);
    Task rebuild(OwnShipChoice);
    std::string make_world(OwnShipChoice);
    void enter_menu_sea();
    void put_on_bridge(const ExerciseStart&);
    Quality graphics() const;

    Activity activity = Activity::idle;
    Where here{.screen = Screen::boot};
    std::vector<Where> stack;
    Handle<Control> screen, dialog;
    Backdrop& backdrop;
    bool playing = false;  // from the start of an exercise until the menu's sea is back
    bool run_over = false;
    bool close_wanted = false;
    double save_in = 0;  // s until a moved slider is saved; 0: nothing waits
    double refresh_in = 0;
    OwnShipChoice built;  // whom the world was built for

    Tasks tasks;
    std::vector<Connection> connections;
};
