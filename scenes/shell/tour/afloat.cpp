#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/port/features.h"
#include "sim/ship/placing.h"
#include <glm/geometric.hpp>

// What works beside the own ship and lies around her, from close by, by day and by night: without panels.

namespace {

using namespace SimMath;

// From `dist` metres, `yaw` degrees off the right astern of the own ship, at a place in metres.
Outlook at(const Simulation& sim, dvec2 place, double height, double dist, double pitch, double yaw)
{
    Outlook o = from_orbit(dist, pitch, yaw);
    const dvec2 d = place - sim.own().pos() * NM, ahead = vec_from_course(sim.own().hdg, 1);
    o.orbit_focus = glm::dvec3(d.x * ahead.y - d.y * ahead.x, height, -dot(d, ahead));
    return o;
}

Outlook at_ship(const Simulation& sim, std::string_view id, double dist, double pitch, double yaw)
{
    for (const Vessel& v : sim.ships)
        if (v.id == id) return at(sim, v.pos() * NM, 8, dist, pitch, yaw);
    return {};
}

Outlook overboard(Tour& t)
{
    t.sail(40);
    stop_at_once(t.sim().own());
    return at(t.sim(), t.sim().emergency.mob->datum, 0.5, 9, 14, 60);
}

Outlook launch_alongside(Tour& t)
{
    Vessel& own = t.sim().own();
    const double course = norm360(t.sim().wind_dir - 60);
    own.place(*feature(t.sim().port()->data, "pbg") / NM - vec_from_course(course, 1), course);
    own.stw = 7, own.telegraph = Telegraph::DSLOW;
    t.sail(330);
    return at(t.sim(), t.sim().mission->boarding.launch->pos, 4, 45, 16, -60);
}

Outlook ladder(Tour& t)
{
    launch_alongside(t);
    const Vessel& own = t.sim().own();
    return at(t.sim(),
        own.pos() * NM + vec_from_course(own.hdg - 90, own.beam_m / 2) - vec_from_course(own.hdg, 10), 4, 22,
        14, -75);
}

Outlook tugs_push(Tour& t)
{
    stop_at_once(t.sim().own());
    t.sim().gear.tugs_make_fast(t.sim().own(), t.sim().env(), 1, true);
    for (auto tug : {Tugs::FWD, Tugs::AFT}) t.sim().order(TugOrder{tug, 1});
    t.sail(60);
    return from_orbit(190, 16, 60);
}

Outlook tug_pulls(Tour& t)
{
    tugs_push(t);
    for (auto tug : {Tugs::FWD, Tugs::AFT}) t.sim().order(TugOrder{tug, -1});
    t.sail(90);
    return at(t.sim(), t.sim().own().pos() * NM + vec_from_course(t.sim().own().hdg + 25, 70), 5, 75, 18, 70);
}

Outlook tugs_from_wing(Tour& t)
{
    tug_pulls(t);
    return from_wing(20, -14);
}

Outlook moored(Tour& t)
{
    Vessel& own = t.sim().own();
    const BerthFace& face = t.sim().waters->faces().front();
    lay_alongside(own, face);
    t.sim().order(LinesOrder{true});
    t.sail(30);
    const bool starboard = off_bow(own.hdg, -face.normal) > 0;
    return from_orbit(190, 18, starboard ? 130 : -130);
}

Outlook moored_bow(Tour& t)
{
    const Outlook o = moored(t);
    const Vessel& own = t.sim().own();
    return at(
        t.sim(), own.pos() * NM + vec_from_course(own.hdg, 0.45 * own.length_m), 5, 50, 16, o.orbit_yaw);
}

Outlook at_anchor(Tour& t)
{
    stop_at_once(t.sim().own());
    t.sim().order(AnchorOrder{1, 5});
    t.sail(900);
    const Vessel& own = t.sim().own();
    return at(t.sim(), own.pos() * NM + vec_from_course(own.hdg, 0.48 * own.length_m), 5, 60, 10, 150);
}

Outlook ship_at_anchor(Tour& t)
{
    t.sail(2);
    return at_ship(t.sim(), "AN1", 220, 9, 120);
}

Outlook ship_at_berth(Tour& t)
{
    t.sail(2);
    return at_ship(t.sim(), "BR1", 260, 14, 120);
}

Outlook ropes_of_ship(Tour& t)
{
    const Vessel& v = *std::ranges::find(t.sim().ships, "BR1", &Vessel::id);
    return at(t.sim(), v.pos() * NM + vec_from_course(v.hdg, 0.45 * v.length_m), 4, 60, 16, 40);
}

Outlook tow(Tour& t)
{
    t.sail(60);
    for (size_t i = 0; i < t.sim().targets.size(); ++i)
        if (const auto& tow = t.sim().targets[i].tow)
            return at(t.sim(), (t.sim().ships[i + 1].pos() * NM + tow->c) / 2., 3, 210, 10, 100);
    return {};
}

Outlook barge(Tour& t)
{
    tow(t);
    for (const TargetRecord& r : t.sim().targets)
        if (r.tow) return at(t.sim(), r.tow->c, 3, 75, 12, 140);
    return {};
}

// Over her deck, a share of her length forward of midships.
Outlook own_deck(Tour& t, double along, double yaw)
{
    t.sail(2);
    const Vessel& own = t.sim().own();
    return at(t.sim(), own.pos() * NM + vec_from_course(own.hdg, along * own.length_m), 9, 32, 24, yaw);
}

Outlook own_forecastle(Tour& t)
{
    return own_deck(t, 0.46, 150);
}

Outlook own_stern(Tour& t)
{
    return own_deck(t, -0.47, 40);
}

const struct {
    const char *name, *exercise;
    Outlook (*set_up)(Tour&);
    int frames = 4;
} PICTURES[] = {
    {"afloat_overboard", "m_mob", overboard, 150},  // its smoke needs a while
    {"afloat_launch", "m_pilot", launch_alongside},
    {"afloat_ladder", "m_pilot", ladder},
    {"afloat_tugs_push", "m_berth", tugs_push},
    {"afloat_tugs_pull", "m_berth", tug_pulls},
    {"afloat_tugs_wing", "m_berth", tugs_from_wing},
    {"afloat_forecastle", "m_pilot", own_forecastle},
    {"afloat_stern", "m_pilot", own_stern},
    {"afloat_moored", "m_berth", moored},
    {"afloat_moored_bow", "m_berth", moored_bow},
    {"afloat_cable", "port_manila", at_anchor},
    {"afloat_at_anchor", "port_manila", ship_at_anchor},
    {"afloat_alongside", "port_manila", ship_at_berth},
    {"afloat_ropes", "port_manila", ropes_of_ship},
    {"afloat_tow", "port_manila", tow},
    {"afloat_barge", "port_manila", barge},
};

}

Task stop_afloat(Tour& t)
{
    for (const auto& p : PICTURES)
        for (auto [tod, end] : {std::pair(TimeOfDay::day, ""), std::pair(TimeOfDay::night, "_night")}) {
            co_await t.start(
                {.exercise = ShellData::index_of(p.exercise), .conditions = {.tod = tod, .bf = 3}});
            const ClearView view(t, p.set_up(t));
            co_await t.snap(std::string(p.name) + end, p.frames);
        }
}
