#include "base/log.h"
#include <cstdio>
#include <mutex>

namespace {

std::mutex lock;
std::function<void(LogLevel, std::string_view)> capture;

}

void log_line(LogLevel level, std::string_view text)
{
    std::lock_guard guard(lock);
    if (capture) return capture(level, text);
    fmt::print(stderr, "{}{}\n", level == LogLevel::warning ? "warning: " : "", text);
}

LogCapture::LogCapture(std::function<void(LogLevel, std::string_view)> to)
{
    std::lock_guard guard(lock);
    capture = std::move(to);
}

LogCapture::~LogCapture()
{
    std::lock_guard guard(lock);
    capture = nullptr;
}
