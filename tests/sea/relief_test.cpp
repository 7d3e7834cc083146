#include "tests/sea/sea_picture.h"
#include <gtest/gtest.h>

// How much the light of the water varies between 150 and 800 m off, as a share of its mean. Without foam.
static double relief(SeaPicture& picture, double kn)
{
    picture.sea->set_waves(WaveField(kn, 45), 0);
    auto& pixels = picture.ahead(0, {0, 28, 0}, 20, 10);
    int side = picture.view.size.x;
    double n = 0, sum = 0, squares = 0;
    for (int y = 0; y < side * 2 / 5; ++y)  // rows from below
        for (int x = 0; x < side; ++x) {
            double g = pixels[size_t(y * side + x)].g;
            if (g > 0.08) continue;  // foam
            n += 1, sum += g, squares += g * g;
        }
    return std::sqrt(std::max(squares / n - SimMath::square(sum / n), 0.0)) / (sum / n);
}

// The waves themselves show how it blows, not the foam alone.
TEST(Sea, WavesHaveSides)
{
    SeaPicture picture;
    EXPECT_GT(relief(picture, 23), 0.4);
    EXPECT_GT(relief(picture, 37), 0.45);
}
