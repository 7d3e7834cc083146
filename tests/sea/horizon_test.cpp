#include "scenes/sea/sky_rig.h"
#include "sim/sea/beaufort.h"
#include "tests/sea/sea_picture.h"
#include <gtest/gtest.h>

namespace {

constexpr double EYE = 28;  // m

// The steepest step from sky to sea around the eye's level, in the glasses.
struct Line {
    double below = 0;     // degrees under the eye's level
    double contrast = 0;  // how much darker it is a few pixels below than above, 0..1
};

Line horizon(SeaPicture& picture, SkyRig& sky, int bf, double direction, double vis_nm)
{
    double kn = Beaufort::wind_kn(bf);
    WaveField field(kn, 45);
    Swell swell = Beaufort::swell_for(kn);
    field.set_swell(swell.height, swell.period, 115);
    picture.sea->set_waves(field, Beaufort::foam_streaks(bf));
    Environment& env = picture.scene.environment;
    env.ambient = {0, 0, 0};
    env.fog.density = float(vis_nm > 0 ? 3.9 / (vis_nm * SimMath::NM) : 0.00004);
    sky.apply({.epoch = Celestial::epoch(Celestial::OPEN_SEA, TimeOfDay::day),
                  .wind_kn = kn,
                  .wind_from = 45,
                  .vis_nm = vis_nm},
        env);
    glm::dvec3 eye{0, EYE, 0};
    sky.update(0, 0, {}, eye, env);

    constexpr double FOV = 4;
    auto& pixels = picture.ahead(0, eye, FOV, direction);
    int side = picture.view.size.x;
    auto row = [&](int y) {  // from the top
        double sum = 0;
        for (int x = 0; x < side; ++x) sum += pixels[size_t((side - 1 - y) * side + x)].g;
        return sum / side;
    };
    Line best;
    for (int y = side / 2 - 8; y < side / 2 + 20; ++y) {
        double above = (row(y - 3) + row(y - 2)) / 2, under = (row(y + 1) + row(y + 2)) / 2;
        double contrast = (above - under) / above;
        if (contrast > best.contrast) best = {(y - side / 2.0) / side * FOV, contrast};
    }
    return best;
}

}

// In any wind one dark line, where the sextant's tables have it; in fog none.
TEST(Sea, Horizon)
{
    SeaPicture picture;
    SkyRig sky(picture.engine->folders.data);
    for (int bf = 0; bf < 10; ++bf) {
        double direction = bf * 105 % 360;  // toward the sun, too
        Line line = horizon(picture, sky, bf, direction, 0);
        EXPECT_NEAR(line.below, Celestial::dip(EYE) / 60, 0.05) << "force " << bf;
        EXPECT_GT(line.contrast, 0.25) << "force " << bf;
    }
    EXPECT_LT(horizon(picture, sky, 3, 0, 1).contrast, 0.01);
}
