#include "base/folders.h"
#include "base/sim_math.h"
#include "engine/sound/mixer.h"
#include "scenes/crew/ship_sound.h"
#include "sim/ship/vessels.h"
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

// On the wing at full speed between two bands, in fog with eight ships sounding at once. Paused nothing
// sounds.
static void mix_ship_and_fog(benchmark::State& state)
{
    struct Wing : WorldApi {
        Outlook outlook() const override { return {.from = Outlook::From::wing}; }
    } wing;
    Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
    Mixer mixer;
    ShipSound sound(mixer, std::make_shared<const ShipClips>(system_folders().data));
    sim.wind_speed = 30;
    sound.follow(sim, wing);
    for (int i = 0; i < 8; ++i)
        sim.watch.heard.push_back({"A", SoundKind::prolonged, 0, 1e6, 1, 0.8 + 0.4 * i, {0.1 * i, 0.5}});
    std::vector<float> stereo(9600);
    auto frame = [&] { sound.update(0.1), mixer.frame(), mixer.mix(stereo.data(), 4800); };
    for (int i = 0; i < 20; ++i) frame();
    if (state.range(0)) sim.paused.set(Pause::menu);
    for (int i = 0; i < 200; ++i) frame();
    double seconds = 0;
    for (auto _ : state) frame(), seconds += 0.1;
    state.counters["load"]
        = benchmark::Counter(seconds, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(mix_ship_and_fog)->Arg(0)->Arg(1)->ArgName("paused");
