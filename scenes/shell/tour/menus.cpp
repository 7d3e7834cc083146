#include "scenes/shell/tour/stops.h"

Task stop_notice(Tour& t)
{
    t.app.show({.screen = Screen::notice});
    co_await t.snap("05_notice");
}

Task stop_menu(Tour& t)
{
    co_await t.snap("06_menu", 8);
}

Task stop_briefing(Tour& t)
{
    co_await t.show({.screen = Screen::briefing});
    co_await t.snap("08_briefing");
}
