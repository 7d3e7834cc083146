#include "engine/platform/phone.h"
#include <SDL2/SDL.h>

Phone::Phone(bool is_phone)
{
    if (!is_phone) return;
    if (SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0 && SDL_NumHaptics() > 0) {
        haptic = SDL_HapticOpen(0);
        if (haptic && SDL_HapticRumbleInit(haptic) != 0) SDL_HapticClose(haptic), haptic = nullptr;
    }
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return;
    for (int i = 0; i < SDL_NumSensors(); ++i) {
        SDL_SensorType type = SDL_SensorGetDeviceType(i);
        if (type == SDL_SENSOR_GYRO && !gyroscope) gyroscope = SDL_SensorOpen(i);
        if (type == SDL_SENSOR_ACCEL && !accelerometer) accelerometer = SDL_SensorOpen(i);
    }
}

Phone::~Phone()
{
    if (haptic) SDL_HapticClose(haptic);
    if (gyroscope) SDL_SensorClose(gyroscope);
    if (accelerometer) SDL_SensorClose(accelerometer);
}

void Phone::vibrate(int ms)
{
    if (haptic && ms > 0) SDL_HapticRumblePlay(haptic, 0.5f, Uint32(ms));
}

std::optional<Phone::Motion> Phone::motion() const
{
    if (!gyroscope && !accelerometer) return {};
    SDL_SensorUpdate();
    auto read = [](SDL_Sensor* sensor) {
        float v[3] = {};
        if (sensor) SDL_SensorGetData(sensor, v, 3);
        return glm::dvec3(v[0], v[1], v[2]);
    };
    int quarters = 0;
    switch (SDL_GetDisplayOrientation(0)) {
    case SDL_ORIENTATION_LANDSCAPE:
        quarters = 1;
        break;
    case SDL_ORIENTATION_PORTRAIT_FLIPPED:
        quarters = 2;
        break;
    case SDL_ORIENTATION_LANDSCAPE_FLIPPED:
        quarters = 3;
        break;
    default:
        break;
    }
    return as_held(read(gyroscope), read(accelerometer), quarters);
}

Phone::Motion Phone::as_held(glm::dvec3 rates, glm::dvec3 up, int quarters)
{
    for (int i = 0; i < quarters; ++i) rates = {-rates.y, rates.x, rates.z}, up = {-up.y, up.x, up.z};
    return {rates, -up};
}
