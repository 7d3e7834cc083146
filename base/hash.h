#pragma once
#include <cstdint>
#include <string_view>

// FNV-1a, 32 bits. Ports, weather and the day's exercise are seeded with it: it can never change.
constexpr uint32_t fnv1a(std::string_view text)
{
    uint32_t h = 2166136261;
    for (char c : text) h = (h ^ uint8_t(c)) * 16777619;
    return h;
}
