#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"

// An anchor walked out, let go and watched, as one sees it from outside: men, cable, lights and ball.
Task stop_anchoring(Tour& t)
{
    using enum MissionAct;
    struct Step {
        double at;  // s
        std::vector<Order> orders;
        std::string_view picture;  // once they are given
    };
    const Step steps[] = {
        {400, {TelegraphOrder{Telegraph::SLOW}}, ""},
        {1054, {TelegraphOrder{Telegraph::HALF_AST}}, ""},
        {1200, {MissionOrder{anchor_party}}, ""},
        {1210, {MissionOrder{bower, -1}}, ""},
        {1220, {MissionOrder{walk_back}}, ""},
        {1600, {}, "_walked_out"},
        {1612, {TelegraphOrder{Telegraph::STOP}, MissionOrder{let_go}}, ""},
        {1630, {TelegraphOrder{Telegraph::DSLOW_AST}}, ""},
        {1950, {TelegraphOrder{Telegraph::STOP}}, ""},
        {2350, {}, "_brought_up"},
        {2360, {MissionOrder{anchor_lights}}, "_lights"},
    };
    for (TimeOfDay tod : {TimeOfDay::night, TimeOfDay::day}) {
        co_await t.start({.exercise = ShellData::index_of("m_ph_manila"),
            .mode = Mode::mission,
            .conditions = {.tod = tod, .bf = 4}});
        t.sail(2);
        t.sim().order(TelegraphOrder{Telegraph::HALF});
        for (const Step& step : steps) {
            t.sail(step.at - t.sim().time());
            for (const Order& order : step.orders) t.sim().order(order);
            if (step.picture.empty()) continue;
            const std::string name
                = "43_anchoring" + std::string(step.picture) + (tod == TimeOfDay::day ? "_day" : "");
            t.sail(2);
            {
                Outlook bow = from_orbit(55, 8, 235);
                bow.orbit_focus = glm::dvec3(-8, 6, -0.44 * t.sim().own().length_m);
                const ClearView from_a_boat(t, bow);
                co_await t.snap(name + "_bow", 12);
            }
            const ClearView from_outside(t, from_orbit(260, 3, 110));
            co_await t.snap(name, 12);
        }
    }
}
