#pragma once
#include "engine/scene/node.h"
#include "sim/moment.h"
#include "sim/terms/terms.h"

// Over the water in the orbit view: where she has been, and where she will be in one, two and three minutes
// if helm and engine stay as they are.
class TrackRibbons {
public:
    explicit TrackRibbons(Node& parent);
    void show(const Moment&, double length, double orbit_dist, TimeOfDay);
    void hide() { node.visible = false; }

private:
    void ribbon(const std::vector<dvec2>&, double half_width, Color from, Color to);
    void disc(dvec2 at, double radius, Color);

    Node& node;
    std::vector<dvec2> points;
};
