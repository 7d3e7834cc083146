#include "hours.h"

void light(Environment& e, const Hour& h)
{
    if (!e.sky) {
        e.sky = std::make_shared<Material>();
        e.sky->program = std::make_shared<Program>("clear_sky");
    }
    e.sun = h.sun, e.moon = h.moon, e.exposure = h.exposure;
    e.sky->parameters = {{"zenith", h.zenith}, {"horizon", h.horizon}, {"ground", h.ground}};
    ++e.sky_version;
    e.fog = {.color = h.horizon, .density = 0.00004f, .sky_share = 0.1f, .aerial_share = 0.5f};
}
