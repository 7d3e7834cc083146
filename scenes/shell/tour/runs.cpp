#include "scenes/shell/tour/stops.h"

// The crossing: she gives way in good time, and comes back when the other is past.
Task stop_play(Tour& t)
{
    co_await t.start({});
    t.sail(150);
    t.turn(40);
    t.sail(200);
    co_await t.snap("12_play", 8);
    t.app.pause();
    co_await t.snap("13_pause");
    t.app.resume();
    t.sail(500);
    t.turn(-40);
    t.sail(420);
    co_await t.snap("12b_past_and_clear", 12);
    t.app.end_exercise();
    co_await t.snap("14_debrief");
}
