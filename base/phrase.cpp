#include "base/phrase.h"
#include "base/text.h"
#include <algorithm>
#include <fmt/format.h>

// One pass into a new string: a long text full of matches stays linear.
void replace_all(std::string& text, std::string_view from, std::string_view to)
{
    std::string out;
    size_t done = 0;
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, done)) {
        out.append(text, done, at - done).append(to);
        done = at + from.size();
    }
    if (done) text = out.append(text, done);
}

std::vector<std::string> split_words(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    std::vector<std::string> words;
    size_t from = text.find_first_not_of(blanks);
    while (from != text.npos) {
        size_t to = std::min(text.find_first_of(blanks, from), text.size());
        words.emplace_back(text.substr(from, to - from));
        from = text.find_first_not_of(blanks, to);
    }
    return words;
}

std::string join(const std::vector<std::string>& words, std::string_view between)
{
    std::string out;
    for (const std::string& w : words) {
        if (&w != &words.front()) out += between;
        out += w;
    }
    return out;
}

bool is_digits(std::string_view word)
{
    return !word.empty() && std::ranges::all_of(word, [](char c) { return c >= '0' && c <= '9'; });
}

std::string plural(int n, std::string_view word, std::string_view many)
{
    if (n != 1 && !many.empty()) return fmt::format("{} {}", n, many);
    return fmt::format("{} {}{}", n, word, n == 1 ? "" : "s");
}

std::string title_case(std::string_view text)
{
    std::string out = lower(text);
    for (size_t i = 0; i < out.size(); i++)
        if ((i == 0 || out[i - 1] == ' ') && out[i] >= 'a' && out[i] <= 'z') out[i] -= 'a' - 'A';
    return out;
}

std::string min_sec(double s)
{
    int whole = int(std::max(s, 0.0));
    return fmt::format("{}:{:02}", whole / 60, whole % 60);
}
