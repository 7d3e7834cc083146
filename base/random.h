#pragma once
#include <cstdint>

// A seed gives the same numbers on every machine, so never use the standard library's distributions.
class Random {
public:
    explicit Random(uint64_t seed = 0);

    uint32_t u32();
    int range(int lo, int hi);  // both ends included
    double real();              // 0 (inclusive) to 1 (exclusive)
    double real(double lo, double hi) { return lo + (hi - lo) * real(); }
    double gauss(double mean = 0, double deviation = 1);

private:
    uint64_t state;
};
