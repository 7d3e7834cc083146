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
constexpr std::string_view NO_ORDER[] = {"or", "again", "repeat", "listening"};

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
