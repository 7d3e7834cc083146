#pragma once
#include "scenes/world/hud.h"
#include "sim/gear/wipers.h"
#include "sim/ship/vessels.h"
#include "tests/world/written.h"
#include <gtest/gtest.h>

// What the scene answers. On a wing the eye is 20 m off her middle line and 60 m aft of amidships.
struct Eyes : WorldApi {
    const Simulation& sim;
    Outlook view;
    double lay = 0;  // degrees true, where he looks
    bool gyro = false;
    Wipers blades;
    int centred = 0;

    explicit Eyes(const Simulation& s)
        : sim(s)
    {
    }
    Outlook outlook() const override { return view; }
    void look(const Outlook& o) override { view = o; }
    Sight sight() const override { return {eye(), lay, view.glasses ? 7. : 62.}; }
    Wipers* wipers() override { return &blades; }
    bool gyro_looks() const override { return gyro; }
    void recenter() override { ++centred; }

    dvec2 eye() const
    {
        using SimMath::vec_from_course;
        const Vessel& own = sim.own();
        return own.pos()
            + (vec_from_course(own.hdg + 90, 20. * view.wing) + vec_from_course(own.hdg, -60)) / SimMath::NM;
    }
};

// The bridge as the trainee has it: hands on the screen, and a ship in open sea.
struct AtTheHelm : testing::Test {
    using Kind = Event::Kind;

    Input input;
    Ui ui;
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    Eyes world{sim};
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
