#pragma once
#include "scenes/kit/outlook.h"
#include "sim/port/chart.h"
#include <string_view>

// What instruments, crew and harbour ask of the scene. What concerns ships or weather is the Simulation's.
struct WorldApi {
    virtual ~WorldApi() = default;
    virtual Outlook outlook() const { return {}; }
    virtual void look(const Outlook&) { }
    virtual void relight() { }  // time of day, visibility or cloud has changed
    virtual void lay_out() { }  // a panel has changed its size
    virtual void shake(double /*0..1*/) { }
    virtual const PortChart& chart() const  // of the exercise's port; empty in open sea
    {
        static const PortChart none;
        return none;
    }
};

enum class ShellAction { exercises, layout, vhf, master };

// What the scene tells the application.
struct Shell {
    virtual ~Shell() = default;
    virtual void toast(std::string_view, double /*seconds*/ = 4) { }
    virtual void collided(std::string_view /*id*/) { }
    virtual void pause() { }
    virtual void back() { }
    virtual void action(ShellAction) { }
};
