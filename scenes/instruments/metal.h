#pragma once
#include "scenes/kit/dial.h"

// Solid parts of the bridge's controls: turned metal, knurled rims, bolts, lamps. The light falls from the
// upper left.
namespace Metal {

// A chromed ring around a dial: an outer and an inner slope, lit from opposite sides, and a flat between
// them.
void bezel(const Dial&, dvec2 c, double r_out, double r_in);
// A turned face: two bright sectors that stay where the light is, however the part is turned.
void turned(const Dial&, dvec2 c, double r, Color);
// A rim with grooves across it, `n` of them, that turn with the part.
void knurled(const Dial&, dvec2 c, double r0, double r1, int n, double angle, Color);
// A plate, lit along its upper edge.
void plate(const Dial&, const Rect&, double radius, Color face, Color border);
void bolt(const Dial&, dvec2 c, double r, double slot);
void lamp(const Dial&, dvec2 c, double r, Color, double glow);  // glow 0: off

}
