#pragma once
#include "engine/sound/mixer.h"

// Plays the mixer on the system's sound device. Without one the mixer runs on, silent, so that nothing waits
// for a sound to end.
class SoundOutput {
public:
    SoundOutput(Mixer& mixer, bool silent);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

    void frame(double dt);  // once a frame

private:
    Mixer& mixer;
    unsigned device = 0;
    double owed = 0;  // frames of the mix
};
