// Keys and gestures that nothing on the screen has taken.
#include "scenes/world/world.h"

using From = Outlook::From;

void World::course(int by)
{
    sim.order(CourseOrder{sim.course_steered().value_or(std::round(sim.own().hdg)) + by});
}

void World::telegraph(int by)
{
    int to = std::clamp(int(sim.own().telegraph) + by, 0, TELEGRAPH_ORDERS - 1);
    sim.order(TelegraphOrder{Telegraph(to)});
}

bool World::key(const Event& e)
{
    if (e.repeat || e.with & (KMOD_CTRL | KMOD_ALT | KMOD_GUI)) return false;  // Ctrl+W is no whistle
    switch (e.key) {
    case SDLK_LEFT:
        course(-1);
        break;
    case SDLK_RIGHT:
        course(1);
        break;
    case SDLK_UP:
        telegraph(-1);
        break;
    case SDLK_DOWN:
        telegraph(1);
        break;
    case SDLK_b:
        view.raise_glasses(!view.glasses);
        break;
    case SDLK_w:
        sim.order(HoldWhistle{INFINITY});
        break;
    case SDLK_1:
        sim.order(SoundOrder{"stbd"});
        break;
    case SDLK_2:
        sim.order(SoundOrder{"port"});
        break;
    case SDLK_3:
        sim.order(SoundOrder{"astern"});
        break;
    case SDLK_5:
        sim.order(SoundOrder{"doubt"});
        break;
    case SDLK_SPACE:
        shell.pause();
        break;
    case SDLK_ESCAPE:
        shell.back();
        break;
    default:
        return false;
    }
    return true;
}

// Below 1 nearer.
void World::zoom(double by)
{
    if (view.from == From::orbit)
        view.orbit_dist = std::clamp(view.orbit_dist * by, 32.0, 3000.0);
    else if (!view.glasses)
        view.lens = std::clamp(view.lens / by, 1.0, 3.0);
}

bool World::pointer(const Event& e)
{
    using Kind = Event::Kind;
    const Fingers::Gesture gesture = fingers.follow(e);
    switch (e.kind) {
    case Kind::key_up:
        if (e.key == SDLK_w) sim.order(HoldWhistle{0});
        return false;
    case Kind::press:
        drawn = {0, 0};
        if (e.twice && fingers.count() == 1 && view.from == From::orbit && !sim.paused) {
            view.orbit_focus.reset();
            view.orbit_yaw = 35, view.orbit_pitch = 14;
            view.orbit_dist = std::clamp(1.85 * sim.own().length_m, 95.0, 760.0);
        }
        return true;
    case Kind::drag: {
        if (gesture.apart != 1) zoom(1 / gesture.apart);
        const dvec2 moved = swipe_invert ? -gesture.moved : gesture.moved;
        if (moved == dvec2(0)) return true;
        if (view.from == From::orbit) {
            view.orbit_yaw -= 0.25 * moved.x;
            view.orbit_pitch = std::clamp(view.orbit_pitch + 0.15 * moved.y, 3.0, 70.0);
        } else {
            // Through the glasses finely at first, and faster on the way to something far off.
            constexpr double NEAR = 150, FASTER = 40;  // units
            drawn += moved;
            const double far = std::max(0., glm::length(drawn) - NEAR) / FASTER;
            const double k = view.glasses ? 0.02 * std::min(1 + far, 8.) : 0.15 / view.lens;
            view.turn(-k * moved.x, k * moved.y);
        }
        return true;
    }
    case Kind::wheel:
        return zoom(std::pow(0.9, e.factor)), true;
    case Kind::pinch:
        return zoom(1 / std::max(e.factor, 0.01)), true;
    default:
        return false;
    }
}
