/*
 * Samples the hull's half-breadth at 256 stations and four heights into one row of pixels, with 0
 * beyond her ends.
 */
#include "scenes/ships/waterline.h"
#include <algorithm>
#include <cmath>

Image water_profile(const HullForm& h, double rise, double trim)
{
    Image image(256, 1, 4);
    for (int i = 0; i < 256; ++i) {
        double x = h.L * (0.56 - 1.12 * i / 255), y = h.d - rise - x * std::tan(trim);
        auto share = [&](double height) {
            // Heights below 0.1 or above the deck take the nearest one allowed.
            height = std::clamp(height, 0.1, h.D);
            if (x > h.stem(height) || x < h.stern(height)) return uint8_t(0);
            return uint8_t(std::clamp(2 * h.half(x, height) / h.B, 0.0, 1.0) * 255 + 0.5);
        };
        uint8_t* p = image.at(i, 0);
        p[0] = share(y), p[1] = share(y + 1.5), p[2] = share(y - 1.5), p[3] = share(h.D);
    }
    return image;
}
