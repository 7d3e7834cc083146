#pragma once
#include <fmt/format.h>
#include <functional>
#include <string_view>

// Lines for whoever runs the program, on stderr; any thread may write. What the trainee must know is shown to
// him instead.
enum class LogLevel { info, warning };

void log_line(LogLevel level, std::string_view text);

template <class... Args> void log_info(fmt::format_string<Args...> format, Args&&... args)
{
    log_line(LogLevel::info, fmt::format(format, std::forward<Args>(args)...));
}

template <class... Args> void log_warning(fmt::format_string<Args...> format, Args&&... args)
{
    log_line(LogLevel::warning, fmt::format(format, std::forward<Args>(args)...));
}

// Hands the lines to a test for as long as it lives.
class LogCapture {
public:
    explicit LogCapture(std::function<void(LogLevel, std::string_view)> to);
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;
};
