#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Text for screens and files. Nothing here depends on the locale.

// Rounded to so many decimals; never "-0".
std::string fixed(double value, int decimals = 0);

// A direction as a navigator writes it: "005", and "000" for 359.7.
std::string three_figures(double degrees);
std::string bearing_text(double degrees);  // to a tenth: "005.3", and "000.0" for 359.96

// "01:15" under an hour, "1:02:05" from then on; parts of a second are cut off.
std::string clock(double seconds);

// The same without hours: "75:30".
std::string minutes(double seconds);

// The whole text must be one finite number.
std::optional<double> parse_real(std::string_view text);
std::optional<int64_t> parse_whole(std::string_view text);

std::string_view trim(std::string_view text);
std::vector<std::string_view> split(std::string_view text, char at);

// Letters A to Z only.
std::string upper(std::string_view text);
std::string lower(std::string_view text);

// UTF-8. Overlong forms, surrogates and what lies above 10FFFF are invalid.
bool valid_utf8(std::string_view text);
// Takes the next character off the front of `text`; U+FFFD for an invalid byte.
char32_t next_char(std::string_view& text);
size_t char_count(std::string_view text);
std::string_view first_chars(std::string_view text, size_t count);
void append_char(std::string& text, char32_t c);
