/*
 * Reads recognised English words as helm orders. order_of() turns away strange marks, refusals and
 * unfinished phrases, strips forms of address, then tries the words as a course and after that as
 * an exact order. The exact match works on the output of clean(), which mends misheard words by
 * their neighbours and joins number words into figures with number_of(). pick() runs order_of()
 * over several readings: the first one is the answer, and the others can only object to it. No
 * state is kept between calls, but the order of the steps within them matters.
 */
#include "sim/speech/voice_grammar.h"
#include "base/phrase.h"
#include "base/text.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

using namespace VoiceWords;
using Kind = HelmOrder::Kind;
using Why = SpeechReading::Why;

namespace {

// Applies only to a confidence above zero; zero or less passes as not told.
constexpr double LOW_CONF = 0.3;
constexpr size_t MAX_CHARS = 128;  // no order is that long
// The first two are turned into their plain forms, while a minus sign makes the text no order.
constexpr std::string_view NO_BREAK_SPACE = "\u00a0", NO_BREAK_HYPHEN = "\u2011", MINUS = "\u2212";

constexpr auto is_side = [](std::string_view word) { return among(SIDES, word); };

// The fixed word, or the same when the table hasn't it
std::string_view fixed_by(std::span<const Fix> table, std::string_view word)
{
    auto fix = std::ranges::find(table, word, &Fix::heard);
    return fix == table.end() ? word : fix->meant;
}

int place_in(std::span<const std::string_view> list, std::string_view word)
{
    auto at = std::ranges::find(list, word);
    return at == list.end() ? -1 : int(at - list.begin());
}

bool is_number(std::string_view word)
{
    // "and" is no number word here, so fix_course() has to take it out before a run of figures can
    // be joined.
    return is_digits(word) || among(UNITS, word) || among(TEENS, word) || among(TENS, word)
        || word == "hundred";
}

void drop_prefix(std::string& text, std::string_view prefix)
{
    if (text.starts_with(prefix)) text.erase(0, prefix.size());
}

void drop_suffix(std::string& text, std::string_view suffix)
{
    if (text.ends_with(suffix)) text.resize(text.size() - suffix.size());
}

std::string plain_blanks(std::string_view text)
{
    std::string s(text);
    replace_all(s, NO_BREAK_HYPHEN, "-");
    replace_all(s, NO_BREAK_SPACE, " ");
    replace_all(s, "\t", " ");
    // Trimmed last, so that no-break spaces and tabs at the ends, by now plain blanks, go as well.
    return std::string(trim(s));
}

// Behind a side or "ease", "tan" is ten; before "ahead", "have" is half.
void fix_neighbours(std::vector<std::string>& w)
{
    // An angle word may follow directly, "port tan", or behind a "to", "ease to tan". The words
    // are mended in place from left to right, so each lookup behind sees words already mended.
    auto angle = [&](size_t i) { return is_side(w[i]) || w[i] == "ease"; };
    for (size_t i = 0; i < w.size(); i++) {
        bool behind = i > 0 && (angle(i - 1) || (i > 1 && w[i - 1] == "to" && angle(i - 2)));
        if (behind) w[i] = fixed_by(ANGLE_WORDS, w[i]);
        // Needs a side or "ease" as the very first word: "starboard twenty fife" becomes
        // "starboard twenty five".
        if (w[i] == "fife" && i > 0 && angle(0)
            && among(std::array{"twenty", "thirty", "two", "three"}, w[i - 1]))
            w[i] = "five";
        if (i + 1 < w.size() && among(std::array{"ahead", "astern", "slow"}, w[i + 1]))
            w[i] = fixed_by(ENGINE_FIX, w[i]);
    }
}

// "to seven zero" is 270, but "to one two five" is 125: an ambiguous first word is a digit when two follow.
bool two_figures_follow(const std::vector<std::string>& w, size_t from)
{
    // For "to seven zero" the rest gives "70", two figures, so "to" may be a digit. For "to one
    // two five" it gives "125", three, and "to" stays a word. One word that is no number ends the
    // test with false.
    std::vector<std::string> rest;
    for (size_t i = from; i < w.size(); i++) {
        std::string_view word = among(AMBIG, w[i]) ? std::string_view(w[i]) : fixed_by(DIGIT_WORDS, w[i]);
        if (!is_number(word)) return false;
        rest.emplace_back(word);
    }
    return VoiceGrammar::number_of(rest).size() == 2;
}

void fix_course(std::vector<std::string>& w)
{
    // Does nothing without the word "steer", so clean() has to mend the single words before it
    // calls this.
    size_t steer = std::ranges::find(w, "steer") - w.begin();
    if (steer == w.size()) return;
    if (steer + 1 < w.size() && w[steer + 1] == "course") w.erase(w.begin() + steer + 1);

    // "one hundred and five"
    size_t hundred = std::find(w.begin() + steer, w.end(), "hundred") - w.begin();
    // Runs backwards, so that erasing doesn't move the words still to be looked at. Without a
    // "hundred" the index is at least the size of the list and no "and" is dropped.
    for (size_t i = w.size() - 1; i-- > steer + 2;)
        if (w[i] == "and" && i > hundred && is_number(w[i + 1])) w.erase(w.begin() + i);

    // Mending goes on only from number to number. The first word behind "steer" has no number
    // before it, so it is looked up freely unless it is ambiguous.
    for (size_t i = steer + 1; i < w.size(); i++) {
        bool digit = i > steer + 1 ? is_number(w[i - 1])
            : among(AMBIG, w[i])   ? two_figures_follow(w, i + 1)
                                   : true;
        if (digit) w[i] = fixed_by(DIGIT_WORDS, w[i]);
    }
}

// A course alone, "zero four eight", or with "steer", "course" or "heading" before it
std::optional<int> spoken_course(std::string text)
{
    drop_suffix(text, ".");
    drop_suffix(text, "°");
    replace_all(text, ", ", " ");
    if (text.starts_with('-') || text.ends_with('-') || text.find("--") != text.npos) return {};
    replace_all(text, "-", " ");
    std::vector<std::string> w = split_words(text);
    bool is_explicit = false;
    // Used for "steer" and then for "course" or "heading", so "steer course 048" loses both.
    // Either of them marks the course as explicit, which allows more number words below.
    auto drop_first = [&](auto&& fits) {
        if (w.empty() || !fits(w[0])) return;
        w.erase(w.begin());
        is_explicit = true;
    };
    drop_first([](std::string_view x) { return fixed_by(WORDS, x) == "steer"; });
    drop_first([](std::string_view x) { return x == "course" || x == "heading"; });
    if (!w.empty() && (w.back() == "degree" || w.back() == "degrees")) w.pop_back();
    // Nothing returned here isn't final: order_of() then tries exact_order(), which can take
    // longer forms such as "steer two hundred seventy five".
    if (w.empty() || w.size() > 3 || among(AMBIG, w[0])) return {};

    for (size_t i = 0; i < w.size(); i++) {
        std::string& x = w[i];
        // A letter o written before two digits is a zero: "o48" becomes "048".
        if (x.size() == 3 && x[0] == 'o' && is_digits(x.substr(1))) x[0] = '0';
        x = fixed_by(DIGIT_WORDS, x);
        // Teens and tens need a lead: "zero forty eight" and "steer two seventy" pass, a bare "two
        // seventy" doesn't. The first word has already been mended when the second is judged.
        bool behind_zero = i == 1 && (w[0] == "zero" || w[0] == "0");
        bool tens = among(TEENS, x) || among(TENS, x);
        if (!(is_digits(x) && x.size() <= 3) && !among(UNITS, x) && !(tens && (is_explicit || behind_zero)))
            return {};
    }
    std::string figures = VoiceGrammar::number_of(w);
    // Three figures are a must, so "steer seven" is no course. 360 is taken and becomes 0; 361 and
    // more are not.
    if (figures.size() != 3 || std::stoi(figures) > 360) return {};
    return std::stoi(figures) % 360;
}

// Signs, decimals, times and line breaks: somebody typed or dictated something else.
bool has_strange_marks(std::string_view text)
{
    auto digit = [](char c) { return c >= '0' && c <= '9'; };
    if (text.find_first_of("\n\r+") != text.npos || text.find(MINUS) != text.npos || text.starts_with('-'))
        return true;
    if (text.find(" -") != text.npos || text.find("- ") != text.npos) return true;
    // Without the blanks "1 . 5" is caught like "1.5".
    std::string tight(text);
    std::erase(tight, ' ');
    for (size_t i = 1; i + 1 < tight.size(); i++)
        if ((tight[i] == '.' || tight[i] == ':') && digit(tight[i - 1]) && digit(tight[i + 1])) return true;
    // Only a comma tight between digits counts, as "0, 4, 8" is a course told figure by figure.
    for (size_t i = 1; i + 1 < text.size(); i++)
        if (text[i] == ',' && digit(text[i - 1]) && digit(text[i + 1])) return true;
    return false;
}

bool is_refused(const std::string& phrase)
{
    if (phrase.empty() || phrase.find("[unk]") != phrase.npos) return true;
    // A copy is split, so that words joined by hyphens are tested one by one and the caller's text
    // stays as it was.
    std::string s = phrase;
    replace_all(s, "-", " ");
    replace_all(s, "\u2019", "'");
    std::vector<std::string> w = split_words(s);
    for (size_t i = 0; i < w.size(); i++) {
        if (among(REFUSALS, w[i]) || among(NO_ORDER, w[i]) || w[i] == "stopwatch") return true;
        // "and" only within "one hundred and five"
        if (w[i] == "and" && (i == 0 || i + 1 == w.size() || w[i - 1] != "hundred")) return true;
        constexpr std::array counts{"one", "two", "three", "1", "2", "3"};
        if (w[i] == "hundred" && (i == 0 || !among(counts, w[i - 1]))) return true;
    }
    return std::ranges::count(w, "hundred") > 1;
}

// The order that the words are, with no word too many
std::optional<HelmOrder> exact_order(const std::string& phrase)
{
    std::vector<std::string> w = order_words(VoiceGrammar::clean(phrase));
    // 30 and 35 are made here without parse_order(). Port is negative: "port 35" gives -35.
    if (w.size() == 2 && is_side(w[0]) && (w[1] == "30" || w[1] == "35")) {
        double angle = std::stoi(w[1]);
        return HelmOrder{Kind::wheel, w[0] == "port" ? -angle : angle};
    }
    std::string text = join(w, " ");
    std::optional<HelmOrder> order = parse_order(text);
    if (!order) return {};
    // The parser's answer counts only if the words have just the shape of that order, so one word
    // too many makes it none.
    bool fits = true;
    switch (order->kind) {
    case Kind::wheel:
    case Kind::ease:
        // A word beginning with "harda" stands alone; otherwise exactly one more word follows, as
        // in "port 10".
        fits = w.size() == (w[0].starts_with("harda") ? 1 : 2);
        break;
    case Kind::midships:
        fits = text == "midships";
        break;
    case Kind::steady:
        fits = w.size() == 1;
        break;
    case Kind::steady_as:
        fits = text == "steady as she goes";
        break;
    case Kind::steer:
        // "steer 48" is no course, "steer 048" is.
        fits = w.size() == 2 && w[1].size() == 3 && is_digits(w[1]);
        break;
    case Kind::engine:
        break;  // matched as a whole
    }
    return fits ? order : std::nullopt;
}

}

namespace VoiceGrammar {

std::string number_of(std::span<const std::string> words)
{
    if (words.size() == 1 && is_digits(words[0])) return words[0];
    auto unit = [](std::string_view w) { return place_in(UNITS, w); };
    // Figures are joined as text, which keeps leading zeros: "zero four eight" gives "048". A
    // word's place in UNITS is its value, so the order of that table matters.
    if (std::ranges::all_of(words, [&](auto& w) { return is_digits(w) || unit(w) >= 0; })) {
        std::string figures;
        for (const std::string& w : words) figures += is_digits(w) ? w : std::to_string(unit(w));
        return figures;
    }

    // "two seventy" and "two hundred seventy" are groups that stand side by side or grow.
    enum { closed, other, tens, hundreds } group = closed;
    constexpr long MANY = 1'000'000;  // far beyond any order: stays as long as it is
    std::vector<long> values;
    for (const std::string& w : words) {
        // A "hundred" with nothing before it counts as 100, otherwise it multiplies the last
        // value. The group leaves closed with the first value, so there is always a last one here.
        // The cap keeps repeated hundreds from overflowing.
        if (w == "hundred") {
            if (group == closed) values.push_back(1);
            values.back() = std::min(values.back(), MANY) * 100;
            group = hundreds;
            continue;
        }
        // More than six digits become MANY without a conversion, which could overflow.
        long value = is_digits(w) ? (w.size() > 6 ? MANY : std::stol(w)) : unit(w);
        if (int teen = place_in(TEENS, w); teen >= 0) value = 10 + teen;
        int ten = place_in(TENS, w);
        if (ten >= 0) value = 20 + 10 * ten;
        if (value < 0) continue;
        // Behind "hundred" spoken words keep adding: "two hundred seventy five" goes 200, 270,
        // 275. Tens take a single unit, "twenty five" is 25. What fits neither starts a new value,
        // so "two seventy" is 2 and 70 and reads "270".
        if (group == hundreds && !is_digits(w)) {
            values.back() += value;
        } else if (group == tens && unit(w) >= 0) {
            values.back() += value;
            group = other;
        } else {
            values.push_back(value);
            group = ten >= 0 ? tens : other;
        }
    }
    std::string figures;
    for (long v : values) figures += std::to_string(v);
    return figures;
}

std::string clean(std::string_view text)
{
    // The blanks at both ends let the first and last word match the phrases below, which are
    // looked up with a blank on either side.
    std::string s = " " + plain_blanks(lower(text)) + " ";
    for (std::string_view mark : {",", ".", "!", "?", ";", ":", "°", "\"", "“", "”", "-"})
        replace_all(s, mark, " ");
    replace_all(s, "\u2019", "'");
    s = " " + join(split_words(s), " ") + " ";
    for (Fix fix : PHRASES)
        for (int twice = 0; twice < 2; twice++)  // neighbours share a blank
            replace_all(s, " " + std::string(fix.heard) + " ", " " + std::string(fix.meant) + " ");

    // Whole phrases are replaced before this, while their words are still as heard. Single words
    // follow, because the neighbour and course rules look for the mended ones.
    std::vector<std::string> w;
    for (std::string& word : split_words(s))
        if (!among(FILLERS, word)) w.emplace_back(fixed_by(WORDS, word));
    fix_neighbours(w);
    // "hard a port" becomes "hard port"; a lone "hard a" is left as it is.
    if (w.size() > 2 && w[0] == "hard" && w[1] == "a") w.erase(w.begin() + 1);
    fix_course(w);

    std::vector<std::string> out;
    // Each run of number words becomes one word of figures: "starboard twenty five" ends as
    // "starboard 25".
    for (size_t i = 0; i < w.size();) {
        size_t end = i;
        while (end < w.size() && is_number(w[end])) end++;
        if (end == i)
            out.push_back(w[i++]);
        else
            out.push_back(number_of(std::span(w).subspan(i, end - i))), i = end;
    }
    return join(out, " ");
}

std::optional<HelmOrder> order_of(std::string_view text)
{
    // A UTF-8 character has at most four bytes, so the first test drops very long texts before
    // their characters are counted.
    if (text.size() > 4 * MAX_CHARS || char_count(text) > MAX_CHARS) return {};
    std::string s = plain_blanks(text);
    // Has to come before the commas and blanks are rewritten, as it judges by them.
    if (has_strange_marks(s)) return {};

    s = lower(s);
    drop_suffix(s, ".");
    replace_all(s, ", ", " ");
    s = join(split_words(s), " ");
    if (is_refused(s)) return {};
    // Each is dropped once and in this order: "port ten degrees sir please" loses all three.
    for (std::string_view polite : {" please", " sir", " degrees", " degree"}) drop_suffix(s, polite);
    // These endings wait for another word, and partial words come through here too: "ease to" must
    // not pass for an order.
    for (std::string_view unfinished : {" to", " the", " wheel", " course", " your"})
        if (s.ends_with(unfinished)) return {};

    for (std::string_view called : {"please ", "helmsman ", "helm "}) drop_prefix(s, called);
    bool wheel_only = false;
    for (std::string_view word : {"rudder ", "wheel to "}) {
        wheel_only |= s.starts_with(word);
        drop_prefix(s, word);
    }
    if (s.starts_with("port ") || s.starts_with("starboard ")) drop_suffix(s, " rudder");
    // The first word goes to the end, "ahead slow" to "slow ahead", and the turned text is kept
    // only if it is a standard phrase.
    if (std::vector<std::string> w = split_words(s); !w.empty() && among(WAYS, w[0])) {  // "ahead slow"
        std::ranges::rotate(w, w.begin() + 1);
        if (const std::string turned = join(w, " "); is_phrase(turned, STANDARD)) s = turned;
    }

    std::optional<HelmOrder> order;
    if (auto course = spoken_course(s))
        order = HelmOrder{.kind = Kind::steer, .course = *course};
    else
        order = exact_order(s);
    // Behind "rudder" or "wheel to" a course or an engine order makes no sense, so "wheel to 270"
    // is none.
    if (order && wheel_only && (order->kind == Kind::steer || order->kind == Kind::engine)) return {};
    return order;
}

int side_of(const HelmOrder& o)
{
    // -1 for port, 1 for starboard, 0 for a zero angle. Engine orders get opposite signs on the
    // two sides of STOP, so a negative product of two results means that the orders oppose each
    // other.
    if (o.kind == Kind::wheel) return (o.degrees > 0) - (o.degrees < 0);
    if (o.kind != Kind::engine || o.engine == Telegraph::STOP) return 0;
    return o.engine > Telegraph::STOP ? -1 : 1;
}

SpeechReading pick(std::span<const Heard> alternatives)
{
    if (alternatives.empty()) return {.why = Why::empty};
    const Heard& first = alternatives[0];
    SpeechReading r{.order = order_of(first.text), .text = std::string(trim(first.text)), .conf = first.conf};
    // Such a confidence can't be believed, so the order goes as well and the reading ends as
    // unknown.
    if (!std::isfinite(r.conf) || r.conf > 1) {
        r.conf = 0;
        r.order.reset();
    }
    if (!r.order) {
        r.why = Why::unknown;
        return r;
    }
    // From here on a reading can be turned down and still hold its order, so whoever uses it has
    // to look at ok first.
    if (r.conf > 0 && r.conf < LOW_CONF) {
        r.why = Why::low;
        return r;
    }
    for (const Heard& other : alternatives.subspan(1)) {
        std::optional<HelmOrder> rival = order_of(other.text);
        if (!rival || rival == r.order) continue;
        // A lead needs both confidences: 0.9 against 0.6 lets "port ten" stand before "port
        // twenty". Against "starboard ten" the same lead doesn't help, as the sides are opposed.
        bool leads = r.conf > 0 && other.conf > 0 && r.conf - other.conf > 0.2;
        if (!leads || side_of(*rival) * side_of(*r.order) < 0) {
            r.why = Why::conflict;
            return r;
        }
    }
    r.ok = true;
    return r;
}

std::vector<Heard> parse_alternatives(std::string_view lines)
{
    std::vector<Heard> all;
    for (std::string_view line : split(lines, '\n')) {
        if (line.empty()) continue;
        // One reading per line, with its confidence behind a tab. Without a tab the whole line is
        // the text; a confidence that can't be read becomes -1, which pick() takes as not told.
        size_t tab = line.find('\t');
        Heard heard{std::string(line.substr(0, tab))};
        if (tab != line.npos) heard.conf = parse_real(trim(line.substr(tab + 1))).value_or(-1);
        all.push_back(std::move(heard));
    }
    return all;
}

std::vector<std::string> bias_phrases()
{
    std::vector<std::string> all;
    for (const Phrase& order : ORDERS)
        if (order.use & EXPECTED) all.emplace_back(order.words);
    return all;
}

}
