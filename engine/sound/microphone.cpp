#include "engine/sound/microphone.h"
#include "base/log.h"
#include <SDL.h>

Microphone::Microphone(int hz)
    : rate(hz)
{
    SDL_AudioSpec wanted{}, got{};
    wanted.freq = rate, wanted.format = AUDIO_S16SYS, wanted.channels = 1, wanted.samples = 512;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 1, &wanted, &got, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    else
        log_info("no microphone: {}", SDL_GetError());
}

Microphone::~Microphone()
{
    if (device) SDL_CloseAudioDevice(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool Microphone::works() const
{
    return device && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_PLAYING;
}

std::vector<int16_t> Microphone::take()
{
    std::vector<int16_t> heard(device ? size_t(rate) : 0);
    heard.resize(SDL_DequeueAudio(device, heard.data(), uint32_t(heard.size() * 2)) / 2);
    return heard;
}
