#include "base/random.h"

// Neighbouring seeds must not give neighbouring numbers (splitmix64).
Random::Random(uint64_t seed)
{
    uint64_t z = seed + 0x9e3779b97f4a7c15;
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
    state = z ^ (z >> 31);
}

// PCG32 of one stream
uint32_t Random::u32()
{
    uint64_t old = state;
    state = old * 6364136223846793005 + 1442695040888963407;
    auto mixed = uint32_t(((old >> 18) ^ old) >> 27);
    auto turn = uint32_t(old >> 59);
    return (mixed >> turn) | (mixed << (-turn & 31));
}

int Random::range(int lo, int hi)
{
    auto span = uint64_t(int64_t(hi) - lo) + 1;
    return int(lo + int64_t((u32() * span) >> 32));
}

double Random::real()
{
    return u32() * 0x1p-32;
}

// The sum of twelve uniform numbers: additions alone, so alike to the last bit everywhere.
double Random::gauss(double mean, double deviation)
{
    double sum = -6;
    for (int i = 0; i < 12; ++i) sum += real();
    return mean + deviation * sum;
}
