#include "scenes/kit/pc_tune.h"
#include <algorithm>
#include <utility>

void PcTune::clear()
{
    count = 0, time = 0, once = false;
}

PcTune::Verdict PcTune::feed(double ms)
{
    constexpr double WINDOW = 6, REST = 4, SLOW = 50, VERY_SLOW = 250;  // s, ms
    constexpr size_t FEWEST
        = 3;  // frames: a window held by its frame, or a PC that slept, makes one long one
    if (rest > 0) return rest -= ms / 1000, Verdict::fine;
    if (count < held.size()) held[count++] = float(ms);
    if ((time += ms / 1000) < WINDOW || count < FEWEST) return Verdict::fine;

    const auto middle = held.begin() + long(count / 2);
    std::nth_element(held.begin(), middle, held.begin() + long(count));
    const double median = *middle;
    const bool before = std::exchange(once, median > SLOW);
    count = 0, time = 0;
    if (median <= SLOW || (median <= VERY_SLOW && !before)) return Verdict::fine;
    clear(), rest = REST;
    return median > VERY_SLOW ? Verdict::very_slow : Verdict::slow;
}
