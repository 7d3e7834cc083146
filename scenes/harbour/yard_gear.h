#pragma once
#include "scenes/harbour/yard.h"
#include <functional>
#include <string>

// The machines of a port's container yards, gathered while these are laid out. u and z are a pier's.
struct YardGear {
    void gantry(const PierFrame&, double from, double to, double z, Random&);  // legs at u
    void straddle(const PierFrame&, double u, double z, Random&);
    void tractor(const PierFrame&, double u, double z, bool loaded, Random&);  // with its trailer
    void reefer_rack(const PierFrame&, double from, double to, double z, int tiers);
    void tug(const Pose&);  // moored
    void put(Yard&) const;

private:
    struct Kind {
        Shape shape;
        Inst places;
    };
    std::map<std::string, Kind> kinds;
    Inst carried;  // boxes

    void add(const std::string& kind, const Pose&, const std::function<void(Shape&)>& build, Color = WHITE);
    void load(const PierFrame&, double u, double y, double z, float worn, Random&);
};
