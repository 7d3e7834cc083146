#pragma once
#include "sim/ship_engine.h"
#include "sim/trials.h"
#include <variant>

// Whatever the bridge orders: helm, telegraph, boards and orders files all speak these.

// clang-format off
struct TelegraphOrder { Telegraph to; };
struct CancelProgramme {};
struct RudderOrder { double degrees; };  // by hand, starboard positive
struct CourseOrder { double degrees; };  // by autopilot
struct FailureOrder { bool steering, engine; };
struct PowerCap { double frac; };        // of full revolutions
struct TrialOrder { TrialKind kind; };

using Order = std::variant<
    TelegraphOrder, CancelProgramme, RudderOrder, CourseOrder, FailureOrder, PowerCap, TrialOrder>;
// clang-format on
