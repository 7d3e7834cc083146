#pragma once
#include "scenes/ships/wheelhouse/art.h"
#include "scenes/ships/wheelhouse/room.h"

// What a console is put together from. Each stands in a frame of its own: x runs along it, +z toward the
// operator, heights count from the deck.
namespace ConsoleDesk {

// Its desk rises away from him.
constexpr double SLOPE = 10, EDGE = 0.975;  // degrees; m at his edge, z 0.45
double desk_y(double z);

// A place on a printed panel, in px of it from its middle: a frame whose +y stands out of the desk.
Pose on_desk(glm::dvec2 at, glm::dvec2 px = {0, 0}, double scale = 1);

// A printed face, its middle in the frame's origin.
void face(Batch&, const Pose&, PrintedPanel, double scale);
void caps(Batch&, const Pose&, PrintedPanel, double scale);  // over its keys

void body(Room&, const Pose&, double from, double to);
void panel(Room&, const Pose&, PrintedPanel, double x, double z = 0);  // with its knobs and large buttons
void keyboard(Room&, const Pose&, PrintedPanel, double x, double z, double width);
void handset(Room&, const Pose&, double x, double z);

// A screen in its housing, leaning back. `foot` is its height; none: on the desk.
struct Pod {
    Console id;
    glm::dvec2 size;
    double x, z;
    std::optional<double> foot;
    bool support = true;
};
constexpr double POD_TILT = 48;  // degrees from the vertical
void pod(Room&, const Pose&, const Pod&);

// The glass of a display, black until an instrument shows its page on it.
void screen(Room&, Console, const Pose&, glm::dvec2 size);

}
