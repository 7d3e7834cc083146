#pragma once
#include "engine/scene/camera.h"
#include "engine/scene/environment.h"
#include "engine/scene/node.h"
#include "sim/sea/weather.h"

// Bolts that strike the sea, and their light on clouds, air and ship.
class Lightning {
public:
    explicit Lightning(Node& parent);

    struct View {
        TimeOfDay tod{};
        glm::dvec3 ship{0};  // where she is, m
        bool bolts = true;   // else it only brightens the air
    };
    void update(const Weather&, const View&, const Camera&, Environment&);

    double flash = 0;               // 0 to 1, now
    std::optional<dvec2> for_ever;  // nm: for pictures, a bolt there that doesn't fade

private:
    void draw(dvec2 nm, double seed, glm::dvec3 eye);

    Node &bolt, &glow;
    MaterialPtr halo;
    double drawn = -1;  // which strike: its time
    glm::dvec3 top{0};
};

// How bright a strike is `age` seconds later: each of its strokes flares up and dies down.
double flash_after(const LightningStrike&, double age);
