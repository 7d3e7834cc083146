#pragma once
#include "sim/speech/reading.h"

// What has been heard of one utterance so far, and how its words grew: the last words are trusted only as far
// as those before them led there.
struct Utterance {
    static constexpr size_t MOST_STEPS = 64, LONGEST = 128;  // more is no order
    static constexpr double SETTLES = 0.38;                  // s that words must stand

    struct Step {
        std::string text;  // lower case
        double t = 0;      // s on the clock of whoever listens
    };

    bool embedded = true;  // heard by our own recogniser

    std::string partial;              // the words so far, as the recogniser writes them
    std::vector<Step> trace;          // all that it has taken them for, never the same twice in a row
    std::vector<Heard> alternatives;  // other readings of the whole
    std::optional<HelmOrder> order;   // the last partial words that were one
    std::string settled;              // words that stood long enough
    double word_age = 0;              // s that these words have stood

    bool received_words = false;
    bool contradiction = false;  // a refusal, or one order after another
    bool overflow = false;       // too much for one order
    bool lead_sound = false;     // something sounded just before it

    std::string pattern;     // its SoundPattern, or empty
    double peak = 0;         // 0..1, the loudest so far
    bool has_level = false;  // the recogniser tells how loud it is

    void hear(std::string_view words, double now);  // the whole of them, again and again
    void track(const HelmOrder&, std::string_view words);
    void pass(double dt);

    bool no_doubt() const { return !contradiction && !overflow; }
    bool grows() const;                            // each step is the one before it and more words
    bool consistent(std::string_view text) const;  // grew into just these words, without a doubt
    bool clean_mid(std::string_view text) const;   // "midships", heard as nothing else on the way
    std::optional<HelmOrder> touch_wheel() const;  // a side and an angle that stand on the display
};

// Words that need no more: "ease to ten", or three digits of a course with or without STEER
bool complete_phrase(std::string_view text);
bool is_mid_form(std::string_view text);
bool word_prefix(std::string_view a, std::string_view b);  // b begins with all words of a
