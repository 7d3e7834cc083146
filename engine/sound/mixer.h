#pragma once
#include "engine/scene/pose.h"
#include "engine/sound/stream.h"
#include <array>
#include <atomic>
#include <deque>
#include <memory>
#include <optional>

// Voices play into buses, each bus into another one and at last into the master. All but mix() belongs to the
// frame thread: fields may be written at any time and are heard from the next frame() on, without a click.
//
//     Voice bell = mixer.voice(Bus::sim);
//     bell->play(stream);
//     mixer[Bus::sim].gain_db = -6;
struct Bus {
    enum Name : uint8_t { master, sim, ui, music, structure, outside, wing_wind, COUNT };

    double gain_db = 0;
    bool mute = false;

    struct LowPass {
        double hz = 1000, resonance = 0.7;  // 0.7: flat up to the edge
    };
    std::optional<LowPass> low_pass;
    std::optional<std::array<double, 6>> equaliser;  // dB at 32, 100, 320, 1000, 3200 and 10,000 Hz
    double pan = 0;                                  // -1 left to 1 right
};

// A player of one stream at a time.
class Player {
public:
    Bus::Name bus = Bus::master;
    double gain_db = 0;
    double pitch = 1;     // 0.1 to 8
    bool paused = false;  // keeps its place

    // Where the sound is in the 3D world, for the mixer's listener; nothing: everywhere.
    std::optional<glm::dvec3> at;
    double full_within = 0;  // m; farther off it falls by 6 dB for each doubling. 0: as loud at any distance
    double silent_from = 0;  // m; 0: nowhere

    void play(StreamPtr stream, double from = 0);  // starts anew, also while it sounds; `from` in seconds
    void play(double from = 0) { play(stream, from); }
    void stop();
    bool playing() const;  // also while paused

private:
    friend class Mixer;
    StreamPtr stream;
    double start_at = 0;
    uint32_t started = 0;  // counts, so that the mixing thread sees each start
    bool wanted = false, taken = false;
    const std::atomic<uint32_t>* ended = nullptr;
};

// Gives its player back and is silent from then on.
using Voice = std::unique_ptr<Player, void (*)(Player*)>;

class Mixer {
public:
    static constexpr int RATE = 48000;  // Hz
    static constexpr int VOICES = 256;  // more than these are not heard

    Mixer();
    ~Mixer();

    Voice voice(Bus::Name bus);
    Bus& operator[](Bus::Name name) { return buses[name]; }

    Pose listener;  // usually the camera's

    // Once a frame: what was changed since becomes audible.
    void frame();

    // Left and right in turn, from the sound device's thread or from a test, never from both. Takes no lock,
    // memory or file.
    void mix(float* stereo, int frames);

private:
    std::array<Bus, Bus::COUNT> buses;
    std::deque<Player> players;
    std::unique_ptr<class Mixing> mixing;

    // A stream stays until the mixing thread no longer reads it.
    std::array<StreamPtr, VOICES> published;
    std::vector<std::pair<uint32_t, StreamPtr>> old;
    uint32_t serial = 0;
};

// -80 dB and less is silence.
double from_db(double db);
double to_db(double gain);
