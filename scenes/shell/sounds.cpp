#include "scenes/shell/sounds.h"
#include "base/file.h"

Sounds::Sounds(Mixer& m, const std::filesystem::path& data, bool is_phone)
    : mixer(m)
    , voice(m.voice(Bus::ui))
    , bell(m.voice(Bus::sim))
    , phone(is_phone)
{
    for (std::string_view name : {"tap", "confirm"}) {
        const std::string bytes = Clips{data}.take("audio/ui_" + std::string(name) + ".pcm");
        if (!bytes.empty()) clips.push_back({name, pcm_stream(bytes, 22050)});
    }
    if (std::string bytes = Clips{data}.take("audio/bell.pcm"); !bytes.empty())
        gong = pcm_stream(bytes, 22050);
}

void Sounds::apply(const ShellSettings& s)
{
    mixer[Bus::master].gain_db = to_db(s.master_vol);
    mixer[Bus::master].mute = s.mute;
    mixer[Bus::sim].gain_db = to_db(s.effects_vol);
    mixer[Bus::music].gain_db = to_db(s.music_vol);
}

void Sounds::ring()
{
    if (gong) bell->play(gong);
}

void Sounds::play(std::string_view sound)
{
    for (const Clip& clip : clips)
        if (clip.name == sound) voice->play(clip.stream);
}
