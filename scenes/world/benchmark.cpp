#include "scenes/world/benchmark.h"
#include "base/log.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numeric>

void Benchmark::start()
{
    if (!t) t = 0, frames.clear();
}

void Benchmark::step(double dt, Outlook& view, Preset preset)
{
    using From = Outlook::From;
    if (!t) return;
    dt = std::min(dt, 10.0);
    *t += dt, frames.push_back(dt);
    if (*t >= LENGTH) {
        finish(preset);
        cancel(view);
        return;
    }
    constexpr From PHASES[] = {From::bridge, From::wing, From::orbit, From::bridge, From::orbit};
    if (From now = PHASES[size_t(*t / 4)]; now != view.from) view.go(now);
    if (view.from == From::orbit)
        view.orbit_yaw += 25 * dt;
    else
        view.yaw = std::sin(0.8 * *t) * 60;
}

void Benchmark::cancel(Outlook& view)
{
    if (!t) return;
    t.reset(), frames.clear();
    view.go(Outlook::From::bridge);
    view.yaw = 0;
}

void Benchmark::finish(Preset preset)
{
    std::ranges::sort(frames);
    double average = std::accumulate(frames.begin(), frames.end(), 0.0) / double(frames.size());
    size_t low = size_t(std::max(0.0, std::floor(0.99 * double(frames.size())) - 1));
    result = fmt::format("BENCHMARK {}: avg {:.0f} FPS ({:.1f} ms) · 1% low {:.0f} FPS · worst {:.0f} ms",
        PRESET(preset), 1 / average, average * 1000, 1 / frames[low], frames.back() * 1000);
    log_info("{}", result);
}
