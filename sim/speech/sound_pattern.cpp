/*
 * Checks sound patterns and measures how far apart two of them are, digit by digit.
 */
#include "sim/speech/sound_pattern.h"
#include <algorithm>
#include <cmath>

static int digit(char c)
{
    return c >= '0' && c <= '9' ? c - '0'
        : c >= 'a' && c <= 'f'  ? c - 'a' + 10
        : c >= 'A' && c <= 'F'  ? c - 'A' + 10
                                : -1;
}

bool SoundPattern::valid(std::string_view p)
{
    return p.size() == DIGITS && std::ranges::all_of(p, [](char c) { return digit(c) >= 0; });
}

double SoundPattern::distance(std::string_view a, std::string_view b)
{
    // An empty or malformed pattern gets 99, beyond the 15 that real ones can reach.
    if (!valid(a) || !valid(b)) return NOTHING;
    double sum = 0;
    // A difference of 1 in 96 of the 192 places gives 0.5.
    for (int i = 0; i < DIGITS; ++i) sum += std::abs(digit(a[i]) - digit(b[i]));
    return sum / DIGITS;
}
