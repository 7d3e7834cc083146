#include "tests/sea/sea_picture.h"
#include <gtest/gtest.h>

namespace {

// Share of the water that is white, over a minute.
double foam(SeaPicture& picture, double kn, double high)
{
    auto mean = [&](double time) {
        double sum = 0;
        auto& pixels = picture.from_above(time, {500, high, 900});
        for (auto& p : pixels) sum += p.g;
        return sum / double(pixels.size());
    };
    picture.sea->set_waves(WaveField(0, 45), 0);
    double water = mean(0), white = 0;
    picture.sea->set_waves(WaveField(kn, 45), 0);
    for (int i = 0; i < 6; ++i) white += mean(100 + 10 * i) / 6;
    return (white - water) / (0.6 - water);
}

}

// From near and from high up the same crests break, as many as the wind makes.
TEST(Sea, WhiteHorses)
{
    SeaPicture picture;
    for (double kn : {13.0, 17.0, 23.0})
        for (double high : {500.0, 2500.0}) {
            double share = foam(picture, kn, high) / WaveField::sea_state(kn).whitecap;
            EXPECT_GT(share, 0.5) << kn << " kn from " << high << " m";
            EXPECT_LT(share, 2) << kn << " kn from " << high << " m";
        }
}
