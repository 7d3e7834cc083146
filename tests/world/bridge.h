#pragma once
#include "scenes/world/hud.h"
#include "sim/vessels.h"
#include "tests/world/written.h"
#include <gtest/gtest.h>

// The bridge as the trainee has it: hands on the screen, and a ship in open sea.
struct AtTheHelm : testing::Test {
    using Kind = Event::Kind;

    Input input;
    Ui ui;
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    WorldApi world;
    Shell shell;
    Hud hud{ui.layer(0), sim, world, shell, input, false};
    Connection controls = input.listen(Stage::controls, [this](const Event& e) { return ui.event(e); });

    AtTheHelm() { window({1280, 720}, 1); }
    void window(glm::ivec2 pixels, double unit)
    {
        ui.resize(pixels, unit);
        ui.layout();
        frame(), frame();
    }
    void frame(double dt = 1 / 30.)
    {
        input.dispatch();
        sim.advance(dt);
        ui.tick(dt);
        hud.update(dt);
        ui.layout();
        ui.compose();
    }
    void sail(double seconds)
    {
        for (double t = 0; t < seconds; t += 0.1) frame(0.1);
    }
    void hand(Kind kind, int pointer, dvec2 at)
    {
        input.push({.kind = kind, .pointer = pointer, .at = at});
        frame();
    }
    void tap(int pointer, dvec2 at) { hand(Kind::press, pointer, at), hand(Kind::release, pointer, at); }
};
