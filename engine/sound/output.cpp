#include "engine/sound/output.h"
#include "base/log.h"
#include <SDL.h>
#include <algorithm>

SoundOutput::SoundOutput(Mixer& m, bool silent)
    : mixer(m)
{
    if (silent) return;
    SDL_AudioSpec wanted{}, got{};
    wanted.freq = Mixer::RATE, wanted.format = AUDIO_F32SYS, wanted.channels = 2, wanted.samples = 512;
    wanted.userdata = &mixer;
    wanted.callback = [](void* to, uint8_t* bytes, int size) { ((Mixer*)to)->mix((float*)bytes, size / 8); };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    else
        log_info("no sound: {}", SDL_GetError());
}

SoundOutput::~SoundOutput()
{
    if (device) SDL_CloseAudioDevice(device);
}

void SoundOutput::frame(double dt)
{
    mixer.frame();
    if (device) return;
    float unheard[512];
    for (owed += std::min(dt, 1.0) * Mixer::RATE; owed >= 256; owed -= 256) mixer.mix(unheard, 256);
}
