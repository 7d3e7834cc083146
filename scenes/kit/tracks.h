#pragma once
#include "base/sim_math.h"
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

class TrackRecorder;

// Where the own ship went in a run.
struct SailedTrack {
    std::string conditions;     // two runs are comparable when theirs are the same
    std::vector<dvec2> points;  // nm, oldest first
    std::string summary;
};

// The own ship's way through a run, in some 400 points at most and always to its end.
std::vector<dvec2> sailed(const TrackRecorder&);

// The last run of each exercise with each own ship, in settings.cfg.tracks.
struct Tracks {
    std::filesystem::path path;

    struct Kept {
        bool written = false;
        std::optional<SailedTrack> before;  // the run whose place it took, if the two are comparable
    };
    Kept keep(const std::string& run, const SailedTrack&) const;
};
