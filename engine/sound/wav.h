#pragma once
#include <span>
#include <string>

// A WAV file of 16 bits, left and right in turn.
std::string wav(std::span<const float> stereo, int rate);
