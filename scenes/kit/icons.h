#pragma once
#include "engine/canvas/canvas.h"
#include <array>
#include <string_view>

namespace ShellUI {

// The line icons of menus, sharp at every size. r: half the size. An unknown id draws nothing.
void draw_icon(Canvas&, std::string_view id, dvec2 centre, double r, Color);

// A ship on a north-up plot: stem, starboard shoulder and quarter, port quarter and shoulder. l: half her
// length.
std::array<dvec2, 5> ship_shape(dvec2 centre, double heading, double l);

}
