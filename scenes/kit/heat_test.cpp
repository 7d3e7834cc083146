#include "scenes/kit/heat_test.h"
#include "base/key_file.h"
#include "base/local_time.h"
#include "base/log.h"
#include "base/names.h"
#include "base/sim_math.h"
#include <algorithm>
#include <cmath>
#include <fmt/chrono.h>
#include <fmt/format.h>
#include <fstream>
#include <utility>

using SimMath::rounded;

namespace {

using Result = KeyFile::Value;

constexpr size_t MOST_MS = 10000, MOST_ENDS = 16384;
constexpr double MINUTE = 60, ROUNDING = 1e-7;  // s

std::string now()
{
    return fmt::format("{:%Y-%m-%d %H:%M:%S}", local_time());
}

// The values of an older form, or of a file that somebody has written in.
struct Values {
    const Result& of;

    bool has(const char* name) const { return of.contains(name) && of[name].is_number(); }
    double real(const char* name, double otherwise = 0) const
    {
        return has(name) ? of[name].get<double>() : otherwise;
    }
    int64_t whole(const char* name, double otherwise = 0) const
    {
        return int64_t(std::clamp(real(name, otherwise), -1e15, 1e15));
    }
    std::string text(const char* name) const
    {
        return of.contains(name) && of[name].is_string() ? of[name].get<std::string>() : "";
    }
};

}

std::string soak_text(std::string_view result)
{
    const Result r = Result::parse(result, nullptr, false);
    if (!r.is_object() || r.empty()) return "No heat test has been run yet.";
    const Values v{r};
    const bool complete = !r.contains("complete") || r["complete"] != Result(false);
    std::string text = fmt::format("{} · {:.1f} min{} · FPS start {:.1f} → end {:.1f} · average frame {:.1f} "
                                   "ms · 3D scale at end {}% · adaptive level {} ({} steps down) · {}",
        v.text("date"), v.real("minutes"), complete ? "" : " (stopped early)", v.real("fps_start"),
        v.real("fps_end"), v.real("avg_ms"), v.whole("scale_end", 100), v.whole("level_end"),
        v.whole("steps_down"), v.text("info"));
    if (v.has("end_seconds")) text += fmt::format(" · End window {:.1f} s", v.real("end_seconds"));
    for (const char* name : {"frames", "p95_ms", "p99_ms", "peak_ms", "slow50", "slow100"})
        if (!v.has(name)) return text;
    if (v.whole("frames") <= 0) return text;
    return text
        + fmt::format(" · {} frames · P95 / P99 {} / {} ms · peak {:.1f} ms · over 50 / 100 ms {} / {}",
            v.whole("frames"), v.whole("p95_ms"), v.whole("p99_ms"), v.real("peak_ms"), v.whole("slow50"),
            v.whole("slow100"));
}

void HeatTest::start(double minutes, std::string text)
{
    *this = HeatTest(log);
    on = true, length = std::max(minutes, 0.05) * MINUTE, info = std::move(text);
    counts.assign(MOST_MS + 1, 0), ends.assign(MOST_ENDS, 0);
    write(fmt::format("{} soak test · {} · {}", Names::APP, now(), info), true);
    write("minute, avg FPS, avg frame ms, worst frame ms, 3D scale %, adaptive level");
}

// On a full disk the test goes on without its log.
void HeatTest::write(const std::string& line, bool first)
{
    std::ofstream file(log, first ? std::ios::trunc : std::ios::app);
    file << line << '\n' << std::flush;
    if (!file && std::exchange(logged, false)) log_warning("The heat test's log could not be written");
}

bool HeatTest::feed(double ms, const Picture& p)
{
    if (!on || !std::isfinite(ms) || ms <= 0) return false;
    ++counts[size_t(std::min(std::round(ms), double(MOST_MS)))], ++frames;
    worst = std::max(worst, ms), over_50 += ms > 50, over_100 += ms > 100;
    t += ms / 1000;

    while (held && (held == ends.size() || ends[oldest] <= t - MINUTE + ROUNDING))
        before = ends[oldest], oldest = (oldest + 1) % ends.size(), --held;
    ends[(oldest + held++) % ends.size()] = t;

    row.time += ms / 1000, row.worst = std::max(row.worst, ms), ++row.frames;
    if (t >= (rows + 1) * std::min(MINUTE, length / 3) - ROUNDING) {  // a short one has three rows, too
        if (++rows == 1) first_fps = row.fps();
        write(fmt::format("{}, {:.1f}, {:.2f}, {:.1f}, {:.0f}, {}", rows, row.fps(),
            1000 / std::max(row.fps(), 0.01), row.worst, 100 * p.scale, p.level));
        row = {};
    }
    return complete();
}

int HeatTest::slowest(double share) const
{
    auto left = int64_t(std::ceil(frames * share));
    size_t ms = 0;
    while (ms < MOST_MS && (left -= counts[ms]) > 0) ++ms;
    return int(ms);
}

std::string HeatTest::finish(const Picture& p)
{
    on = false;
    const double end = std::min(MINUTE, t - before);
    const std::string result = Result{{"date", now()}, {"minutes", rounded(t / MINUTE, 1)},
        {"fps_start", rounded(rows ? first_fps : frames / std::max(t, 0.001), 1)},
        {"fps_end", rounded(double(held) / std::max(end, 0.001), 1)}, {"end_seconds", rounded(end, 2)},
        {"avg_ms", rounded(1000 * t / std::max(frames, 1), 2)}, {"frames", frames}, {"p95_ms", slowest(0.95)},
        {"p99_ms", slowest(0.99)}, {"slow50", over_50}, {"slow100", over_100}, {"peak_ms", rounded(worst, 1)},
        {"scale_end", int(std::round(100 * p.scale))}, {"level_end", p.level}, {"steps_down", p.steps_down},
        {"info", info},
        {"complete", complete()}}.dump();
    write("RESULT: " + soak_text(result));
    return result;
}
