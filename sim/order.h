#pragma once
#include "sim/ship_engine.h"
#include <variant>

// Whatever the bridge orders: helm, telegraph, boards and orders files all speak these.

struct TelegraphOrder {
    Telegraph to;
};
struct CancelProgramme { };
struct RudderOrder {
    double degrees;
};  // by hand, starboard positive
struct CourseOrder {
    double degrees;
};  // by autopilot
struct FailureOrder {
    bool steering, engine;
};
struct PowerCap {
    double frac;
};  // of full revolutions

using Order = std::variant<TelegraphOrder, CancelProgramme, RudderOrder, CourseOrder, FailureOrder, PowerCap>;
