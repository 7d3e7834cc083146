#include "scenes/crew/voice_setup.h"
#include "base/text.h"
#include "sim/speech/sound_pattern.h"
#include <algorithm>
#include <fmt/format.h>

using namespace ShellUI;
using fmt::format;
using State = SpeechInput::State;

namespace {

constexpr size_t READINGS = 3;
constexpr std::string_view PROMPTS[] = {"Port five", "Starboard ten", "Full ahead"};

// What the recogniser often makes of them
constexpr std::pair<std::string_view, std::string_view> VARIANTS[] = {
    {"port five", "port fife"},
    {"port five", "port 5"},
    {"starboard ten", "star board ten"},
    {"starboard ten", "starboard 10"},
    {"starboard ten", "star bird ten"},
};

// A share of the width, filled
struct Bar : Control {
    double share = 1;
    Color face = TEAL;

    explicit Bar(double high) { least.y = px(high), share_x = 1, hand = Hand::ignore; }
    void draw(Canvas& c) override
    {
        const double round = px(3);
        c.box({0, 0, size().x, size().y}, {NAVY_LIGHT, CLEAR, 0, round});
        if (share > 0) c.box({0, 0, size().x * std::min(share, 1.), size().y}, {face, CLEAR, 0, round});
    }

protected:
    void mark(Mark& m) const override { m.add(share, face); }
};

}

VoiceSetup::VoiceSetup(Desk& d)
    : desk(d)
    , input(d.ears, *this)
    , feedback("Read 3 orders. Sound patterns stay on this device. Tap LATER to skip.")
{
    name = "voice_setup";
    desk.sim->paused.set(Pause::handover);
    build();
    show();
}

VoiceSetup::~VoiceSetup()
{
    input.cancel();
    if (desk.sim) desk.sim->paused.set(Pause::handover, false);
}

void VoiceSetup::build()
{
    auto& shade = make<Panel>(BoxStyle{.face = {0.01f, 0.04f, 0.08f, 0.84f}});
    shade.cover();
    Panel& card = shade.make<Middle>().add(panel(1, 18));
    Column& all = card.add(vbox(9));
    all.least.x = px(428);

    Row& head = all.add(hbox(8));
    head.add(label("VOICE SETUP   •   OFFLINE", 12, GOLD, 1.5, 0.5)).share_x = 1;
    step_label = &head.add(label("", 11, TEAL));
    Row& three = all.add(hbox(5));
    for (Control*& bar : bars) bar = &three.make<Bar>(4);
    title = &all.add(label("", 25, INK, 0, 0.7));
    title->align = Align::centre;
    meter = &all.make<Bar>(7);
    hint = &all.add(wrap_label("", 13, GOLD_LIGHT));
    hint->least.y = px(38), hint->align = Align::centre;

    Row& keys = all.add(hbox(10));
    const auto close = [to = &desk.navigator] { to->close_dialog(); };
    later = &keys.add(button("LATER", close, Kind::secondary, 112, 44, 12));
    later->name = "later";
    main = &keys.add(button(
        "", [this] { press(); }, Kind::primary, 185, 44, 12));
    main->name = "speak", main->share_x = 1;
    all.add(label("Exercise paused   •   Practice only   •   No audio saved", 10, DIM)).align = Align::centre;
}

void VoiceSetup::press()
{
    if (samples.size() == READINGS) return desk.navigator.close_dialog();
    if (taking && ready())
        finish();
    else if (taking) {
        taking = false;
        input.cancel();
        feedback = "Stopped. Tap RETRY when ready.";
    } else if (!input.available())
        feedback = "Offline speech unavailable. Tap LATER to use manual controls.";
    else {
        taking = tried = true;
        input.press(0), input.release(0);
    }
    show();
}

void VoiceSetup::tick(double dt)
{
    input.tick(dt);
    const Utterance& said = input.heard();
    const bool listens = input.state() == State::listening || input.state() == State::thinking;
    // The first two wait for their sound pattern, too.
    if (ready() && said.word_age >= Utterance::SETTLES
        && (samples.size() == READINGS - 1 || SoundPattern::valid(said.pattern)))
        finish();
    else if (taking && input.state() == State::idle)
        take("", false, "Mic interrupted. Tap RETRY to start again.");
    else if (taking && listens && !input.granted()) {
        input.cancel();
        take("", false, "Enable Microphone in Android app permissions.");
    }
    show();
}

bool VoiceSetup::is_prompt(std::string text) const
{
    text = lower(trim(text));
    const std::string wanted = lower(words);
    return text == wanted
        || std::ranges::count(VARIANTS, std::pair<std::string_view, std::string_view>(wanted, text));
}

// The words so far are right, and grew into it without a doubt.
bool VoiceSetup::ready() const
{
    const Utterance& said = input.heard();
    const bool listens = input.state() == State::listening || input.state() == State::thinking;
    if (!taking || !listens || !input.ready_to_speak() || !input.granted()) return false;
    if (!said.no_doubt() || !said.alternatives.empty() || !is_prompt(said.partial)) return false;
    constexpr std::string_view SKIPPED[] = {"", "oh", "four", "board", "star", "the", "please"};
    const std::string text = lower(trim(said.partial));
    return std::ranges::all_of(said.trace, [&](const Utterance::Step& s) {
        return std::ranges::count(SKIPPED, s.text) || word_prefix(s.text, text);
    });
}

void VoiceSetup::finish()
{
    take(input.heard().partial, true);
    input.cancel();
}

void VoiceSetup::take(const std::string& text, bool accepted, const std::string& reason)
{
    if (!taking || samples.size() == READINGS) return;
    taking = false;
    const Utterance& said = input.heard();
    if (accepted && input.granted() && is_prompt(text)) {
        if (samples.size() < 2) (samples.empty() ? port : starboard) = said.pattern;
        samples.push_back(std::clamp(said.peak, 0., 1.));
        misses = 0;
        if (samples.size() == READINGS) return keep();
        words = PROMPTS[samples.size()];
        feedback = "Good match. Tap NEXT MIC and wait for LISTEN.";
        return;
    }
    ++misses;
    feedback = !reason.empty() ? reason : "Try again in a quieter spot. Say only the words above.";
    if (accepted && !text.empty())
        feedback = format("Heard “{}”. Try the words above.", first_chars(text, 26));
    if (misses % 2 || !reason.empty()) return;
    if (samples.size() == READINGS - 1) words = words == "Full ahead" ? "Slow ahead" : "Full ahead";
    feedback = "Wait for LISTEN. Say the whole order once, then pause.";
}

void VoiceSetup::keep()
{
    std::vector<double> sorted = samples;
    std::ranges::sort(sorted);
    if (SoundPattern::distance(port, starboard) == SoundPattern::NOTHING
        || SoundPattern::distance(port, starboard) < SoundPattern::APART)
        port.clear(), starboard.clear();
    ShellSettings& s = desk.settings;
    s.mic_port_pattern = port, s.mic_starboard_pattern = starboard;
    s.mic_reference = sorted[1];
    s.mic_checked = true, s.mic_setup_revision = 2;
    desk.navigator.apply();
    feedback = port.empty() ? "No pattern pair. Use RESET in Mic setup to try again."
                            : "Patterns saved. Listen to the helmsman's repeat-back after each order.";
}

// ---- as it shows

std::string VoiceSetup::advice() const
{
    if (!taking) return feedback;
    if (ready()) return "MATCH   •   " + words;
    const Utterance& said = input.heard();
    switch (input.state()) {
    case State::idle:
        return feedback;
    case State::asking:
        return "Allow microphone access to practise.";
    case State::thinking:
        return "Checking your words…";
    case State::listening:
        break;
    }
    if (!input.ready_to_speak()) return "Preparing offline speech… Please wait.";
    if (!said.partial.empty()) return format("LISTEN   •   {}", first_chars(said.partial, 38));
    if (input.state_time() > 2.2 && said.peak < 0.04) return "LISTEN   •   Move closer to the microphone.";
    return "LISTEN   •   Speak now, then pause.";
}

void VoiceSetup::show()
{
    const size_t n = samples.size();
    const bool done = n == READINGS, paired = done && !port.empty();
    step_label->text = paired ? "COMPLETE" : done ? "LEVEL ONLY" : format("STEP {} OF 3", n + 1);
    for (size_t i = 0; i < bars.size(); ++i)
        static_cast<Bar*>(bars[i])->face = i < n ? TEAL : i == n ? GOLD : NAVY_LIGHT;
    title->text = paired ? "Mic ready" : done ? "Mic level saved" : words;
    later->visible = meter->visible = !done;
    static_cast<Bar*>(meter)->share = taking ? input.level() : 0;
    main->text = done                  ? "DONE"
        : ready()                      ? "USE MATCH"
        : taking                       ? "STOP"
        : !tried                       ? "START MIC"
        : feedback.starts_with("Good") ? "NEXT MIC"
                                       : "RETRY";
    hint->text = advice();
}

// ---- outcomes

void VoiceSetup::not_understood(SpeechReading::Why why, const std::string& text)
{
    const SpeechReading& last = input.last;
    const bool unsure = why == SpeechReading::Why::low && input.heard().no_doubt() && last.conf >= 0.35
        && last.extra_digit.empty();
    take(text, last.practice_only || last.practice_reading || unsure,
        why == SpeechReading::Why::silent ? "Move closer and check the microphone." : "");
}

void VoiceSetup::offline_missing()
{
    take("", false, "Offline voice unavailable. Use LATER for manual orders.");
}

void VoiceSetup::denied()
{
    take("", false, "Allow Microphone in Android app permissions, then retry.");
}

void VoiceSetup::failed(int, const std::string&)
{
    take("", false, "Mic unavailable. Close other audio apps, then retry.");
}

void VoiceSetup::state_changed(State s)
{
    ShellUI::feedback->listening(s == State::listening || s == State::thinking);
}
