#pragma once

// The names under which the program shows itself. No seed depends on them.
namespace Names {

constexpr auto APP = "TARNE VARIVAZOD";
constexpr auto FOLDER = "TARNE";       // in the user's Documents and Pictures
constexpr auto DATA_FOLDER = "tarne";  // in the system's folder for the data of programs

constexpr auto BRAND = "TARNE";  // on the bridge's toolbar

constexpr auto NOTICE
    = "Training and familiarisation aid only. Not an approved STCW simulator and not for navigation.";

}
