#pragma once
#include <glm/vec3.hpp>
#include <optional>

struct _SDL_Haptic;
struct _SDL_Sensor;

// What only a phone has. On a PC nothing shakes and nothing is measured, and callers can see that.
class Phone {
public:
    explicit Phone(bool is_phone);
    ~Phone();
    Phone(const Phone&) = delete;

    void vibrate(int ms);

    // Along the device's axes; what it has no sensor for is 0.
    struct Motion {
        glm::dvec3 rates{0};    // rad/s
        glm::dvec3 gravity{0};  // m/s²
    };
    std::optional<Motion> motion() const;  // nothing without any sensor

private:
    _SDL_Haptic* haptic = nullptr;
    _SDL_Sensor *gyroscope = nullptr, *accelerometer = nullptr;
};
