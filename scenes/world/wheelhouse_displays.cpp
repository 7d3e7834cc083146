#include "scenes/world/wheelhouse_displays.h"
#include "engine/render/frustum.h"
#include "scenes/instruments/alarm_beep.h"

using From = Outlook::From;

WheelhouseDisplays::Screen::Screen(const InstrumentPage& p, bool light)
    : page(&p)
    , picture(p.size, light ? p.sharp_light : p.sharp)
    , material(std::make_shared<Material>())
{
    static const auto program = std::make_shared<Program>("screen");
    material->program = program;
    material->parameters
        = {{"tex", picture.texture}, {"tint", WHITE}, {"round_card", p.id == Console::pelorus}};
}

WheelhouseDisplays::WheelhouseDisplays(World& w, Hud& h, Mixer& mixer)
    : world(w)
    , hud(h)
    , mode(h.mode())
    , beep(mixer.voice(Bus::sim))
{
    schedule.light = world.plan.small_sea;
    beep->gain_db = -10;
    beeps = hud.radar_keys.beep.connect([this] { beep->play(alarm_beep()); });
    ShipView* ship = world.own_ship();
    if (!ship || !ship->model().bridge) return;
    for (const InstrumentPage& page : instrument_pages()) {
        auto screen = std::make_unique<Screen>(page, schedule.light);
        for (const ScreenPlace& place : ship->model().bridge->screens)
            if (place.id == page.id) screen->faces.push_back(&ship->show(place, screen->material));
        if (!screen->faces.empty()) screens.push_back(std::move(screen));
    }
    tint();
}

void WheelhouseDisplays::update(double dt, const Picture& picture)
{
    if (mode != hud.mode()) schedule.repaint();
    mode = hud.mode();
    tint();
    schedule.period = world.plan.screen_period;
    for (auto& s : screens) schedule.in_view(s->page->id, seen(*s));

    const bool changed = figures(picture.own) != shown;
    for (Console id : schedule.next(dt, changed)) {
        const auto at
            = std::find_if(screens.begin(), screens.end(), [&](auto& s) { return s->page->id == id; });
        if (at == screens.end()) continue;
        Screen& s = **at;
        draw_page(s.picture.begin(), *s.page, picture, world.sim.emergency);
        s.picture.finish();
        if (id == Console::conning) shown = figures(picture.own);
    }
}

bool WheelhouseDisplays::seen(const Screen& s) const
{
    const From from = world.outlook().from;
    if ((s.page->id == Console::wing || s.page->id == Console::pelorus) && from != From::wing) return false;
    const Camera& eye = world.camera;
    const glm::dvec2 size = glm::max(hud.root.size(), dvec2(1));
    const Frustum view = frustum(eye, size.x / size.y);
    for (const Node* face : s.faces) {
        const Pose at = face->world();
        const glm::dvec3 way = at.position - eye.pose.position;
        if (length(way) > face->range.end || dot(at.basis[2], way) > 0) continue;  // too far, or its back
        Box box;
        for (double x : {-0.5, 0.5})
            for (double y : {-0.5, 0.5}) box.add(glm::vec3(way + at.basis * glm::dvec3(x, y, 0)));
        if (view.sees(box)) return true;
    }
    return false;
}

// Dimmed for eyes that must see into the night.
void WheelhouseDisplays::tint()
{
    const Color all = mode.red        ? Color{0.75f, 0.16f, 0.12f}
        : mode.night()                ? Color{0.55f, 0.55f, 0.55f}
        : mode.tod == TimeOfDay::dusk ? Color{0.6f, 0.6f, 0.6f}  // the eye has opened
                                      : WHITE;
    const double sheet = mode.red || mode.night() ? 0.62 : world.sim.daylight.pick(1, 1, 0.4);  // it's white
    for (auto& s : screens) {
        double share = 1;
        if (s->page->id == Console::radar) share = hud.radar_light;
        if (s->page->id == Console::ecdis) share = hud.chart_light * sheet;
        s->material->parameters["tint"] = all.dark(share);
    }
}

WheelhouseDisplays::Figures WheelhouseDisplays::figures(const Readings& r)
{
    auto tenths = [](double v) { return int(std::lround(v * 10)); };
    auto reading = [&](const Reading& v) { return v.live() ? tenths(v.value) : -int(v.state) * 1000000; };
    return {int(std::lround(r.rpm)), tenths(r.hdg), reading(r.cog), tenths(r.sog), reading(r.stw),
        reading(r.depth), int(r.telegraph), tenths(r.rudder), int(std::lround(r.rot)),
        tenths(r.rudder_demand), tenths(r.dA)};
}
