#include "engine/platform/fingers.h"
#include <algorithm>
#include <glm/geometric.hpp>

Fingers::Gesture Fingers::follow(const Event& e)
{
    using Kind = Event::Kind;
    const auto finger = std::ranges::find(down, e.pointer, &Finger::pointer);
    const bool known = finger != down.end();
    if (e.kind == Kind::press) {
        if (known) down.erase(finger);
        down.push_back({e.pointer, e.at});
    } else if ((e.kind == Kind::release || e.kind == Kind::cancel) && known) {
        down.erase(finger);
    } else if (e.kind == Kind::drag && known) {
        const glm::dvec2 before = std::exchange(finger->at, e.at);
        if (down.size() == 1) return {.moved = e.at - before};
        if (down.size() > 2) return {};
        const glm::dvec2 other = down[finger == down.begin()].at;
        const double old = distance(before, other), now = distance(e.at, other);
        if (old > still && now > still) return {.apart = now / old};
    }
    return {};
}
