#include "base/text.h"
#include "base/sim_math.h"
#include <algorithm>
#include <charconv>
#include <fmt/format.h>

std::string fixed(double value, int decimals)
{
    std::string s = fmt::format("{:.{}f}", value, decimals);
    if (s[0] == '-' && s.find_first_not_of("-0.") == s.npos) s.erase(0, 1);
    return s;
}

std::string three_figures(double degrees)
{
    return fmt::format("{:03}", int(std::lround(SimMath::norm360(degrees))) % 360);
}

std::string bearing_text(double degrees)
{
    const long tenths = std::lround(SimMath::norm360(degrees) * 10) % 3600;
    return fmt::format("{:03}.{}", tenths / 10, tenths % 10);
}

std::string clock(double seconds)
{
    auto s = int64_t(std::clamp(seconds, 0.0, 1e12));
    if (s < 3600) return fmt::format("{:02}:{:02}", s / 60, s % 60);
    return fmt::format("{}:{:02}:{:02}", s / 3600, s / 60 % 60, s % 60);
}

std::string minutes(double seconds)
{
    auto s = int64_t(std::clamp(seconds, 0.0, 1e12));
    return fmt::format("{:02}:{:02}", s / 60, s % 60);
}

template <class T> static std::optional<T> parse(std::string_view text)
{
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

std::optional<double> parse_real(std::string_view text)
{
    auto value = parse<double>(text);
    if (value && !std::isfinite(*value)) return {};
    return value;
}

std::optional<int64_t> parse_whole(std::string_view text)
{
    return parse<int64_t>(text);
}

std::string_view trim(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n\v\f";
    size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::vector<std::string_view> split(std::string_view text, char at)
{
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(at)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

std::string upper(std::string_view text)
{
    std::string s(text);
    for (char& c : s)
        if (c >= 'a' && c <= 'z') c = char(c - 32);
    return s;
}

std::string lower(std::string_view text)
{
    std::string s(text);
    for (char& c : s)
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    return s;
}

// Length of the valid character at the front, 0 where there is none.
static size_t char_length(std::string_view t, char32_t& c)
{
    constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    if (t.empty()) return 0;
    auto lead = uint8_t(t[0]);
    size_t n = lead < 0x80 ? 1 : lead >> 5 == 6 ? 2 : lead >> 4 == 14 ? 3 : lead >> 3 == 30 ? 4 : 0;
    if (!n || n > t.size()) return 0;
    c = n == 1 ? lead : lead & (0x7f >> n);
    for (size_t i = 1; i < n; ++i) {
        if ((uint8_t(t[i]) & 0xc0) != 0x80) return 0;
        c = c << 6 | (uint8_t(t[i]) & 0x3f);
    }
    return c < least[n] || c > 0x10ffff || (c >= 0xd800 && c < 0xe000) ? 0 : n;
}

bool valid_utf8(std::string_view text)
{
    char32_t c;
    while (size_t n = char_length(text, c)) text.remove_prefix(n);
    return text.empty();
}

char32_t next_char(std::string_view& text)
{
    char32_t c = 0xfffd;
    size_t n = char_length(text, c);
    if (!n) c = 0xfffd, n = std::min<size_t>(1, text.size());
    text.remove_prefix(n);
    return c;
}

size_t char_count(std::string_view text)
{
    size_t n = 0;
    for (; !text.empty(); ++n) next_char(text);
    return n;
}

std::string_view first_chars(std::string_view text, size_t count)
{
    auto rest = text;
    while (count-- && !rest.empty()) next_char(rest);
    return text.substr(0, text.size() - rest.size());
}

void append_char(std::string& text, char32_t c)
{
    if (c > 0x10ffff || (c >= 0xd800 && c < 0xe000)) c = 0xfffd;
    if (c < 0x80) text += char(c);
    if (c >= 0x80) text += char(c < 0x800 ? 0xc0 | c >> 6 : c < 0x10000 ? 0xe0 | c >> 12 : 0xf0 | c >> 18);
    if (c >= 0x10000) text += char(0x80 | (c >> 12 & 0x3f));
    if (c >= 0x800) text += char(0x80 | (c >> 6 & 0x3f));
    if (c >= 0x80) text += char(0x80 | (c & 0x3f));
}
