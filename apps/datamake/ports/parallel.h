#pragma once
#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

// f(0) … f(count - 1) on four threads. Each must write only what is its own, so that the order doesn't
// matter.
template <class F> void in_parallel(int count, F f)
{
    std::atomic<int> next = 0;
    auto work = [&] {
        for (int i = next++; i < count; i = next++) f(i);
    };
    std::vector<std::jthread> others;
    for (int t = 1; t < 4; t++) others.emplace_back(work);
    work();
}
