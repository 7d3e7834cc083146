#pragma once
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"
#include "scenes/kit/shell_settings.h"
#include "scenes/kit/shell_ui.h"

// The sounds of the menus' keys.
class Sounds : public Feedback {
public:
    Sounds(Mixer&, const std::filesystem::path& data);
    void apply(const ShellSettings&);
    void play(std::string_view sound) override;

private:
    Mixer& mixer;
    struct Clip {
        std::string_view name;
        StreamPtr stream;
    };
    std::vector<Clip> clips;
    Voice voice;
};
