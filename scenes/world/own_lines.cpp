#include "scenes/world/own_lines.h"
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::dvec3;

OwnLines::OwnLines(Node& parent, const MaterialPtr& thin)
    : lines(parent, thin,
        {.count = int(std::size(Moorings{}.lines)), .radius = 0.07, .color = {0.82f, 0.78f, 0.6f}})
    , cable(parent, thin, {.parts = 8, .radius = 0.11, .color = {0.2f, 0.13f, 0.09f}})
{
}

void OwnLines::update(const Simulation& sim, ShipView& own, const OwnFrames& frames)
{
    moor(sim, own.model().hull, frames.moving);
    anchor(sim.gear.anchor, own, frames.moving);
}

// What is spare hangs between the ends; so does the rope's own weight, until it bears a load.
static double sag(double span, double rest, double tension)
{
    return std::sqrt(3 * span * std::max(rest - span, 0.0) / 8)
        + 0.035 * span * (1 - std::clamp(tension / 250000, 0.0, 1.0)) + 0.04;
}

void OwnLines::moor(const Simulation& sim, const HullForm& h, const Pose& ship)
{
    constexpr double BOLLARD_TOP = DECK_Y + 0.66;
    const Moorings& moorings = sim.gear.moorings;
    lines.begin(ship.position);
    for (size_t i = 0; i < moorings.lines.size(); ++i) {
        const MooringLine& line = moorings.lines[i];
        if (!moorings.fast || line.parted) {
            lines.hide(int(i));
            continue;
        }
        const double raised = std::abs(line.ship.x) > h.x_b && line.ship.x > 0 ? h.fc_h : 0;
        const dvec3 from = ship
            * dvec3(
                std::copysign(h.half(line.ship.x, h.D), line.ship.y), h.fb() + raised + 0.3, -line.ship.x);
        dvec2 bollard = line.bollard;
        if (sim.port()) bollard = sim.port()->bollard_nearest(bollard, 20).value_or(bollard);
        const dvec3 to{bollard.x, BOLLARD_TOP, -bollard.y};
        const double span = glm::distance(from, to), spare = line.rest - line.last + span;
        const double most = std::max((from.y + to.y) / 2 - 0.2, 0.0);
        lines.hang(int(i), from, to, std::min(sag(span, spare, line.tension), most));
    }
    lines.done();
}

// Out of the hawse and into the water, as steep as her pull leaves it. The anchor hangs on it until it is
// under water, and again when it comes home.
void OwnLines::anchor(const Anchor& a, ShipView& ship, const Pose& at)
{
    constexpr double BELOW = 2;  // m, out of sight
    const ShipModel& own = ship.model();
    cable.begin(at.position);
    cable.hide(0);
    for (int side : {-1, 1}) {
        Node* housed = ship.part(PartId::anchor, side > 0);
        if (!housed) continue;
        const bool out = a.down && a.side == side;
        housed->pose.position.y = out ? -std::min(a.paid, 40.0) : 0;
    }
    if (a.down && own.hawse) {
        const dvec3 from = at * own.hull.pt(own.hawse->xl, own.hawse->yk, a.side);
        const double length = std::min(from.y + BELOW, a.paid), h = a.depth + a.hawse_h;
        const double hanging = std::min(std::sqrt(h * h + 2 * h * a.tension / a.w), a.paid);
        const double lead = std::min(length * a.tension / std::max(a.w * hanging, 1.0), 60.0);
        const dvec2 way = a.pos * NM - dvec2(from.x, -from.z);
        const dvec2 toward = glm::length(way) > 1 ? glm::normalize(way) : dvec2(0);
        cable.hang(0, from, from + dvec3(toward.x * lead, -length, -toward.y * lead), 0.04 * lead);
    }
    cable.done();
}
