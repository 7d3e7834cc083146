#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Text to sound. Three voices make six people: each speaks a little slower or faster than his voice does, and
// is played at the pitch that gives his length back.
namespace Speech {

enum class Person { master, officer, helmsman, lookout, engine_room, radio };

struct Sound {
    std::vector<int16_t> samples;
    int rate = 16000;  // Hz, at which it is to be played
};

bool able();  // else nobody is heard

// Plain English words, at most a few sentences. Takes about a hundredth of the time that it lasts, on any
// thread. `pace`: 1 as he speaks by himself, more is faster.
Sound say(const std::string& text, Person, double pace = 1);

}
