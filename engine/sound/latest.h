#pragma once
#include <atomic>

// Hands whole values from one thread to another: the reader gets the newest, the writer never waits.
template <class T> class Latest {
public:
    T& next() { return values[writing]; }  // holds an old value
    void publish() { writing = middle.exchange(writing | FRESH, std::memory_order_acq_rel) & 3; }

    const T& read()
    {
        if (middle.load(std::memory_order_relaxed) & FRESH)
            reading = middle.exchange(reading, std::memory_order_acq_rel) & 3;
        return values[reading];
    }

private:
    static constexpr int FRESH = 4;
    T values[3]{};
    int writing = 0, reading = 1;
    std::atomic<int> middle{2};
};
