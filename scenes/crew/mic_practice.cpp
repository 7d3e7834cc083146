/*
 * Has the user speak given orders and compares what was understood with what was asked; an order
 * that is heard here is only scored. items and index hold the running list, and begin() starts a
 * new one for a lesson, a mix or a review. practise() starts the input, tick() drives it, and its
 * outcomes come back through order() and not_understood(). These keep the score and the set of
 * missed phrases, trouble, from which review() makes its list.
 */
#include "scenes/crew/mic_practice.h"
#include "base/text.h"
#include "sim/speech/voice_grammar.h"
#include <fmt/format.h>

using namespace ShellUI;
using fmt::format;
using State = SpeechInput::State;
using Why = SpeechReading::Why;

namespace {

// Each phrase is also its own answer key: order_in() reads it with the voice grammar. A new one
// must be an order that the grammar knows, or there is nothing right to compare with. The rows
// follow the order of Lesson.
const Table<MicPractice::Lesson, std::vector<std::string>> LESSONS{{
    {"Steer zero four eight", "Zero four eight", "Oh four eight", "Steer oh four eight",
        "Steer zero zero eight", "Steer zero four nine", "Steer one two five", "Steer two seven zero",
        "Steer three five nine", "Zero zero zero"},
    {"Starboard ten", "Midships", "Port five", "Port fifteen", "Starboard twenty", "Port twenty five",
        "Hard a port", "Hard a starboard", "Ease to ten", "Steady", "Steady as she goes"},
    {"Half ahead", "Slow ahead", "Dead slow ahead", "Full ahead", "Navigation full", "Stop engine",
        "Dead slow astern", "Slow astern", "Half astern", "Full astern"},
}};

constexpr Table<MicPractice::Lesson, const char*> HELP{{
    "Wait for LISTEN. Say three digits, including the first zero. On the bridge a clear order acts at once; "
    "check the helmsman's repeat-back.",
    "Give one wheel order at a time. The helmsman repeats it and reports when the wheel is over.",
    "The OOW repeats your order and moves the telegraph. The engine room answers separately.",
}};

constexpr std::string_view AT_FIRST = "Practice only. Your ship stays unchanged.";

HelmOrder order_in(const std::string& phrase)
{
    // A phrase that the grammar doesn't know gives a default order, not an error.
    return VoiceGrammar::order_of(phrase).value_or(HelmOrder{});
}

std::string digit_words(int course)
{
    std::string text = digits(course);
    std::ranges::replace(text, '-', ' ');
    return text;
}

std::string_view reason(Why why)
{
    switch (why) {
    case Why::empty:
        return "No speech";
    case Why::silent:
        return "No mic signal. Speak closer";
    case Why::unclear:
        return "Unclear. Pause after the order";
    case Why::low:
        return "Low confidence";
    case Why::conflict:
        return "Conflicting guesses";
    default:
        return "Unknown order";
    }
}

}

MicPractice::MicPractice(Desk& d)
    : Column(px(7))
    , desk(d)
    , input(d.ears, *this)
    , mouth(d.engine)
{
    name = "mic_practice";
    // Must come before choose(), which writes into the labels and keys that are made here.
    build();
    choose(Lesson::course);
}

MicPractice::~MicPractice()
{
    // The input reports to this object, so it mustn't go on listening once the object is going
    // away.
    input.cancel();
}

void MicPractice::build()
{
    Row& head = add(hbox(8));
    head.add(label("MIC PRACTICE", 11, GOLD, 1.5, 0.5)).share_x = 1;
    using enum Lesson;
    head.add(segmented<Lesson>(
        {{course, "COURSE"}, {helm, "HELM"}, {engine, "ENGINE"}}, lesson, [this](Lesson l) { choose(l); }, 69,
        33));
    help = &add(wrap_label("", 10));
    prompt = &add(wrap_label("", 13, TEAL));

    Row& keys = add(hbox(5));
    const auto key = [&](const char* text, void (MicPractice::*act)(), Kind kind, double w) -> Button& {
        Button& b = keys.add(button(
            text, [this, act] { (this->*act)(); }, kind, w, 35, 10));
        b.name = text;
        return b;
    };
    hear_key = &key("▶  HEAR", &MicPractice::hear, Kind::secondary, 70);
    main = &key("PRACTISE", &MicPractice::practise, Kind::primary, 83);
    main->share_x = 1;
    key("NEXT", &MicPractice::next, Kind::secondary, 53);
    mix_key = &key("MIX", &MicPractice::mix, Kind::ghost, 49);
    told = &add(wrap_label("", 10));
    // It has no text yet: show() writes the count into it, and hides it while nothing is missed.
    review_key = &add(button(
        "", [this] { review(); }, Kind::secondary, 82, 32, 10));
    review_key->fill_x = Fill::begin;
}

void MicPractice::stop()
{
    input.cancel();
    mouth.hush();
}

void MicPractice::begin(std::vector<std::string> phrases, std::string_view feedback)
{
    // Stops first, because an utterance still under way was meant for the old phrase and mustn't
    // be scored against the new one. The list mustn't be empty, since next() divides by its size.
    stop();
    items = std::move(phrases), index = 0;
    told->text = feedback;
    show();
}

void MicPractice::choose(Lesson l)
{
    lesson = l;
    // Only a new lesson clears the score and the missed phrases. mix() and review() go straight to
    // begin() and keep them.
    trouble.clear();
    tries = hits = 0;
    begin(LESSONS[l], AT_FIRST);
}

void MicPractice::show()
{
    // To be called after a change of phrase, score or trouble, as nothing else refreshes these
    // texts. Course 8 is shown as 008°. The feedback in told is left alone, so callers may set it
    // before.
    const HelmOrder o = order_in(phrase());
    const std::string course = o.kind == HelmOrder::Kind::steer ? format(" {:03}°", o.course) : "";
    prompt->text = format("Say “{}”{}    ·    {}/{} matched", phrase(), course, hits, tries);
    help->text = HELP[lesson];
    mix_key->visible = lesson == Lesson::course;
    review_key->visible = !trouble.empty();
    review_key->text = format("REVIEW {}", trouble.size());
}

void MicPractice::hear()
{
    // No example while the input is busy, or the microphone could pick up the loudspeaker.
    if (input.state() != State::idle) return;
    mouth.set(desk.settings);
    // Speaks the order's own wording, not the phrase on show, so two phrases that mean the same
    // order sound alike.
    const std::string text = order_text(order_in(phrase()));
    if (!mouth.on || mouth.volume <= 0)
        told->text = "Enable sound and bridge voices to hear an example.";
    else if (mouth.say({.who = Speaker::master, .english = text, .taglish = text}))
        told->text = "Listen to the full order. Tap PRACTISE when ready.";
    else
        told->text = "Read the phrase above, one digit at a time.";
}

void MicPractice::next()
{
    stop();
    index = (index + 1) % items.size();
    told->text = "Wait for LISTEN before speaking.";
    show();
}

// Another course than this one
void MicPractice::mix()
{
    // Adding 1 to 359 and wrapping round can't come back to the same course: 48 + 320 = 368, which
    // gives 8.
    const int course = (order_in(phrase()).course + random.range(1, 359)) % 360;
    // Starts from the lesson's list each time, so an earlier mixed course is replaced and they
    // don't pile up.
    auto all = LESSONS[Lesson::course];
    all.push_back("Steer " + digit_words(course));
    begin(std::move(all), "New course. Say the three digits in order.");
    // begin() has gone to the first phrase, but the new course is the last, so the index is moved
    // and the texts are written again.
    index = items.size() - 1;
    show();
}

void MicPractice::review()
{
    if (trouble.empty()) return;
    // The list is a copy. A match takes the phrase out of trouble at once, but it stays in the
    // running list, so the index keeps its place.
    begin({trouble.begin(), trouble.end()}, "Review missed orders. A clean match clears each item.");
}

void MicPractice::practise()
{
    mouth.hush();
    switch (input.state()) {
    case State::listening:
        input.release(0, true);
        // The key reads DONE once he may speak and CANCEL before that. If the release leaves the
        // input idle, there is nothing to be recognised.
        if (input.state() == State::idle) told->text = "Cancelled. Tap PRACTISE to start again.";
        return;
    case State::thinking:
    case State::asking:
        input.cancel();
        told->text = "Cancelled.";
        return;
    case State::idle:
        break;
    }
    const ShellSettings& s = desk.settings;
    input.language = ACCENT(s.voice_cmd_lang);
    input.direct = s.voice_direct, input.careful = s.voice_careful;
    // Runs from the key press, so the total that order() shows includes opening the microphone and
    // recognising.
    waited = 0;
    input.press(0), input.release(0);  // as after a tap: it ends by itself
    if (input.state() == State::idle) told->text = "Recognition unavailable. Use TEST MIC.";
}

void MicPractice::tick(double dt)
{
    if (mouth.speaks()) desk.engine.frame.changed = true;
    if (input.state() == State::idle) return;
    desk.engine.frame.changed = true;
    waited += dt;
    // Looks through all parents for a scrolled area that no longer shows the main key. The
    // microphone mustn't stay open when the key that ends it is out of sight.
    for (Control* c = parent(); c; c = c->parent())
        if (dynamic_cast<Scroll*>(c) && !c->on_screen().meets(main->on_screen())) {
            input.cancel();
            told->text = "Practice stopped. Tap PRACTISE to listen again.";
            return;
        }
    input.tick(dt);
    if (input.state() == State::thinking)
        told->text = format("Checking…  {}", first_chars(input.heard().partial, 56));
    // The state is asked for again, because the input's tick may just have ended the listening,
    // and the key's text must then stay as state_changed() set it.
    if (input.state() != State::listening) return;
    const bool ready = input.ready_to_speak();
    main->text = ready ? "DONE" : "CANCEL";
    told->text = ready     ? "LISTEN  ·  " + input.listen_hint()
        : input.embedded() ? "Preparing offline voice… wait for LISTEN"
                           : "Opening microphone…";
}

// ---- outcomes

void MicPractice::order(const HelmOrder& o, const std::string& text)
{
    // Orders are compared, not words, so another way of saying the same order is a match too.
    const bool match = o == order_in(phrase());
    ++tries, hits += match;
    if (match)
        trouble.erase(phrase());
    else
        trouble.insert(phrase());
    told->text = format("{}  ·  Heard “{}”  →  {}  ·  {:.1f} s total", match ? "Match" : "Try again",
        first_chars(text, 40), order_text(o), waited);
    show();
}

void MicPractice::not_understood(Why why, const std::string& text)
{
    // Counts as a try without a hit, so silence lowers the score just as a wrong order does.
    ++tries;
    trouble.insert(phrase());
    told->text = format("{}  ·  Heard “{}”", reason(why), first_chars(text, 40));
    if (lesson == Lesson::course)
        told->text += format("   ·   Try “steer {}”.", digit_words(order_in(phrase()).course));
    show();
}

void MicPractice::offline_missing()
{
    told->text = "Offline English unavailable. Check the language pack with TEST MIC.";
}

void MicPractice::denied()
{
    told->text = "Allow the microphone in Android app permissions.";
}

void MicPractice::state_changed(State s)
{
    feedback->listening(s == State::listening);
    // Shut in every state but idle, in keeping with the test in hear().
    hear_key->disabled = s != State::idle;
    // Begins as CANCEL; tick() turns it into DONE when he may speak.
    main->text = s == State::idle ? "PRACTISE" : "CANCEL";
    if (s == State::asking) told->text = "Allow microphone access.";
}

void MicPractice::pack(Recogniser::Pack p)
{
    using enum Recogniser::Pack;
    // Whatever is neither downloaded nor failed is told as still under way.
    told->text = p == downloaded ? "Offline English is ready. Tap PRACTISE."
        : p == download_failed   ? "Android could not install offline English. Check TEST MIC."
                                 : "Android is preparing offline English. Try again once installed.";
}
