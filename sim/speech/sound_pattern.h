#pragma once
#include <string_view>

// How one utterance sounds: 16 bands of pitch by 12 slices of time, a hexadecimal digit each. Short enough
// for the settings file, and nobody can hear it again.
namespace SoundPattern {

constexpr int BANDS = 16, SLICES = 12, DIGITS = BANDS * SLICES;
constexpr double APART = 0.38;  // two different phrases of one man differ by more
constexpr double NOTHING = 99;  // what isn't a pattern is as far from all others

bool valid(std::string_view pattern);

// The mean difference of their digits, 0 to 15
double distance(std::string_view a, std::string_view b);

}
