#pragma once
#include "base/job.h"
#include "engine/sound/mixer.h"
#include "scenes/crew/crew_voice.h"
#include "scenes/kit/shell_settings.h"

// The crew aloud: a line is turned into sound by a job while the last one dies away, then played.
class SpokenAloud : public Mouth {
public:
    explicit SpokenAloud(Mixer&);

    bool on = true;
    double volume = 1;  // 0..1
    double pace = 1;
    std::string master, crew;  // ids of voices; empty: each his own

    void set(const ShellSettings&);

    bool say(const SpokenLine&) override;
    bool speaks() override;
    void hush() override;

private:
    Voice player;
    std::optional<Job<StreamPtr>> making;
    std::optional<SpokenLine> next;  // waits for the one being made
    bool wanted = false;             // what is being made hasn't been cut off

    void make(const SpokenLine&);
};

// As it is pronounced: "CPA 0.5 nm" is "C P A 0.5 miles".
std::string say_as(std::string text);
