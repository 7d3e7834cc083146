#include "scenes/shell/menu_world.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/shell_data.h"
#include <algorithm>
#include <glm/common.hpp>

using namespace SimMath;
using glm::dvec3;
using glm::mix;

static const double HALF_VIEW = std::tan(20 * DEG);  // of its height

// ---- where the eye is

std::vector<dvec3> outline(const ShipSize& ship)
{
    struct Rib {
        double along, width, height;  // shares of length and half beam; m, of a ship of 225 m
    };
    constexpr Rib RIBS[] = {{-0.5, 0.06, 18}, {-0.32, 1, 15}, {0.27, 1, 16}, {0.35, 1, 40}, {0.5, 0.72, 15}};
    const double k = std::clamp(ship.L / 225, 0.9, 1.6);
    std::vector<dvec3> points;
    for (const Rib& s : RIBS) {
        const double top = ship.boxes ? (s.height > 18 ? 49 : 30) : s.height * k;
        for (double side : {-1, 1})
            for (double y : {-1.3, top})
                points.push_back({s.width * ship.B / 2 * side, y - 12, s.along * ship.L});
    }
    return points;
}

dvec2 orbit_at(double phase)
{
    return {
        234 - 23 * std::cos(phase + 1.08), 10.2 - 4.2 * std::cos(2 * phase - 0.34) + 1.5 * std::sin(phase)};
}

OrbitShot frame_ship(const ShipSize& ship, double yaw, double pitch, double aspect, double wide)
{
    aspect = std::clamp(aspect, 0.55, 2.65);
    // The free part of the view, as tangents.
    const double right = mix(0.94, 0.9, wide) * HALF_VIEW * aspect,
                 left = mix(-0.275, -0.9, wide) * HALF_VIEW * aspect, top = mix(0.56, 0.77, wide) * HALF_VIEW,
                 bottom = mix(-0.375, -0.77, wide) * HALF_VIEW;

    const double A = yaw * DEG, p = pitch * DEG;
    const dvec3 z{std::sin(A) * std::cos(p), std::sin(p), std::cos(A) * std::cos(p)};
    const dvec3 x = glm::normalize(glm::cross(dvec3(0, 1, 0), z)), y = glm::cross(z, x);
    dvec2 low{-1e9, -1e9}, high{1e9, 1e9};
    for (const dvec3& point : outline(ship)) {
        const dvec3 v{dot(point, x), dot(point, y), dot(point, z)};
        low = max(low, dvec2(v.x + right * v.z, v.y + top * v.z));
        high = min(high, dvec2(v.x + left * v.z, v.y + bottom * v.z));
    }
    const double fit = std::max((low.x - high.x) / (right - left), (low.y - high.y) / (top - bottom));
    const double k = std::clamp(ship.L / 225, 0.9, 1.6);
    const double dist = std::max(1.02 * fit, (143 + 59 * std::abs(std::sin(A))) * k * (1 - 0.24 * wide));
    return {yaw, pitch, dist,
        {(low.x + high.x - dist * (right + left)) / 2, (low.y + high.y - dist * (top + bottom)) / 2}};
}

void MenuWorld::enter(World& world, int seascape)
{
    const Seascape& s = SEASCAPES[seascape];
    world.load(Scenarios::at(ShellData::index_of(ShellData::FREE_ID)),
        {.tod = s.tod, .bf = s.bf, .wind_rel = s.wind_rel});
    world.sim.sky.jd0 += s.minutes / (24. * 60);
    s.filled ? world.fill_twilight() : world.relight();
    world.sim.paused = {}, world.sim.speed = 1;
}

void MenuWorld::frame(World& world, double dt, dvec2 view, bool saver)
{
    dt = std::min(dt, 0.055);
    hold = std::max(0., hold - dt);
    if (!cinema || (fingers.count() == 0 && hold == 0)) clock += dt;
    lens += (lens_goal - lens) * (1 - std::exp(-16 * dt));
    wide = toward(wide, cinema, dt / 0.85);

    const double w = smoothstep(0, 1, wide), period = saver ? 84 : 52;
    const dvec2 orbit = orbit_at(0.42 + clock * 2 * PI / period);
    const Vessel& own = world.sim.own();
    const HullRecord& h = own.hull();
    const OrbitShot shot = frame_ship({h.L, h.B, own.ship_type == ShipType::container}, orbit.x + yaw * w,
        std::clamp(orbit.y + pitch * w, 4.5, 77.), view.x / std::max(view.y, 1.), w);

    Outlook o;
    o.from = Outlook::From::orbit;
    o.orbit_yaw = shot.yaw + ang_diff(own.hdg, world.orbit_heading());
    o.orbit_pitch = shot.pitch, o.orbit_dist = shot.dist, o.orbit_shift = shot.shift;
    o.orbit_view = 2 * std::atan(HALF_VIEW / mix(1., lens, w)) / DEG;
    world.look(o);
}

// ---- the hand

void MenuWorld::set_cinema(bool on)
{
    cinema = on;
    fingers.forget();
    hold = 0, lens_goal = 1;
    if (on) yaw = pitch = 0, lens = 1;
}

void MenuWorld::zoom(double by)
{
    lens_goal = std::clamp(lens_goal * by, 1., 2.5);
    hold = 3;
}

bool MenuWorld::event(const Event& e, dvec2 view)
{
    using Kind = Event::Kind;
    const double still = 8 * ShellUI::s;  // a tap may tremble so much
    if (e.kind == Kind::press) {
        dragged = fingers.count() > 0;
        if (!dragged) origin = e.at;
    }
    const bool trembles = !dragged && length(e.at - origin) <= still;
    if (e.kind == Kind::drag && trembles) return false;
    const size_t before = fingers.count();
    fingers.still = still;
    const Fingers::Gesture gesture = fingers.follow(e);
    switch (e.kind) {
    case Kind::key:
        return !e.repeat;
    case Kind::wheel:
        zoom(std::pow(1.13, e.factor));
        return false;
    case Kind::cancel:
        dragged = true;
        return false;
    case Kind::release:
        return before == 1 && fingers.count() == 0 && trembles;
    case Kind::drag:
        if (before == 0) return false;
        dragged = true, hold = 3;
        yaw = ang_diff(0, yaw - gesture.moved.x * 265 / lens / std::max(view.x, 1.));
        pitch = std::clamp(pitch + gesture.moved.y * 80 / lens / std::max(view.y, 1.), -22., 62.);
        if (gesture.apart != 1) zoom(gesture.apart);
        return false;
    default:
        return false;
    }
}
