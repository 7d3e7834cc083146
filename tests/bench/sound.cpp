#include "base/sim_math.h"
#include "engine/sound/mixer.h"
#include <benchmark/benchmark.h>

// 45 voices through the buses' filters, as in the engine room at full speed. "load" is the share of the time
// they play.
static void mix_45_voices(benchmark::State& state)
{
    auto stream = std::make_shared<Stream>();
    stream->looped = true;
    for (int i = 0; i < 22050; ++i)
        stream->samples.push_back(int16_t(9000 * std::sin(2 * SimMath::PI * 200 * i / 22050)));
    Mixer mixer;
    mixer[Bus::structure].low_pass = {1100, 0.55};
    mixer[Bus::structure].equaliser = {-6, 1.5, 2, 0, 0, 0};
    std::vector<Voice> voices;
    for (int i = 0; i < 45; ++i) {
        voices.push_back(mixer.voice(i % 2 ? Bus::structure : Bus::outside));
        voices.back()->pitch = double(state.range(0)) / 10, voices.back()->gain_db = -20;
        voices.back()->play(stream, 0.01 * i);
    }
    float stereo[1600];
    double seconds = 0;
    for (auto _ : state) {
        mixer.frame();
        mixer.mix(stereo, 800);
        seconds += 800.0 / Mixer::RATE;
    }
    state.counters["load"]
        = benchmark::Counter(seconds, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(mix_45_voices)->Arg(10)->Arg(47)->ArgName("pitch_10ths");
