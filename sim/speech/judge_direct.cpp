#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/judge.h"
#include "sim/speech/recogniser.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <utility>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;
using Why = SpeechReading::Why;

namespace {

// A noise before the order is often read as one of these.
constexpr std::string_view NOISE_LEAD[]
    = {"one", "oh", "the", "hard", "half", "mid", "seven", "two", "three", "eight", "nine", "six", "zero"};

// Words that begin alike, so that one may flash up on the way to the other
constexpr std::string_view SOUND_T[] = {"two", "ten", "twenty", "thirty", "three", "twelve", "thirteen"};
constexpr std::string_view SOUND_F[] = {"four", "five", "fifteen", "fifty", "forty"};

constexpr double APPLY_CONF = 0.2;  // below it nothing is offered
constexpr double FAST_CONF = 0.35;
constexpr double STOOD = 0.35;  // s; what stood for less is a flash

enum class Verdict { exec, apply, again };

// Why an order is only offered
enum class Doubt {
    none,
    low,
    clipped,
    lead,
    opposite,
    extra,
    changed,
    veto,
    too_long,
    hard,
    fifteen,
    bare,
    side,
    dropped,
    prefix,
    digit
};
constexpr Words<Doubt> DOUBT{{
    "",
    "heard, but not clearly enough",
    "a sound just before the order (a clipped word?)",
    "a sound just before the order",
    "the other side or direction was heard on the way",
    "extra words with the order",
    "the order changed while you spoke",
    "a NO / CANCEL word was heard",
    "too long — say one order",
    "hard over needs a very clear reading",
    "FIFTEEN and FIFTY sound alike",
    "course figures without STEER",
    "PORT may have been FOUR",
    "words were dropped at the end",
    "a side named after other words",
    "OH between figures — say ZERO",
}};

// These stay offers even when he wants to be taken at his first word.
bool serious(Doubt d)
{
    return d == Doubt::veto || d == Doubt::opposite || d == Doubt::side || d == Doubt::too_long
        || d == Doubt::dropped;
}

bool refuses(std::string_view text)
{
    return std::ranges::any_of(split_words(text), [](auto& w) { return among(REFUSALS, w); });
}

bool same_onset(std::string_view a, std::string_view b)
{
    return a == b || (among(SOUND_T, a) && among(SOUND_T, b)) || (among(SOUND_F, a) && among(SOUND_F, b));
}

// "four ten" is port ten misheard, or the other way round.
std::string four_as_port(const std::string& text)
{
    if (!text.starts_with("four")) return text;
    const std::string port = "port" + text.substr(4);
    return port == "port" || is_phrase(port, EXPECTED) ? port : text;
}

struct Judgement {
    const Utterance& u;
    double conf, now;
    std::string text;            // lower case
    std::vector<std::string> w;  // its words
    std::optional<HelmOrder> order = VoiceGrammar::order_of(text);
    Verdict verdict = Verdict::exec;
    Doubt doubt = Doubt::none;
    Why why = Why::none;  // of a refusal
    bool junk_first = false;

    bool is(Kind kind) const { return order->kind == kind; }
    double angle() const { return is(Kind::wheel) || is(Kind::ease) ? std::abs(order->degrees) : 0; }

    void offer(Doubt d) { verdict = Verdict::apply, doubt = d; }
    void refuse(Why r) { verdict = Verdict::again, why = r; }

    void find_order();
    void check_form();
    void walk();
    void step(size_t i, const std::string& heard, bool grown_before, bool flash);
    void step_wheel(const std::string& heard, bool changed, bool flash, double stood);
    double stood(size_t i) const;
    std::string_view opposite() const;
    void weigh();
    void relax();
};

void Judgement::find_order()
{
    if (refuses(text)) return refuse(Why::conflict);
    if (order) return;
    if (const std::string port = four_as_port(text); port != text && port != "port") {
        text = port;
        order = VoiceGrammar::order_of(text);
        return offer(Doubt::side);
    }
    if (w.size() >= 3 && among(NOISE_LEAD, w[0])) {
        const std::string rest = text.substr(w[0].size() + 1);
        order = VoiceGrammar::order_of(standard_form(rest) ? rest : "");
        if (order) return offer(Doubt::extra);
    }
    refuse(Why::unknown);
}

void Judgement::check_form()
{
    if (verdict == Verdict::exec && !standard_form(text)) offer(Doubt::extra);
    if (is(Kind::engine) && order->engine == Telegraph::NAV && text != "nav full"
        && text != "navigation full")
        return refuse(Why::speed);
    if (!is(Kind::steer)) return;
    if (!VoiceGrammar::clean(text).starts_with("steer ")) {
        const bool grew = std::ranges::all_of(
            u.trace, [&](auto& s) { return s.text.empty() || word_prefix(s.text, text); });
        if (conf >= 0.86 && grew && complete_phrase(text)) return offer(Doubt::bare);
        return refuse(Why::digit);
    }
    for (size_t i = 2; i < w.size(); ++i)
        if (w[i] == "oh") offer(Doubt::digit);
}

double Judgement::stood(size_t i) const
{
    return (i + 1 < u.trace.size() ? u.trace[i + 1].t : now) - u.trace[i].t;
}

std::string_view Judgement::opposite() const
{
    if (is(Kind::wheel) && order->degrees) return order->degrees > 0 ? "port" : "starboard";
    if (!is(Kind::engine) || order->engine == Telegraph::STOP) return "";
    return VoiceGrammar::side_of(*order) < 0 ? "ahead" : "astern";
}

// What was heard on the way to the last words
void Judgement::walk()
{
    bool grown = false;
    for (size_t i = 0; i < u.trace.size(); ++i) {
        std::string heard = four_as_port(u.trace[i].text);
        replace_all(heard, "star board", "starboard");
        if (heard.empty()) continue;
        const bool grows = word_prefix(heard, text);
        if (i == 0) junk_first = !grows;
        if (grows && !std::exchange(grown, true)) continue;
        const bool flash = i > 0 && conf >= 0.86 && stood(i) > 0 && stood(i) < STOOD;
        step(i, heard, grown, flash);
    }
}

void Judgement::step(size_t i, const std::string& heard, bool grown, bool flash)
{
    const std::vector<std::string> h = split_words(heard);
    // NAVIGATION begins like "no", "not" and "never".
    const bool begins = text.starts_with("nav") && h[0][0] == 'n';
    if (refuses(begins ? heard.substr(h[0].size()) : heard)) offer(Doubt::veto);
    const std::string_view other = opposite();
    const bool named = std::ranges::any_of(
        h, [&](auto& x) { return x == other || (x == "star" && other == "starboard"); });
    if (!other.empty() && named && (is(Kind::wheel) || !flash)) offer(Doubt::opposite);

    if (word_prefix(heard, text) || verdict == Verdict::apply) return;
    const std::optional<HelmOrder> then = VoiceGrammar::order_of(standard_form(heard) ? heard : "");
    if (word_prefix(text, heard)) {
        if ((then && then != order) || h.size() >= w.size() + 2) offer(Doubt::dropped);
    } else if (is(Kind::wheel) || is(Kind::ease)) {
        step_wheel(heard, grown && i > 0 && h[0] != w[0], flash, stood(i));
    } else if (is(Kind::steer)) {
        const std::string most = heard.substr(0, heard.rfind(' '));
        if (!(flash && h[0] == "steer" && word_prefix(most, text))) offer(Doubt::changed);
    } else if (then && then != order && (then->kind != order->kind || !flash)) {
        offer(Doubt::changed);
    }
}

void Judgement::step_wheel(const std::string& heard, bool changed, bool flash, double time)
{
    const std::vector<std::string> h = split_words(heard);
    if (changed && !flash) offer(Doubt::changed);
    if (std::any_of(h.begin() + 1, h.end(), [](auto& x) { return among(SIDES, x); })) offer(Doubt::prefix);
    const std::string head = is(Kind::ease) ? "ease to" : w[0];
    if (verdict != Verdict::exec || heard == head || !word_prefix(head, heard)) return;
    const std::string next = split_words(heard.substr(head.size()))[0];
    if (among(std::array{"a", "to", "over"}, next) && w[0] == "hard") return;
    const bool pair = text.ends_with("twenty five") || text.ends_with("thirty five");
    const std::string& figure = w[w.size() - (pair ? 2 : 1)];
    if (time >= STOOD || (!flash && !same_onset(next, figure))) offer(Doubt::changed);
}

double needed(Kind kind)
{
    switch (kind) {
    case Kind::wheel:
    case Kind::ease:
        return 0.7;
    case Kind::midships:
    case Kind::steady:
        return 0.6;
    case Kind::steer:
        return 0.75;
    case Kind::steady_as:
    case Kind::engine:
        break;
    }
    return 0.8;
}

void Judgement::weigh()
{
    double need = needed(order->kind);
    const bool at_once = u.trace.size() < 2;  // no word was seen to grow
    if (verdict == Verdict::exec && is(Kind::wheel) && angle() == 35) {
        need = 0.95;
        if (at_once) offer(Doubt::hard);
    } else if (verdict == Verdict::exec && is(Kind::wheel) && angle() == 15) {
        need = 0.86;
    } else if (verdict == Verdict::exec && is(Kind::ease) && angle() == 15) {
        offer(Doubt::fifteen);
    } else if (verdict == Verdict::exec && is(Kind::midships) && !u.clean_mid(text)) {
        offer(Doubt::changed);
    } else if (verdict == Verdict::exec && is(Kind::engine)) {
        const bool slow = order->engine == Telegraph::SLOW || order->engine == Telegraph::SLOW_AST;
        if (junk_first
            && (slow
                || among(std::array{"oh", "four", "port", "starboard"}, split_words(u.trace[0].text)[0])))
            offer(Doubt::clipped);
        if (at_once) need = 0.9;
    }
    if (!(conf >= APPLY_CONF && conf <= 1)) return refuse(Why::low);
    if (verdict == Verdict::exec && conf < need) offer(Doubt::low);
}

// An offer for which nothing but a little unclearness speaks is an order.
void Judgement::relax()
{
    if (verdict != Verdict::apply || u.lead_sound) return;
    const bool turning = is(Kind::wheel) || is(Kind::ease);
    const bool engine = is(Kind::engine) && VoiceGrammar::side_of(*order) >= 0 && !junk_first;
    const bool mild = doubt == Doubt::changed || (doubt == Doubt::low && angle() != 15);
    if ((turning || engine) && angle() < 35 && mild && conf >= (angle() == 15 ? 0.86 : 0.7))
        verdict = Verdict::exec;
    if (doubt != Doubt::low) return;
    if (is(Kind::midships) && conf >= 0.4) verdict = Verdict::exec;
    if (is(Kind::steer) && conf >= 0.6 && VoiceGrammar::clean(text).starts_with("steer "))
        verdict = Verdict::exec;
}

}

bool standard_form(std::string_view text)
{
    const std::vector<std::string> w = split_words(text);
    if (w.size() == 4 && w[0] == "steer")
        return (w[1] == "oh" || among(UNITS, w[1])) && among(UNITS, w[2]) && among(UNITS, w[3]);
    std::string phrase(text);
    replace_all(phrase, "star board", "starboard");
    const bool side = phrase.starts_with("port ") || phrase.starts_with("starboard ");
    if (side && phrase.ends_with(" degrees")) phrase.resize(phrase.rfind(' '));
    return is_phrase(phrase, STANDARD);
}

SpeechReading judge_direct(const Utterance& u, const Heard& last, const JudgeOptions& options, double now)
{
    const std::string text = lower(trim(last.text));
    Judgement j{u, last.conf, now, text, split_words(text)};
    j.find_order();
    if (j.verdict != Verdict::again) j.w = split_words(j.text), j.check_form();
    if (j.verdict != Verdict::again) {
        j.walk();
        if (u.overflow) j.offer(Doubt::too_long);
        if (j.verdict == Verdict::exec && u.lead_sound) j.offer(Doubt::lead);
        j.weigh();
    }
    if (j.verdict != Verdict::again) {
        j.relax();
        const bool fast = !options.careful && last.conf >= FAST_CONF && last.conf <= 1;
        if (fast && !serious(j.doubt)) j.verdict = Verdict::exec;
    }

    if (j.verdict == Verdict::again)
        return {.text = last.text, .conf = last.conf, .why = j.why, .direct = false};
    SpeechReading r{.text = VoiceGrammar::clean(j.text), .conf = last.conf, .direct = true};
    if (j.verdict == Verdict::exec) {
        r.ok = true, r.order = j.order;
        return r;
    }
    r.why = Why::low, r.check_option = j.order;
    r.bare_heading = r.verify_digits = j.doubt == Doubt::bare;
    r.apply_note
        = fmt::format("Last APPLY: “{}” · {} · score {:.0f}%", r.text, DOUBT(j.doubt), 100 * last.conf);
    return r;
}

SpeechReading judge_error(const Utterance& u, int code, const JudgeOptions& options)
{
    const std::string text = lower(trim(u.partial));
    const bool unmatched = code == Recogniser::NO_MATCH, unclear = code == Recogniser::END_UNCLEAR;
    const bool undoubted = u.no_doubt() && u.alternatives.empty() && u.consistent(text) && !text.empty();
    const bool stands = u.settled == u.partial;
    const bool direct = options.direct && u.embedded;

    std::optional<HelmOrder> choice = unmatched && options.granted ? u.touch_wheel() : std::nullopt;
    if (!choice && direct && (unmatched || unclear) && options.granted && stands && u.no_doubt()
        && u.alternatives.empty() && standard_form(text))
        choice = VoiceGrammar::order_of(text);

    SpeechReading r{.text = u.partial, .why = Why::empty};
    r.practice_reading = undoubted && (unmatched || unclear || code == Recogniser::SOUND_BEFORE);
    if (u.embedded)
        r.why = u.contradiction                 ? Why::conflict
            : u.received_words || u.peak > 0.04 ? Why::unclear
            : u.has_level                       ? Why::silent
                                                : Why::empty;
    if (code == Recogniser::SOUND_BEFORE) r.why = Why::prefix;
    if (code == Recogniser::READINGS_DIFFER) r.why = Why::conflict;
    if (unclear) r.why = Why::unclear;

    if (choice && (stands || among(FIVES, text))) {
        r.check_option = choice, r.from_display = true, r.direct = direct, r.why = Why::low;
    } else {
        r.touch_wheel = choice;
    }
    return r;
}
