#pragma once
#include <string>
#include <string_view>
#include <vector>

// Spoken and typed words, the same in every locale. Bytes beyond ASCII pass through untouched.
void replace_all(std::string& text, std::string_view from, std::string_view to);
std::vector<std::string> split_words(std::string_view text);  // at blanks
std::string join(const std::vector<std::string>& words, std::string_view between);
bool is_digits(std::string_view word);  // 0 to 9 only, at least one

// "1 minute", "3 minutes"; `many` where an s won't do.
std::string plural(int n, std::string_view word, std::string_view many = "");
std::string title_case(std::string_view text);  // "Man Overboard"
std::string min_sec(double s);                  // "0:07", "75:03"; never negative
