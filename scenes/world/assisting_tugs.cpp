#include "scenes/world/assisting_tugs.h"
#include "scenes/world/shelf.h"
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::dvec3;

static constexpr double FENDER = 0.9;  // m, of the tug's bow fender ahead of her hull

AssistingTugs::AssistingTugs(Node& parent, Shelf& s, Mixer& m)
    : root(parent)
    , shelf(s)
    , boats{Boat{.engine = TugEngine(m)}, Boat{.engine = TugEngine(m)}}
    , towlines(parent, s.looks.line, {.count = 2, .parts = 16, .radius = 0.1, .color = {0.88f, 0.8f, 0.64f}})
{
}

void AssistingTugs::build(Boat& b, double length, int seed)
{
    auto built = shelf.ship(ShipType::tug, length, seed);
    if (!built) return;
    b.ship = std::make_unique<ShipView>(root, built);
    b.length = length;
    b.ship->place({}, length / built->near.hull.L);
    b.status = NavStatus::towed;  // none of hers yet
}

namespace {

// Where a tug works on the own ship, in the frame of her place and heading.
struct Workplace {
    double shell;  // m, half-breadth where the tug pushes
    dvec3 chock;   // through which the towline leads on board
};

Workplace workplace(const HullForm& h, const Pose& rocking, double xl, int side)
{
    const dvec3 at = inverse(rocking) * dvec3(side * h.B / 2, 2.5, -xl);
    const double half = h.half(-at.z, std::clamp(h.d + at.y, 0.1, h.D));
    return {std::abs((rocking * dvec3(side * half, at.y, at.z)).x),
        rocking * dvec3(side * (h.half(xl, h.D) - 0.3), h.fb() + 1, -xl)};
}

// How she rides the waves, in her own frame.
struct Riding {
    double height = 0, pitch = 0, roll = 0;  // m; rad, bow up and to port
};

Riding riding(const WaveField& sea, const Pose& p, double L, double now)
{
    auto at = [&](double x, double z) {
        const dvec3 q = p * dvec3(x, 0, z);
        return sea.height(q.x, q.z, now);
    };
    const double bow = at(0, -0.36 * L), stern = at(0, 0.36 * L), stb = at(0.15 * L, 0),
                 port = at(-0.15 * L, 0);
    return {0.4 * at(0, 0) + 0.1 * (bow + stern + stb + port),
        std::clamp(0.64 * std::atan2(bow - stern, 0.72 * L), -0.075, 0.075),
        std::clamp(0.54 * std::atan2(stb - port, 0.3 * L), -0.105, 0.105)};
}

bool has_line(const Tug& t)
{
    constexpr double PASSED = 0.4 * Tugs::LINE, SLIPPED = 0.6 * Tugs::LETGO;
    return t.phase == TugPhase::fast || (t.phase == TugPhase::line && t.pt > PASSED)
        || (t.phase == TugPhase::letgo && t.pt < SLIPPED);
}

}

// Gives the height of the water on which she floats.
double AssistingTugs::float_beside(
    Boat& b, const Simulation& sim, Tugs::Which w, double shell, const OwnFrames& own, double now)
{
    const Tugs& tugs = sim.gear.tugs;
    const Tug& t = tugs.tugs[w];
    const int side = tugs.side;
    const double yaw = side * (PI / 2 - t.pose.th), near = 1 - smoothstep(0, 0.3, t.pose.off),
                 squeeze = 0.11 * std::max(0.0, tugs.thrust(w)) * near;
    const glm::dmat3 turned = turn_y(yaw);
    const dvec3 fender{side * (shell + t.pose.off), 0, -t.at * sim.own().length_m - t.pose.along};
    Pose at{turned, fender + turned * dvec3(0, 0, b.length / 2 + FENDER - squeeze)};
    b.hdg = norm360(course_of({-own.placed.basis[2].x, own.placed.basis[2].z}) - yaw / DEG);

    const Riding sea = sim.sea ? riding(*sim.sea, own.placed * at, b.length, now) : Riding{};
    const double trim = tugs.trim_of(w), heel = 2 * trim * std::sin(t.pose.th);
    const glm::dmat3 leaning = turn_x(sea.pitch - trim) * turn_z(sea.roll + side * heel);

    // Against the hull she pivots about her fender, away from it about her middle.
    const dvec3 pad{0, 0.05 * b.length + 1.4, -0.5 * b.length - FENDER};
    const dvec3 slip = turned * (pad - leaning * pad) * (1 - smoothstep(0, 1.5, t.pose.off));
    at.position += dvec3(slip.x, sea.height, slip.z);
    at.basis = turned * leaning;
    b.ship->place(own.placed * at, b.length / b.ship->model().hull.L);
    return sea.height;
}

void AssistingTugs::light(Boat& b, const Simulation& sim, TugPhase phase, const Camera& camera)
{
    const bool working = phase == TugPhase::line || phase == TugPhase::fast || phase == TugPhase::letgo,
               night = sim.tod != TimeOfDay::day;
    const NavStatus status
        = phase == TugPhase::fast || phase == TugPhase::letgo ? NavStatus::towing : NavStatus::underway;
    if (status != b.status) {
        b.status = status;
        b.ship->signals.show(shelf.looks, ColregLights::plan(b.ship->light_ref(), status, {.tow_len = 60}));
    }
    b.ship->signals.hang_shapes(sim.tod != TimeOfDay::night);
    b.ship->burn(LocalLight::Use::house, sim.daylight.pick(0, 0, 1));
    b.ship->work_lights(working && night ? &camera : nullptr);
    if (sim.nav_lights_on())
        b.ship->signals.update(b.ship->node.pose, b.hdg, camera, sim.vis_nm, sim.daylight);
    else
        b.ship->signals.douse();
}

void AssistingTugs::update(
    const Simulation& sim, const HullForm& hull, const OwnFrames& own, const Watcher& watcher, double now)
{
    if (now < then)  // another exercise
        for (Boat& b : boats) b.engine.jet = {};
    const double span = std::max(now - std::exchange(then, now), 0.);
    const Tugs& tugs = sim.gear.tugs;
    const Pose rocking = inverse(own.placed) * own.moving;
    towlines.begin(own.placed.position);
    for (auto w : {Tugs::FWD, Tugs::AFT}) {
        Boat& b = boats[w];
        const Tug& t = tugs.tugs[w];
        const bool there = t.phase != TugPhase::off;
        if (there && b.length != tugs.tug_length()) build(b, tugs.tug_length(), w == Tugs::FWD);
        towlines.hide(w);
        if (!there || !watcher.hears) b.engine.silence();
        if (!b.ship) continue;
        b.ship->node.visible = there;
        if (!there) {
            b.engine.idle(span);
            continue;
        }

        const Workplace s = workplace(hull, rocking, t.at * sim.own().length_m, tugs.side);
        const double water = float_beside(b, sim, w, s.shell, own, now);
        const dvec3 chock = own.placed * s.chock;
        if (has_line(t)) {
            const ShipModel& tug = b.ship->model();
            const dvec3 to = b.ship->node.pose * (tug.tow->bow_staple * (b.length / tug.hull.L));
            const double chord = glm::distance(chock, to);
            towlines.hang(
                w, chock, to, Tugs::sag(chord, tugs.paid_out(w, chord), tugs.tension(w)), [&](dvec3 p) {
                    p.y = std::max(p.y, water - 0.11);
                    return own.moving * hull.outside(inverse(own.moving) * p, tugs.side, 0.3);
                });
        }
        TugEngine::Work work{.tug = b.ship->node.pose, .length = b.length, .thrust = tugs.thrust(w)};
        if (tugs.is_fast(w) && work.thrust < 0 && t.now < -0.02) work.toward = chock;
        b.engine.drive(work, hull, own.moving, span);
        if (watcher.hears) b.engine.sound(work.thrust, watcher.inside);
        light(b, sim, t.phase, watcher.camera);
    }
    towlines.done();
}

// Beside a large ship one sees little of them, so the far model will do sooner than elsewhere.
void AssistingTugs::choose_models(const Camera& c, int picture_height, const DrawPlan& plan)
{
    constexpr double ENOUGH = 0.45;  // m that a pixel covers: a tug is 60 pixels long
    for (Boat& b : boats)
        if (b.ship)
            b.ship->choose_model(c, picture_height, std::min(plan.far_pixel, ENOUGH), plan.light_pixel);
}

void AssistingTugs::enter_water(SeaScene& sea, double own_hdg, double own_kn) const
{
    for (size_t i = 0; i < boats.size(); ++i) {
        const Boat& b = boats[i];
        sea.jets[i] = b.engine.jet;
        if (!b.ship || !b.ship->node.visible) continue;
        const dvec3 at = b.ship->node.pose.position;
        const double along = own_kn * std::cos((b.hdg - own_hdg) * DEG);
        sea.ships.push_back({{at.x, at.z}, b.hdg, b.length, 0.375 * b.length, along});
    }
}
