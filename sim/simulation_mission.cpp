// What emergencies and missions see of a run.
#include "sim/ship/vessels.h"
#include "sim/simulation.h"

EmergencyScene Simulation::emergency_scene()
{
    using enum EmergencyScene::Master;
    const LatLon origin = sky_origin();
    const StandingOrders& orders = watch.team.orders;
    return {time(), own(), wind_dir, wind_speed, tod, &watch.whistle, {origin.lat, origin.lon},
        orders.on_bridge       ? here
            : orders.covered() ? coming
                               : below,
        watch.helmsman.wheel.has_value(), gear.held(own(), own().aground_now)};
}

MissionScene Simulation::mission_scene()
{
    return {.own = own(),
        .gear = gear,
        .env = env(),
        .others = watch.now.others,
        .port = port(),
        .emergency = &emergency,
        .contact = last_contact ? &*last_contact : nullptr,
        .whistle = &watch.whistle,
        .fog_auto = watch.fog_auto,
        .wave_tp = sea ? sea->tp : 8,
        .slams = bow.slams,
        .greens = bow.greens,
        .air_draught = Vessels::air_draught(own().hull())};
}
