/*
 * Runs the microphone key as a state machine: idle, asking for permission, listening, thinking. A
 * press starts the engine, whose events gather in the shared `said`; a release, a second tap or
 * tick ends the listening. The final result, second decoding or error is judged and goes through
 * finish to the owner. Waiting is bounded by time limits in tick. Owner calls may come straight
 * back into this object, so the state is changed before the owner is told.
 */
#include "sim/speech/speech_input.h"
#include "base/text.h"
#include "sim/speech/judge.h"
#include "sim/speech/sound_pattern.h"
#include <algorithm>
#include <fmt/format.h>
#include <utility>

using Why = SpeechReading::Why;

namespace {

constexpr double TAP = 0.35;         // s; pressed for less, the key needn't be held
constexpr double THINK_MOST = 4;     // s for the last words
constexpr double LISTEN_MOST = 12;   // s
constexpr double PREPARE_MOST = 25;  // s to load our own model
constexpr double START_MOST = 5;     // s for a phone's service to begin
constexpr double ASK_MOST = 30;      // s
constexpr double QUIET_MOST = 4.5;   // s without a word, when nothing is heard at all
constexpr double NO_WORDS = 6;       // s without a word, when something is
constexpr double FAINT = 0.04;       // level of a microphone that hears nothing

}

SpeechInput::SpeechInput(Recogniser* e, Listener& o)
    : engine(e)
    , owner(o)
{
}

// The engine was given this object to report to, so a running utterance must be called off first.
SpeechInput::~SpeechInput()
{
    if (hears()) engine->cancel();
}

bool SpeechInput::hears() const
{
    return is == State::listening || is == State::thinking;
}

void SpeechInput::turn(State to)
{
    // Turning to the same state neither restarts state_t nor tells the owner.
    if (is == to) return;
    is = to, state_t = 0;
    owner.state_changed(to);
}

void SpeechInput::press(double t)
{
    if (!available()) return;
    if (is == State::listening && tapped) return release(t, true);
    // Permission may have come while the question stood; the press then goes on to begin.
    if (is == State::asking && granted()) turn(State::idle);
    if (is != State::idle) return;
    if (granted()) return begin(t);
    // The state comes first, as permission_answer ignores an answer that arrives in any other.
    turn(State::asking);
    engine->ask_permission();
}

void SpeechInput::begin(double t)
{
    said = {.embedded = embedded()};
    last = {};
    pressed_at = t;
    word_t = sound_t = loudness = 0;
    is_ready = tapped = stop_pending = missing_told = downloading = false;
    turn(State::listening);
    if (is == State::listening) engine->start(*this, language);  // unless the owner thinks better of it
}

void SpeechInput::release(double t, bool force)
{
    if (is != State::listening) return;
    // Let go after 0.2 s, the key counts as tapped and listening goes on; after 0.5 s the
    // utterance is stopped.
    if (!force && t - pressed_at < TAP) {
        tapped = true;
    } else if (is_ready) {
        turn(State::thinking);
        engine->stop();
    } else if (force) {
        cancel();
    } else {
        // The engine isn't ready yet, so the listening is kept and will end as a tapped one does.
        stop_pending = tapped = true;
    }
}

void SpeechInput::cancel()
{
    const bool heard = hears();
    const double peak = said.peak;
    // Only the peak and has_level outlive the utterance; words, trace and pattern go.
    said = {.embedded = embedded(), .peak = peak, .has_level = said.has_level};
    loudness = 0, is_ready = false;
    if (heard) engine->cancel();
    turn(State::idle);
}

void SpeechInput::permission_answer(bool yes)
{
    if (is != State::asking) return;
    turn(State::idle);
    if (!yes) return owner.denied();
    begin(clock);
    // Set after begin, which clears it. No key press belongs to this listening, so it must be able
    // to end by itself.
    tapped = true;
}

void SpeechInput::tick(double dt)
{
    clock += dt, state_t += dt;
    // A full level sinks to nothing in half a second.
    loudness = std::max(0., loudness - 2 * dt);
    if (hears()) said.pass(dt);
    // The engine's events arrive inside this call, so the state tested below may be a new one.
    if (engine) engine->tick(dt);

    if (is == State::asking) {
        // Permission is also polled, in case no answer is ever delivered.
        if (state_t > 0.5 && granted()) return permission_answer(true);
        if (state_t <= ASK_MOST) return;
        cancel();
        owner.denied();
    } else if (is == State::thinking && state_t > THINK_MOST) {
        // Words that had settled on the display can still be judged. Only the engine is cancelled
        // here: our own cancel() would wipe `said` and leave the thinking state, and error() needs
        // both.
        if (said.touch_wheel() && said.settled == said.partial && granted()) {
            engine->cancel();
            error(Recogniser::NO_MATCH);
        } else {
            fail(Recogniser::NO_ANSWER, "No final answer. Tap MIC and repeat one order");
        }
    } else if (is == State::listening && !is_ready) {
        // Until the engine is ready, state_t counts the loading time, with more patience for our
        // own model than for a service.
        if (state_t > (embedded() ? PREPARE_MOST : START_MOST))
            fail(Recogniser::NOT_READY,
                embedded() ? "MIC timed out. Check device microphone access and free space, then retry."
                           : "Microphone did not become ready. Check the offline English pack");
    } else if (is == State::listening && (state_t > LISTEN_MOST || (tapped && has_finished()))) {
        // A key held down is ended only by the time limit; a pause ends just a tapped listening.
        release(clock, true);
    }
}

void SpeechInput::fail(int code, const std::string& why)
{
    // Comes first, so that the owner learns of the failure in the idle state and may start again.
    cancel();
    owner.failed(code, why);
}

// Whether he has said what he wanted to say. The surer the words, the sooner.
bool SpeechInput::has_finished() const
{
    // Both count from the last loud sound and the last new word, or from ready if there was none.
    const double quiet = state_t - sound_t, wordless = state_t - word_t;
    // In quiet, a phrase ending in " five" can finish 0.46 s after its last word; with noise going
    // on it takes 1.05 s.
    if (said.touch_wheel() && said.word_age >= 0.46 && (quiet >= 0.3 || said.word_age >= 1.05)) {
        const bool whole = said.partial.ends_with(" five") || said.partial.ends_with(" ten");
        if (whole || said.word_age >= 0.86) return true;  // "twenty" may become "twenty five"
    }
    // The pauses below are judged for our own model only; a service can report the end itself
    // through ended().
    if (!embedded()) return false;
    if (!said.received_words) return state_t >= (said.peak > FAINT ? NO_WORDS : QUIET_MOST);
    const std::string text = lower(trim(said.partial));
    const bool whole = said.clean_mid(text) || (complete_phrase(text) && said.consistent(text));
    // A whole order needs 0.65 s without a new word and some quiet, or 1.25 s in noise. Anything
    // else is given 3 s.
    return (whole && wordless >= 0.65 && (quiet >= 0.36 || wordless >= 1.25)) || wordless >= 3;
}

std::string SpeechInput::listen_hint() const
{
    if (!is_ready) return "Preparing offline voice…";
    if (!said.partial.empty())
        return fmt::format("Heard   “{}…”   ·   Tap to finish", first_chars(said.partial, 42));
    if (state_t > 2.2 && said.peak < FAINT) return "No mic signal yet  ·  Speak closer or tap to finish";
    if (state_t > 2.2) return "Sound detected  ·  Say one order, then pause";
    return "Listening   ·   Say one order   ·   Tap to finish";
}

// ---- what the recogniser tells. Before it is ready, that is still about an utterance given up.

void SpeechInput::ready()
{
    if (is != State::listening || is_ready) return;
    // The clock of the state starts again, so loading time doesn't count towards the listening
    // limit.
    is_ready = true, state_t = 0;
    if (stop_pending) tapped = true;
}

void SpeechInput::ended()
{
    if (is == State::listening && is_ready) turn(State::thinking);
}

void SpeechInput::sound(double dB)
{
    if (is != State::listening || !is_ready) return;
    said.has_level = true;
    // Maps -2 to 10 dB onto 0 to 1, so 4 dB gives 0.5.
    const double loud = (dB + 2) / 12;
    // The limit for speech follows the user's own level: 0.6 gives 0.192, while 0.2 would give
    // 0.064 and is raised to 0.09. Without a known level it is about 0.21.
    const double cut = user_level > 0.05 ? std::clamp(user_level * 0.32, 0.09, 0.27) : 2.5 / 12;
    if (loud > cut) sound_t = state_t;
    loudness = std::max(loudness, std::clamp(loud, 0., 1.));
    said.peak = std::max(said.peak, loudness);
}

void SpeechInput::partial(std::string_view words)
{
    if (!hears() || !is_ready) return;
    // The same words told again don't count as new, or a service repeating itself would put off
    // the end. The comparison must come before hear takes the words in.
    if (!words.empty() && words != said.partial) word_t = state_t;
    said.hear(words, clock);
}

void SpeechInput::lead_sound()
{
    if (hears() && is_ready) said.lead_sound = true;
}

void SpeechInput::pattern(const std::string& digits)
{
    // A malformed pattern is stored as empty, which the judge takes as none.
    if (hears() && is_ready) said.pattern = SoundPattern::valid(digits) ? digits : "";
}

void SpeechInput::alternatives(std::span<const Heard> all)
{
    if (hears() && is_ready) said.alternatives.assign(all.begin(), all.end());
}

void SpeechInput::pack(Recogniser::Pack p)
{
    // Remembered so that error() doesn't report the pack as missing while it is on its way.
    if (p == Recogniser::Pack::downloading && hears()) downloading = true;
    owner.pack(p);
}

JudgeOptions SpeechInput::options() const
{
    return {direct, careful, is_ready && granted(), trained_port, trained_starboard};
}

void SpeechInput::result(const Heard& words)
{
    if (!hears() || !is_ready) return;
    // Alternatives must have arrived before the result to matter here: with any present, the
    // fuller review judges even in direct mode.
    if (direct && embedded() && said.alternatives.empty())
        finish(judge_direct(said, words, options(), clock));
    else
        finish(judge_review(said, words, options()));
}

void SpeechInput::recheck(const std::string& first, const Heard& second)
{
    if (!hears() || !is_ready) return;
    // Two decodings that agree on an order still give only an offer, never an order carried out;
    // without agreement it becomes an error.
    const auto order = granted() ? crosscheck(said, first, second) : std::nullopt;
    if (!order) return error(Recogniser::READINGS_DIFFER);
    said.partial = second.text;
    finish({.text = second.text,
        .conf = second.conf,
        .why = Why::low,
        .direct = direct,
        .check_option = order,
        .verify_digits = order->kind == HelmOrder::Kind::steer});
}

void SpeechInput::finish(SpeechReading reading)
{
    last = std::move(reading);
    // The trace has served once the reading is judged, so it is cleared here and not by the
    // callers.
    said.trace.clear();
    turn(State::idle);
    // A copy, because begin() empties `last` while the order and text are still being passed on.
    const SpeechReading told = last;  // the owner may begin anew
    if (told.ok)
        owner.order(*told.order, told.text);
    else
        owner.not_understood(told.why, told.text);
}

void SpeechInput::error(int code)
{
    if (!hears()) return;
    if (code == Recogniser::NO_LANGUAGE || code == Recogniser::NO_PACK) {
        // Told at most once a listening, as begin() resets the mark, and not during a download.
        const bool tell = !std::exchange(missing_told, true) && !downloading;
        said.trace.clear();
        turn(State::idle);
        if (tell) owner.offline_missing();
        return;
    }
    switch (code) {
    case Recogniser::NO_SPEECH:
    case Recogniser::NO_MATCH:
    case Recogniser::SOUND_BEFORE:
    case Recogniser::READINGS_DIFFER:
    case Recogniser::END_UNCLEAR:
        // These codes are about the words, not the device, so what was gathered in `said` is
        // judged and may still give a reading.
        return finish(judge_error(said, code, options()));
    }
    said.trace.clear();
    turn(State::idle);
    if (code == Recogniser::NO_PERMISSION)
        owner.denied();
    else
        owner.failed(code, speech_error(code));
}

std::string speech_error(int code)
{
    // Codes not listed, NOT_READY among them, get the general text at the end.
    switch (code) {
    case Recogniser::NOT_LOADED:
        return "Offline speech could not load. Keep 100 MB free, restart and tap Test MIC";
    case Recogniser::NETWORK_TIMEOUT:
    case Recogniser::NETWORK:
    case Recogniser::SERVER:
    case Recogniser::DISCONNECTED:
        return "The phone's speech service wanted the network or stopped. Make sure the offline English pack "
               "is downloaded";
    case Recogniser::AUDIO:
        return "The microphone is busy (another app, a call or the screen recorder). Close it and try again";
    case Recogniser::CLIENT:
    case Recogniser::BUSY:
    case Recogniser::TOO_MANY:
        return "The phone's speech service is busy. Wait a second and try MIC again";
    }
    return "The phone's speech recognition did not start";
}
