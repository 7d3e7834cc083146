#include "scenes/shell/brand.h"
#include "base/image.h"
#include "base/sim_math.h"
#include "engine/scene/material.h"
#include "engine/scene/texture_file.h"
#include "scenes/kit/shell_ui.h"
#include <cmath>

using namespace SimMath;
using namespace ShellUI;

static TexturePtr logo_, dial_;

static TexturePtr picture(const std::filesystem::path& file)
{
    TexturePtr t = load_texture(file, false);
    if (t) t->repeat = false;
    return t;
}

void Brand::load(const std::filesystem::path& data)
{
    logo_ = picture(data / "brand/logo.png"), dial_ = picture(data / "brand/logo_dial.png");
}

const TexturePtr& Brand::logo()
{
    return logo_;
}

const TexturePtr& Brand::dial()
{
    return dial_;
}

static dvec2 out(double angle, double r)
{
    return {std::cos(angle) * r, std::sin(angle) * r};
}

void Brand::sweep(Canvas& c, dvec2 centre, double side, double seconds, double opacity)
{
    constexpr double ROUND = 3.15;                                    // s
    constexpr dvec2 ECHOES[] = {{364, 193}, {198, 325}, {343, 359}};  // of the picture's 512 texels
    const double R = side * SCOPE_R, angle = -PI / 2 + std::fmod(seconds / ROUND, 1) * 2 * PI;
    auto faded = c.fade(opacity);

    for (int i = 0; i < 72; ++i) {
        const bool major = i % 6 == 0;
        const double a = i * 5 * DEG - PI / 2;
        c.line(centre + out(a, 1.11 * R), centre + out(a, (major ? 1.22 : 1.15) * R),
            major ? GOLD.at(0.82f) : DIM.at(0.28f), std::max(1., 0.005 * side));
    }
    const double r = 0.956 * R;
    for (int i = 0; i < 24; ++i) {
        const double from = angle - 0.045 * i;
        const Color ink = TEAL.at(float(0.55 * std::pow(1 - i / 24., 1.5)));
        c.triangle(centre, centre + out(from, r), centre + out(from - 0.046, r), ink, ink, ink);
    }
    c.line(centre, centre + out(angle, r), TEAL.at(0.9f), std::max(1., 0.006 * side));

    // Each echo flares up as the sweep crosses it.
    for (dvec2 echo : ECHOES) {
        const dvec2 at = echo / 512. - 0.5;
        const double since = norm360((angle - std::atan2(at.y, at.x)) / DEG) / 360;
        c.disc(centre + at * side, 0.032 * side, TEAL.at(float(0.45 * std::pow(1 - since, 3))));
    }
}

void Brand::watermark(Canvas& c, dvec2 corner, double k)
{
    constexpr double LOGO = 26, GAP = 8;
    const Font name = display(600), line = display(500);
    const std::string title = "TARNE VARIVAZOD", below = "REPLAY  ·  TRAINING AID";
    const double big = std::round(12 * k), small = std::round(7 * k);
    const double wide = std::max(name.width(title, big), line.width(below, small)), left = corner.x - wide;
    const auto write = [&](double y, const std::string& text, const Font& font, double size, Color ink) {
        c.text({left + 1, y + 1}, text, font, size, BLACK.at(0.6f));
        c.text({left, y}, text, font, size, ink);
    };
    const double top = corner.y - LOGO * k;
    if (logo_) {
        auto faded = c.fade(0.85);
        c.image(logo_, {left - (GAP + LOGO) * k, top, LOGO * k, LOGO * k});
    }
    write(top + 13 * k, title, name, big, GOLD_LIGHT.at(0.9f));
    write(top + 22.5 * k, below, line, small, WHITE.at(0.75f));
}
