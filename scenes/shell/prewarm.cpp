#include "scenes/shell/prewarm.h"

void Prewarm::frame(double dt, Shelf& shelf, const std::shared_ptr<const PortWorld>& port)
{
    constexpr double PORT_AFTER = 1.5, SHIPS_AFTER = 3, PAUSE = 2.5;  // s
    quiet += dt;
    if (!allowed || quiet < PORT_AFTER) return;
    if (port && shelf.prepare(port)) return;
    if (quiet >= SHIPS_AFTER && shelf.prepare_next()) quiet = SHIPS_AFTER - PAUSE;
}
