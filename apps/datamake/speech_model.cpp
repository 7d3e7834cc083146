// What the recogniser on the bridge knows: how English sounds, the words of our orders, and how they follow
// each other. Common words may stand anywhere, so that talk isn't forced into an order. A net that has learnt
// the orders from many voices hears them too.
#include "apps/datamake/makers.h"
#include "base/file.h"
#include "base/phrase.h"
#include "base/same_math.h"
#include "base/text.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <map>
#include <set>

using Kind = HelmOrder::Kind;
using Texts = std::vector<std::string>;

namespace {

constexpr double TALK = 0.06;  // the common words' share of all
constexpr double BACK = 0.05;  // what each history leaves to words that never follow it in our phrases

constexpr std::string_view STOPPED[] = {"port", "starboard", "hard", "steer"};  // he said no more

// How often each kind of order is given, and the rest of what the trigrams are counted from
double share(const HelmOrder& o)
{
    switch (o.kind) {
    case Kind::wheel:
        return std::abs(o.degrees) == 35 ? 30 : 28;
    case Kind::midships:
        return 60;
    case Kind::ease:
        return 20;
    case Kind::engine:
        return o.engine == Telegraph::NAV ? 20 : o.engine == Telegraph::STOP ? 20 : 38;
    default:
        return 30;
    }
}

struct Phrases {
    std::map<std::string, double> weight;
    void add(const Texts& all, double together)
    {
        for (const std::string& phrase : all) weight[phrase] += together / double(all.size());
    }
};

// A zero is "zero" or "oh", but nobody says both in one course.
Texts courses()
{
    Texts all;
    for (std::string_view zero : {"zero", "oh"}) {
        Texts digits(std::begin(VoiceWords::UNITS), std::end(VoiceWords::UNITS));
        digits[0] = zero;
        for (int course = 0; course < 400; ++course)
            all.push_back(digits[course / 100] + " " + digits[course / 10 % 10] + " " + digits[course % 10]);
    }
    return all;
}

Phrases phrases()
{
    Phrases p;
    for (const std::string& phrase : VoiceGrammar::bias_phrases())
        if (const auto order = VoiceGrammar::order_of(phrase); order && order->kind != Kind::steer)
            p.add({phrase}, share(*order));
    p.add({"hard to port", "hard to starboard"}, 30);
    p.add({"stop engines"}, 20);
    Texts refusals(std::begin(VoiceWords::REFUSALS), std::end(VoiceWords::REFUSALS));
    std::erase(refusals, "dont");  // only written so
    p.add(refusals, 40);
    p.add({"stand by engine", "stand by engines"}, 20);  // the engine isn't to be stopped
    Texts fours;  // so like a side that the model must know them to tell them from it
    for (const char* angle : {"five", "ten", "fifteen", "twenty", "twenty five", "thirty", "thirty five"})
        fours.push_back(std::string("four ") + angle);
    p.add(fours, 60);
    Texts alike;  // "half past ten" sounds like "half astern", and "port ten metres" begins as an order
    for (const std::string& hour :
        split_words("one two three four five six seven eight nine ten eleven twelve"))
        alike.push_back("half past " + hour);
    for (std::string_view side : VoiceWords::SIDES)
        for (const char* far : {"five", "ten", "fifteen", "twenty", "thirty"})
            alike.push_back(fmt::format("{} {} metres", side, far));
    p.add(alike, 80);
    p.add({std::begin(STOPPED), std::end(STOPPED)}, 30);
    const Texts all = courses();
    p.add(all, 60);
    Texts steered;
    for (const std::string& course : all) steered.push_back("steer " + course);
    p.add(steered, 500);
    return p;
}

struct Model {
    std::array<std::map<Texts, double>, 3> grams;          // of one, two and three words
    std::map<Texts, std::map<std::string, double>> after;  // a history's next words
    std::map<std::string, double> one;

    void count(const Phrases&);
    void add_talk(const Texts&);
    double back(const Texts& history) const;
    std::string text() const;
};

void Model::count(const Phrases& all)
{
    for (const auto& [phrase, weight] : all.weight) {
        Texts w = split_words("<s> " + phrase + " </s>");
        for (size_t n = 0; n < 3; ++n)
            for (size_t i = 0; i + n < w.size(); ++i)
                grams[n][{w.begin() + long(i), w.begin() + long(i + n) + 1}] += weight;
    }
    double total = 0;
    for (const auto& [w, v] : grams[0])
        if (w[0] != "<s>") total += v;
    for (const auto& [w, v] : grams[0])
        if (w[0] != "<s>") one[w[0]] = (1 - TALK) * v / total;
    for (size_t n : {1, 2})
        for (const auto& [w, v] : grams[n]) after[{w.begin(), w.end() - 1}][w.back()] = v;
    for (auto& [history, next] : after) {
        double sum = 0;
        for (const auto& [w, v] : next) sum += v;
        for (auto& [w, v] : next) v *= (1 - BACK) / sum;
    }
}

void Model::add_talk(const Texts& talk)
{
    for (const std::string& word : talk) one.emplace(word, TALK / double(talk.size()));
}

// What of a word's chance is left when it never follows this history
double Model::back(const Texts& history) const
{
    const auto next = after.find(history);
    if (next == after.end()) return 1;
    const auto& shorter = history.size() == 1 ? one : after.at({history.back()});
    double known = 0;
    for (const auto& [w, v] : next->second) known += shorter.at(w);
    return BACK / std::max(1 - known, 1e-6);
}

std::string figure(double p)
{
    return p > 0 ? fixed(Same::log(p) / Same::log(10), 4) : "-99";
}

// In the format that all recognisers read
std::string Model::text() const
{
    std::string out = fmt::format("\\data\\\nngram 1={}\nngram 2={}\nngram 3={}\n\n\\1-grams:\n",
        one.size() + 1, grams[1].size(), grams[2].size());
    out += fmt::format("-99 <s> {}\n", figure(back({"<s>"})));
    for (const auto& [w, p] : one) out += fmt::format("{} {} {}\n", figure(p), w, figure(back({w})));
    out += "\n\\2-grams:\n";
    for (const auto& [w, v] : grams[1])
        out += fmt::format("{} {} {}\n", figure(after.at({w[0]}).at(w[1])), join(w, " "), figure(back(w)));
    out += "\n\\3-grams:\n";
    for (const auto& [w, v] : grams[2])
        out += fmt::format("{} {}\n", figure(after.at({w[0], w[1]}).at(w[2])), join(w, " "));
    return out + "\n\\end\\\n";
}

}

void make_speech_model(Making& making)
{
    const std::filesystem::path english = SPEECH_ENGLISH;
    const auto dictionary = read_file(english / "cmudict-en-us.dict");
    const auto talk = read_file(making.sources / "assets/speech/talk.txt");
    const auto accents = read_file(making.sources / "assets/speech/accents.dict");
    const auto net = read_file(making.sources / "assets/speech/orders.net");
    if (!dictionary || !talk || !accents || !net)
        return making.fail("The sounds of English words can't be read.");

    const Phrases all = phrases();
    Model model;
    model.count(all);
    model.add_talk(split_words(*talk));
    making.write("speech/orders.lm", model.text());
    making.write("speech/orders.net", *net);

    // The words' sounds as Americans say them, and as others do.
    std::set<std::string, std::less<>> silent;
    for (const auto& [word, p] : model.one) silent.insert(word);
    silent.erase("</s>");
    const std::set<std::string, std::less<>> wanted = silent;
    std::map<std::string, Texts, std::less<>> said;
    const std::string both = *dictionary + "\n" + *accents;
    for (std::string_view line : split(both, '\n')) {
        const std::string_view word = line.substr(0, line.find_first_of("( "));
        if (!wanted.contains(word) || line.starts_with('#')) continue;
        std::string sound(trim(line.substr(line.find(' '), line.find('#') - line.find(' '))));
        silent.erase(std::string(word));
        Texts& ways = said[std::string(word)];
        if (std::ranges::find(ways, sound) == ways.end()) ways.push_back(std::move(sound));
    }
    if (!silent.empty()) return making.fail(fmt::format("Nobody knows how “{}” sounds.", *silent.begin()));
    std::string sounds;  // "read R IY D", "read(2) R EH D"
    for (const auto& [word, ways] : said)
        for (size_t i = 0; i < ways.size(); ++i)
            sounds += fmt::format("{}{} {}\n", word, i ? fmt::format("({})", i + 1) : "", ways[i]);
    making.write("speech/orders.dict", sounds);

    for (const char* part :
        {"feat.params", "mdef", "means", "noisedict", "sendump", "transition_matrices", "variances"}) {
        const auto bytes = read_file(english / "en-us" / part);
        if (!bytes) return making.fail(fmt::format("{} is missing in pocketsphinx-en-us.", part));
        making.write(std::string("speech/english/") + part, *bytes);
    }
}
