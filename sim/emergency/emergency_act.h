#pragma once
#include "base/words.h"

// What the trainee does about an emergency, on its panel or with helm and telegraph.
enum class EmergencyAct {
    // clang-format off
    ack, master, er, vts, nuc, hand,            // every kind
    pump2, nfu, local, nfu_p, nfu_s, nfu_0,     // steering gear; the NFU tiller held to port, to starboard, let go
    check, ga, muster, vent,                    // fire
    m_alarm, m_buoy, m_mark, m_look,            // man overboard
    m_williamson, m_anderson, m_scharnow,
    stop, slow, restart, hard, sighted,         // seen by the model itself
    // clang-format on
};

inline constexpr Words<EmergencyAct> EMERGENCY_ACT{{"ack", "master", "er", "vts", "nuc", "hand", "pump2",
    "nfu", "local", "nfu_p", "nfu_s", "nfu_0", "check", "ga", "muster", "vent", "m_alarm", "m_buoy", "m_mark",
    "m_look", "m_williamson", "m_anderson", "m_scharnow", "stop", "slow", "restart", "hard", "sighted"}};
