#include "scenes/kit/frame_window.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numeric>

void FrameWindow::record(double ms)
{
    held[next] = float(ms);
    next = (next + 1) % held.size(), count = std::min(count + 1, held.size());
}

double FrameWindow::mean() const
{
    return std::accumulate(held.begin(), held.begin() + long(count), 0.) / double(std::max(count, size_t(1)));
}

double FrameWindow::slowest(double share) const
{
    if (!count) return 0;
    auto sorted = held;
    const auto at = sorted.begin() + long(std::ceil(share * double(count))) - 1;
    std::nth_element(sorted.begin(), at, sorted.begin() + long(count));
    return double(*at);
}

std::string FrameWindow::summary(std::string_view place) const
{
    if (count < 5) return fmt::format("{}   ·   Waiting for frames", place);
    const auto late
        = std::count_if(held.begin(), held.begin() + long(count), [](float ms) { return ms > 100; });
    return fmt::format("{}   ·   {:.1f} FPS   ·   p95 {:.0f} ms   ·   {}/{} over 100 ms", place,
        1000 / std::max(mean(), 1e-3), slowest(0.95), late, count);
}
