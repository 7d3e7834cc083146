#pragma once
#include "base/words.h"

// How much of the bridge's HUD stands over the windows.
enum class HudLayout { clear, full, compact };

inline constexpr Words<HudLayout> HUD_LAYOUT{{"CLEAR", "FULL", "COMPACT"}};
