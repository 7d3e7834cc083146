#pragma once
#include "base/random.h"
#include "engine/sound/effects.h"
#include "engine/sound/latest.h"
#include "engine/sound/mixer.h"
#include "engine/sound/resampler.h"

// What the mixing thread does, in blocks of 5 ms. Every change of a value is spread over one or more blocks.
constexpr int BLOCK = 256;  // frames

struct PlayerOrder {
    const Stream* stream;
    uint32_t started;
    bool playing, paused;
    Bus::Name bus;
    float left, right;   // gains
    double pitch, from;  // from: s
};

struct BusOrder {
    float left, right;
    std::optional<Bus::LowPass> low_pass;
    std::optional<std::array<double, 6>> equaliser;
};

struct Orders {
    uint32_t serial;
    int players;
    std::array<PlayerOrder, Mixer::VOICES> player;
    std::array<BusOrder, Bus::COUNT> bus;
};

class Mixing {
public:
    void mix(float* stereo, int frames);

    Latest<Orders> orders;
    std::atomic<uint32_t> heard{0};  // serial of the orders behind the last whole block
    std::array<std::atomic<uint32_t>, Mixer::VOICES>
        ended{};  // `started` of the last stream that came to its end

private:
    struct Sounding {
        const Stream* stream = nullptr;
        uint32_t started = 0;
        double at = 0, step = 0;  // frames of the stream: the place, and how many a frame of the mix
        bool turned = false;      // has been through its loop's end
        float left = 0, right = 0;

        // Of a stream that wanders: where it has been, which fades out, and blocks since it left and to stay
        double before = 0;
        int since = 0, stay = 0;
    };
    struct BusState {
        Wave<BLOCK> wave;
        float left = 0, right = 0;
        LowPassFilter low_pass;
        Equaliser equaliser;
    };

    void block();
    void play(int i, const PlayerOrder&);
    void render(Sounding&, BusState&, double step, float left, float right);
    void wander(Sounding&, BusState&, double step, float left, float right);

    std::array<Sounding, Mixer::VOICES> players;
    std::array<BusState, Bus::COUNT> buses;
    Resampler resampler;
    Random random;  // where streams wander
    Limiter limiter;
    Wave<BLOCK> out;
    int left_over = 0;  // frames of `out` not yet taken
};
