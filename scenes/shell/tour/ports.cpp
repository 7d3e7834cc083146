#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/ship/placing.h"
#include <fmt/format.h>

// The six ports as an officer comes in, by day and by night: from the approach to the berth, without panels.

namespace {

struct PortPicture {
    const char* name;
    std::string_view exercise;
    dvec2 place;  // m; nothing: alongside the first free berth
    double hdg = 0;
    Outlook look = {};
};

// Of something ahead of her.
Outlook close_to(glm::dvec3 what, double dist = 32)
{
    Outlook o = from_orbit(dist, 5, 20);
    o.orbit_focus = what;
    return o;
}

const PortPicture PICTURES[] = {
    {"subic_1_sea", "port_subic", {-4200, -14500}, 12},
    {"subic_2_entrance", "port_subic", {-1700, -7700}, 356},
    {"subic_2_woods", "port_subic", {-1300, -7900}, 80, from_wing(6, 2)},
    {"subic_3_marks", "port_subic", {-2000, -6300}, 0, through_glasses()},
    {"subic_3_lateral", "port_subic", {-1924, -7866}, 0, close_to({0, 2.5, -249})},
    {"subic_3_cardinal", "port_subic", {-3250, -2770}, 0, close_to({0, 2.5, -249})},
    {"subic_3_lighthouse", "port_subic", {-3885, -4335}, 0, close_to({0, 12, -360}, 160)},
    {"subic_4_bay", "port_subic", {-1800, -500}, 35},
    {"subic_5_basin", "port_subic", {100, 2300}, 40, from_wing(20, -3)},
    {"subic_6_berth", "port_subic", {}, 0, from_wing(75, -12)},
    {"subic_7_alongside", "port_subic", {}, 0, from_orbit(420, 16, 215)},
    {"manila_1_approach", "port_manila", {12500, 7200}, 60},
    {"manila_2_berth", "port_manila", {}, 0, from_orbit(420, 16, 215)},
    {"manila_3_city", "port_manila", {9500, 6000}, 11, from_wing(60, 0)},
    {"manila_3_city_glasses", "port_manila", {9500, 6000}, 56, through_glasses(18)},
    {"singapore_1_approach", "port_singapore", {-2000, 800}, 20},
    {"singapore_2_berth", "port_singapore", {}, 0, from_orbit(420, 16, 215)},
    {"singapore_3_city", "port_singapore", {11400, 5000}, 258, from_wing(60, 0)},
    {"singapore_3_city_glasses", "port_singapore", {11400, 5000}, 303, through_glasses(17)},
    {"cape_1_approach", "port_cape", {-13500, -1000}, 268},
    {"cape_2_berth", "port_cape", {}, 0, from_orbit(420, 16, 215)},
    {"cape_3_lamps", "port_cape", {}, 0, from_wing(8, 3)},
    {"cape_3_fog", "m_fog", {}, 0, from_wing(8, 3)},
    {"batangas_1_approach", "port_batangas", {800, -1500}, 40},
    {"batangas_2_berth", "port_batangas", {}, 0, from_orbit(420, 16, 215)},
    {"cebu_1_approach", "port_cebu", {-3400, -5200}, 352},
    {"cebu_2_berth", "port_cebu", {}, 0, from_orbit(420, 16, 215)},
};

void put_there(Simulation& sim, const PortPicture& p)
{
    Vessel& own = sim.own();
    if (p.place != dvec2(0))
        own.place(p.place / SimMath::NM, p.hdg);
    else {
        lay_alongside(own, sim.waters->faces().front());
        sim.order(LinesOrder{true});
    }
    sim.wake.reset(own);
}

// The first ship of the port, from the water: the trainee's lies abeam of her.
Outlook ship_at_work(Simulation& sim)
{
    constexpr double OFF = 400;  // m
    const PortWorld& port = *sim.port();
    const MooredBerth b = berth_list(port.data, port.id).front();
    Vessel& own = sim.own();
    const double turned = own.hdg - b.hdg;  // the view still follows her first heading
    own.place((b.c + SimMath::vec_from_course(b.hdg - 90 * b.side, OFF)) / SimMath::NM, b.hdg);
    stop_at_once(own);
    sim.wake.reset(own);
    Outlook o = from_orbit(170, 13, turned - 65 * b.side);
    o.orbit_focus = glm::dvec3(b.side * (OFF + 10), 26, 0);
    return o;
}

}

Task stop_ports(Tour& t)
{
    for (std::string_view port : {"subic", "manila", "singapore", "cape", "batangas", "cebu"})
        for (TimeOfDay tod : {TimeOfDay::day, TimeOfDay::night}) {
            const std::string exercise = "port_" + std::string(port);
            co_await t.start({.exercise = ShellData::index_of(exercise), .conditions = {.tod = tod}});
            const ClearView view(t, ship_at_work(t.sim()));
            const bool day = tod == TimeOfDay::day;
            for (int second = 0; second <= (day ? 36 : 0); second += 12) {
                const std::string when = day ? fmt::format("{}", second) : "night";
                co_await t.snap(exercise + "_8_work_" + when, 4);
                t.sail(12);
            }
        }
    for (const PortPicture& p : PICTURES)
        for (TimeOfDay tod : {TimeOfDay::day, TimeOfDay::night}) {
            co_await t.start({.exercise = ShellData::index_of(p.exercise), .conditions = {.tod = tod}});
            put_there(t.sim(), p);
            t.sail(p.look.orbit_focus ? 0.1 : 10);
            const ClearView view(t, p.look);
            co_await t.snap(std::string("port_") + p.name + (tod == TimeOfDay::night ? "_night" : ""), 4);
        }
}
