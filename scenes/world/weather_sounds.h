#pragma once
#include "engine/sound/mixer.h"
#include "sim/sea/weather.h"

// Made from noise when first needed: the same seed gives the same sound.
Stream thunder_sound(bool near, uint64_t seed);
Stream rain_sound(uint64_t seed);  // a loop without a step

class WeatherSounds {
public:
    explicit WeatherSounds(Mixer&);

    void update(const Weather&, double rain, bool inside, bool heard);  // each frame

private:
    void thunder(const LightningStrike&, bool inside);

    Voice claps[2], rain;
    StreamPtr near, far, shower;
    double heard_to = 0;  // s of the weather
};
