#include "sim/speech/doubts.h"
#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <set>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;

namespace {

bool within(double conf, double least, double most = 1)
{
    return conf >= least && conf <= most;
}

bool mentions(const std::string& text, std::string_view word)
{
    return (" " + text + " ").find(" " + std::string(word) + " ") != std::string::npos;
}

bool steers_digits(const std::string& text)
{
    return text.starts_with("steer ") && complete_phrase(text);
}

bool all_steps(const Utterance& u, auto fits)
{
    return std::ranges::all_of(u.trace, [&](auto& s) { return fits(s.text); });
}

const std::string& last_step(const Utterance& u)
{
    static const std::string none;
    return u.trace.empty() ? none : u.trace.back().text;
}

}

bool Doubts::centre_review(const Utterance& u, const Heard& h)
{
    return u.no_doubt() && within(h.conf, 0.6) && is_mid_form(lower(trim(h.text)))
        && is_mid_form(last_step(u)) && all_steps(u, [](auto& s) {
               return is_mid_form(s) || among(std::array{"", "mid", "amid", "the", "please", "wheel"}, s);
           });
}

bool Doubts::review_final(const Utterance& u, const Heard& h)
{
    const std::string text = lower(trim(h.text));
    if (!u.no_doubt() || !within(h.conf, 0.5) || u.trace.empty()) return false;
    if (is_mid_form(text) && u.clean_mid(text) && last_step(u) == text
        && all_steps(u, [&](auto& s) { return s == text || !is_mid_form(s); }))
        return true;

    if (h.conf < (text == "ease to fifteen" ? 0.86 : 0.65) || !is_phrase(text, GROWN)) return false;
    std::string before;
    for (const Utterance::Step& s : u.trace) {
        if (s.text.empty()) continue;
        if (!word_prefix(s.text, text) || (!before.empty() && !word_prefix(before, s.text))) return false;
        before = s.text;
    }
    const std::string but_one = text.substr(0, text.rfind(' '));
    return before == text || (h.conf >= 0.76 && before == but_one);
}

bool Doubts::manual_phrase(const Utterance& u, const Heard& h)
{
    const std::string text = lower(trim(h.text));
    const size_t steps = u.trace.size();
    if (!within(h.conf, 0.44)) return false;
    if (text == "port five" && h.conf >= 0.55 && steps == 3
        && among(std::array{"oh", "four"}, u.trace[0].text) && u.trace[1].text == "port"
        && u.trace[2].text == text)
        return true;
    if (!u.consistent(text)) return false;
    if (h.conf >= 0.5 && steps >= 2 && is_phrase(text, SELDOM)) return true;
    if (!complete_phrase(text)) return false;
    if (text.starts_with("ease ")) return true;
    if (text.starts_with("steer ") && h.conf < 0.65 && steps == 4) return true;
    return steps == 1 || steps == 3 || split_words(u.trace[0].text).size() == 2;
}

bool Doubts::check_option(const Utterance& u, const Heard& h)
{
    const std::string text = lower(trim(h.text));
    if (u.overflow || !(h.conf >= 0.65 && h.conf < 0.86) || u.trace.size() < 2 || last_step(u) != text
        || !u.grows())
        return false;
    return steers_digits(text) || is_phrase(text, NEARLY);
}

bool Doubts::settled_option(const Utterance& u, const Heard& h)
{
    const std::string text = lower(trim(h.text));
    if (!u.embedded || !u.no_doubt() || last_step(u) != text || text.empty() || !within(h.conf, 0.5))
        return false;
    if (u.consistent(text)) {
        if (is_phrase(text, SETTLED) && h.conf >= 0.6) return true;
        if (text == "port ten" && h.conf >= 0.7) return true;
        if (among(FIVES, text) || (steers_digits(text) && u.trace.size() >= 3)) return true;
    }
    // "four", "port", "port ten": the first word of PORT, taken for a number
    return text.starts_with("port ") && is_phrase(text, EXPECTED) && h.conf >= 0.8 && u.trace.size() >= 3
        && among(std::array{"four", "oh"}, u.trace[0].text) && u.trace[1].text == "port"
        && std::all_of(
            u.trace.begin() + 1, u.trace.end(), [&](auto& s) { return word_prefix(s.text, text); });
}

std::optional<HelmOrder> Doubts::duplicate_course(const Utterance& u, const Heard& h)
{
    const std::string text = lower(trim(h.text));
    const std::vector<std::string> w = split_words(text);
    if (!within(h.conf, 0.86) || u.trace.size() < 3 || !u.consistent(text) || w.size() != 5
        || w[0] != "steer")
        return {};
    if (!std::all_of(w.begin() + 1, w.end(), [](auto& x) { return among(UNITS, x); })) return {};
    std::set<std::string> courses;
    for (size_t i = 2; i < w.size(); ++i) {
        if (w[i] != w[i - 1]) continue;
        std::vector<std::string> rest(w.begin() + 1, w.end());
        rest.erase(rest.begin() + i - 1);
        courses.insert(VoiceGrammar::number_of(rest));
    }
    if (courses.size() != 1 || std::stoi(*courses.begin()) > 359) return {};
    return HelmOrder{.kind = Kind::steer, .course = std::stoi(*courses.begin())};
}

namespace {

// "starboard one" that becomes "starboard ten"
bool angle_expands(const Utterance& u, const Heard& h, const std::string& side, const std::string& from,
    const std::vector<std::string>& w)
{
    if (w.size() < 2 || w[0] != side || u.trace.empty() || !u.embedded || h.conf < 0.86) return false;
    if (u.trace.front().text != side || u.trace.back().text != join(w, " ")) return false;
    const std::string angle = join({w.begin() + 1, w.end()}, " ");
    if (from == "one") return angle == "ten" || angle == "fifteen";
    return (from == "three" && angle == "thirty") || (from == "two" && angle == "twenty five");
}

bool digit_or_oh(std::string_view word)
{
    return among(UNITS, word) || word == "oh";
}

// A digit heard before STEER: fine only when the course then grew digit by digit.
bool steer_unstable(const Utterance& u, const std::vector<std::string>& w, SpeechReading& reading)
{
    const std::string& lead = u.trace[0].text;
    if (w[0] != "steer" || !digit_or_oh(lead)) return false;
    reading.verify_digits = true;
    const size_t steps = u.trace.size();
    if (w.size() != 4 || (steps != 4 && steps != 5)) return true;
    if (steps == 4 && (lead != w[1] || lead == w[2])) return true;
    if (steps == 5 && u.trace[1].text != "steer") return true;
    for (size_t n = 1; n <= 3; ++n)
        if (u.trace[steps - 4 + n].text != join({w.begin(), w.begin() + long(n) + 1}, " ")) return true;
    reading.recovered_prefix = steps == 4;
    return false;
}

bool engine_unstable(
    const Utterance& u, const Heard& h, const std::vector<std::string>& w, const std::string& step)
{
    if (w[0] == "dead" && among(UNITS, u.trace[0].text)) return true;
    if (step != "oh") return false;
    const std::string text = join(w, " ");
    const bool speed = w.size() == 2 && among(WAYS, w[1]) && is_phrase(text, STANDARD);
    if (!u.embedded || h.conf < 0.86 || !speed) return true;
    auto is = [&](std::vector<std::string> steps) {
        return std::ranges::equal(u.trace, steps, {}, &Utterance::Step::text);
    };
    return !is({"oh", w[0], text}) && !(w[1] == "astern" && is({"oh", text}));
}

bool wheel_unstable(
    const Utterance& u, const HelmOrder& order, const std::string& text, const std::string& step)
{
    const bool twice = std::ranges::count(u.trace, "oh", &Utterance::Step::text) > 1;
    if (u.trace[0].text == "oh" && twice) return true;
    if (mentions(step, "speed")) return true;
    for (auto [words, use] : ORDERS)
        if ((words.ends_with(" ahead") || words.ends_with(" astern")) && step.ends_with(words)) return true;
    return step == "hard" && !mentions(text, "hard") && std::abs(order.degrees) < 35;
}

}

bool Doubts::unstable(const Utterance& u, const Heard& h, Kind kind, SpeechReading& reading)
{
    const std::string text = lower(trim(h.text));
    const std::vector<std::string> w = split_words(text);
    const bool wheel = kind == Kind::wheel, steer = kind == Kind::steer;
    if (w.empty() || u.overflow) return true;
    if (kind == Kind::engine && text.starts_with("the engine ")) return true;
    if (wheel && (w[0] == "helm" || w[0] == "rudder")) return true;
    if (u.trace.empty()) return false;
    if (last_step(u) != text && word_prefix(text, last_step(u))) return true;
    if (!all_steps(u, [](auto& s) { return s.find("[unk]") == s.npos; })) return true;

    const std::string& lead = u.trace[0].text;
    if (steer && steer_unstable(u, w, reading)) return true;
    if (wheel && among(SIDES, w[0])
        && (lead == "to port" || lead == "to starboard" || (lead == "four" && w[0] == "starboard")))
        return true;

    const HelmOrder order = VoiceGrammar::order_of(text).value_or(HelmOrder{});
    bool number_switched = false;
    for (const Utterance::Step& s : u.trace) {
        const std::vector<std::string> x = split_words(s.text);
        if (x.empty()) continue;
        if (kind == Kind::engine && engine_unstable(u, h, w, s.text)) return true;
        if (wheel && wheel_unstable(u, order, text, s.text)) return true;
        if (kind == Kind::ease && among(UNITS, x[0]) && x[0] != "two"
            && !(s.text == "eight" && &s == &u.trace[0] && complete_phrase(text) && last_step(u) == text))
            return true;
        if (wheel && among(SIDES, x[0])) {
            const bool bird
                = !u.embedded && x[0] == "starboard" && order.degrees > 0 && text.starts_with("star bird ");
            if (!mentions(text, x[0]) && !bird) return true;
            if (x.size() > 1 && among(UNITS, x[1]) && !mentions(text, x[1])
                && !angle_expands(u, h, x[0], x[1], w))
                number_switched = true;
            const bool tens = x.size() == 2 && (x[1] == "twenty" || x[1] == "thirty");
            if (tens && text == s.text + " five") number_switched = false;
        }
        if (!steer || x[0] != "steer") continue;
        for (size_t i = 1; i < std::min<size_t>(x.size(), 4); ++i) {
            const bool other = among(UNITS, x[i]) && (i >= w.size() || x[i] != w[i]);
            if (other || among(std::array{"please", "degrees", "degree"}, x[i])) reading.digit_change = true;
        }
    }
    return number_switched || reading.digit_change;
}
