#pragma once
#include "base/job.h"
#include "engine/engine.h"
#include "scenes/crew/crew_voice.h"
#include "scenes/kit/shell_settings.h"
#include "scenes/speaker/speaker.h"
#include <filesystem>
#include <map>
#include <optional>
#include <string>

// The crew aloud: a line is found among the recorded ones, or turned into sound, by a job while the last one
// dies away, then played.
class SpokenAloud : public Mouth {
public:
    explicit SpokenAloud(Engine&);

    bool on = true;
    double volume = 1;  // 0..1
    double pace = 1;
    std::string master, crew;  // ids of voices; empty: each his own

    void set(const ShellSettings&);

    bool say(const SpokenLine&) override;
    bool speaks() override;
    void hush() override;

private:
    const Folders& folders;
    Voice player;
    std::map<std::string, bool> takes;  // by key: the second one was heard last
    std::optional<Job<StreamPtr>> making;
    std::optional<SpokenLine> next;  // waits for the one being made
    bool wanted = false;             // what is being made hasn't been cut off

    void make(const SpokenLine&);
    std::filesystem::path recording(const std::string& key) const;
};
