#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/ships.h"

// Revolutions and steady speed of each telegraph order.
int calibrate(const Options& options)
{
    for (const ShipChoice& s : chosen_ships(options))
        for (int i = 0; i < TELEGRAPH_ORDERS; ++i) {
            const Telegraph order = Telegraph(i);
            Line line
                = {{"ship", s.ship}, {"condition", CONDITION(s.condition)}, {"order", TELEGRAPH(order)}};
            put(line, "rpm", s.model->engine().target(order), 1);
            put(line, "kn", s.model->speed(order), 1);
            print(line);
        }
    return 0;
}
