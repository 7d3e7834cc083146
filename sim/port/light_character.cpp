#include "sim/port/light_character.h"
#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

std::string_view next_word(std::string_view& text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    auto word = text.substr(0, text.find(' '));
    text.remove_prefix(word.size());
    return word;
}

// The whole text as a number, or 0.
template <class T> T number(std::string_view text)
{
    T n = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), n);
    return error == std::errc() && end == text.data() + text.size() ? n : 0;
}

double period_of(std::string_view text)
{
    double period = 0;
    for (auto word = next_word(text); !word.empty(); word = next_word(text))
        if (word.back() == 's')
            if (double p = number<double>(word.substr(0, word.size() - 1)); p > 0 && std::isfinite(p))
                period = p;
    return period;
}

}

LightCharacter::LightCharacter(std::string_view text)
{
    period = period_of(text);
    auto kind = next_word(text);
    auto rhythm = kind.substr(0, kind.find_first_of("(+"));
    int group = 1;
    if (auto open = kind.find('('), close = kind.find(')'); open < close && close != kind.npos)
        group = std::clamp(number<int>(kind.substr(open + 1, close - open - 1)), 1, 20);

    auto group_of = [&](double every, double flash) {
        for (int k = 0; k < group; k++) flashes.push_back({k * every, k * every + flash});
    };
    auto at_least = [&](double s) { period = std::max(period, s); };

    if (rhythm == "Q" || rhythm == "VQ") {
        double every = rhythm == "Q" ? 1.0 : 0.5;
        if (period == 0) period = every, group = 1;
        group_of(every, 0.35 * every);
        if (kind.find("+LFl") != kind.npos) flashes.push_back({group * every + 0.4, group * every + 2.4});
    } else if (rhythm == "Fl") {
        if (period == 0) period = 4;
        double flash = period >= 3 ? 0.5 : 0.35;
        group_of(flash + 1, flash);
    } else if (rhythm == "LFl") {
        at_least(6), flashes = {{0, 2}};
    } else if (rhythm == "Iso") {
        at_least(2), flashes = {{0, period / 2}};
    } else if (rhythm == "Oc") {
        at_least(4), flashes = {{0, 0.75 * period}};
    } else if (rhythm == "Mo") {
        at_least(6), flashes = {{0, 0.5}, {1, 2.5}};
    } else {
        period = 0;
    }
}

bool LightCharacter::on(double t) const
{
    if (period == 0) return true;
    double u = std::fmod(t, period);
    if (u < 0) u += period;
    return std::any_of(flashes.begin(), flashes.end(), [u](auto& f) { return u >= f[0] && u < f[1]; });
}

LightColour light_colour(std::string_view text)
{
    for (auto word = next_word(text); !word.empty(); word = next_word(text)) {
        if (word == "R") return LightColour::red;
        if (word == "G") return LightColour::green;
        if (word == "Y") return LightColour::yellow;
    }
    return LightColour::white;
}
