#pragma once
#include <array>

// One stretch of stereo sound.
template <int N> struct Wave {
    std::array<float, N> left{}, right{};
};

// 12 dB an octave, steered while it runs (state variable filter).
struct LowPassFilter {
    static constexpr double OPEN = 20000;
    double hz = OPEN, resonance = 0;
    bool on = false;  // once on it runs on, for it delays the wave a little
    double a1 = 0, a2 = 0, a3 = 0;
    std::array<double, 4> memory{};

    // A step towards these values; the wave goes on with the samples given.
    void glide(double hz, double resonance, float left, float right);
    void run(float* left, float* right, int n);
};

// Six bells, 10 half-octaves from 32 Hz to 10 kHz.
struct Equaliser {
    struct Band {
        double b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
        std::array<double, 4> memory{};
    };
    std::array<double, 6> db{};
    std::array<Band, 6> bands;

    void tune(const std::array<double, 6>& db);
    void run(float* left, float* right, int n);
};

// Nothing leaves it louder than -1 dB. It hears 1.3 ms ahead, so it never has to clip.
struct Limiter {
    static constexpr int STEP = 64;
    std::array<float, STEP> left{}, right{};  // the part that waits
    float need = 1, gain = 1;

    void run(float* left, float* right, int n);  // whole steps
};
