#pragma once
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <optional>

// Where the trainee looks from, and where to. Degrees; what it does to the camera is in
// scenes/world/camera.h.
struct Outlook {
    enum class From { bridge, wing, orbit };

    From from = From::bridge;
    double yaw = 0, pitch = -7;  // off her bow, to starboard and up positive
    double usual = -7;           // pitch on the bridge until he looks elsewhere
    bool by_hand = false;        // he has turned it himself: nothing turns it back
    int wing = 1;                // 1 starboard, -1 port
    bool glasses = false;
    double lens = 1;  // 1 to 3, without glasses

    double orbit_yaw = 35, orbit_pitch = 14;  // 0: from right astern
    double orbit_dist = 420;                  // m
    double orbit_view = 62;                   // degrees, of the view's height
    glm::dvec2 orbit_shift{0, 0};             // m, of the eye: to its right and up
    std::optional<glm::dvec3> orbit_focus;    // in the ship's frame

    static constexpr double LOWEST = -40;
    // On a wing sun and stars stand over him before he lays the glasses on them.
    double highest() const { return from == From::wing || (glasses && from == From::bridge) ? 80 : 30; }

    void go(From);
    void to_wing(int side);
    void look_aft();  // and, looking aft, forward again
    void raise_glasses(bool);
    void turn(double yaw_by, double pitch_by);
    void settle();  // to the usual pitch, unless he has turned it

private:
    void face(double off, double up);
};
