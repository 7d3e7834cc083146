// What becomes of words that were no clear order, and of a microphone that doesn't hear.
#include "base/text.h"
#include "scenes/crew/spoken_orders.h"
#include "sim/speech/voice_grammar.h"
#include <fmt/format.h>

using fmt::format;
using State = SpeechInput::State;
using Why = SpeechReading::Why;
using Family = SpokenLine::Family;

namespace {

bool one_of(std::string_view text, std::initializer_list<std::string_view> all)
{
    return std::ranges::find(all, text) != all.end();
}

bool two_digits(std::string_view text)
{
    const auto words = order_words(text);
    const auto digit = [](const std::string& w) { return VoiceGrammar::number_of({&w, 1}).size() == 1; };
    return words.size() == 2 && std::ranges::all_of(words, digit);
}

struct Advice {
    const char* words;
    bool ask = false;  // the helmsman asks for it again, too
};

// Of our own recogniser, whose mistakes are known
std::optional<Advice> advice(Why why, std::string_view text, bool quiet)
{
    const bool faint = why == Why::silent || why == Why::unclear || why == Why::empty || why == Why::low;
    if (faint && quiet) return Advice{"Quieter than setup. Move closer and tap RETRY."};
    if (one_of(text,
            {"four ten", "four twenty", "four five", "four thirty", "port", "starboard", "board five",
                "board ten", "oh", "over"}))
        return Advice{"Side or angle unclear. Say both together, or tap ORDERS."};
    if (one_of(text, {"zero zero", "steer zero zero", "zero zero zero", "zero zero one"}))
        return Advice{"Check all three digits. Say STEER, then each digit."};
    if (text.starts_with("helm ") || text.starts_with("rudder "))
        return Advice{"Say only the side and angle, e.g. PORT TEN."};
    if (why == Why::speed) return Advice{"Speed unchanged. Say NAVIGATION FULL only if intended."};
    if (text == "ease" || text.starts_with("ease "))
        return Advice{"Say EASE TO and the angle. Check the current rudder."};
    if (why == Why::digit || text.starts_with("steer ") || two_digits(text))
        return Advice{"Say STEER and three digits. Use ZERO for 0."};
    switch (why) {
    case Why::low:
        return Advice{"Unclear order. Tap RETRY or use ORDERS."};
    case Why::silent:
        return Advice{"No mic signal. Check microphone access or move closer.", true};
    case Why::unclear:
        return Advice{"Unclear speech. Say one complete order.", true};
    case Why::empty:
        return Advice{"No words heard. Wait for LISTEN, then speak.", true};
    case Why::conflict:
        return Advice{"Orders differ. Repeat one complete order.", true};
    case Why::unknown:
        return Advice{"Incomplete order. Repeat it or tap ORDERS.", true};
    default:
        return {};
    }
}

std::string_view reason(Why why)
{
    return why == Why::conflict ? "Different orders heard"
        : why == Why::low       ? "Unclear speech"
        : why == Why::unknown   ? "Use one complete order"
                                : "Try again";
}

// What he began to say, to be finished by hand
std::optional<OrderRow::Kind> meant(const std::string& text, bool digit_change)
{
    const std::string first(text.substr(0, text.find(' ')));
    if (digit_change || first == "steer") return OrderRow::Kind::course;
    if (one_of(first, {"port", "starboard", "hard"})) return OrderRow::Kind::wheel;
    return {};
}

}

// Half understood: he may check it, choose it by hand, or finish it.
bool SpokenOrders::offered(Why why, const std::string& text)
{
    const SpeechReading& last = input->last;
    const bool same = may(true) && ordered() == heard_at;
    const auto empty = [&](const char* words) {
        mic.set(MicKey::State::idle);
        stand({.meant = meant(text, last.digit_change)});
        tip(words);
        return true;
    };
    if (last.touch_wheel && !armed && same) {
        mic.set(MicKey::State::idle);
        stand({.manual = last.touch_wheel});
        return true;
    }
    if (!armed && may(true)) {
        if (why == Why::conflict && last.digit_change)
            return empty("Heading changed. Say STEER and three digits again.");
        if (!text.empty() && why == Why::prefix)
            return empty("Sound before order. Wait for LISTEN, then speak.");
        if (!text.empty() && why == Why::conflict)
            return empty("Conflicting words. Repeat one order or tap ORDERS.");
        if (!text.empty() && why == Why::unclear)
            return empty("Final words unclear. Tap RETRY or choose ORDERS.");
    }
    if (why != Why::low || !last.check_option || !same) return false;
    mic.set(MicKey::State::idle);
    offer(*last.check_option, !(input->direct && last.direct));
    return true;
}

void SpokenOrders::not_understood(Why why, const std::string& heard)
{
    if (!desk.sim) return;
    if (!input->last.apply_note.empty()) desk.session.apply_note = input->last.apply_note;
    const std::string text = lower(trim(heard));
    if (offered(why, text)) return;
    const bool wordless = input->heard().partial.empty();
    const auto again = [&] { say(Speaker::helm, phrases.line(Phrasebook::Key::say_again), Family::retry); };
    if (armed) {
        const bool nothing = (why == Why::empty || why == Why::silent) && wordless;
        restart_at = now + (nothing ? 0.2 : 0.35);
        if (!nothing) mic.set(MicKey::State::again), again();
        return;
    }
    mic.set(MicKey::State::again);
    if (input->embedded()) {
        const double usual = desk.settings.mic_checked ? desk.settings.mic_reference : 0;
        const Utterance& said = input->heard();
        const bool quiet = usual > 0.1 && said.has_level && said.peak < 0.48 * usual;
        if (const auto a = advice(why, text, quiet)) {
            stand({.meant = meant(text, false)});
            tip(a->words);
            if (a->ask) again();
            return;
        }
    }
    if (why == Why::empty && wordless) return tip("Wait for LISTEN. Try “Steer zero four eight”.");
    tip(format("{}  ·  “{}”", reason(why), first_chars(text, 36)));
    again();
}

void SpokenOrders::offline_missing()
{
    end();
    if (std::exchange(told_offline, true))
        desk.navigator.toast("Offline English unavailable. Check Settings → Test MIC or use ORDERS.", 4);
    else
        desk.navigator.toast(
            "The offline English pack for on-device speech recognition is not on this phone. "
            "Download it in Android Settings → System → Languages → On-device speech recognition "
            "(or Google app → Settings → Voice → Offline speech recognition), then try MIC again. "
            "TARNE itself never uses the network.",
            8);
}

void SpokenOrders::denied()
{
    end();
    desk.navigator.toast(
        "Allow the microphone in Android Settings → Apps → TARNE VARIVAZOD → Permissions. TARNE "
        "uses on-device recognition and does not save mic audio.",
        7);
}

void SpokenOrders::failed(int code, const std::string& why)
{
    end();
    desk.navigator.toast(
        format("Voice command: {} (code {}). Settings → Test MIC shows what the phone has.", why, code), 6);
}

void SpokenOrders::pack(Recogniser::Pack p)
{
    using enum Recogniser::Pack;
    const bool failed = p == download_failed, done = p == downloaded;
    desk.navigator.toast(done ? "Offline English speech pack ready. Voice commands are on."
            : failed          ? "Android could not install offline English. Check Settings → Test MIC."
                     : "Android is preparing offline English. Use ORDERS until the pack is installed.",
        done ? 4 : 5);
}

// ---- what he reads meanwhile

std::string SpokenOrders::hint() const
{
    if (!input) return "";
    const std::string& words = input->heard().partial;
    const bool ready = input->ready_to_speak();
    const auto shown = [&](size_t most) { return std::string(first_chars(words, most)); };
    switch (input->state()) {
    case State::idle:
        return standing ? row_advice(*standing, input->last) : "";
    case State::asking:
        return "Allow microphone access to speak";
    case State::thinking:
        return "Checking order…  " + shown(55);
    case State::listening:
        break;
    }
    const std::string text = lower(trim(words));
    if (input->embedded() && input->heard().clean_mid(text))
        return "MIDSHIPS heard   •   Checking final words…";
    if (input->embedded() && complete_phrase(text))
        return format("Heard “{}”   •   Checking final words…", words);
    if (armed && ready)
        return words.empty() ? "" : format("LIVE   •   “{}…”   •   Tap MIC to stop", shown(38));
    if (input->embedded() && ready) return input->listen_hint();
    if (words.find(' ') != words.npos) return format("Hearing “{}…”   ·   Waiting for final", shown(42));
    if (!words.empty()) return format("YOU: “{}…”", shown(70));
    if (ready) return "Say one order  ·  Tap MIC to finish";
    return input->embedded() ? "Preparing offline voice… wait for LISTEN"
                             : "Opening microphone… wait for LISTEN";
}
