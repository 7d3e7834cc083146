// A harbour tug at her berth, bow toward -z, y up from the water.
#include "scenes/harbour/yard.h"

void moored_tug(Shape& s)
{
    constexpr Color NAVY{0.07f, 0.15f, 0.30f}, WHITE_PAINT{0.92f, 0.92f, 0.90f},
        BLACK_RUBBER{0.045f, 0.045f, 0.05f}, GLASS{0.06f, 0.08f, 0.10f};
    Batch &b = s.body, &d = s.parts;
    b.col = NAVY;
    b.bbox({0, -0.8, 2}, {11.6, 4, 24}, 1.6), b.bbox({0, -0.4, -11}, {10.4, 4.8, 7}, 2.4);
    b.col = WHITE_PAINT;
    b.box({0, 1.7, 2}, {11.7, 1, 24.1}), b.box({0, 2.3, -11}, {10.5, 1.2, 7.1});
    b.box({0, 3.4, -3.2}, {8.6, 2.6, 10}), b.box({0, 5.4, -5.2}, {6, 1.4, 4.6});
    b.box({0, 7.6, -5.4}, {7.4, 3, 5.2}), b.box({0, 9.2, -5.4}, {7.8, 0.2, 5.8});
    b.cyl({0, 9.3, -4.6}, {0, 19.5, -4.6}, 0.15, 0.09, 5), b.box({0, 13.4, -4.6}, {2.4, 0.1, 0.1});
    b.col = BLACK_RUBBER;
    b.box({0, 1, 1}, {12.4, 0.5, 26}), b.cyl({-3.6, 2.2, -14.9}, {3.6, 2.2, -14.9}, 0.6, 0.6, 8);
    for (double x : {-3.0, 3.0}) {
        b.col = NAVY, b.box({x, 6, -0.4}, {1, 2.6, 1.8});
        b.col = BLACK_RUBBER, b.box({x, 7.5, -0.4}, {0.95, 0.5, 1.7});
    }
    b.col = GLASS;
    for (double z : {-8.05, -2.75}) b.box({0, 7.9, z}, {6.8, 1.5, 0.06});
    for (double x : {-3.75, 3.75}) b.box({x, 7.9, -5.4}, {0.06, 1.5, 4.4});

    d.col = BLACK_RUBBER;
    d.box({0, 0.9, -14.9}, {5, 1.8, 1}), d.cyl({-5.2, 0.9, 14.3}, {5.2, 0.9, 14.3}, 0.45, 0.45, 8);
    d.col = {0.62f, 0.10f, 0.08f}, d.cyl({-1.6, 2.8, -9.2}, {1.6, 2.8, -9.2}, 0.8, 0.8, 10);
    d.col = {0.12f, 0.12f, 0.13f}, d.box({0, 2.8, 10}, {3, 0.3, 0.35});
    for (double x : {-0.9, 0.9}) d.box({x, 2.6, 10}, {0.45, 1.2, 0.45});
}
