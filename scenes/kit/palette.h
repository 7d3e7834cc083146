#pragma once
#include "base/color.h"

// The shell's colours. The instruments have their own, in Dial (dial.h).
namespace ShellUI {

// clang-format off
constexpr Color NAVY        = hex(0x102839);  // secondary button
constexpr Color NAVY_DEEP   = hex(0x06121D);  // darkest ground; text on gold and teal
constexpr Color NAVY_SCOPE  = hex(0x091D2B);  // panels and switches
constexpr Color NAVY_LIGHT  = hex(0x214656);  // secondary button under the pointer
constexpr Color GOLD        = hex(0xEDBE72);  // primary buttons, rules, slider fill, section titles
constexpr Color GOLD_LIGHT  = hex(0xFFE1A4);  // headings, highlights
constexpr Color GOLD_DARK   = hex(0xA37236);  // pressed primary button, rim of a knob
constexpr Color TEAL        = hex(0x76E1D5);  // selected switch, hover border
constexpr Color INK         = {0.93f, 0.95f, 0.98f};
constexpr Color DIM         = hex(0xB7CCD7);  // secondary text, borders
constexpr Color FAINT       = hex(0x8EAABA);  // tertiary and disabled text
constexpr Color GOOD        = {0.45f, 0.88f, 0.62f};
constexpr Color BAD         = {0.98f, 0.45f, 0.38f};
constexpr Color WARN        = {1.0f, 0.72f, 0.25f};
// clang-format on

}
