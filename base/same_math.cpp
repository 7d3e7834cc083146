#include "base/same_math.h"
#include <cmath>

namespace Same {

constexpr double PI = 3.14159265358979323846;
constexpr double LN2 = 0.69314718055994530942;

// Taylor series, for |x| up to pi / 4
static double small_sin(double x)
{
    double q = x * x, sum = 0;
    for (int n = 17; n > 1; n -= 2) sum = (1 - sum) * q / (n * (n - 1));
    return x * (1 - sum);
}

static double small_cos(double x)
{
    double q = x * x, sum = 0;
    for (int n = 18; n > 0; n -= 2) sum = (1 - sum) * q / (n * (n - 1));
    return 1 - sum;
}

double sin(double radians)
{
    double quarters = std::floor(radians * (2 / PI) + 0.5);
    double x = radians - quarters * (PI / 2) - quarters * 6.123233995736766e-17;  // pi / 2 in two parts
    switch (int(quarters - 4 * std::floor(quarters / 4))) {
    case 0:
        return small_sin(x);
    case 1:
        return small_cos(x);
    case 2:
        return -small_sin(x);
    default:
        return -small_cos(x);
    }
}

double cos(double radians)
{
    return sin(radians + PI / 2);
}

// Halves the angle three times, then sums the series.
static double atan(double x)
{
    for (int i = 0; i < 3; ++i) x = x / (1 + std::sqrt(1 + x * x));
    double q = x * x, sum = 0;
    for (int n = 23; n > 0; n -= 2) sum = 1.0 / n - q * sum;
    return 8 * x * sum;
}

double atan2(double y, double x)
{
    if (x == 0 && y == 0) return 0;
    if (std::abs(y) > std::abs(x)) return (y > 0 ? PI / 2 : -PI / 2) - atan(x / y);
    return atan(y / x) + (x > 0 ? 0 : y < 0 ? -PI : PI);
}

double exp(double x)
{
    if (x < -745) return 0;
    if (x > 709.7) return HUGE_VAL;
    double twos = std::floor(x / LN2 + 0.5), rest = x - twos * LN2, sum = 1;
    for (int n = 16; n > 0; --n) sum = 1 + rest * sum / n;
    return std::ldexp(sum, int(twos));
}

double log(double x)
{
    if (x <= 0) return -HUGE_VAL;
    int twos;
    double m = std::frexp(x, &twos);
    if (m < 0.70710678118654752) m *= 2, --twos;
    double t = (m - 1) / (m + 1), q = t * t, sum = 0;
    for (int n = 27; n > 0; n -= 2) sum = 1.0 / n + q * sum;
    return 2 * t * sum + twos * LN2;
}

double pow(double x, double y)
{
    return exp(y * log(x));
}

}
