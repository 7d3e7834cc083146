#pragma once
#include <span>
#include <string_view>

// What recognisers make of words on the bridge
namespace VoiceWords {

struct Fix {
    std::string_view heard, meant;
};

template <class List> constexpr bool among(const List& list, std::string_view word)
{
    for (std::string_view one : list)
        if (one == word) return true;
    return false;
}

constexpr std::string_view SIDES[] = {"port", "starboard"};
constexpr std::string_view WAYS[] = {"ahead", "astern"};
constexpr std::string_view FIVES[] = {"port five", "starboard five"};  // nothing else sounds like them
constexpr std::string_view UNITS[]
    = {"zero", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine"};
constexpr std::string_view TEENS[] = {"ten", "eleven", "twelve", "thirteen", "fourteen", "fifteen", "sixteen",
    "seventeen", "eighteen", "nineteen"};
constexpr std::string_view TENS[]
    = {"twenty", "thirty", "forty", "fifty", "sixty", "seventy", "eighty", "ninety"};

constexpr std::string_view FILLERS[] = {"uh", "um", "er", "erm", "ok", "okay", "now", "give", "me", "make",
    "it", "put", "degrees", "degree", "deg"};

// Words that take an order back, and others that none has
constexpr std::string_view REFUSALS[] = {"no", "not", "never", "don't", "dont", "cancel", "ignore", "belay",
    "disregard", "instead", "negative", "correction", "sorry", "wait", "hold"};
constexpr std::string_view NO_ORDER[] = {"or", "again", "repeat", "listening", "past", "metres"};

// What an officer's phrase is good for. An order in other words is understood too, and he must confirm it.
enum Use : unsigned {
    EXPECTED = 1,  // recognisers are told to wait for it
    STANDARD = 2,  // carried out at once, if it was heard clearly
    ORDER = EXPECTED | STANDARD,
    MIDSHIPS = 4,  // one of the forms that become each other while he speaks
    COMPLETE = 8,  // whatever follows can't belong to it

    // Heard unclearly, it is offered all the same: see Doubts
    GROWN = 16,
    NEARLY = 32,
    SETTLED = 64,
    SELDOM = 128,
    DISTINCT = GROWN | NEARLY,
};

struct Phrase {
    std::string_view words;
    unsigned use;
};

// The phrases of helm and engine, each with all that is known of it. A new order is a row here, besides what
// it means (parse_order). Courses follow a rule; those here are examples for recognisers.
// clang-format off
constexpr Phrase ORDERS[] = {
    {"midships", ORDER | MIDSHIPS},
    {"steady", ORDER | SETTLED}, {"steady as she goes", ORDER | DISTINCT | SETTLED | SELDOM},
    {"hard a port", ORDER | DISTINCT | SELDOM}, {"hard a starboard", ORDER | DISTINCT | SELDOM},
    {"stop engine", ORDER | DISTINCT | SETTLED}, {"navigation full", ORDER},
    {"steer one two five", EXPECTED}, {"steer zero four eight", EXPECTED}, {"zero four eight", EXPECTED},
    {"oh four eight", EXPECTED}, {"steer oh four eight", EXPECTED},
    {"ease to five", ORDER | COMPLETE | GROWN}, {"ease to ten", ORDER | COMPLETE | GROWN},
    {"ease to fifteen", ORDER | COMPLETE | GROWN}, {"ease to twenty", ORDER | COMPLETE | GROWN},
    {"port five", ORDER | DISTINCT | SELDOM}, {"port ten", ORDER}, {"port fifteen", ORDER},
    {"port twenty", ORDER | GROWN}, {"port twenty five", ORDER | DISTINCT},
    {"port thirty", ORDER | GROWN}, {"port thirty five", ORDER | DISTINCT},
    {"starboard five", ORDER | DISTINCT | SELDOM}, {"starboard ten", ORDER}, {"starboard fifteen", ORDER},
    {"starboard twenty", ORDER | GROWN}, {"starboard twenty five", ORDER | DISTINCT},
    {"starboard thirty", ORDER | GROWN}, {"starboard thirty five", ORDER | DISTINCT},
    {"dead slow ahead", ORDER | DISTINCT | SETTLED | SELDOM}, {"slow ahead", ORDER | DISTINCT | SETTLED},
    {"half ahead", ORDER}, {"full ahead", ORDER | DISTINCT | SETTLED},
    {"dead slow astern", ORDER | DISTINCT | SETTLED | SELDOM}, {"slow astern", ORDER | DISTINCT | SETTLED},
    {"half astern", ORDER}, {"full astern", ORDER | DISTINCT | SETTLED},

    // The same in other words
    {"mid ship", STANDARD | MIDSHIPS | NEARLY}, {"mid ships", STANDARD | MIDSHIPS | NEARLY},
    {"midship", STANDARD | MIDSHIPS}, {"amidships", STANDARD | MIDSHIPS}, {"amid ships", MIDSHIPS},
    {"wheel mid ship", STANDARD}, {"wheel mid ships", STANDARD}, {"wheel midship", STANDARD},
    {"wheel midships", STANDARD}, {"wheel amidships", STANDARD | MIDSHIPS},
    {"steady as you go", STANDARD}, {"stop engines", STANDARD | DISTINCT},
    {"hard to port", STANDARD | DISTINCT}, {"hard to starboard", STANDARD | DISTINCT},
    {"hard port", STANDARD}, {"hard over port", STANDARD}, {"hard over to port", STANDARD},
    {"hard starboard", STANDARD}, {"hard over starboard", STANDARD}, {"hard over to starboard", STANDARD},
    {"ease to one zero", COMPLETE | GROWN}, {"ease to one five", COMPLETE | GROWN},
    {"ease to two zero", COMPLETE | GROWN}, {"ease to 5", COMPLETE | GROWN}, {"ease to 10", COMPLETE | GROWN},
    {"ease to 15", COMPLETE | GROWN}, {"ease to 20", COMPLETE | GROWN},
    {"port one zero", STANDARD}, {"port one five", STANDARD}, {"port two zero", STANDARD},
    {"port two five", STANDARD}, {"starboard one zero", STANDARD}, {"starboard one five", STANDARD},
    {"starboard two zero", STANDARD}, {"starboard two five", STANDARD},
};
// clang-format on

constexpr bool is_phrase(std::string_view text, Use use)
{
    for (const Phrase& order : ORDERS)
        if (order.words == text) return order.use & use;
    return false;
}

// clang-format off
constexpr Fix WORDS[] = {
    {"starbird", "starboard"}, {"starbord", "starboard"}, {"starboards", "starboard"}, {"starbucks", "starboard"},
    {"stabord", "starboard"},
    {"pork", "port"}, {"pot", "port"}, {"porte", "port"}, {"porch", "port"}, {"sport", "port"}, {"pour", "port"},
    {"aport", "port"}, {"apart", "port"},
    {"midship", "midships"}, {"amidship", "midships"}, {"amidships", "midships"},
    {"ahed", "ahead"}, {"eastern", "astern"}, {"asturn", "astern"},
    {"study", "steady"}, {"steddy", "steady"}, {"stedy", "steady"},
    {"steeer", "steer"}, {"stir", "steer"}, {"stear", "steer"}, {"steel", "steer"}, {"sheer", "steer"},
    {"steal", "steer"},
    {"easy", "ease"}, {"ees", "ease"}, {"eased", "ease"}, {"e's", "ease"},
};

// Behind a side or "ease"
constexpr Fix ANGLE_WORDS[] = {
    {"tan", "ten"}, {"then", "ten"}, {"tin", "ten"}, {"den", "ten"}, {"tenth", "ten"}, {"tenn", "ten"},
    {"fife", "five"}, {"fine", "five"}, {"fiv", "five"}, {"plenty", "twenty"}, {"twenny", "twenty"},
};

// In a course
constexpr Fix DIGIT_WORDS[] = {
    {"won", "one"}, {"to", "two"}, {"too", "two"}, {"tu", "two"}, {"for", "four"}, {"fore", "four"},
    {"tree", "three"}, {"free", "three"}, {"fife", "five"}, {"ait", "eight"}, {"ate", "eight"}, {"nein", "nine"},
    {"niner", "nine"}, {"oh", "zero"}, {"o", "zero"}, {"sero", "zero"}, {"hero", "zero"},
};

// These may also be just words.
constexpr std::string_view AMBIG[] = {"to", "too", "tu", "for", "fore"};

// Before "ahead", "astern" or "slow"
constexpr Fix ENGINE_FIX[] = {
    {"have", "half"}, {"huff", "half"}, {"harf", "half"}, {"fool", "full"}, {"fall", "full"}, {"foul", "full"},
    {"pull", "full"}, {"dad", "dead"}, {"did", "dead"}, {"debt", "dead"}, {"that", "dead"}, {"slo", "slow"},
};

// Whole words, fixed in this order: longer ones come first.
constexpr Fix PHRASES[] = {
    {"star boat", "starboard"}, {"star board side", "starboard"}, {"hard over star board", "hard starboard"},
    {"a stirn", "astern"}, {"mid sheeps", "midships"}, {"star bird", "starboard"}, {"star board", "starboard"},
    {"star but", "starboard"}, {"star bored", "starboard"},
    {"mid ships", "midships"}, {"mid ship", "midships"}, {"amid ships", "midships"}, {"admit ships", "midships"},
    {"met ships", "midships"}, {"mitt ships", "midships"}, {"mid shipped", "midships"},
    {"hard a port", "hard port"}, {"hard a pot", "hard port"}, {"hard apart", "hard port"},
    {"hard a part", "hard port"}, {"hard over to port", "hard port"}, {"hard over port", "hard port"},
    {"hard to port", "hard port"},
    {"hard a starboard", "hard starboard"}, {"hard over to starboard", "hard starboard"},
    {"hard over starboard", "hard starboard"}, {"hard to starboard", "hard starboard"},
    {"a head", "ahead"}, {"at head", "ahead"}, {"a had", "ahead"}, {"a stern", "astern"}, {"a starn", "astern"},
    {"steady as you go", "steady as she goes"}, {"steady as she go", "steady as she goes"},
    {"steady as she's going", "steady as she goes"},
    {"nav full", "navigation full"}, {"full away", "navigation full"},
    {"stop the engine", "stop engine"}, {"stop engines", "stop engine"}, {"stop main engine", "stop engine"},
};
// clang-format on

}
