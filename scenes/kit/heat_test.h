#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// What the result of a heat test says. The settings keep it as a record of plain values in JSON.
std::string soak_text(std::string_view result);

// How a machine holds its frame rate while it warms up: every frame of a long run is counted, and each minute
// gets a row in a log.
class HeatTest {
public:
    std::filesystem::path log;
    bool on = false;
    double t = 0, length = 0;  // s, measured and planned
    bool logged = true;        // the log could be written so far

    explicit HeatTest(std::filesystem::path file = {})
        : log(std::move(file))
    {
    }

    struct Picture {
        double scale = 1;  // of the 3D picture
        int level = 0, steps_down = 0;
    };
    void start(double minutes, std::string info);
    bool complete() const { return t > 0 && t >= length - 1e-7; }
    bool feed(double ms, const Picture&);  // true: that was the last frame
    std::string finish(const Picture&);    // its result, also before its time

private:
    struct Row {
        double time = 0, worst = 0;  // s, ms
        int frames = 0;
        double fps() const { return frames / std::max(time, 0.001); }
    };
    void write(const std::string& line, bool first = false);
    int slowest(double share) const;

    std::string info;
    std::vector<uint32_t> counts;  // of frames, a millisecond each
    int frames = 0, over_50 = 0, over_100 = 0, rows = 0;
    double worst = 0, first_fps = 0;
    Row row;

    // When the frames of the last minute ended, the oldest first, and when the one before them did.
    std::vector<double> ends;
    size_t oldest = 0, held = 0;
    double before = 0;
};
