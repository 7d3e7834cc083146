/*
 * Keeps the record of one utterance as its partial words come in, and judges how far the last
 * words can be trusted. hear() takes the whole text each time, notes a step when it changed, and
 * hands the grammar's order to track(); pass() lets unchanged words age until they settle. The
 * queries read that trace and the doubt flags, which are set here but not taken back, so one
 * object serves one utterance.
 */
#include "sim/speech/utterance.h"
#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;

namespace {

std::string plain(std::string_view text)
{
    return lower(trim(text));
}

// The words without hyphens and marks
std::vector<std::string> bare_words(std::string text)
{
    replace_all(text, "\u2019", "'");
    std::ranges::replace_if(
        text, [](char c) { return std::string_view("-,.!?:;").find(c) != std::string_view::npos; }, ' ');
    return split_words(text);
}

// The order's words, for "starboard twenty" that becomes "starboard twenty-five"
std::string words_of(const HelmOrder& order)
{
    std::string text = lower(order_text(order));
    // A full stop left at the end would keep the shorter order from being the beginning of the
    // longer one.
    if (text.ends_with('.')) text.pop_back();
    return text;
}

// "thirty" and "thirty five" sound as one, but the parser has a rule of its own for them.
bool thirty_grew(const HelmOrder& from, const HelmOrder& to, std::string_view words)
{
    const std::string text = VoiceGrammar::clean(words);
    // The product is positive only on the same side: -30 and -35 give 1050, but -30 and 35 a
    // negative number.
    return (text == "port 35" || text == "starboard 35") && from.kind == Kind::wheel && to.kind == Kind::wheel
        && std::abs(from.degrees) == 30 && std::abs(to.degrees) == 35 && from.degrees * to.degrees > 0;
}

}

bool word_prefix(std::string_view a, std::string_view b)
{
    // "port" leads to "port ten" but not to "portside"; an empty text leads only to another empty
    // one.
    return b.starts_with(a) && (a.size() == b.size() || b[a.size()] == ' ');
}

bool is_mid_form(std::string_view text)
{
    return is_phrase(text, MIDSHIPS);
}

bool complete_phrase(std::string_view text)
{
    if (is_phrase(text, COMPLETE)) return true;
    if (text.starts_with("steer ")) text.remove_prefix(6);
    const std::vector<std::string> w = split_words(text);
    // Three figures alone are not enough: the grammar must read them as a course too.
    const auto order = VoiceGrammar::order_of(text);
    return w.size() == 3 && std::ranges::all_of(w, [](auto& x) { return among(UNITS, x); }) && order
        && order->kind == Kind::steer;
}

void Utterance::hear(std::string_view words, double now)
{
    // Compared as written, so even a change of capitals restarts the wait.
    if (words != partial) word_age = 0, settled.clear();
    partial = words;
    std::string text = plain(words);
    if (trace.empty() || trace.back().text != text) {
        if (char_count(text) > LONGEST || trace.size() >= MOST_STEPS)
            overflow = true;
        else
            trace.push_back({text, now});
    }
    if (text.empty()) return;
    received_words = true;
    for (const std::string& word : bare_words(text))
        if (among(REFUSALS, word) || among(NO_ORDER, word)) contradiction = true;
    if (auto o = VoiceGrammar::order_of(text)) track(*o, text);
}

// Another order than the one before is no growth.
void Utterance::track(const HelmOrder& o, std::string_view words)
{
    if (order && *order != o) {
        const std::string before = words_of(*order), now = words_of(o);
        const bool grew = now.starts_with(before + "-") || now.starts_with(before + " ");
        if (!grew && !thirty_grew(*order, o, words)) contradiction = true;
    }
    order = o;
}

void Utterance::pass(double dt)
{
    if (partial.empty()) return;
    word_age += dt;
    if (word_age >= SETTLES && no_doubt()) settled = partial;
}

bool Utterance::grows() const
{
    // An empty step or a replaced word breaks the growth, as in "port five" and then "port nine".
    // An empty trace passes; consistent() rules it out.
    for (size_t i = 0; i < trace.size(); ++i)
        if (trace[i].text.empty() || (i && !word_prefix(trace[i - 1].text, trace[i].text))) return false;
    return true;
}

bool Utterance::consistent(std::string_view text) const
{
    return no_doubt() && !trace.empty() && trace.back().text == plain(text) && grows();
}

bool Utterance::clean_mid(std::string_view words) const
{
    const std::string text = plain(words);
    if (!no_doubt() || !is_mid_form(text)) return false;
    const bool wheel = text == "wheel amidships";
    // Looser than grows(): "mid" may become "midships" though no whole word was added.
    return std::ranges::all_of(trace, [&](const Step& s) {
        return is_mid_form(s.text) || among(std::array{"", "mid", "amid", "wheel"}, s.text)
            || (wheel && among(std::array{"wheel to", "wheel oh", "wheel a"}, s.text));
    });
}

std::optional<HelmOrder> Utterance::touch_wheel() const
{
    const std::vector<std::string> w = split_words(plain(partial));
    if (w.size() != 2 || !among(SIDES, w[0]) || !among(std::array{"five", "ten", "twenty", "thirty"}, w[1]))
        return {};
    // The side may have come first, "port" and then "port ten", or both words at once; a third
    // step is too many.
    if (!alternatives.empty() || trace.size() > 2 || !consistent(partial)) return {};
    if (trace.size() == 2 && trace[0].text != w[0]) return {};
    return VoiceGrammar::order_of(partial);
}
