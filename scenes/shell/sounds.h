#pragma once
#include "engine/platform/phone.h"
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"
#include "scenes/kit/shell_settings.h"
#include "scenes/kit/shell_ui.h"

// What the shell lets one hear: keys, the intro, the music under the menus; and how loud ship and sea are
// meanwhile.
class Sounds : public Feedback {
public:
    Sounds(Mixer&, const std::filesystem::path& data, bool is_phone);
    void apply(const ShellSettings&);

    // What the screen wants to be heard, 0..1 each. They get there within a second or two.
    void want(double music, double sea);
    void ring_out() { ringing = 8; }  // s for which ship and sea stay as loud as they are: she has struck
    void frame(double dt);

    // Both give way to words: to those of the crew, and to his own while the microphone is open.
    void dialogue(bool spoken) override;
    void listening(bool on, bool hands_free = false) override;
    void speech_heard(bool words) override;

    void play(std::string_view sound) override;  // "tap", "confirm", "intro"
    void stop(std::string_view sound);
    void haptic(int ms) override { phone.vibrate(ms); }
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
    StreamPtr ambience;
    Voice musician;
    Level music, sea;
    double ringing = 0;                    // s left of what strikes her
    Level speech{1, 1}, microphone{1, 1};  // what is left of them
    double music_vol = 0, effects_vol = 0;
    Phone phone;
};
