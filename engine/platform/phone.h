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

    // Along the screen's axes as it is held: x to its right, y up, z to the eye. What it has no sensor for
    // is 0.
    struct Motion {
        glm::dvec3 rates{0};    // rad/s
        glm::dvec3 gravity{0};  // m/s², down
    };
    std::optional<Motion> motion() const;  // nothing without any sensor

    // From what the sensors say, which are fixed in the device: at rest the accelerometer points up. The
    // device is turned by so many quarters to the left.
    static Motion as_held(glm::dvec3 gyroscope, glm::dvec3 accelerometer, int quarters);

private:
    _SDL_Haptic* haptic = nullptr;
    _SDL_Sensor *gyroscope = nullptr, *accelerometer = nullptr;
};
