/*
 * Plays a queue of scripted utterances as recogniser events, on a clock that only tick moves.
 * After start come ready, then levels and a growing partial, a word at a time. stop merely notes
 * the time; a later tick calls finish, which takes the front entry off the queue and reports it.
 */
#include "sim/speech/scripted_recogniser.h"
#include "base/phrase.h"
#include <utility>

constexpr double OPENS = 0.2;    // s until he may speak
constexpr double ANSWERS = 0.1;  // s for the last words

void ScriptedRecogniser::start(Events& events, std::string_view)
{
    // The queue isn't touched, so an utterance that was cancelled is heard again at the next
    // start.
    listener = &events, t = 0, stopped = -1, told = 0;
}

void ScriptedRecogniser::stop()
{
    stopped = t;
}

void ScriptedRecogniser::tick(double dt)
{
    if (!listener) return;
    const double before = std::exchange(t, t + dt);
    if (before < OPENS && t >= OPENS) listener->ready();
    // ready() may have cancelled, hence the second look at the listener.
    if (t < OPENS || !listener) return;

    const std::vector<std::string> words
        = says.empty() ? std::vector<std::string>{} : split_words(says[0].words);
    const bool speaks = told < words.size() && stopped < 0;
    listener->sound(speaks ? says[0].loud : -2);
    // At the usual pace the first word comes after 0.5 s and the second after 0.8 s, never two in
    // one tick.
    if (speaks && t > OPENS + pace * double(told + 1)) {
        ++told;
        listener->partial(join({words.begin(), words.begin() + long(told)}, " "));
    }
    if (stopped >= 0 && t > stopped + ANSWERS) finish();
}

// The listener may begin anew while it is told.
void ScriptedRecogniser::finish()
{
    Events& to = *std::exchange(listener, nullptr);
    if (says.empty()) return to.error(NO_SPEECH);
    // Taken off before anything is told, so a start from within the result finds the next
    // utterance in front.
    const Says said = std::move(says.front());
    says.pop_front();
    if (!said.pattern.empty()) to.pattern(said.pattern);
    if (said.error)
        to.error(said.error);
    else if (!said.recheck.empty())
        to.recheck(said.words, {said.recheck, said.conf});
    else
        to.result({said.words, said.conf});
}
