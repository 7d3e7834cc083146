#pragma once
#include "engine/mesh/batch.h"
#include "scenes/ships/ship_model.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"

// What a face within the wheelhouse is made of: its batch's key. One program (shaders/ships/room.glsl) draws
// all.
namespace RoomRole {
enum : uint8_t {
    paint,
    matte,
    metal,
    floor,
    deckhead,  // in sheets of 1.2 m
    panel,     // the printed consoles: uv in the atlas of art.h
    lamp,      // the lit ceiling
    screen,    // a display's glass: black until an instrument shows its page on it
    leather,
    wood,
    watch = 16,  // and after it: keys with a lamp that follows the ship, each by its WatchLamp's bit
    COUNT = 32
};
}

// The room being built, in its own frame.
struct Room {
    Batch in;    // gone beyond 350 m; from other ships beyond 70 m
    Batch fine;  // on the own ship alone: gone beyond 15 m, casts no shadow
    Batch glass;
    std::vector<ScreenPlace> screens;
    Pose lever;  // of the telegraph: its axis

    explicit Room(bool plain = false);  // without softened edges and with half the segments
};

constexpr glm::dvec3 CONN{0, 1.78, 3.25};  // the eye of who stands there

// The same for every ship, and shared by them.
struct RoomModel {
    MeshPtr in, fine, glass;
    MeshPtr light_in, light_fine;  // from the wings, on a phone
    MeshPtr large;                 // of `in` the faces that hide most from the conn
    MeshPtr wheel, lever, wiper;
    Pose wheel_at, lever_at;
    std::vector<ScreenPlace> screens;
};
RoomModel build_room(const ProgramPtr& inside);

void envelope(Room&);  // floor, ceiling, linings, front windows, doors
void consoles(Room&);
void furniture(Room&);
void after_part(Room&);
void trim(Room&);  // after all else: it frames the displays

// Notes at each vertex how much of the windows and of the room it sees: the program lights it by that. `at`:
// where the batch's origin stands in the room.
void note_light(Batch&, glm::dvec3 at = {});

namespace RoomPaint {
constexpr Color EXT{0.9f, 0.91f, 0.9f}, LINING{0.86f, 0.865f, 0.84f}, DECKHEAD{0.81f, 0.83f, 0.81f},
    TRIM{0.6f, 0.62f, 0.63f}, FLOOR{0.185f, 0.22f, 0.265f}, WING_DECK{0.19f, 0.28f, 0.24f},
    CON_L{0.41f, 0.46f, 0.48f}, CON_D{0.105f, 0.14f, 0.16f}, FRAME{0.12f, 0.16f, 0.18f},
    SEAT{0.065f, 0.085f, 0.14f}, CHROME{0.8f, 0.81f, 0.82f}, TEAK{0.37f, 0.22f, 0.12f};
}
