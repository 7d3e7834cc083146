#pragma once

// How far a ship's lights must be visible, by her length in metres (Rule 22).
struct LightRanges {
    double mast, side, stern, tow, round;  // nm
};

constexpr LightRanges rule22(double L)
{
    return L >= 50 ? LightRanges{6, 3, 3, 3, 3}
        : L >= 20  ? LightRanges{5, 2, 2, 2, 2}
        : L >= 12  ? LightRanges{3, 2, 2, 2, 2}
                   : LightRanges{2, 1, 2, 2, 2};
}
