/*
 * Computes a 0.22 s sine tone at 1200 Hz on the first call and returns the same shared stream from
 * then on.
 */
#include "scenes/instruments/alarm_beep.h"
#include <algorithm>
#include <cmath>

StreamPtr alarm_beep()
{
    static const StreamPtr tone = [] {
        constexpr double SECONDS = 0.22, HZ = 1200, TURN = 6.283185307179586;
        auto s = std::make_shared<Stream>();
        s->samples.resize(size_t(std::lround(SECONDS * s->rate)));
        for (size_t i = 0; i < s->samples.size(); ++i) {
            const double t = double(i) / s->rate;
            // Rises over 10 ms and falls over the last 20, as an abrupt edge would be heard as a
            // click.
            const double loud = std::max(0., std::min({t / 0.01, 1., (SECONDS - t) / 0.02}));
            s->samples[i] = int16_t(0.5 * 32767 * loud * std::sin(TURN * HZ * t));
        }
        return s;
    }();
    return tone;
}
