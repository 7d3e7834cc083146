#include "scenes/shell/screens/screens.h"
#include <algorithm>

constexpr auto LIVE = ScreenEntry::LIVE, MUSIC = ScreenEntry::MUSIC, PLAIN = ScreenEntry::PLAIN,
               READ = ScreenEntry::READ;

// clang-format off
constexpr ScreenEntry SCREENS[] = {
    {Screen::notice,   notice,   MUSIC | PLAIN, 0.4},
    {Screen::menu,     menu,     MUSIC | LIVE, 0.46},
    {Screen::scenarios, scenarios, MUSIC | READ},
    {Screen::briefing, briefing, MUSIC | READ},
    {Screen::settings, settings, MUSIC | READ},
    {Screen::career,   career,   MUSIC | READ},
    {Screen::about,    about,    MUSIC | READ},
    {Screen::licenses, licenses, MUSIC},
    {Screen::play,     nullptr,  LIVE},
    {Screen::pause,    pause},
    {Screen::photo,    photo,    LIVE},
    {Screen::debrief,  debrief},
    {Screen::replay,   replay,   LIVE},
    {Screen::assess,   assess,   MUSIC | READ},
    {Screen::assess_result, assess_result},
};
// clang-format on

const ScreenEntry* entry_of(Screen screen)
{
    auto found = std::ranges::find(SCREENS, screen, &ScreenEntry::screen);
    return found == std::end(SCREENS) ? nullptr : found;
}
