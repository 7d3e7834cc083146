#include "scenes/kit/mobile_session.h"
#include "base/key_file.h"
#include "base/log.h"
#include "base/names.h"
#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

constexpr double MIB = 1 << 20;
constexpr double LITTLE_MEMORY = 3.8e9 / MIB, LITTLE_FREE = 4.6e8 / MIB;

MobileSession::MobileSession(std::filesystem::path file)
    : path(std::move(file))
{
}

void MobileSession::start(bool weak_gpu, const SystemFacts& facts, glm::ivec2 window)
{
    enabled = true;
    start_size = window;
    auto below = [](std::optional<double> mb, double floor) { return mb && *mb > 0 && *mb < floor; };
    weak = weak_gpu || below(facts.memory, LITTLE_MEMORY);
    low_free = below(facts.memory_free, LITTLE_FREE);
    read();
    write();
}

// The id of an exercise, and nothing else that may have got into the file.
static bool names_exercise(std::string_view text)
{
    auto fits = [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
    };
    return !text.empty() && text.size() <= 80 && !(text[0] >= '0' && text[0] <= '9')
        && std::ranges::all_of(text, fits);
}

void MobileSession::read()
{
    KeyFile file;
    file.load(path);
    if (!file.find("session", "active")) return;
    auto flag = [&](std::string_view key) { return file.get<bool>("session", key).value_or(false); };
    previous = {.interrupted = flag("active")};
    if (auto id = file.get<std::string>("session", "scenario"); id && names_exercise(*id))
        previous->exercise = *id;
    const int64_t before = file.get<int64_t>("session", "streak").value_or(0);
    streak = previous->interrupted ? int(std::clamp<int64_t>(before, 0, 1)) + 1 : 0;
    safe = flag("safe") || streak >= 2;
    manual = flag("manual"), told = flag("told");
}

void MobileSession::write()
{
    if (!enabled) return;
    const bool active = !suspended;
    KeyFile file;
    file.set("session", "active", active);
    file.set("session", "scenario", exercise.empty() && previous ? previous->exercise : exercise);
    file.set("session", "streak", active ? streak : 0);
    file.set("session", "safe", safe);
    file.set("session", "manual", manual);
    file.set("session", "told", told);
    writable = commit_local(file, path);
    if (!writable) log_warning("Unable to store local session state");
}

// Whoever has set them himself since an older look keeps them.
bool MobileSession::first_look(ShellSettings& saved)
{
    if (!enabled || told) return false;
    if (saved.gpu_checked && saved.quality != GraphicsLevel::low) manual = true;
    saved.gpu_checked = true;
    saved.gpu_note |= weak && !manual;
    told = true;
    write();
    return true;
}

void MobileSession::track(std::string_view id)
{
    if (!enabled || exercise == id) return;
    exercise = id;
    write();
}

void MobileSession::background(bool on)
{
    if (!enabled || suspended == on) return;
    suspended = on;
    if (on) streak = 0;
    write();
}

void MobileSession::low_memory()
{
    if (!enabled) return;
    ++warnings;
    pressure = true;
}

void MobileSession::restore()
{
    safe = false, manual = true, streak = 0;
    write();
}

void MobileSession::closed()
{
    background(true);
    enabled = false;
}

const ShellSettings& MobileSession::effective(const ShellSettings& saved) const
{
    if (!overriding()) return saved;
    light.quality = GraphicsLevel::low, light.fps_limit = 30, light.adaptive = true;
    light.battery_saver = safe || pressure || saved.battery_saver;
    return light;
}

std::string_view MobileSession::reason() const
{
    if (!overriding()) return "";
    if (pressure) return "Low memory. LOW and Battery saver are active until the app restarts.";
    if (safe)
        return "Safe Mode after two interrupted sessions: LOW, Battery saver and lighter effects. To leave: "
               "Settings › Display › Restore Graphics.";
    return "LOW and 30 FPS selected for this device. Your own settings are kept — tap Restore Graphics to "
           "use them.";
}

std::string MobileSession::report(const SupportFacts& f) const
{
    constexpr auto UNKNOWN = "unavailable";
    auto said = [](const std::string& text) { return text.empty() ? UNKNOWN : text.c_str(); };
    auto mib = [](std::optional<double> mb) {
        return mb && *mb > 0 ? fmt::format("{:.1f} MiB", *mb) : std::string(UNKNOWN);
    };
    auto size = [](glm::ivec2 s) { return fmt::format("({}, {})", s.x, s.y); };
    auto named = [](const std::string& id) { return id.empty() ? "none" : id.c_str(); };
    const std::string last = previous ? previous->exercise : "";
    const SystemFacts& s = f.system;
    const std::string lines[] = {
        fmt::format("{} {}", Names::APP, f.version),
        fmt::format("Model: {} | OS: {}", said(s.model), said(s.system)),
        fmt::format(
            "GPU: {} | Renderer: {} ({})", said(s.adapter), f.es ? "OpenGL ES" : "OpenGL", said(s.driver)),
        fmt::format("Start window: {} | Current: {}", size(start_size), size(f.window)),
        fmt::format("Graphics (bridge target): {}", f.graphics),
        fmt::format("Current viewport 3D scale ({}): {:.3f} | Battery saver: {} | Adaptive: {}", f.screen,
            f.scale, f.battery_saver, f.adaptive),
        fmt::format(
            "Safe Mode: {} | Weak device: {} | Memory pressure: {} | Warnings: {} | Low free at start: {}",
            safe, weak, pressure, warnings, low_free),
        f.bridge_frames,
        f.menu_frames,
        fmt::format("RAM total: {} | Available: {}", mib(s.memory), mib(s.memory_free)),
        fmt::format("Engine static: {} | Peak: {} | Video: {}", mib(s.memory_used), mib(s.memory_peak),
            mib(s.video_memory)),
        fmt::format("Last scenario: {}", named(exercise.empty() ? last : exercise)),
        fmt::format("Previous scenario: {}", named(last)),
        fmt::format("Previous session unclean: {} | Session file writable: {}",
            !previous                   ? "unknown"
                : previous->interrupted ? "yes"
                                        : "no",
            writable),
        "An interrupted session does not establish the cause of an exit.",
    };
    return fmt::format("{}", fmt::join(lines, "\n"));
}
