// Every clip of the ship as a picture: 30 Hz to 10 kHz from below, and what a bad one would show by: its
// peak, how loud it is, and how far a loop jumps where it begins again.
#include "base/sim_math.h"
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "engine/scene/material.h"
#include "engine/sound/mixer.h"
#include "gallery.h"
#include "scenes/crew/ship_sound.h"
#include "scenes/kit/palette.h"
#include <complex>
#include <fmt/format.h>

using namespace ShellUI;

namespace {

constexpr int SPAN = 2048;  // frames that a column is made of
constexpr int WIDTH = 236, HEIGHT = 118;

using Spectrum = std::vector<std::complex<float>>;

void transform(Spectrum& s)
{
    const size_t n = s.size();
    for (size_t i = 1, j = 0; i < n; ++i) {
        size_t bit = n / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(s[i], s[j]);
    }
    for (size_t length = 2; length <= n; length *= 2)
        for (size_t k = 0; k < length / 2; ++k) {
            const auto turn = std::polar(1.f, float(-2 * SimMath::PI * double(k) / double(length)));
            for (size_t i = k; i < n; i += length) {
                const auto a = s[i], b = s[i + length / 2] * turn;
                s[i] = a + b, s[i + length / 2] = a - b;
            }
        }
}

Image spectrogram(const Stream& clip)
{
    Image image(WIDTH, HEIGHT, 4);
    const int frames = clip.frames();
    for (int x = 0; x < WIDTH; ++x) {
        Spectrum s(SPAN);
        const int from = int(int64_t(x) * std::max(0, frames - SPAN) / WIDTH);
        for (int i = 0; i < SPAN && from + i < frames; ++i) {
            const double window = 0.5 - 0.5 * std::cos(2 * SimMath::PI * i / SPAN);
            s[size_t(i)] = float(clip.samples[size_t((from + i) * clip.channels)] * window / 32768);
        }
        transform(s);
        for (int y = 0; y < HEIGHT; ++y) {
            const double hz = 30 * std::pow(10000. / 30, 1 - double(y) / HEIGHT);
            const double db = to_db(std::abs(s[size_t(hz * SPAN / clip.rate)]) * 4 / SPAN);
            const auto v = float(std::clamp((db + 78) / 66, 0., 1.));
            const Color c = v < 0.5f ? mix(NAVY_DEEP, TEAL, 2 * v) : mix(TEAL, GOLD_LIGHT, 2 * v - 1);
            const uint8_t pixel[] = {uint8_t(255 * c.r), uint8_t(255 * c.g), uint8_t(255 * c.b), 255};
            std::copy(std::begin(pixel), std::end(pixel), image.at(x, y));
        }
    }
    return image;
}

// In parts of an average step from frame to frame
double jump(const Stream& s)
{
    const auto n = s.samples.size(), step = size_t(s.channels);
    double sum = 0;
    for (size_t i = step; i < n; ++i) sum += std::pow(s.samples[i] - s.samples[i - step], 2);
    return std::abs(s.samples[0] - s.samples[n - step]) / std::sqrt(sum / double(n) + 1);
}

void draw(Canvas& c, dvec2 at, const ShipClips::Clip& row, const Stream& s)
{
    double peak = 0, sum = 0;
    for (int16_t v : s.samples) peak = std::max(peak, std::abs(v / 32768.)), sum += v * double(v);
    const double rms = std::sqrt(sum / double(s.samples.size())) / 32768;
    const Font bold{Typeface::montserrat, 650}, plain{Typeface::montserrat, 500};
    c.text(at + dvec2(0, 12), std::string(row.name) + (s.channels == 2 ? " (stereo)" : ""), bold, 12, GOLD);
    std::string facts
        = fmt::format("{:.1f} s · peak {:.0f} · RMS {:.0f} dB", s.seconds(), to_db(peak), to_db(rms));
    if (s.looped) facts += fmt::format(" · seam {:.1f}", jump(s));
    c.text(at + dvec2(0, 26), facts, plain, 10.5, INK);
    c.image(std::make_shared<Texture>(spectrogram(s)), {at.x, at.y + 32, WIDTH, HEIGHT});
}

}

void page_sounds(Gallery& gallery)
{
    constexpr int ACROSS = 5, DOWN = 4;
    const ShipClips clips(gallery.engine.folders.data);
    const auto list = ShipClips::list();
    for (size_t first = 0, number = 1; first < list.size(); first += ACROSS * DOWN, ++number) {
        const std::string name = fmt::format("sounds-{}", number);
        if (!gallery.wants(name)) continue;
        Canvas c;
        c.begin({1280, 720});
        c.rect({0, 0, 1280, 720}, NAVY);
        for (size_t i = first; i < std::min(first + ACROSS * DOWN, list.size()); ++i) {
            const auto place = int(i - first);
            const StreamPtr stream = clips[list[i].name];
            const dvec2 at{14. + 252 * (place % ACROSS), 16. + 176 * (place / ACROSS)};
            if (stream && stream->frames() > 1)
                draw(c, at, list[i], *stream);
            else
                c.text(at + dvec2(0, 12), std::string(list[i].name) + " is missing", {}, 12, BAD);
        }
        Layer layer;
        layer.add(c, {0, 0}, {0, 0, 1280, 720});
        gallery.show({.name = name, .over = [&](View& v) {
                          gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
                          layer.draw(v.size);
                      }});
    }
}
