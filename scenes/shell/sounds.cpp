#include "scenes/shell/sounds.h"
#include "base/sim_math.h"

constexpr int RATE = 22050;  // Hz, of the packaged clips
constexpr double SILENT = 0.002;

Sounds::Sounds(Mixer& m, const std::filesystem::path& data, bool is_phone)
    : mixer(m)
    , musician(m.voice(Bus::music))
    , bell(m.voice(Bus::sim))
    , phone(is_phone)
{
    auto load = [&](const std::string& name, int channels, bool looped) {
        const std::string bytes = Clips{data}.take("audio/" + name + ".pcm");
        return bytes.empty() ? nullptr : pcm_stream(bytes, RATE, channels, looped);
    };
    for (auto [name, channels, gain_db] :
        {std::tuple("tap", 1, -12.), {"confirm", 1, -12.}, {"intro", 2, -3.}})
        if (StreamPtr stream = load("ui_" + std::string(name), channels, false)) {
            clips.push_back({name, stream, m.voice(Bus::ui)});
            clips.back().voice->gain_db = gain_db;
        }
    ambience = load("menu_amb", 2, true), gong = load("bell", 1, false);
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
    if (music.now == music.goal && sea.now == sea.goal) return;
    music.now = SimMath::toward(music.now, music.goal, dt * (music.goal > music.now ? 0.5 : 1.2));
    sea.now = SimMath::toward(sea.now, sea.goal, dt * 2.5);
    mix();
}

void Sounds::mix()
{
    auto set = [&](Bus::Name bus, double gain) {
        mixer[bus].gain_db = to_db(gain), mixer[bus].mute = gain < SILENT;
    };
    set(Bus::sim, sea.now * effects_vol);
    set(Bus::music, music.now * music_vol * 0.55);
    const bool heard = (music.now > 0 || music.goal > 0) && music_vol > SILENT;
    if (heard && ambience && !musician->playing()) musician->play(ambience);
    if (!heard) musician->stop();
}

void Sounds::ring()
{
    if (gong) bell->play(gong);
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
