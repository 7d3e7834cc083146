#include "scenes/instruments/page.h"
#include "scenes/instruments/page_kit.h"
#include "scenes/instruments/radar_picture.h"
#include "scenes/kit/shell_ui.h"

// clang-format off
static constexpr Table<Console, InstrumentPage> PAGES{{
    {Console::radar,     "radar",     { 560, 490}, 1.5,  1.25, draw_radar_page},
    {Console::radar2,    "radar2",    { 448, 384}, 1.25, 1, draw_radar2_page},
    {Console::ecdis,     "ecdis",     { 640, 400}, 1.5,  1.25, draw_chart_page},
    {Console::conning,   "conning",   { 560, 344}, 1.5,  1.25, draw_conning_page},
    {Console::overhead,  "overhead",  {2100, 200}, 1.5,  1, draw_overhead_page},
    {Console::rudder,    "rudder",    { 400, 160}, 1.25, 1, draw_rudder_page},
    {Console::autopilot, "autopilot", { 340, 200}, 1.25, 1, draw_autopilot_page},
    {Console::gmdss,     "gmdss",     { 300, 200}, 1.25, 1, draw_gmdss_page},
    {Console::wing,      "wing",      { 492, 276}, 1.25, 1, draw_wing_page},
    {Console::pelorus,   "pelorus",   { 256, 256}, 1.25, 1, draw_pelorus_page},
}};
// clang-format on

std::span<const InstrumentPage> instrument_pages()
{
    return PAGES;
}

const InstrumentPage& instrument_page(Console id)
{
    return PAGES[id];
}

void draw_page(Canvas& c, const InstrumentPage& page, const Picture& p, const Emergencies& e)
{
    const std::string text = e.screen_text(page.id);
    text.empty() ? page.draw(c, p) : draw_dark(c, page.size, text);
}

void draw_dark(Canvas& c, dvec2 s, std::string_view text)
{
    c.rect({0, 0, s.x, s.y}, BLACK);
    if (text == "NO POWER") return;
    const double size = std::floor(std::clamp(0.045 * s.y, 11., 22.));
    c.text({s.x / 2, s.y / 2}, text, ShellUI::font(), size, {0.35f, 0.4f, 0.45f}, Align::centre);
}
