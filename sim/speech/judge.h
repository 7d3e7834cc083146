#pragma once
#include "sim/speech/utterance.h"

// What is made of an utterance's last words. Each gives the reading that the owner gets to see; its text is
// what he is told, which may be put right.

struct JudgeOptions {
    bool direct = true, careful = false;  // see SpeechInput
    bool granted = true;                  // he still lets us use the microphone
    std::string_view trained_port, trained_starboard;
};

// Our own recogniser, orders carried out at once: one pass over words, their growth and the confidence.
SpeechReading judge_direct(const Utterance&, const Heard& last_words, const JudgeOptions&, double now);

// All other readings: among alternatives, and with the officer's confirmation.
SpeechReading judge_review(Utterance&, const Heard& last_words, const JudgeOptions&);

// Two decodings that differ. The order that both may mean is only ever offered.
std::optional<HelmOrder> crosscheck(const Utterance&, const std::string& first, const Heard& second);

// The recogniser gave up with one of its errors: what stood on the display may still be offered.
SpeechReading judge_error(const Utterance&, int code, const JudgeOptions&);

bool standard_form(std::string_view text);  // exactly an order, in the words it is taught in
