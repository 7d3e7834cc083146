#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/judge.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;
using VoiceGrammar::order_of;

namespace {

using Found = std::optional<HelmOrder>;

// What `text` orders, if it is an order of that kind
Found order_as(Kind kind, const std::string& text)
{
    const Found order = order_of(text);
    return order && order->kind == kind ? order : Found{};
}

// "four ten" is how "port ten" sounds.
bool four_for_port(
    const std::string& first, const std::string& second, std::initializer_list<std::string_view> angles)
{
    return std::ranges::any_of(angles, [&](std::string_view angle) {
        return first == "four " + std::string(angle) && second == "port " + std::string(angle);
    });
}

bool every_step(const Utterance& u, const std::string& or_this, std::initializer_list<std::string_view> of)
{
    return std::ranges::all_of(u.trace, [&](auto& s) { return s.text == or_this || among(of, s.text); });
}

// Readings of which the display has shown nothing else
Found without_growth(const Utterance& u, const std::string& first, const std::string& second)
{
    const bool shown = u.trace.back().text == first;
    if (!u.order && four_for_port(first, second, {"ten", "twenty"}) && shown
        && every_step(u, first, {"four", "four two"}))
        return order_of(second);
    if (!u.order && among(SIDES, first) && u.trace.size() == 1 && shown)
        for (std::string_view angle : {" five", " ten", " twenty"})
            if (second == first + std::string(angle)) return order_of(second);
    if ((first == "ease to five" || first == "ease to ten") && second == "easy" + first.substr(4) && shown
        && u.order == order_of(first)
        && every_step(u, first, {"", "eight", "zero", "engine", "ease", "ease to"}))
        return u.order;
    return {};
}

// "steer one five" and "steer one two five": a middle digit was lost.
Found middle_digit(std::string first, std::string second, double conf)
{
    const Found order = order_as(Kind::steer, second);
    if (!order || !complete_phrase(second) || first.starts_with("steer ") != second.starts_with("steer ")
        || conf < 0.78)
        return {};
    if (first.starts_with("steer ")) first.erase(0, 6), second.erase(0, 6);
    const std::vector<std::string> a = split_words(first), b = split_words(second);
    const bool restored = a.size() == 2 && b.size() == 3 && a[0] == b[0] && a[1] == b[2] && !among(a, b[1]);
    return restored ? order : Found{};
}

}

std::optional<HelmOrder> crosscheck(
    const Utterance& u, const std::string& first_words, const Heard& second_words)
{
    const std::string first = lower(trim(first_words)), second = lower(trim(second_words.text));
    const double conf = second_words.conf;
    if (!u.embedded || !u.no_doubt() || !(conf >= 0.65 && conf <= 1) || u.trace.empty()
        || !u.alternatives.empty())
        return {};
    if (first.empty() || first.size() > 65 || second.size() > 70) return {};

    if (first == second) return conf >= 0.9 && first == lower(trim(u.partial)) ? u.touch_wheel() : Found{};
    if (conf >= 0.9)
        if (Found order = without_growth(u, first, second)) return order;

    const Found order = order_of(second);
    const bool grew = std::ranges::all_of(u.trace,
        [&](auto& s) { return s.text.empty() || word_prefix(s.text, first) || word_prefix(s.text, second); });
    if (!grew || !order) return {};
    if (first == second + " " + second)
        return conf >= 0.9 && order->kind == Kind::steer && split_words(second).size() == 3
                && complete_phrase(second) && u.order == order
                && std::ranges::count(u.trace, second, &Utterance::Step::text)
            ? order
            : Found{};
    if (u.order) return {};

    if (among(std::array{"two", "ease", "ease to"}, first)) {
        if (conf >= 0.9 && (second == "easy to five" || second == "easy to ten"))
            return order_of("ease" + second.substr(4));
        const bool eased = among(std::array{"ease to five", "ease to ten", "ease to twenty"}, second);
        return eased && (first != "two" || conf >= 0.9) ? order_as(Kind::ease, second) : Found{};
    }
    if (among(std::array{"mid", "amid", "ships"}, first))
        return is_mid_form(second) && conf >= 0.8 ? order_as(Kind::midships, second) : Found{};
    if (four_for_port(first, second, {"five", "ten", "twenty", "thirty"}))
        return conf >= 0.75 ? order_as(Kind::wheel, second) : Found{};
    return middle_digit(first, second, conf);
}
