#include "scenes/harbour/wheel.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;

namespace {

constexpr double TURN = 1800, RANGE = 12500;  // s a turn; m
constexpr Color BLUE{0.37f, 0.61f, 0.98f};    // its lamps

// Of lines, for from the sea every part of it is thinner than a pixel.
void rim_body(Batch& b)
{
    constexpr int STEPS = 56;
    auto out = [](int i, double r, double z) {
        const double a = 2 * PI * i / STEPS;
        return dvec3(r * std::cos(a), r * std::sin(a), z);
    };
    for (int i = 0; i < STEPS; ++i) {
        b.col = {0.91f, 0.921f, 0.91f};
        for (double z : {-3.1, 3.1}) {
            b.line(out(i, Wheel::RADIUS, z), out(i + 1, Wheel::RADIUS, z), 1.35);
            if (i % 2 == 0) b.line({0, 0, z}, out(i, Wheel::RADIUS - 1, z), 0.2);
        }
        if (i % 2) continue;
        b.line(out(i, Wheel::RADIUS, -3.1), out(i, Wheel::RADIUS, 3.1), 1.4);
        b.col = {0.38f, 0.62f, 0.7f};
        b.line(out(i, Wheel::RADIUS + 2, -4), out(i, Wheel::RADIUS + 2, 4), 4.2);
    }
}

}

Wheel::Wheel(Yard& y, const Pose& hub)
    : stands(hub.basis)
{
    Batch b;
    rim_body(b);
    rim = &y.root.add("Wheel", mesh(b.data()));
    rim->pose = hub, rim->casts_shadow = false, rim->range.end = float(RANGE);
    rim->material = std::make_shared<Material>(*y.looks.solid[HarbourLooks::wire]);
    rim->material->emission = BLUE;
    rim->material->emission_energy = 0;
}

void Wheel::update(double time, const Camera& camera, Daylight day) const
{
    if (!rim) return;
    rim->material->emission_energy = float(1.7 * day.lamps());
    if (distance(camera.pose.position, rim->pose.position) > RANGE) return;
    rim->pose.basis = stands * turn_z(2 * PI * std::fmod(time, TURN) / TURN);
}
