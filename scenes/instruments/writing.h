#pragma once
#include "scenes/kit/dial.h"
#include <string>

// Texts of all instruments: one way to write a figure, and none too small to read.
namespace Writing {

std::string sided(double degrees);    // "S 15°", "P 5°", "0°"
std::string helm(double degrees);     // as displays write it: "S15°", "P5°", "0°"
std::string turning(double a_min);    // rate of turn: "S 12", "P 5", "0"
std::string with_sign(double value);  // "+12", "-5", "0"
std::string rate(double a_min);       // rate of turn as displays write it: "+12", "-5", "+0"

// The least type size, whatever the control is scaled to: eight units of the view, for a phone's pixels are
// too fine to count, and eight real pixels in the wheelhouse.
double least(const Dial&);

// Text about a point, shrunk until it fits into a width.
void fitted(const Dial&, dvec2 at, std::string_view, double size, double width, Color, Align = Align::centre);

}
