#pragma once

// The standard library's sin, exp and pow differ between systems in their last digit. These are made of
// additions, multiplications and divisions alone and give the same bits everywhere: packaged data is made
// with them. Accurate to about 1e-14; angles up to a million radians.
namespace Same {

double sin(double radians);
double cos(double radians);
double atan2(double y, double x);
double exp(double x);
double log(double x);
double pow(double x, double y);  // x above 0

}
