#include "scenes/instruments/page.h"
#include "scenes/instruments/page_kit.h"
#include "scenes/kit/shell_ui.h"

// clang-format off
static constexpr InstrumentPage PAGES[] = {
    {Console::radar,     "radar",     { 560, 490}, 1.5,  1.25},
    {Console::radar2,    "radar2",    { 448, 384}, 1.25, 1},
    {Console::ecdis,     "ecdis",     { 640, 400}, 1.5,  1.25},
    {Console::conning,   "conning",   { 560, 344}, 1.5,  1.25},
    {Console::overhead,  "overhead",  {2100, 200}, 1.5,  1},
    {Console::rudder,    "rudder",    { 400, 160}, 1.25, 1, draw_rudder_page},
    {Console::autopilot, "autopilot", { 340, 200}, 1.25, 1},
    {Console::gmdss,     "gmdss",     { 300, 200}, 1.25, 1},
    {Console::wing,      "wing",      { 492, 276}, 1.25, 1},
    {Console::pelorus,   "pelorus",   { 256, 256}, 1.25, 1},
};
// clang-format on

std::span<const InstrumentPage> instrument_pages()
{
    return PAGES;
}

const InstrumentPage& instrument_page(Console id)
{
    return PAGES[size_t(id)];
}

void draw_dark(Canvas& c, std::string_view text)
{
    const dvec2 s = c.size();
    c.rect({0, 0, s.x, s.y}, BLACK);
    if (text == "NO POWER") return;
    const double size = std::floor(std::clamp(0.045 * s.y, 11., 22.));
    c.text({s.x / 2, s.y / 2}, text, ShellUI::font(), size, {0.35f, 0.4f, 0.45f}, Align::centre);
}
