// What is heard under the menus, and the few seconds of the intro: slow chords, some soft bells, and the sea.
#include "apps/datamake/makers.h"
#include "base/random.h"
#include "base/same_math.h"
#include "base/sim_math.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int RATE = 22050;  // Hz, stereo

double hz_of(int key)  // of a piano, as numbered for synthesizers: 69 is the a of 440 Hz
{
    return 440 * Same::pow(2, (key - 69) / 12.);
}

// A sound that may go round: what reaches beyond its end is heard at its start.
struct Ring {
    std::vector<double> left, right;

    explicit Ring(double seconds)
        : left(size_t(seconds * RATE))
        , right(left.size())
    {
    }
    void add(size_t i, double value, double pan)  // -1 left to 1 right
    {
        i %= left.size();
        left[i] += value * (1 - std::max(pan, 0.));
        right[i] += value * (1 + std::min(pan, 0.));
    }
};

// A sine without a call a sample
struct Sine {
    double c = 1, s = 0, step_c, step_s;

    explicit Sine(double hz)
        : step_c(Same::cos(2 * SimMath::PI * hz / RATE))
        , step_s(Same::sin(2 * SimMath::PI * hz / RATE))
    {
    }
    double next()
    {
        const double was = s;
        s = s * step_c + c * step_s, c = c * step_c - was * step_s;
        return was;
    }
};

double eased(double x)
{
    x = std::clamp(x, 0., 1.);
    return x * x * (3 - 2 * x);
}

// Comes and goes slowly; two strings a little out of tune make it wide.
void swell(Ring& out, double start, double seconds, int key, double level)
{
    for (double side : {-1, 1}) {
        Sine one(hz_of(key) + 0.17 * side), two(2 * hz_of(key) - 0.11 * side), three(3 * hz_of(key));
        const size_t from = size_t(start * RATE), n = size_t(seconds * RATE);
        for (size_t i = 0; i < n; ++i) {
            const double t = double(i) / RATE, strength = eased(t / 4) * eased((seconds - t) / 6);
            out.add(from + i, level * strength * (one.next() + 0.28 * two.next() + 0.09 * three.next()),
                0.6 * side);
        }
    }
}

void bell(Ring& out, double start, int key, double level, double pan)
{
    constexpr std::array<std::array<double, 3>, 4> PARTIALS{// of the tone, level, s until it has fallen
        {{1, 1, 1.7}, {2, 0.32, 0.9}, {3.01, 0.1, 0.5}, {5.4, 0.04, 0.2}}};
    for (auto [of, part, decay] : PARTIALS) {
        Sine tone(hz_of(key) * of);
        const double fall = Same::exp(-1 / (decay * RATE));
        double strength = level * part;
        for (size_t i = 0; i < size_t(6 * RATE); ++i, strength *= fall)
            out.add(size_t(start * RATE) + i,
                strength * std::min(double(i) / (0.012 * RATE), 1.) * tone.next(), pan);
    }
}

// Long swell running along a hull
void sea(Ring& out, double level)
{
    Random random(11);
    std::vector<double>* sides[] = {&out.left, &out.right};
    for (size_t side : {0, 1}) {
        std::vector<double> noise(out.left.size());
        for (double& v : noise) v = random.real(-1, 1);
        double soft = 0, softer = 0, rumble = 0;
        for (int round : {0, 1})  // the first only brings the filters to where the loop leaves them
            for (size_t i = 0; i < noise.size(); ++i) {
                const double share = double(i) / double(noise.size());
                soft += 0.16 * (noise[i] - soft), softer += 0.16 * (soft - softer);
                rumble += 0.03 * (softer - rumble);
                const double waves
                    = 0.5 + 0.5 * Same::sin(2 * SimMath::PI * (7 * share + 0.2 * double(side)));
                const double sets = 0.6 + 0.4 * Same::sin(2 * SimMath::PI * (2 * share + 0.1));
                if (round) (*sides[side])[i] += level * (softer - rumble) * (0.25 + waves * waves * sets);
            }
    }
}

// The room around it (Schroeder's reverberator: combs side by side, then all-passes)
void room(std::vector<double>& sound, int spread, double wet)
{
    constexpr int COMBS[] = {1687, 1801, 1949, 2111}, PASSES[] = {347, 113};
    std::vector<double> sum(sound.size());
    for (int length : COMBS) {
        std::vector<double> line(size_t(length + spread));
        double damped = 0;
        for (int round : {0, 1})
            for (size_t i = 0, at = 0; i < sound.size(); ++i, at = (at + 1) % line.size()) {
                damped += 0.45 * (line[at] - damped);
                if (round) sum[i] += line[at] / 4;
                line[at] = sound[i] + 0.78 * damped;
            }
    }
    for (int length : PASSES) {
        std::vector<double> line(size_t(length + spread));
        const std::vector<double> dry = sum;
        for (int round : {0, 1})
            for (size_t i = 0, at = 0; i < sum.size(); ++i, at = (at + 1) % line.size()) {
                const double late = line[at];
                line[at] = dry[i] + 0.5 * late;
                if (round) sum[i] = late - 0.5 * dry[i];
            }
    }
    for (size_t i = 0; i < sound.size(); ++i) sound[i] += wet * sum[i];
}

// Both ears hear the room: a single tone doesn't stand on one side.
void room(Ring& ring, double wet)
{
    room(ring.left, 0, wet), room(ring.right, 23, wet);
    for (size_t i = 0; i < ring.left.size(); ++i) {
        const double left = ring.left[i], right = ring.right[i];
        ring.left[i] = 0.68 * left + 0.32 * right, ring.right[i] = 0.32 * left + 0.68 * right;
    }
}

std::vector<int16_t> samples(const Ring& ring, double loudest)
{
    double peak = 1e-9;
    for (auto* side : {&ring.left, &ring.right})
        for (double v : *side) peak = std::max(peak, std::abs(v));
    std::vector<int16_t> out;
    for (size_t i = 0; i < ring.left.size(); ++i)
        for (double v : {ring.left[i], ring.right[i]})
            out.push_back(int16_t(std::lround(32767 * loudest * v / peak)));
    return out;
}

std::vector<int16_t> ambience()
{
    constexpr double CHORD = 10;  // s
    constexpr std::array<std::array<int, 5>, 6> CHORDS{{{38, 50, 57, 64, 66}, {35, 47, 54, 62, 69},
        {31, 43, 50, 59, 66}, {42, 50, 57, 62, 64}, {40, 47, 55, 59, 66}, {33, 45, 57, 62, 64}}};
    constexpr std::array<std::pair<double, int>, 12> BELLS{{{2, 78}, {6.5, 76}, {12.5, 74}, {17, 69},
        {22.5, 71}, {27, 74}, {33, 76}, {38.5, 78}, {43, 71}, {47.5, 74}, {53, 76}, {56.5, 69}}};

    Ring ring(CHORD * double(CHORDS.size()));
    for (size_t i = 0; i < CHORDS.size(); ++i)
        for (size_t voice = 0; voice < CHORDS[i].size(); ++voice)
            swell(ring, CHORD * double(i), CHORD + 5, CHORDS[i][voice],
                voice ? 0.12 - 0.012 * double(voice) : 0.13);
    double pan = -0.4;
    for (auto [start, key] : BELLS) bell(ring, start, key, 0.075, pan = -pan);
    room(ring, 0.55);
    sea(ring, 0.5);
    return samples(ring, 0.6);
}

std::vector<int16_t> opening()
{
    constexpr double LENGTH = 4.6;  // s: it rings on into the notice
    Ring ring(LENGTH + 2);
    for (int key : {38, 50, 57, 62, 66, 69}) swell(ring, 0, LENGTH + 1, key, 0.1);
    for (auto [start, key] : {std::pair(0.05, 86), {0.95, 74}, {1.45, 78}, {1.95, 81}})
        bell(ring, start, key, 0.16, 0);
    room(ring, 0.6);
    for (auto* side : {&ring.left, &ring.right}) {
        side->resize(size_t(LENGTH * RATE));
        for (size_t i = 0; i < side->size(); ++i) (*side)[i] *= eased((LENGTH - double(i) / RATE) / 1.6);
    }
    return samples(ring, 0.7);
}

}

void make_menu_music(Making& making)
{
    making.write("audio/menu_amb.pcm", ambience());
    making.write("audio/ui_intro.pcm", opening());
}
