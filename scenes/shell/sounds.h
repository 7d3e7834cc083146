#pragma once
#include "engine/platform/phone.h"
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"
#include "scenes/kit/shell_settings.h"
#include "scenes/kit/shell_ui.h"

// What the shell lets one hear: keys, the intro, the music under the menus, the engine room's bell; and how
// loud the sea is meanwhile.
class Sounds : public Feedback {
public:
    Sounds(Mixer&, const std::filesystem::path& data, bool is_phone);
    void apply(const ShellSettings&);

    // What the screen wants to be heard, 0..1 each. They get there within a second or two.
    void want(double music, double sea);
    void frame(double dt);

    void play(std::string_view sound) override;  // "tap", "confirm", "intro"
    void stop(std::string_view sound);
    void haptic(int ms) override { phone.vibrate(ms); }
    void ring();  // the engine room has answered the telegraph
    std::optional<Phone::Motion> motion() const { return phone.motion(); }

private:
    struct Clip {
        std::string_view name;
        StreamPtr stream;
        Voice voice;
    };
    struct Level {
        double now = 0, goal = 0;
    };
    void mix();

    Mixer& mixer;
    std::vector<Clip> clips;
    StreamPtr ambience, gong;
    Voice musician, bell;
    Level music, sea;
    double music_vol = 0, effects_vol = 0;
    Phone phone;
};
