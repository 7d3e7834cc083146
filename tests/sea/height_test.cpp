#include "scenes/sea/small_sea.h"
#include "tests/sea/sea_picture.h"
#include <algorithm>
#include <functional>
#include <gtest/gtest.h>

namespace {

// How far the water of a program is off, m, over what a camera high above it sees.
double worst_error(SeaPicture& picture, const char* program, glm::dvec3 eye, double time,
    const std::function<double(double x, double z)>& height)
{
    picture.sea->node.material->program = std::make_shared<Program>(program);
    picture.sea->node.material->fog = false;
    for (const char* unused :
        {"patches", "slopes", "shade_geometry", "harboured", "mirrors", "wakes", "heavy", "rippled"})
        picture.sea->node.material->parameters.erase(unused);
    double worst = 0;
    auto& pixels = picture.from_above(time, eye, 40);
    int side = picture.view.size.x;
    for (int y = 0; y < side; y += 5)
        for (int x = 0; x < side; x += 5) {
            auto p = pixels[size_t(y * side + x)];  // height, place from the eye
            worst = std::max(worst, std::abs(height(eye.x + p.g, eye.z + p.b) - p.r));
        }
    return worst;
}

constexpr glm::dvec3 FAR_OFF{26000, 300, -20400};
constexpr double LATE = 12000;

}

// The water that is drawn is the water that moves the ships: far from the origin and after hours too.
TEST(Sea, DrawnHeight)
{
    SeaPicture picture;
    WaveField field(28, 200);
    picture.sea->set_waves(field, 0);
    auto height = [&](double x, double z) { return field.height(x, z, LATE); };
    EXPECT_LT(worst_error(picture, "sea/height", FAR_OFF, LATE, height), 0.02);
}

// Phones draw its sixteen largest waves, without the short ones.
TEST(Sea, DrawnHeightOnAPhone)
{
    SeaPicture picture;
    WaveField field(28, 200);
    picture.sea->set_waves(field, 0);
    picture.sea->set_small(40000);
    auto waves = field.waves;
    std::ranges::stable_sort(waves, std::greater{}, &WaveField::Wave::a);
    auto height = [&](double x, double z) {
        double h = 0;
        for (size_t i = 0; i < 16; ++i) {
            auto& w = waves[i];
            h += w.a * (1 - SimMath::smoothstep(0.18, 0.33, w.k))
                * std::sin(w.k * (w.dx * x + w.dz * z) - w.w * LATE + w.phase);
        }
        return h;
    };
    EXPECT_LT(worst_error(picture, "sea/sixteen_height", FAR_OFF, LATE, height), 0.02);
    EXPECT_EQ(SmallSea::station(48), 192);
    EXPECT_NEAR(SmallSea::station(70), 36000, 1e-6);
}

// The race builds up quickly and dies slowly.
TEST(Sea, PropellersRace)
{
    PropWash wash;
    wash.step(0, 1, 0, 14);
    EXPECT_EQ(wash.ahead, 1);
    for (int i = 0; i < 20; ++i) wash.step(0.1, -1, 0, 0);
    EXPECT_NEAR(wash.ahead, std::exp(-2 / 3.4), 1e-6);
    EXPECT_NEAR(wash.astern, 1 - std::exp(-2 / 0.85), 1e-6);
}
