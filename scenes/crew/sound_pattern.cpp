#include "sim/speech/sound_pattern.h"
#include "scenes/crew/ear.h"
#include <algorithm>
#include <array>
#include <cmath>

using namespace SoundPattern;

namespace {

constexpr double LOW = 150, HIGH = 6000;  // Hz
constexpr double DEPTH = 30;              // dB below the loudest cell that still count
constexpr double SPOKEN = 25;             // dB below the loudest moment that are still speech
constexpr double SILENCE = 1e-4;          // power that no voice falls short of
constexpr double TAU = 6.283185307179586;

using Bands = std::array<double, BANDS>;

double mel(double hz)
{
    return 2595 * std::log10(1 + hz / 700);
}

double total(const Bands& b)
{
    double sum = 0;
    for (double v : b) sum += v;
    return sum;
}

// The power of each band in frames of 25 ms, one every 10 ms. Each line of the spectrum is a resonance tuned
// to it; all swing together, which is thrice as quick as one after the other.
std::vector<Bands> spectrum(std::span<const int16_t> sound, int rate)
{
    constexpr double APART_HZ = 62.5;
    constexpr int LINES = int((HIGH - LOW) / APART_HZ);
    std::array<double, LINES> turn;
    std::array<int, LINES> band;
    for (int k = 0; k < LINES; ++k) {
        const double hz = LOW + k * APART_HZ;
        turn[k] = 2 * std::cos(TAU * hz / rate);
        band[k] = int((mel(hz) - mel(LOW)) / (mel(HIGH) - mel(LOW)) * BANDS);
    }
    const size_t frame = size_t(rate) / 40, step = size_t(rate) / 100;
    std::vector<Bands> all;
    for (size_t from = 0; from + frame <= sound.size(); from += step) {
        std::array<double, LINES> a{}, b{};
        for (size_t i = 0; i < frame; ++i) {
            const double window = 0.5 - 0.5 * std::cos(TAU * double(i) / double(frame - 1));
            const double in = sound[from + i] / 32768. * window;
            for (int k = 0; k < LINES; ++k) {
                const double next = in + turn[k] * a[k] - b[k];
                b[k] = a[k], a[k] = next;
            }
        }
        Bands& bands = all.emplace_back();
        for (int k = 0; k < LINES; ++k) bands[band[k]] += a[k] * a[k] + b[k] * b[k] - turn[k] * a[k] * b[k];
    }
    return all;
}

// What the room sounds like before the first word
void take_off_room(std::vector<Bands>& all)
{
    const size_t first = std::min<size_t>(all.size(), 12);
    for (int band = 0; band < BANDS; ++band) {
        std::vector<double> room;
        for (size_t i = 0; i < first; ++i) room.push_back(all[i][band]);
        std::ranges::nth_element(room, room.begin() + long(first / 2));
        for (Bands& b : all) b[band] = std::max(b[band] - 2 * room[first / 2], 1e-9);
    }
}

}

std::string sound_pattern(std::span<const int16_t> sound, int rate)
{
    std::vector<Bands> all = spectrum(sound, rate);
    if (all.size() < SLICES) return {};
    take_off_room(all);

    double loudest = 0;
    for (const Bands& b : all) loudest = std::max(loudest, total(b));
    if (loudest < SILENCE) return {};
    auto spoken = [&](const Bands& b) { return total(b) > loudest * std::pow(10, -SPOKEN / 10); };
    const auto from = std::ranges::find_if(all, spoken);
    const auto to = std::find_if(all.rbegin(), all.rend(), spoken).base();
    const size_t frames = size_t(to - from);
    if (frames < SLICES) return {};

    std::array<Bands, SLICES> cells{};
    double most = 0;
    for (size_t s = 0; s < SLICES; ++s) {
        const size_t a = s * frames / SLICES, b = (s + 1) * frames / SLICES;
        for (int band = 0; band < BANDS; ++band) {
            for (size_t i = a; i < b; ++i) cells[s][band] += from[long(i)][band] / double(b - a);
            most = std::max(most, cells[s][band]);
        }
    }
    std::string digits;
    for (const Bands& cell : cells)
        for (double v : cell) {
            const double db = std::max(10 * std::log10(v / most + 1e-9), -DEPTH);
            digits += "0123456789abcdef"[std::lround(15 + 15 * db / DEPTH)];
        }
    return digits;
}
