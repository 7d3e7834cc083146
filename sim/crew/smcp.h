#pragma once
#include "sim/terms/ship_type.h"
#include <optional>
#include <set>
#include <string>
#include <vector>

// The VHF exercise in IMO Standard Marine Communication Phrases: one message to one station, put together in
// five steps from right and wrong phrases, marked out of 100, and answered.
namespace Smcp {

// What the message can speak of
struct Context {
    struct Target {
        std::string id;
        double brg = 0, rng = 0;  // degrees true and nm from the own ship
        std::string words;        // "fine on the port bow"
        bool standon = false;     // she keeps her course and speed
        NavStatus status = NavStatus::underway;
    };

    std::string own_name, own_type_text;  // "MV TARNE STAR", "bulk carrier"
    double course = 0, speed = 0;         // over the ground
    NavStatus status = NavStatus::underway;
    std::string pos_text;         // latitude and longitude
    std::vector<Target> targets;  // moving ships within 12 nm, nearest first, four at most
    std::string vts, pilots;      // names of the stations, empty when there is none
    std::string ref;              // "the pilot boarding ground", when the port has one
    double ref_brg = 0;           // of the own ship from it
    double ref_nm = -1;
    std::string eta;    // there
    bool nears = true;  // she makes way towards it
    std::string news;   // what the traffic service wants to be told, as "The pilot is on board."
    std::string intent = "proceed through the area";
    std::set<std::string> asked;  // stations that wait to be told her position or ETA
};

// A station that can be called
struct Situation {
    enum class Kind { target, vts, pilot };
    Kind kind;
    std::string id, label;
    Context::Target target{};
};

enum Step { call, ident, marker, content, end, STEPS };

constexpr const char* STEP_TITLE[STEPS] = {"CALL", "IDENTIFY", "MESSAGE MARKER", "MESSAGE", "END"};
constexpr const char* STEP_HINT[STEPS] = {
    "Whom are you calling? A vessel without a name: by her position from you.",
    "Say who you are and where you are.",
    "The marker tells the receiver what kind of message follows.",
    "One clear message, in standard phrases.",
    "You expect an answer.",
};

// The debrief holds her to it.
inline constexpr const char* TO_STARBOARD = "I am altering my course to starboard.";

struct Option {
    std::string text;
    bool ok = true;
    std::string why;                  // what is wrong with it
    std::string marker;               // of a message: what it is
    bool rely = false;                // seeks an agreement on how to pass
    std::vector<std::string> also{};  // other markers that fit
};

using Options = std::vector<Option>;
using Pick = std::optional<Option>[STEPS];

struct Score {
    int pts = 0;
    bool marker_ok = false;
    bool structure_ok = true;  // call, identification and end
    bool clear_ok = false;     // the message
    bool rely = false;
    std::vector<std::string> notes;
};

struct Reply {
    std::string from, text;
    bool asks = false;  // for her position or ETA
};

std::vector<Situation> situations(const Context& ctx);
std::vector<Options> options(const Situation& sit, const Context& ctx);  // a list for each step
std::string text_of(const Pick& pick);
Score score(const Pick& pick);
bool understood(const Pick& pick);  // by the station called
Reply reply(const Situation& sit, const Pick& pick, const Context& ctx);

}
