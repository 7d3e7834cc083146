#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "scenes/world/weather_fx.h"
#include "sim/ship/placing.h"
#include "sim/ship/vessels.h"

// The sea in every force and light, as an officer would judge it: without panels.

namespace {

struct SeaPicture {
    const char* name;
    int bf = 5;
    Outlook look;
    TimeOfDay tod = TimeOfDay::day;
    double wind_rel = 0;
    std::optional<double> swell = {};
    double swell_rel = 0;
    int rudder = 0;
    Telegraph order = Telegraph::NAV;
    Condition condition = Condition::loaded;
    double sail = 20;  // s before the picture
    double sky = 0;    // min by which the sky is ahead
    std::string_view exercise = ShellData::FREE_ID;
    bool still = false;                        // she starts stopped
    WeatherKind weather = WeatherKind::clear;  // in free sailing
    bool wiping = false;                       // wipers and clear-view screens
    std::optional<double> bolt = {};           // degrees off the bow
};

Outlook bridge(double yaw = 0, double pitch = -7)
{
    return {.yaw = yaw, .pitch = pitch, .by_hand = true};
}

Outlook above(double dist, double pitch = 70, double yaw = 35)
{
    return from_orbit(dist, pitch, yaw);
}

Outlook beside()
{
    Outlook o = above(60, 22, 115);
    o.orbit_focus = glm::dvec3(18, 2, -50);
    return o;
}

// Her funnel against the sky, and what comes out of it
Outlook funnel()
{
    Outlook o = from_orbit(45, 3, 90);
    o.orbit_focus = glm::dvec3(0, 32, 104);
    return o;
}

const SeaPicture PICTURES[] = {
    {.name = "sea_bf0", .bf = 0, .look = from_wing(40, -7)},
    {.name = "sea_bf1", .bf = 1, .look = from_wing(40, -7)},
    {.name = "sea_bf2", .bf = 2, .look = from_wing(40, -7)},
    {.name = "sea_bf3", .bf = 3, .look = from_wing(40, -7)},
    {.name = "sea_bf4", .bf = 4, .look = from_wing(40, -7)},
    {.name = "sea_bf5", .bf = 5, .look = from_wing(40, -7)},
    {.name = "sea_bf6", .bf = 6, .look = from_wing(40, -7)},
    {.name = "sea_bf7", .bf = 7, .look = from_wing(40, -7)},
    {.name = "sea_bf8", .bf = 8, .look = from_wing(40, -7)},
    {.name = "sea_bf9", .bf = 9, .look = from_wing(40, -7)},
    {.name = "sea_above_3", .bf = 3, .look = above(420)},
    {.name = "sea_above_6", .bf = 6, .look = above(420)},
    {.name = "sea_above_8", .bf = 8, .look = above(420)},
    {.name = "sea_far_above_3", .bf = 3, .look = above(3000)},
    {.name = "sea_far_above_6", .bf = 6, .look = above(3000)},
    {.name = "sea_far_above_8", .bf = 8, .look = above(3000)},
    {.name = "sea_streaks_abeam", .bf = 8, .look = above(1000, 40), .wind_rel = 90},
    {.name = "sea_horizon", .bf = 3, .look = through_glasses(20)},
    {.name = "sea_horizon_fog", .look = through_glasses(20), .exercise = "fog"},
    {.name = "sea_sun_high", .bf = 4, .look = above(420, 14, 125), .sky = 90},
    {.name = "sea_sun_low", .bf = 4, .look = above(420, 14, 95), .tod = TimeOfDay::dusk, .sky = -75},
    {.name = "sea_sun_setting", .bf = 4, .look = above(420, 14, 95), .tod = TimeOfDay::dusk},
    {.name = "sea_moon", .bf = 3, .look = above(420, 10, 20), .tod = TimeOfDay::night},
    {.name = "sea_swell_ahead", .bf = 2, .look = above(420, 12, 90), .swell = 3},
    {.name = "sea_swell_abeam", .bf = 2, .look = above(420, 12, 0), .swell = 3, .swell_rel = 90},
    {.name = "sea_side_loaded", .bf = 4, .look = beside()},
    {.name = "sea_side_ballast", .bf = 4, .look = beside(), .condition = Condition::ballast},
    {.name = "sea_wake", .bf = 3, .look = above(330, 25, 20)},
    {.name = "sea_wake_slow", .bf = 3, .look = above(330, 25, 20), .order = Telegraph::DSLOW, .sail = 1200},
    {.name = "sea_stopped", .bf = 3, .look = above(330, 25, 20), .order = Telegraph::STOP, .still = true},
    {.name = "sea_astern",
        .bf = 3,
        .look = above(330, 25, 20),
        .order = Telegraph::HALF_AST,
        .sail = 60,
        .still = true},
    {.name = "sea_funnel", .bf = 3, .look = funnel()},
    {.name = "sea_funnel_stopped",
        .bf = 3,
        .look = funnel(),
        .order = Telegraph::STOP,
        .sail = 120,
        .still = true},
    {.name = "sea_turning", .bf = 3, .look = above(700, 45, 20), .rudder = 20, .sail = 240},
    {.name = "sea_dusk", .bf = 4, .look = bridge(), .tod = TimeOfDay::dusk},
    {.name = "sea_night", .bf = 4, .look = from_wing(40, -4), .tod = TimeOfDay::night},
    {.name = "sea_fog", .look = bridge(), .exercise = "fog"},
    {.name = "sea_squall", .look = bridge(), .sail = 520, .exercise = "headon", .wiping = true},
    {.name = "sea_squall_wing", .look = from_wing(40, -7), .sail = 520, .exercise = "headon"},
    {.name = "sea_squall_above", .look = above(300, 20), .sail = 520, .exercise = "headon"},
    {.name = "sea_thunder",
        .look = bridge(),
        .tod = TimeOfDay::night,
        .weather = WeatherKind::thunder,
        .bolt = 25},
    {.name = "sea_banks", .bf = 3, .look = bridge(0, -4), .weather = WeatherKind::fog},
    {.name = "sea_banks_later", .bf = 3, .look = bridge(0, -4), .sail = 200, .weather = WeatherKind::fog},
};

void set_off(Tour& t, const SeaPicture& p)
{
    Simulation& sim = t.sim();
    if (p.still) stop_at_once(sim.own());
    sim.order(TelegraphOrder{p.order});
    if (p.rudder) sim.order(RudderOrder{double(p.rudder)});
    if (p.weather != WeatherKind::clear) sim.order(WeatherOrder{p.weather});
    WeatherFx& seen = *t.app.world->weather;
    seen.glass.wipers.set_mode(p.wiping ? Wipers::Mode::on : Wipers::Mode::off);
    seen.glass.wipers.cv_on = p.wiping;
    seen.bolt_off_the_bow = p.bolt;
    t.sail(p.sail);
}

}

Task stop_sea(Tour& t)
{
    for (const SeaPicture& p : PICTURES) {
        Conditions c{
            .tod = p.tod, .bf = p.bf, .wind_rel = p.wind_rel, .swell = p.swell, .swell_rel = p.swell_rel};
        co_await t.start({.exercise = ShellData::index_of(p.exercise),
            .ship = {.condition = p.condition},
            .conditions = c});
        set_off(t, p);
        t.sim().sky.jd0 += p.sky / (24. * 60);
        t.app.world->relight();
        const ClearView view(t, p.look);
        co_await t.snap(p.name, 4);
    }
}
