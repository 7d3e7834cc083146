#pragma once
#include "base/words.h"
#include <string>

enum class Speaker { master, oow, helm, engine, vhf };

inline constexpr Words<Speaker, 5> SPEAKER{{"master", "oow", "helm", "engine", "vhf"}};

// Something said on the bridge or heard on the VHF, with its Taglish subtitle.
struct SpokenLine {
    Speaker who;
    std::string english, taglish;
};
