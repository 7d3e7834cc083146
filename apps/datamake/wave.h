#pragma once
#include "base/random.h"
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

// Sounds made of noise, struck tones and bubbles, at 22,050 Hz and mono. A loop goes round: what reaches
// beyond its end is heard at its start, so nobody hears where it begins.
struct Wave {
    static constexpr int RATE = 22050;  // Hz

    std::vector<double> v;
    bool loop;

    // A loop's length is rounded to one that its noise can have.
    explicit Wave(double seconds, bool loop = true);

    double seconds() const { return double(v.size()) / RATE; }

    // A tone that is struck and dies away. It rises over `rise` and goes from `hz` to `hz_late`.
    struct Strike {
        double at, hz, level, decay;  // s; s until it has fallen by 63 %
        double rise = 0.001;          // s
        double hz_late = 0;           // 0: keeps its pitch
    };
    void strike(const Strike&);

    // A steady tone, tuned so that it goes round.
    void tone(double hz, double level, double phase = 0);

    // Noise of this spectrum, as loud as `level` (RMS) before `shape`, which gets the share of the length.
    struct Band {
        double hz, db;
    };
    using Shape = std::function<double(double share)>;
    void noise(Random&, double level, std::initializer_list<Band>, const Shape& = nullptr);
};

// Rises and falls without aim between `low` and 1, `turns` times or fewer in all.
Wave::Shape drift(Random&, int turns, double low);

// A packaged clip of one or two sides: a loop at `rms` dB, a single sound with peaks at -3 dB.
std::string packed_clip(std::vector<Wave> sides, double rms = -20);
