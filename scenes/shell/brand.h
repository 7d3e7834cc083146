#pragma once
#include "engine/canvas/canvas.h"
#include <filesystem>

// The program's mark, and the radar sweep that turns in it while the program starts.
namespace Brand {

constexpr Color SEA = hex(0x07142A);
constexpr double SCOPE_R = 160 / 512.;  // radius of the scope, in sides of the picture

// Once, from the packaged data. What is missing is left out.
void load(const std::filesystem::path& data);
const TexturePtr& logo();  // finished, with rim and star
const TexturePtr& dial();  // the scope alone

// Logo and name, for pictures that leave the program. `corner`: its lower right one; of `unit` pixels a unit.
void watermark(Canvas&, dvec2 corner, double unit);

// Ticks, sweep and echoes over the dial; `seconds`: since the sweep began.
void sweep(Canvas&, dvec2 centre, double side, double seconds, double opacity);

}
