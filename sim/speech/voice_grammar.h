#pragma once
#include "sim/speech/reading.h"
#include <span>

// Spoken helm and engine orders. A text is exactly one well-formed order or none at all: nobody wants the
// wheel put over by half a sentence.
namespace VoiceGrammar {

std::optional<HelmOrder> order_of(std::string_view text);
SpeechReading pick(std::span<const Heard> alternatives);  // best first

std::string clean(std::string_view text);  // mishearings, fillers and number words set right: "port 15"
std::string number_of(std::span<const std::string> words);  // the figures of a run of number words
int side_of(const HelmOrder& order);  // +1 starboard or ahead, -1 port or astern, else 0

// A line for each reading, its confidence behind a tab
std::vector<Heard> parse_alternatives(std::string_view lines);

std::vector<std::string> bias_phrases();  // what the recogniser should expect

}
