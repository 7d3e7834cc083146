#pragma once
#include "sim/ship/ship_engine.h"
#include <string>
#include <vector>

// One helm or engine order, whoever gives it: a key, a spoken phrase, typed words or a script.
struct HelmOrder {
    enum class Kind {
        wheel,      // put the wheel to an angle
        midships,   // centre it
        ease,       // less helm on the side where it is
        steady,     // check the swing and steer the heading at which it is checked
        steady_as,  // steer the heading she has now
        steer,      // steer a course
        engine,     // move the telegraph
    };

    Kind kind = Kind::midships;
    double degrees = 0;  // wheel: + starboard, 35 is hard over; ease: 5, 10, 15 or 20 without a sign
    int course = 0;      // steer: 0 to 359
    Telegraph engine = Telegraph::STOP;

    bool operator==(const HelmOrder&) const = default;
};

inline constexpr Words<HelmOrder::Kind> HELM_ORDER{
    {"wheel", "midships", "ease", "steady", "steady_as", "steer", "engine"}};

// An order given to the bridge team.
struct GivenOrder {
    double t = 0;  // s
    HelmOrder::Kind kind{};
    std::string text;  // as said
};

// The words of an order on the bridge
std::string order_text(const HelmOrder& o);  // as the officer gives it
std::string repeat_text(
    const HelmOrder& o, double hdg = 0);  // as it is repeated back; hdg for "steady as she goes"
std::string report_text(const HelmOrder& o, double course = 0);  // once carried out, steady on `course`
std::string answer_text(const HelmOrder& o);                     // the engine room's answer

std::string angle_words(double degrees);  // "starboard ten", "hard-a-port", "midships"
std::string digits(double course);        // "zero-four-five"

// The order that plain words give, or nothing unless they are one well-formed order.
std::optional<HelmOrder> parse_order(std::string_view text);

// The words that count in an utterance: lower case, without fillers, abbreviations written out.
std::vector<std::string> order_words(std::string_view text);
