#include "apps/datamake/makers.h"
#include "base/random.h"
#include "base/same_math.h"
#include "base/sim_math.h"
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

constexpr int RATE = 22050;  // Hz, mono

// A struck tone: partials that die away, the higher the sooner, after a rise of 2 ms.
struct Note {
    double start, hz, decay, level;  // s, Hz, s until it has fallen by 63 %, 0..1
};

static std::vector<int16_t> play(double seconds, std::span<const Note> notes, double knock)
{
    std::vector<int16_t> samples(size_t(seconds * RATE));
    Random random(1);
    for (size_t i = 0; i < samples.size(); ++i) {
        double now = double(i) / RATE, sum = knock * random.real(-1, 1) * Same::exp(-now / 0.0015);
        for (const Note& n : notes) {
            double t = now - n.start;
            if (t < 0) continue;
            double rise = std::min(t / 0.002, 1.0);
            for (int partial = 1; partial <= 3; ++partial)
                sum += n.level * rise / (partial * partial) * Same::exp(-t * partial / n.decay)
                    * Same::sin(2 * SimMath::PI * n.hz * partial * t);
        }
        double end = std::min((seconds - now) / 0.01, 1.0);  // no click where it stops
        samples[i] = int16_t(std::lround(32767 * std::clamp(sum * end, -1.0, 1.0)));
    }
    return samples;
}

void make_ui_sounds(Making& making)
{
    making.write("audio/ui_tap.pcm", play(0.05, std::vector<Note>{{0, 1250, 0.012, 0.55}}, 0.25));
    making.write("audio/ui_confirm.pcm",
        play(0.2, std::vector<Note>{{0, 784, 0.05, 0.45}, {0.07, 1175, 0.06, 0.5}}, 0.08));
}
