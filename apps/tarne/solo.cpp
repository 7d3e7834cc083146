#include "solo.h"
#include "base/file.h"
#include "base/text.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"
#include "engine/sound/wav.h"
#include "engine/ui/ui.h"
#include "scenes/crew/ship_sound.h"
#include "scenes/world/shelf.h"
#include "scenes/world/wheelhouse_displays.h"
#include "sim/port/port.h"
#include "solo_panels.h"
#include <fmt/format.h>

namespace {

struct Solo : Application, Shell {
    Engine& engine;
    Shelf shelf;
    Ui ui;
    World world;
    Hud hud;
    WheelhouseDisplays displays;
    ShipSound sound;
    SoloPanels dialogs;
    std::vector<Connection> connections;
    int scenario = 0;
    bool panels = true;

    Solo(Engine& e, OwnShipChoice ship)
        : engine(e)
        , shelf(e.folders.data, e.phone)
        , world(e, shelf, *this, ship)
        , hud(ui.layer(0), world.sim, world, *this, e.input, e.phone)
        , displays(world, hud, e.mixer)
        , sound(e.mixer, std::make_shared<const ShipClips>(e.folders.data))
        , dialogs(
              ui.layer(1), world, hud, [this](int which, const Conditions& c) { return sail(which, c); },
              [this] { engine.running = false; })
    {
        connections.push_back(
            e.input.listen(Stage::controls, [this](const Event& event) { return ui.event(event); }));
        connections.push_back(hud.telegraph.acknowledged.connect([this](Telegraph) { sound.ring(); }));
        sound.follow(world.sim, world);
        connections.push_back(hud.toolbar.action.connect([this](ToolKey k) {
            if (k == ToolKey::menu) pause(), dialogs.settings();  // she sails on meanwhile
        }));
        connections.push_back(
            world.sim.collided.connect([this](const Contact& other) { dialogs.collided(other.id); }));
    }

    // Another exercise; below 0 the same once more. Says why it can't be sailed.
    std::string sail(int which, Conditions c)
    {
        if (which < 0) which = scenario;
        const ScenarioRecord& sc = Scenarios::at(which);
        if (!sc.port.empty()) {
            Loaded loaded = load_port(engine.folders, sc.port);
            if (!loaded.port) return loaded.why;
            c.port = loaded.port;
        }
        std::string why = world.load(sc, c);
        if (why.empty()) scenario = which, world.sim.paused = {};
        return why;
    }
    void update(double dt) override
    {
        const bool measured = bool(world.benchmark.t);
        world.update(dt);
        if (measured && !world.benchmark.t) dialogs.settings();  // it shows the result
        ui.resize(engine.view.size, engine.unit());
        hud.frame_rate.took = engine.frame.took.whole;
        ui.tick(dt);
        hud.update(dt);
        displays.update(dt);
        sound.update(dt);
    }
    void layout() override { ui.layout(), ui.compose(); }
    Scene* scene() override { return &world.scene; }
    void draw_over(View& v) override
    {
        gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
        if (panels) ui.draw();
    }
    void pause() override { world.sim.paused.set(Pause::menu, !world.sim.paused.has(Pause::menu)); }
    void back() override
    {
        if (!hud.back() && !dialogs.close()) dialogs.ask_quit();
    }
    void action(ShellAction a) override
    {
        if (a == ShellAction::exercises) dialogs.exercises(scenario);
    }
};

std::string start(Solo& solo, const WorldArguments& a)
{
    const ScenarioRecord& sc = Scenarios::at(a.scenario);
    std::shared_ptr<const PortWorld> port;
    if (!sc.port.empty()) {
        Loaded loaded = load_port(solo.engine.folders, sc.port);
        if (!loaded.port) return loaded.why;
        port = loaded.port;
    }
    solo.scenario = a.scenario;
    if (std::string wrong = a.start(solo.world, sc, port); !wrong.empty()) return wrong;
    return a.sail(solo.world, solo.hud);
}

std::string arrange(Solo& solo, const WorldArguments& a)
{
    Hud& hud = solo.hud;
    if (!a.layout.empty()) {
        auto layout = HUD_LAYOUT.find(upper(a.layout));
        if (!layout) return "--layout is FULL, COMPACT or CLEAR.";
        hud.set_layout(*layout);
    }
    if (a.radarview) hud.open(Hud::View::radar);
    if (a.ecdis) hud.open(Hud::View::chart);
    hud.set_focus(a.focused);
    if (a.dialog == "menu")
        solo.dialogs.settings();
    else if (a.dialog == "scenarios")
        solo.dialogs.exercises(solo.scenario);
    else if (a.dialog == "quit")
        solo.dialogs.ask_quit();
    else if (a.dialog == "collision")
        solo.dialogs.collided("MV2");
    else if (!a.dialog.empty())
        return "--dialog is menu, scenarios, collision or quit.";
    if (a.dial) hud.strip.enlarge(AnalogGauge::Kind(int(*a.dial) - 1));
    return "";
}

bool save(Engine& engine, const std::filesystem::path& file)
{
    Image image;
    image.width = engine.view.size.x, image.height = engine.view.size.y;
    gl::BindFramebuffer(GL_FRAMEBUFFER, engine.view.picture);
    image.bytes = gl::read_pixels(engine.view.size);
    for (size_t a = 3; a < image.bytes.size(); a += 4) image.bytes[a] = 255;
    return write_file(file, png(image));
}

bool record(Solo& solo, const std::filesystem::path& file)
{
    constexpr int RATE = 30, SETTLES = 5, LENGTH = 20;  // frames a second; s
    constexpr int PART = Mixer::RATE / RATE;
    std::vector<float> stereo(size_t(2 * PART * RATE * LENGTH)), unheard(size_t(2 * PART));
    Mixer& mixer = solo.engine.mixer;
    for (int i = -SETTLES * RATE; i < LENGTH * RATE; ++i) {
        solo.update(1. / RATE);
        mixer.frame();
        mixer.mix(i < 0 ? unheard.data() : &stereo[size_t(2 * PART * i)], PART);
    }
    return write_file(file, wav(stereo, Mixer::RATE));
}

}

int sail_alone(Engine& engine, const WorldArguments& arguments, const Takes& takes)
{
    Solo solo(engine, arguments.ship());
    solo.panels = !arguments.nohud;
    std::string wrong = start(solo, arguments);
    if (wrong.empty()) wrong = arrange(solo, arguments);
    if (!wrong.empty()) {
        fmt::print(stderr, "{}\n", wrong);
        return 2;
    }
    Connection close = engine.input.close.connect([&] { engine.running = false; });
    if (!takes.any()) {
        while (engine.running) engine.run_frame(solo);
        return 0;
    }
    engine.frame.fixed_dt = 1 / 30.0;
    for (int i = 0; i < 25; ++i) {
        engine.draws_3d = i == 24 && !takes.shot.empty();
        engine.run_frame(solo);
    }
    auto fail = [](const std::filesystem::path& file) {
        return fmt::print(stderr, "{} can't be written.\n", file.string()), 1;
    };
    if (!takes.shot.empty()) {
        if (!save(engine, takes.shot)) return fail(takes.shot);
        auto& c = engine.renderer->counts;
        fmt::print("SHOT_STATS tris={} draws={} objects={}\n", c.triangles, c.draws, c.nodes);
    }
    if (!takes.sound.empty() && !record(solo, takes.sound)) return fail(takes.sound);
    return 0;
}
