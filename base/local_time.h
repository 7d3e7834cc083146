#pragma once
#include <ctime>

// What the clock on the wall says.
std::tm local_time();
