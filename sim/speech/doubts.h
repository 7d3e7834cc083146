#pragma once
#include "sim/speech/utterance.h"

// What an officer's confirmation may rest on when a reading is unsure: each asks how the words grew, and how
// sure the recogniser was of the last ones.
namespace Doubts {

bool centre_review(const Utterance&, const Heard&);  // midships, with a word too many on the way
bool review_final(
    const Utterance&, const Heard&);  // a standard order that grew cleanly, or lacked its last word
bool manual_phrase(const Utterance&, const Heard&);   // a phrase that is seldom anything else
bool check_option(const Utterance&, const Heard&);    // nearly sure
bool settled_option(const Utterance&, const Heard&);  // as our own recogniser writes it

// "steer one one two five" for 125: a digit was heard twice, and it doesn't matter which.
std::optional<HelmOrder> duplicate_course(const Utterance&, const Heard&);

// The words wavered on the way to this order. Marks in the reading what is to be checked.
bool unstable(const Utterance&, const Heard&, HelmOrder::Kind, SpeechReading&);

}
