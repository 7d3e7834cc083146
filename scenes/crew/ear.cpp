#include "scenes/crew/ear.h"
#include "base/phrase.h"
#include "sim/speech/voice_grammar.h"
#include "sim/speech/voice_words.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <utility>

#if __has_include(<pocketsphinx.h>)
#include <pocketsphinx.h>
#include <sphinxbase/err.h>

struct Decoder {
    static constexpr const char *TALK = "_default", *ORDERS = "orders", *RIVALS = "rivals";

    ps_decoder_t* ps = nullptr;
    bool runs = false;

    explicit Decoder(const std::filesystem::path& model)
    {
        if (!exists(model / "english/sendump")) return;  // without it the library ends the program
        err_set_callback(nullptr, nullptr), err_set_logfp(nullptr);  // what it says is for its makers
        const std::string english = (model / "english").string(), dict = (model / "orders.dict").string(),
                          lm = (model / "orders.lm").string(), grammar = (model / "orders.gram").string();
        cmd_ln_t* config = cmd_ln_init(nullptr, ps_args(), TRUE, "-hmm", english.c_str(), "-dict",
            dict.c_str(), "-lm", lm.c_str(), nullptr);
        if (config) ps = ps_init(config);
        if (ps && ps_set_jsgf_file(ps, ORDERS, grammar.c_str()) < 0) ps_free(std::exchange(ps, nullptr));
        cmd_ln_free_r(config);
    }
    ~Decoder() { ps_free(ps); }

    void begin(const char* by)
    {
        end();  // one may have been given up
        ps_set_search(ps, by);
        runs = ps_start_utt(ps) == 0;
    }
    void hear(std::span<const int16_t> sound)
    {
        ps_process_raw(ps, sound.data(), sound.size(), FALSE, FALSE);
    }
    void end()
    {
        if (std::exchange(runs, false)) ps_end_utt(ps);
    }
    bool speaks() const { return ps_get_in_speech(ps); }
    std::string words() const
    {
        const char* found = ps_get_hyp(ps, nullptr);
        return found ? found : "";
    }
    int score() const  // how well the sound fits these words
    {
        int score = 0;
        ps_get_hyp(ps, &score);
        return score;
    }
    // All of it once more, now that the room and the voice are known from the start
    std::string whole(const char* by, std::span<const int16_t> sound)
    {
        begin(by);
        ps_process_raw(ps, sound.data(), sound.size(), FALSE, TRUE);
        end();
        return words();
    }
    void know_rivals(const std::string& grammar) { ps_set_jsgf_string(ps, RIVALS, grammar.c_str()); }
    // Without the one that he is saying: "not" may become "navigation".
    std::string whole_words() const
    {
        std::vector<std::string> w;
        for (ps_seg_t* s = ps_seg_iter(ps); s; s = ps_seg_next(s)) w.emplace_back(ps_seg_word(s));
        if (!w.empty()) w.pop_back();
        std::erase_if(w, [](auto& x) { return x[0] == '<' || x[0] == '['; });  // silence and noises
        for (std::string& x : w) x.resize(std::min(x.find('('), x.size()));
        return join(w, " ");
    }
};

bool Ear::able()
{
    return true;
}
#else  // no library for this system: orders are given by hand
struct Decoder {
    static constexpr const char *TALK = "", *ORDERS = "", *RIVALS = "";
    void* ps = nullptr;

    explicit Decoder(const std::filesystem::path&) { }
    void begin(const char*) { }
    void hear(std::span<const int16_t>) { }
    void end() { }
    bool speaks() const { return false; }
    std::string words() const { return ""; }
    int score() const { return 0; }
    std::string whole(const char*, std::span<const int16_t>) { return ""; }
    void know_rivals(const std::string&) { }
    std::string whole_words() const { return ""; }
};

bool Ear::able()
{
    return false;
}
#endif

namespace {

constexpr size_t STEP = Ear::RATE / 10;
constexpr size_t AGREE = 3;  // hypotheses in a row that must have a word before it counts

// How sure it is, for both decodings alike
constexpr double SURE = 0.96, LIKELY = 0.8, HARDLY = 0.3;

// How far an order may fall short of what the net hears when it is free, and by how much it must lead before
// the next one; in powers of e. ALONE: when the word model, which knows talk, hasn't heard it too. What fits
// worse than POOR isn't even offered.
constexpr double FITS = -2, LEADS = 1.5, FITS_ALONE = -1, LEADS_ALONE = 4, POOR = -6;

// The same lead in the decoder's measure: ten or so are a factor of e. A course's rivals are so many that
// some come near.
constexpr int LEAD = 650, COURSE_LEAD = -100;

// dB of a voice above the room, below which both may well mishear the same
constexpr double NOISY = 24;

double loudness(std::span<const int16_t> sound)
{
    double sum = 1;
    for (double v : sound) sum += v * v;
    return 10 * std::log10(sum / double(sound.size()) / (32768. * 32768.));
}

// Any digit but this one
std::string other_digits(std::string_view digit)
{
    const std::string_view same = digit == "oh" ? "zero" : digit;
    std::vector<std::string> all{std::begin(VoiceWords::UNITS), std::end(VoiceWords::UNITS)};
    std::erase(all, same);
    if (same != "zero") all.push_back("oh");
    return "(" + join(all, " | ") + ")";
}

// A grammar of whatever must not be mistaken for this order: all other courses; or the other side, the other
// way, or another thing altogether.
std::string rivals_of(const HelmOrder& order, const std::string& words)
{
    std::vector<std::string> all;
    const std::vector<std::string> w = split_words(words);
    if (order.kind == HelmOrder::Kind::steer) {
        const std::string steer = w.size() > 3 ? "steer " : "";
        const std::string last[]
            = {other_digits(w[w.size() - 3]), other_digits(w[w.size() - 2]), other_digits(w[w.size() - 1])};
        all = {steer + last[0] + " <d> <d>", steer + "<d> " + last[1] + " <d>", steer + "<d> <d> " + last[2]};
    } else {
        for (std::string& phrase : VoiceGrammar::bias_phrases()) {
            const HelmOrder o = VoiceGrammar::order_of(phrase).value();
            const bool steadies = o.kind == HelmOrder::Kind::steady || o.kind == HelmOrder::Kind::steady_as;
            const bool same = o.kind == order.kind || (steadies && words.starts_with("steady"));
            if (!same || VoiceGrammar::side_of(o) != VoiceGrammar::side_of(order))
                all.push_back(std::move(phrase));
        }
    }
    return fmt::format("#JSGF V1.0;\ngrammar rivals;\n<d> = oh | {};\npublic <order> = {};\n",
        join({std::begin(VoiceWords::UNITS), std::end(VoiceWords::UNITS)}, " | "), join(all, " | "));
}

// The words with which all of them begin
std::string agreed(const std::deque<std::string>& all)
{
    std::vector<std::string> common = split_words(all.front());
    for (const std::string& one : all) {
        const std::vector<std::string> w = split_words(one);
        const auto [end, _] = std::ranges::mismatch(common, w);
        common.erase(end, common.end());
    }
    return join(common, " ");
}

}

Ear::Ear(const std::filesystem::path& model)
    : decoder(std::make_unique<Decoder>(model))
    , net(model / "orders.net")
{
    if (!decoder->ps || !net.ready()) decoder.reset();
}

Ear::~Ear() = default;

void Ear::begin()
{
    sound.clear(), last.clear(), shown.clear();
    heard = 0, quiet = 0, voice = -100, grew = true, spoke = false;
    decoder->begin(Decoder::TALK);
}

void Ear::hear(std::span<const int16_t> piece, Recogniser::Events& tell)
{
    if (piece.empty()) return;
    tell.sound((loudness(piece) + 50) / 3 - 2);  // from -50 dB, a quiet room, to -14 dB
    sound.insert(sound.end(), piece.begin(), piece.end());
    for (; sound.size() - heard >= STEP; heard += STEP) {
        const std::span step = std::span(sound).subspan(heard, STEP);
        const double dB = loudness(step);
        room = std::min(room + 0.05, dB), voice = std::max(voice, dB);
        decoder->hear(step);
        if (decoder->speaks())
            quiet = 0, spoke = true;
        else
            quiet += double(STEP) / RATE;
        show(tell);
    }
}

// Its first thoughts waver: a word counts once it has stayed for a while.
void Ear::show(Recogniser::Events& tell)
{
    last.push_back(decoder->whole_words());
    if (last.size() > AGREE) last.pop_front();
    const std::string words = agreed(last);
    if (last.size() < AGREE || words.empty() || words == shown) return;
    grew = grew && words.starts_with(shown);
    shown = words;
    tell.partial(shown);
}

// After a whole order he may be silent for a moment only, otherwise he may be thinking.
bool Ear::finished() const
{
    return spoke && !last.empty() && !last.back().empty()
        && quiet >= (VoiceGrammar::order_of(last.back()) ? 0.1 : 0.8);
}

void Ear::end(Recogniser::Events& tell)
{
    decoder->hear(std::span(sound).subspan(heard));
    decoder->end();
    const std::string words = decoder->words();
    if (words.empty()) return tell.error(Recogniser::NO_SPEECH);
    if (const std::string pattern = sound_pattern(sound, RATE); !pattern.empty()) tell.pattern(pattern);

    const std::string again = decoder->whole(Decoder::ORDERS, sound);
    const auto order = VoiceGrammar::order_of(words), other = VoiceGrammar::order_of(again);
    const OrderNet::Opinion best = net.judge(sound);
    const bool first = order == best.order, second = other == best.order;
    const Heard said{first ? words : best.words, grew && first && words.starts_with(shown) ? SURE : LIKELY};

    // "port ten no" goes on, and "four ten" isn't "port ten". But a course's last digit has an echo at times.
    const std::string last_word = best.words.substr(best.words.rfind(' ') + 1);
    const bool echo = best.order.kind == HelmOrder::Kind::steer && words == best.words + " " + last_word;
    if ((words.starts_with(best.words + " ") && !echo) || words.starts_with("four "))
        return tell.result({words, order ? HARDLY : LIKELY});

    const bool twice = (first || second) && best.fit >= POOR;
    const bool certain = best.fit >= FITS_ALONE && best.lead >= LEADS_ALONE;
    if (twice && voice - room >= NOISY) {
        if (certain || (first && best.fit >= FITS && best.lead >= LEADS)) return tell.result(said);
        if (first && second && leads(*order, again)
            && VoiceGrammar::order_of(decoder->whole(Decoder::TALK, sound)) == order)
            return tell.result(said);
    }
    if (twice || certain) return tell.result({said.text, HARDLY});
    if (order && other && order != other) return tell.recheck(words, {again, LIKELY});
    tell.result({words, order ? HARDLY : LIKELY});
}

// `words` are those of the last hearing.
bool Ear::leads(const HelmOrder& order, const std::string& words)
{
    const int score = decoder->score();
    decoder->know_rivals(rivals_of(order, words));
    if (decoder->whole(Decoder::RIVALS, sound).empty()) return true;
    return score - decoder->score() >= (order.kind == HelmOrder::Kind::steer ? COURSE_LEAD : LEAD);
}
