#pragma once
#include <array>
#include <cstddef>

// Tells a PC that is too slow for what it draws from one that only stumbles, by the median of six seconds of
// frames.
class PcTune {
public:
    enum class Verdict { fine, slow, very_slow };

    Verdict feed(double ms);  // slow: twice in a row; after such a verdict it is fine for a while
    void clear();             // what follows has nothing to do with what was

private:
    std::array<float, 512> held{};  // ms; a PC that fills it isn't slow
    size_t count = 0;
    double time = 0, rest = 0;  // s, of these frames; until they count again
    bool once = false;          // the six seconds before were slow, too
};
