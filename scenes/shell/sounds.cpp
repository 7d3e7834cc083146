#include "scenes/shell/sounds.h"
#include "base/sim_math.h"

constexpr int RATE = 22050;  // Hz, of the packaged clips
constexpr double SILENT = 0.002;
constexpr double UNDER_SPEECH = 0.55, UNDER_MICROPHONE = 0.03, UNDER_HANDS_FREE = 0.16;

Sounds::Sounds(Mixer& m, const std::filesystem::path& data, bool is_phone)
    : mixer(m)
    , musician(m.voice(Bus::music))
    , phone(is_phone)
{
    auto load = [&](const std::string& name, int channels, bool looped) {
        const std::string bytes = read_clip(data, name);
        return bytes.empty() ? nullptr : pcm_stream(bytes, RATE, channels, looped);
    };
    for (auto [name, channels, gain_db] :
        {std::tuple("tap", 1, -12.), {"confirm", 1, -12.}, {"intro", 2, -3.}})
        if (StreamPtr stream = load("ui_" + std::string(name), channels, false)) {
            clips.push_back({name, stream, m.voice(Bus::ui)});
            clips.back().voice->gain_db = gain_db;
        }
    ambience = load("menu_amb", 2, true);
}

void Sounds::apply(const ShellSettings& s)
{
    mixer[Bus::master].gain_db = to_db(s.master_vol);
    mixer[Bus::master].mute = s.mute;
    music_vol = s.music_vol, effects_vol = s.effects_vol;
    mix();
}

void Sounds::want(double music_, double sea_)
{
    music.goal = music_, sea.goal = sea_;
    if (ShellUI::instant) music.now = music_, sea.now = sea_;
    mix();
}

void Sounds::frame(double dt)
{
    bool moved = false;
    auto move = [&](Level& l, double rate) {  // of the whole way, a second
        if (l.now == l.goal) return;
        l.now = SimMath::toward(l.now, l.goal, dt * rate), moved = true;
    };
    move(speech, speech.goal < 1 ? 5 : 1.15);
    move(microphone, microphone.goal < 1 ? 25 : 4);
    if ((ringing -= dt) <= 0) move(sea, 2.5);
    move(music, music.goal > music.now ? 0.5 : 1.2);
    if (moved) mix();
}

void Sounds::dialogue(bool spoken)
{
    speech.goal = spoken ? UNDER_SPEECH : 1;
}

void Sounds::listening(bool on, bool hands_free)
{
    microphone.goal = !on ? 1 : hands_free ? UNDER_HANDS_FREE : UNDER_MICROPHONE;
}

void Sounds::speech_heard(bool words)
{
    if (microphone.goal < 1) listening(true, !words);
}

void Sounds::mix()
{
    auto set = [&](Bus::Name bus, double gain) {
        mixer[bus].gain_db = to_db(gain), mixer[bus].mute = gain < SILENT;
    };
    set(Bus::sim, sea.now * effects_vol * microphone.now * speech.now);
    set(Bus::music, music.now * music_vol * 0.55 * microphone.now);
    const bool heard = (music.now > 0 || music.goal > 0) && music_vol > SILENT;
    if (heard && ambience && !musician->playing()) musician->play(ambience);
    if (!heard) musician->stop();
}

void Sounds::play(std::string_view sound)
{
    for (Clip& clip : clips)
        if (clip.name == sound) clip.voice->play(clip.stream);
}

void Sounds::stop(std::string_view sound)
{
    for (Clip& clip : clips)
        if (clip.name == sound) clip.voice->stop();
}
