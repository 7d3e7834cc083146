#pragma once
#include <cstdint>
#include <vector>

// The system's microphone, 16 bits, mono. It is open for as long as this lives, and whoever opened it reads
// it, on any one thread.
class Microphone {
public:
    explicit Microphone(int rate);  // Hz
    ~Microphone();
    Microphone(const Microphone&) = delete;

    bool works() const;           // there is one, and nobody has pulled it out
    std::vector<int16_t> take();  // what it has heard since the last time, at most a second

private:
    int rate;
    unsigned device = 0;
};
