#pragma once
#include <string>

// A message on the VHF.
struct VhfCall {
    std::string at;    // "start", or "near:<feature>:<metres>"
    std::string from;  // the station
    std::string text;  // "{vis}" stands for the visibility in nm
};
