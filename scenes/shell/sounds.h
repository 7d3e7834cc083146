#pragma once
#include "engine/platform/phone.h"
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"
#include "scenes/kit/shell_settings.h"
#include "scenes/kit/shell_ui.h"

// What the menus' keys answer with: a sound, and on a phone a short buzz. And the engine room's bell.
class Sounds : public Feedback {
public:
    Sounds(Mixer&, const std::filesystem::path& data, bool is_phone);
    void apply(const ShellSettings&);
    void play(std::string_view sound) override;
    void haptic(int ms) override { phone.vibrate(ms); }
    void ring();  // the engine room has answered the telegraph
    std::optional<Phone::Motion> motion() const { return phone.motion(); }

private:
    Mixer& mixer;
    struct Clip {
        std::string_view name;
        StreamPtr stream;
    };
    std::vector<Clip> clips;
    Voice voice, bell;
    StreamPtr gong;
    Phone phone;
};
