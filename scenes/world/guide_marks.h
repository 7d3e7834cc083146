#pragma once
#include "engine/scene/node.h"
#include "sim/exercise/guide_plan.h"
#include "sim/moment.h"

// The guide's plan, laid on the sea: a dashed way with chevrons, rings at its gates, and where it leads. Gold
// is the way, teal the goal, red-orange a person in the water.
class GuideMarks {
public:
    explicit GuideMarks(Node& parent);

    void show(const GuidePlan&);  // an empty one: nothing
    bool done = false;            // she is there: the marks fade
    void update(const ShipPose& own, double hs, TimeOfDay);

private:
    void lay_out();
    void band(const std::vector<dvec2>&, double width, Color, double dash = 0, bool pulse = false);
    void ring(dvec2 centre, double r, double width, Color, double dash = 0, bool pulse = false);
    void chevron(dvec2 at, dvec2 along, double size, double width, Color);
    void fill(const std::vector<dvec2>&, Color);
    void name(dvec2 at, std::string_view, Color);

    Node &node, &names;
    GuidePlan plan;
    bool night = false;
};
