#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

// A colour as screens and the eye count it (sRGB), each channel 0..1, a = opacity.
// Tables, vertices, instances, materials and all of 2D use it.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    constexpr Color at(double opacity) const { return {r, g, b, float(opacity)}; }
    constexpr Color faded(double share) const { return {r, g, b, a * float(share)}; }
    constexpr Color lit(double f) const { return {up(r, f), up(g, f), up(b, f), a}; }  // toward white
    constexpr Color dark(double f) const { return {r * float(f), g * float(f), b * float(f), a}; }
    constexpr bool operator==(const Color&) const = default;

private:
    static constexpr float up(float c, double f) { return c + (1 - c) * float(f); }
};

constexpr Color WHITE{1, 1, 1}, BLACK{0, 0, 0}, CLEAR{0, 0, 0, 0};

// 0xEDBE72
constexpr Color hex(uint32_t rgb, double opacity = 1)
{
    return {(rgb >> 16 & 255) / 255.f, (rgb >> 8 & 255) / 255.f, (rgb & 255) / 255.f, float(opacity)};
}

constexpr Color mix(Color a, Color b, double t)
{
    float f = float(t);
    return {a.r + (b.r - a.r) * f, a.g + (b.g - a.g) * f, a.b + (b.b - a.b) * f, a.a + (b.a - a.a) * f};
}

constexpr Color operator*(Color a, Color b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

// Weights of Rec. 709, on the channels as they stand.
constexpr double luminance(Color c)
{
    return 0.2126 * c.r + 0.7152 * c.g + 0.0722 * c.b;
}

// Four bytes in memory order r, g, b, a: a pixel, or a vertex's colour.
constexpr uint32_t rgba8(Color c)
{
    auto byte = [](float v) { return uint32_t(std::clamp(v, 0.f, 1.f) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

// An amount of light; may exceed 1. Only lamps and inner sums of the sky count in it.
struct LinearColor {
    float r = 0, g = 0, b = 0;

    constexpr LinearColor operator*(float k) const { return {r * k, g * k, b * k}; }
};

inline LinearColor linear(Color c)
{
    auto f = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    return {f(c.r), f(c.g), f(c.b)};
}

inline Color srgb(LinearColor c)
{
    auto f = [](float v) { return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f; };
    return {f(c.r), f(c.g), f(c.b), 1};
}
