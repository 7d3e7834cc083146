#pragma once
#include "sim/terms/spoken_line.h"
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Text to sound. Three voices make six people: each speaks a little slower or faster than his voice does, and
// is played at the pitch that gives his length back.
namespace Speech {

struct Sound {
    std::vector<int16_t> samples;
    int rate = 16000;  // Hz, at which it is to be played
};

struct Voice {
    std::string_view id, name;
};
std::span<const Voice> voices();  // none: nobody is heard
inline bool able()
{
    return !voices().empty();
}

// Plain English words, at most a few sentences. Takes about a hundredth of the time that it lasts, on any
// thread. `pace`: 1 as he speaks by himself, more is faster. `voice`: the id of another one than his own.
Sound say(const std::string& text, Speaker, double pace = 1, std::string_view voice = "");

}

// As it is pronounced: "CPA 0.5 nm" is "C P A 0.5 miles".
std::string say_as(std::string text);
