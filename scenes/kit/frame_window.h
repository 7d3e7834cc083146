#pragma once
#include <array>
#include <cstddef>
#include <string>
#include <string_view>

// How long the latest frames took.
class FrameWindow {
public:
    void record(double ms);
    size_t size() const { return count; }
    double mean() const;                 // ms
    double slowest(double share) const;  // ms, in which this share of them is done
    std::string summary(std::string_view place) const;

private:
    std::array<float, 240> held{};
    size_t count = 0, next = 0;
};
