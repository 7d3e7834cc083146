#include "engine/sound/effects.h"
#include "base/sim_math.h"
#include "engine/sound/mixer.h"
#include <algorithm>

using SimMath::PI;

// Sound dies away without end; numbers too small for it slow the processor down a hundredfold.
static void settle(std::array<double, 4>& memory)
{
    for (double& m : memory)
        if (std::abs(m) < 1e-15) m = 0;
}

void LowPassFilter::glide(double to_hz, double to_resonance, float left, float right)
{
    if ((to_hz == hz && to_resonance == resonance) || (!on && to_hz == OPEN)) return;
    if (!on) memory = {0, left, 0, right}, on = true;
    hz *= std::pow(to_hz / hz, 0.1), resonance = to_resonance;
    if (std::abs(hz / to_hz - 1) < 1e-3) hz = to_hz;
    double g = std::tan(PI * std::clamp(hz, 10.0, OPEN) / Mixer::RATE), k = 1 / std::max(resonance, 0.1);
    a1 = 1 / (1 + g * (g + k)), a2 = g * a1, a3 = g * a2;
}

void LowPassFilter::run(float* left, float* right, int n)
{
    if (!on) return;
    for (int side = 0; side < 2; ++side) {
        float* wave = side ? right : left;
        double s1 = memory[2 * side], s2 = memory[2 * side + 1];
        for (int i = 0; i < n; ++i) {
            double v3 = wave[i] - s2, v1 = a1 * s1 + a2 * v3, v2 = s2 + a2 * s1 + a3 * v3;
            s1 = 2 * v1 - s1, s2 = 2 * v2 - s2;
            wave[i] = float(v2);
        }
        memory[2 * side] = s1, memory[2 * side + 1] = s2;
    }
    settle(memory);
}

void Equaliser::tune(const std::array<double, 6>& new_db)
{
    constexpr double hz[] = {32, 100, 320, 1000, 3200, 10000}, Q = 0.85;
    if (new_db == db) return;
    db = new_db;
    for (int i = 0; i < 6; ++i) {
        double a = std::pow(10, db[i] / 40), w = 2 * PI * hz[i] / Mixer::RATE, alpha = std::sin(w) / (2 * Q);
        double whole = 1 + alpha / a;
        Band& b = bands[i];
        b.b0 = (1 + alpha * a) / whole, b.b1 = b.a1 = -2 * std::cos(w) / whole;
        b.b2 = (1 - alpha * a) / whole, b.a2 = (1 - alpha / a) / whole;
    }
}

void Equaliser::run(float* left, float* right, int n)
{
    for (int band = 0; band < 6; ++band) {
        if (db[band] == 0) continue;
        Band& b = bands[band];
        for (int side = 0; side < 2; ++side) {
            float* wave = side ? right : left;
            double s1 = b.memory[2 * side], s2 = b.memory[2 * side + 1];
            for (int i = 0; i < n; ++i) {
                double in = wave[i], out = b.b0 * in + s1;
                s1 = b.b1 * in - b.a1 * out + s2, s2 = b.b2 * in - b.a2 * out;
                wave[i] = float(out);
            }
            b.memory[2 * side] = s1, b.memory[2 * side + 1] = s2;
        }
        settle(b.memory);
    }
}

// The gain runs in straight lines between the steps' borders. At a border it is low enough for the steps on
// both sides, so it is everywhere.
void Limiter::run(float* l, float* r, int n)
{
    constexpr float CEILING = 0.8912509f;  // -1 dB
    constexpr float RELEASE = 0.0089f;     // of what is missing, each 1.3 ms: 150 ms
    for (int at = 0; at + STEP <= n; at += STEP, l += STEP, r += STEP) {
        float peak = CEILING;
        for (int i = 0; i < STEP; ++i) peak = std::max({peak, std::abs(l[i]), std::abs(r[i])});
        float next = CEILING / peak;
        float to = std::min({need, next, gain + (1 - gain) * RELEASE}), change = (to - gain) / STEP;
        for (int i = 0; i < STEP; ++i) {
            gain += change;
            std::swap(left[i], l[i]), std::swap(right[i], r[i]);
            l[i] = std::clamp(l[i] * gain, -CEILING, CEILING),
            r[i] = std::clamp(r[i] * gain, -CEILING, CEILING);
        }
        gain = to, need = next;
    }
}
