#pragma once
#include "sim/crew/helm_order.h"

// What the recogniser understood of one utterance, and how sure it was: 0 to 1, -1 when it doesn't say.
struct Heard {
    std::string text;
    double conf = -1;
};

// The outcome of one listening: an order, an offer that the officer must confirm, or neither.
struct SpeechReading {
    enum class Why { none, empty, unknown, low, conflict, digit, speed, silent, unclear, prefix };

    bool ok = false;                 // give `order` now
    std::optional<HelmOrder> order;  // also kept when it was unsure or contradicted
    std::string text;                // as read; after an error the last words on the display
    double conf = -1;
    Why why = Why::none;

    bool direct = false;                    // carried out at once, with UNDO; an offer needs one APPLY
    std::optional<HelmOrder> check_option;  // with `low`: offered
    std::optional<HelmOrder>
        touch_wheel;             // stood on the display when no final words came: to be chosen by hand
    bool from_display = false;   // the offer comes from the display, after an error
    bool profile_match = false;  // the offer comes from his own sound patterns

    bool practice_reading = false;  // after an error: the words had grown without a doubt
    bool practice_only = false;     // sure, but refused because the words wavered

    bool verify_digits = false;     // a course to be checked digit by digit
    bool bare_heading = false;      // three digits without STEER
    bool digit_change = false;      // a digit of the course changed while he spoke
    bool recovered_prefix = false;  // STEER was heard behind its first digit
    bool centre_review = false;     // midships, not quite clean
    std::string extra_digit;        // the four digits heard, one of them twice

    std::string apply_note;  // with a direct offer: why it needs APPLY, for the settings screen
};
