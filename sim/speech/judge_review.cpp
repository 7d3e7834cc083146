/*
 * Turns the last words of an utterance into an order, an offer or a refusal. The working reading r
 * starts as what VoiceGrammar::pick makes of the final words and their alternatives, and each
 * later check amends it in place. Doubts found on the way are marked on the shared Utterance, so
 * they outlast the check that found them. Our own recogniser's words pass check_own and then
 * demand_certainty, a service's words only check_service. Then find_offer fills in an offer where
 * there is none, and direct comes last because it may replace the whole reading.
 */
#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/doubts.h"
#include "sim/speech/judge.h"
#include "sim/speech/sound_pattern.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <cmath>
#include <utility>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;
using Why = SpeechReading::Why;
using VoiceGrammar::order_of;

namespace {

constexpr double CLEAR = 0.7;       // carried out without asking
constexpr double FAST_CONF = 0.35;  // the same, for him who doesn't want to be asked

// The default confidence of -1, for a recogniser that doesn't say, fails each limit used here, and
// so does a value above 1.
bool within(double conf, double least)
{
    return conf >= least && conf <= 1;
}

// Lives only for one call of judge_review: it refers to the caller's objects and copies just the
// texts and the readings.
struct Review {
    Utterance& u;
    const Heard& last;
    const JudgeOptions& options;
    std::string text;  // lower case
    std::vector<std::string> w;
    std::vector<Heard> all;
    SpeechReading r;

    bool single() const { return all.size() == 1; }
    bool rivals(const HelmOrder& order) const;
    // Drops the order but leaves check_option and the flags as they were, so practice_only
    // survives a refusal.
    void refuse(Why why) { r.ok = false, r.why = why, r.order.reset(); }
    // Leaves r.order alone; whoever wants nothing but the offer must empty it himself.
    void offer(const HelmOrder& order) { r.ok = false, r.why = Why::low, r.check_option = order; }

    void check_service();
    void check_own();
    void check_steer();
    void check_mid();
    void check_side();
    void demand_certainty();
    bool offers() const;
    std::optional<HelmOrder> personal() const;
    void find_offer();
    bool grew_cleanly(const std::string& cleaned) const;
    bool clean_words(const HelmOrder&, const std::string& cleaned) const;
    void direct();
};

// An alternative that gives no order is no rival, nor is one that says the same order in other
// words.
bool Review::rivals(const HelmOrder& order) const
{
    return std::ranges::any_of(all, [&](const Heard& h) {
        const auto other = order_of(h.text);
        return other && *other != order;
    });
}

// A phone's own service
void Review::check_service()
{
    // The copy keeps the order for all three checks, and the contradiction must be marked before
    // no_doubt is asked below. That question is put even when no order was read.
    if (r.order) {
        const HelmOrder order = *r.order;
        u.track(order, text);
        if (Doubts::unstable(u, last, order.kind, r) || rivals(order)) u.contradiction = true;
    }
    if (!u.no_doubt()) refuse(Why::conflict);
}

void Review::check_steer()
{
    auto explicit_course = [](const std::string& x) {
        return among(std::array{"steer", "course", "heading"}, x);
    };
    // An "oh" in the last place but one is refused unless the word before it names a course:
    // "steer two oh five" fails because "two" stands before "oh", while "steer oh five" passes.
    // The size test comes first so that w[size - 3] exists.
    if (w.size() >= 2 && w[w.size() - 2] == "oh" && (w.size() == 2 || !explicit_course(w[w.size() - 3])))
        return refuse(Why::digit);
    // One or two words make a course only if the first of them says so.
    if (w.size() < 3 && !explicit_course(w[0])) return refuse(Why::digit);
    if (VoiceGrammar::clean(text).starts_with("steer ") || !complete_phrase(text)) return;
    // Words that grew consistently, or that came with no trace at all, are marked for a check of
    // the digits; the others count as a contradiction.
    if (u.trace.empty() || u.consistent(text))
        r.bare_heading = r.verify_digits = true;
    else
        u.contradiction = true;
}

void Review::check_mid()
{
    if (u.clean_mid(text)) return;
    // r.order stays in place here, so that demand_certainty can turn it into an offer, which
    // centre_review alone is enough for.
    if (single() && Doubts::centre_review(u, last))
        r.ok = false, r.why = Why::low, r.centre_review = true;
    else
        u.contradiction = true;
}

// The other side, heard at any time
void Review::check_side()
{
    // Positive degrees are starboard, so for 10 the word looked for is "port". The order is still
    // there: of the checks before this one, only those for courses and engine orders refuse.
    const std::string other = r.order->degrees > 0 ? "port" : "starboard";
    for (const Utterance::Step& s : u.trace) {
        if (!among(split_words(s.text), other)) continue;
        u.contradiction = true;
        // r.ok is still what pick made of it, as the contradiction becomes a refusal only at the
        // end of check_own.
        if (r.ok && last.conf >= 0.9 && u.trace.back().text == text && s.text == "over to " + other)
            r.practice_only = true;
    }
}

void Review::check_own()
{
    if (!r.order) return;
    // A copy, since check_steer and the speed check may empty r.order while the later steps still
    // ask for its kind.
    const HelmOrder order = *r.order;
    const bool was_ok = r.ok;
    u.track(order, text);
    if (rivals(order)) u.contradiction = true;
    if (order.kind == Kind::steer) check_steer();
    if (order.kind == Kind::engine && order.engine == Telegraph::NAV && text != "nav full"
        && text != "navigation full")
        refuse(Why::speed);
    if (order.kind == Kind::ease && std::ranges::count(w, "ease") > 1) u.contradiction = true;
    if (order.kind == Kind::midships) check_mid();
    if (order.kind == Kind::wheel && order.degrees) check_side();
    // Noted before the wavering is examined, so that practice_only is set there only when nothing
    // else spoke against the order.
    const bool doubted = !u.no_doubt();
    if (Doubts::unstable(u, last, order.kind, r)) {
        if (was_ok && last.conf >= 0.86 && !doubted) r.practice_only = true;
        u.contradiction = true;
    }
    // Comes last and so overrides an earlier reason such as digit or speed.
    if (u.contradiction) refuse(Why::conflict);
}

// Our own recogniser's orders must be surer than a service's, whose readings were weighed before.
void Review::demand_certainty()
{
    const HelmOrder order = r.order.value_or(HelmOrder{});
    // The first case that fits decides. An engine order with a single trace step is low at 0.88,
    // though 0.86 is enough for others, and easing to fifteen is offered even at 0.95.
    if (r.ok) {
        if (order.kind == Kind::engine && u.trace.size() == 1 && last.conf < 0.9)
            r.ok = false, r.why = Why::low;
        else if (order.kind == Kind::ease && order.degrees == 15)
            offer(order);
        else if (r.verify_digits && last.conf >= 0.86 && single())
            offer(order);
        else if (last.conf < 0.86)
            r.ok = false, r.why = Why::low;
    }
    // Replaces the whole reading, so an offer made just above goes too; unclear isn't low, and the
    // steps below pass it by.
    if (text == "ease to fifteen" && last.conf < 0.86)
        r = {.text = last.text, .conf = last.conf, .why = Why::unclear};

    if (single() && r.why == Why::unknown)
        if (auto course = Doubts::duplicate_course(u, last)) {
            // Read word by word from the second on, so the opening word adds nothing.
            for (size_t i = 1; i < w.size(); ++i)
                r.extra_digit += VoiceGrammar::number_of(std::span(w).subspan(i, 1));
            offer(*course);
        }
    // A low reading never leaves with r.order set: the order either becomes the offer or is
    // dropped.
    if (r.why != Why::low) return;
    if (r.order && single() && offers()) r.check_option = r.order;
    r.order.reset();
}

// Needs r.order, which the caller tests first. A test that fails here only passes the question on
// to the next one.
bool Review::offers() const
{
    if (r.centre_review || Doubts::settled_option(u, last) || Doubts::review_final(u, last)) return true;
    if (r.order->kind == Kind::midships && u.clean_mid(text) && within(last.conf, 0.44)) {
        // "mid" that became "amidships", or the other way round, is less sure.
        const bool from_mid = !u.trace.empty() && (u.trace[0].text == "mid" || u.trace[0].text == "amid");
        bool any = false, turned = false;
        // With "mid" in the trace and "amidships" as the last words, the step lacks the "amid"
        // that the text begins with, so it counts as turned. At 0.6 this block then offers
        // nothing; from 0.8 on it does.
        for (const Utterance::Step& s : u.trace)
            if (is_mid_form(s.text))
                any = true, turned |= s.text.starts_with("amid") != text.starts_with("amid");
        if (any && (last.conf >= 0.8 || !(from_mid && turned))) return true;
    }
    if (r.recovered_prefix && u.trace.size() == 4 && u.trace.back().text == text && last.conf >= 0.5)
        return true;
    return Doubts::manual_phrase(u, last) || Doubts::check_option(u, last);
}

// It sounds as he said it in the voice set-up.
std::optional<HelmOrder> Review::personal() const
{
    // The pattern can only confirm words that already read as one of the two trained orders; it
    // never makes an order from sound alone.
    if (u.pattern.empty() || !u.embedded || !options.granted || !within(last.conf, 0.3)
        || !u.consistent(text))
        return {};
    const bool port = among(std::array{"port five", "port fife", "board five", "board fife"}, text);
    if (!port && !among(std::array{"starboard ten", "star board ten", "board ten"}, text)) return {};
    const double to_port = SoundPattern::distance(u.pattern, options.trained_port);
    const double to_starboard = SoundPattern::distance(u.pattern, options.trained_starboard);
    const double score = port ? to_port : to_starboard, rival = port ? to_starboard : to_port;
    const HelmOrder order{Kind::wheel, port ? -5. : 10.};
    // The sound must be near the trained phrase and clearly farther from the other: 0.9 against
    // 1.4 passes, 0.9 against 1.2 doesn't, being less than 0.38 apart. The last test is needed
    // because a missing rival pattern is 99 away and would win by any margin.
    if (score > 1.3 || rival - score < SoundPattern::APART || rival == SoundPattern::NOTHING) return {};
    if (u.order && *u.order != order) return {};
    // "board" alone may be the remains of either side, so it needs a closer match and surer words.
    if (text.starts_with("board ") && (score > 1 || last.conf < 0.65)) return {};
    return order;
}

void Review::find_offer()
{
    // Only gaps are filled: an offer already made, a doubt or any other reason for refusal stands.
    if (!single() || r.ok || !u.no_doubt() || r.check_option || (r.why != Why::unknown && r.why != Why::low))
        return;
    if (auto own = personal()) {
        r.profile_match = true;
        return offer(*own);
    }
    if (r.why == Why::low && among(FIVES, text) && within(last.conf, FAST_CONF) && u.consistent(text))
        offer(*order_of(text));
}

// Each step, rid of at most one leading filler, must be the beginning of the final words, letter
// by letter. "the port" fits "port ten" once "the" is gone. A filler that the final words begin
// with too is kept, and an empty trace passes.
bool Review::grew_cleanly(const std::string& cleaned) const
{
    return std::ranges::all_of(u.trace, [&](const Utterance::Step& s) {
        std::string step = VoiceGrammar::clean(s.text);
        for (std::string_view filler : {"oh", "four", "board", "the"})
            if (word_prefix(filler, step) && !word_prefix(filler, cleaned)) {
                step.erase(0, filler.size());
                step = trim(step);
                break;
            }
        return cleaned.starts_with(step);
    });
}

bool Review::clean_words(const HelmOrder& order, const std::string& cleaned) const
{
    constexpr std::string_view VETO[] = {"helm", "rudder", "please", "the", "engine", "sir", "to", "say",
        "again", "no", "cancel", "belay", "wait", "hold", "repeat", "correction"};
    // "ease to five" passes because its "to" is the second word after "ease"; "port ten please"
    // doesn't.
    for (size_t i = 0; i < w.size(); ++i) {
        const bool stops = w[i] == "engine" && w.size() == 2 && w[0] == "stop";
        const bool eases = w[i] == "to" && i == 1 && (w[0] == "ease" || w[0] == "easy");
        if (among(VETO, w[i]) && !stops && !eases) return false;
    }
    if (order.kind == Kind::steer) {
        if (!among(std::array{"steer", "course", "heading"}, split_words(cleaned)[0])) return false;
        // "oh" may only be the first digit: "steer oh five five" passes, "steer five oh five"
        // doesn't.
        if (w.size() > 2 && std::find(w.begin() + 2, w.end(), "oh") != w.end()) return false;
    }
    return order.kind != Kind::engine || order.engine != Telegraph::NAV || cleaned == "nav full"
        || cleaned == "navigation full";
}

void Review::direct()
{
    auto hard = [](const HelmOrder& o) { return o.kind == Kind::wheel && std::abs(o.degrees) == 35; };
    const bool seen_to_grow = u.trace.size() >= 2, hard_clear = within(last.conf, 0.95) && seen_to_grow;
    if (r.ok) {
        r.direct = true;
        // A service that reports 0 or -1 has given no measure, which isn't held against the order.
        const bool faint = !u.embedded && last.conf > 0 && last.conf < 0.5;
        // The exchange empties r.order, so that the order stands only in check_option.
        if ((hard(*r.order) && !hard_clear) || faint) offer(*std::exchange(r.order, std::nullopt));
        return;
    }
    // Read afresh from the last words alone, as the checks before may have dropped the order.
    const std::optional<HelmOrder> order = order_of(last.text);
    if (!order || r.practice_only) {
        r.direct = r.check_option.has_value();
        return;
    }
    if (rivals(*order)) return;

    const std::string cleaned = VoiceGrammar::clean(last.text);
    const bool fifteen
        = (order->kind == Kind::wheel || order->kind == Kind::ease) && std::abs(order->degrees) == 15;
    // Risk bars only the clear way. "port fifteen" at 0.8 is still carried out by the fast one
    // unless options.careful is set; then it is at most offered.
    const bool risky = fifteen || (order->kind == Kind::engine && last.conf < 0.9);
    const bool words = clean_words(*order, cleaned);
    const bool clear = within(last.conf, CLEAR) && !risky && grew_cleanly(cleaned) && words
        && (!hard(*order) || hard_clear);
    const bool fast = !options.careful && within(last.conf, FAST_CONF) && (!hard(*order) || seen_to_grow);
    if (clear || fast) {
        // Built anew, so the earlier reason, offer and flags are gone.
        r = {.ok = true, .order = order, .text = cleaned, .conf = last.conf, .direct = true};
    } else if (r.check_option || (words && within(last.conf, u.embedded ? 0.3 : 0.5))) {
        // An offer made by an earlier check goes before the order read here.
        offer(r.check_option.value_or(*order));
        r.order.reset(), r.direct = true;
    }
}

}

SpeechReading judge_review(Utterance& u, const Heard& last, const JudgeOptions& options)
{
    const std::string text = lower(trim(last.text));
    Review v{u, last, options, text, split_words(text), {last}};
    // The alternatives count only if they belong to these words. Their first is the last reading
    // itself and is skipped, or single() would be false for a lone reading.
    if (!u.alternatives.empty() && u.alternatives[0].text == last.text)
        v.all.insert(v.all.end(), u.alternatives.begin() + 1, u.alternatives.end());
    u.partial = last.text;
    v.r = VoiceGrammar::pick(v.all);
    if (u.embedded) {
        v.check_own();
        v.demand_certainty();
    } else {
        v.check_service();
    }
    v.find_offer();
    if (options.direct && u.no_doubt()) v.direct();
    return v.r;
}
