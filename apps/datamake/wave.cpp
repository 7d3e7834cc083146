/*
 * Builds sounds as lists of samples and packs finished ones into bytes. Strikes, tones and noise
 * add to what a wave already holds, so one sound can be layered from many calls. In a looping wave
 * strikes wrap past the end, tones are tuned to whole turns and noise repeats at the wave's own
 * length, so that the end can run into the start. Packing comes last: it levels its own copy of
 * the sides before turning them into 16-bit differences.
 */
#include "apps/datamake/wave.h"
#include "base/same_math.h"
#include "base/sim_math.h"
#include "base/unpack.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

constexpr double TURN = 2 * SimMath::PI;

namespace {

struct Complex {
    double re = 0, im = 0;
    Complex operator+(Complex b) const { return {re + b.re, im + b.im}; }
    Complex operator*(Complex b) const { return {re * b.re - im * b.im, re * b.im + im * b.re}; }
};

Complex turned(double by)
{
    return {Same::cos(by), Same::sin(by)};
}

constexpr std::array<size_t, 4> FACTORS{2, 3, 5, 7};

bool divides_well(size_t n)
{
    for (size_t f : FACTORS)
        while (n % f == 0) n /= f;
    return n == 1;
}

// The Fourier transform of every `stride`-th value, for lengths made of small factors.
void fourier(const Complex* from, Complex* to, size_t n, size_t stride, const std::vector<Complex>& roots)
{
    if (n == 1) {
        *to = *from;
        return;
    }
    // Finds a factor only because callers pass lengths that divides_well accepts.
    const size_t f = *std::ranges::find_if(FACTORS, [&](size_t factor) { return n % factor == 0; });
    const size_t part = n / f;
    // For n = 6 the even values land transformed in the first three places, the odd ones in the
    // last three. The two buffers must not overlap, as later parts still read the input.
    for (size_t i = 0; i < f; ++i) fourier(from + i * stride, to + i * part, part, stride * f, roots);
    std::array<Complex, 7> was, now;
    for (size_t k = 0; k < part; ++k) {
        // The roots belong to the full length, which is n times stride at each depth, so the
        // stride scales the index.
        for (size_t i = 0; i < f; ++i) was[i] = to[i * part + k] * roots[i * k * stride];
        for (size_t j = 0; j < f; ++j) {
            now[j] = {};
            for (size_t i = 0; i < f; ++i) now[j] = now[j] + was[i] * roots[i * j % f * part * stride];
        }
        for (size_t j = 0; j < f; ++j) to[j * part + k] = now[j];
    }
}

double loudness(const std::vector<double>& v)
{
    double sum = 0;
    for (double x : v) sum += x * x;
    return std::sqrt(sum / double(v.size()));
}

double from_db(double db)
{
    return Same::exp(db * 0.11512925464970229);  // ln 10 / 20
}

}

Wave::Wave(double seconds, bool l)
    : loop(l)
{
    // A loop may come out slightly longer than asked: 11 samples become 12, so that noise can fill
    // it exactly.
    auto n = size_t(std::lround(seconds * RATE));
    while (loop && !divides_well(n)) ++n;
    v.resize(n);
}

void Wave::strike(const Strike& s)
{
    constexpr double LAST = 9;  // times the decay: 78 dB down
    const auto n = std::min(size_t(s.decay * LAST * RATE), loop ? 4 * v.size() : v.size());
    const double fall = Same::exp(-1 / (s.decay * RATE));
    const double late = s.hz_late > 0 ? s.hz_late : s.hz;
    Complex wave{0, s.level}, step = turned(TURN * s.hz / RATE);
    // The step turns by this much for a third of the strike, which adds up to the whole way from
    // hz to hz_late.
    const Complex glide = turned(TURN * (late - s.hz) / RATE / double(n) * LAST / 3);  // over a third of it
    auto at = size_t(std::lround(s.at * RATE));
    const double more = 1 / std::max(s.rise * RATE, 1.);
    double up = 0;
    for (size_t i = 0; i < n; ++i, ++at) {
        if (loop)
            at %= v.size();
        else if (at >= v.size())
            return;
        // Nears 1 by a fixed part of what is left; a rise of zero gives full level at the first
        // sample.
        up += (1 - up) * more;
        v[at] += up * wave.re;
        wave = wave * step;
        wave = {wave.re * fall, wave.im * fall};
        if (late != s.hz && i < size_t(double(n) * 3 / LAST)) step = step * glide;
    }
}

void Wave::tone(double hz, double level, double phase)
{
    // Whole turns make the ends meet: 100.3 Hz over 2 s is 200.6 turns, rounded to 201, so 100.5
    // Hz sounds.
    const double turns = std::round(hz * seconds());
    Complex wave = turned(phase * TURN);
    const Complex step = turned(TURN * turns / double(v.size()));
    for (double& x : v) x += level * wave.im, wave = wave * step;
}

// Random phases under the spectrum: as long as the sound, so it goes round by itself.
void Wave::noise(Random& random, double level, std::initializer_list<Band> bands, const Shape& shape)
{
    size_t n = v.size();
    while (!divides_well(n)) ++n;
    std::vector<Complex> roots(n), spectrum(n), sound(n);
    for (size_t i = 0; i < n; ++i) roots[i] = turned(TURN * double(i) / double(n));
    const Band* band = bands.begin();
    for (size_t i = 1; i < n / 2; ++i) {
        // The frequency only climbs, so the band pointer never goes back; the bands must come in
        // rising order, at least one.
        const double hz = double(i) * RATE / double(n);
        while (band + 1 != bands.end() && band[1].hz <= hz) ++band;
        double db = band->db;
        if (hz < band->hz)
            db -= 60;  // below the first
        else if (band + 1 != bands.end())
            db += (band[1].db - db) * Same::log(hz / band->hz) / Same::log(band[1].hz / band->hz);
        else
            db -= 20 * Same::log(hz / band->hz);  // beyond the last: 14 dB an octave
        const double strength = from_db(db);
        const Complex way = turned(random.real(0, TURN));
        spectrum[i] = {strength * way.re, strength * way.im};
    }
    fourier(spectrum.data(), sound.data(), n, 1, roots);
    std::vector<double> wave(v.size());
    for (size_t i = 0; i < v.size(); ++i) wave[i] = sound[i].re;
    // The level is the loudness before the shape is applied.
    const double gain = level / loudness(wave);
    for (size_t i = 0; i < v.size(); ++i)
        v[i] += gain * wave[i] * (shape ? shape(double(i) / double(v.size())) : 1);
}

Wave::Shape drift(Random& random, int turns, double low)
{
    std::vector<std::array<double, 3>> waves;  // turns, phase, level
    double sum = 0;
    for (int i = 1; i <= turns; ++i) {
        waves.push_back({double(i), random.real(), random.real(0.3, 1)});
        sum += waves.back()[2];
    }
    // Copies the waves, so it outlives this call. Whole turns give the same value at 0 and 1, and
    // the result stays between low and 1.
    return [=](double share) {
        double x = 0;
        for (auto [times, phase, level] : waves) x += level * Same::sin(TURN * (times * share + phase));
        x = std::clamp(0.5 + 1.2 * x / sum, 0., 1.);
        return low + (1 - low) * x * x * (3 - 2 * x);
    };
}

// A single sound is gone before it ends.
static void level(std::vector<Wave>& sides, double rms)
{
    constexpr double GONE = 0.4 * Wave::RATE;
    for (Wave& w : sides)
        for (size_t i = 0; !w.loop && i < w.v.size(); ++i)
            w.v[i] *= std::min(double(w.v.size() - 1 - i) / GONE, 1.);
    double sum = 0, peak = 1e-9;
    for (const Wave& w : sides) {
        sum += loudness(w.v) * loudness(w.v);
        for (double x : w.v) peak = std::max(peak, std::abs(x));
    }
    // Loops are brought to the wanted mean loudness, single sounds to a peak of 3 dB below full,
    // whatever rms says. One gain for all sides keeps their balance.
    const double gain = sides[0].loop ? from_db(rms) / std::sqrt(sum / double(sides.size())) : 0.7079 / peak;
    for (Wave& w : sides)
        for (double& x : w.v) x *= gain;
}

// Differences of differences, the lower bytes apart from the higher ones, then Zstandard: about half its
// size.
std::string packed_clip(std::vector<Wave> sides, double rms)
{
    level(sides, rms);
    const size_t frames = sides[0].v.size();
    std::string best;
    double least = 1e300;
    uint8_t taken = 0;
    // Samples 100, 110, 121 become 100, 10, 11 at order 1 and 100, -90, 1 at order 2. The smallest
    // sum of sizes wins, judged before packing; a tie keeps the lower order.
    for (uint8_t order = 0; order <= 3; ++order) {
        std::string planes;
        double bits = 0;
        for (const Wave& w : sides) {
            std::string high;
            std::array<uint16_t, 3> last{};  // the sample, its difference, the difference of that
            for (double x : w.v) {
                auto word = uint16_t(int16_t(std::lround(32767 * std::clamp(x, -1., 1.))));
                for (uint8_t i = 0; i < order; ++i) {
                    // Wraps at 16 bits, which loses nothing: adding back wraps the same way.
                    const auto difference = uint16_t(word - last[i]);
                    last[i] = word, word = difference;
                }
                planes += char(word & 255), high += char(word >> 8);
                bits += std::abs(int16_t(word));
            }
            planes += high;
        }
        if (bits < least) least = bits, best = std::move(planes), taken = order;
    }
    std::string file = "LP29";
    // The size before packing, lowest byte first; it holds only if all sides are as long as the
    // first.
    const auto bytes = uint32_t(2 * sides.size() * frames);
    for (int i = 0; i < 4; ++i) file += char(bytes >> (8 * i));
    return file + char(sides.size()) + char(taken) + pack(best);
}
