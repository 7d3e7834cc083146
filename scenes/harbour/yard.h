#pragma once
#include "base/random.h"
#include "engine/mesh/batch.h"
#include "engine/mesh/inst.h"
#include "scenes/harbour/district.h"
#include "scenes/harbour/harbour.h"
#include "scenes/harbour/port_looks.h"
#include <array>
#include <map>

// Boxes of a port by squares of the map, so that only those in view are drawn.
struct Boxes {
    double side = 1000;  // m
    std::map<std::pair<int, int>, Inst> squares;

    Inst& at(dvec2 m) { return squares[{int(std::floor(m.x / side)), int(std::floor(m.y / side))}]; }
};

// All containers of a port, and simpler boxes that cast their shadows.
struct Containers {
    Inst seen, shadows;
};

// Containers side by side. Those that others hide from all sides are left out.
struct ContainerBlock {
    struct Stack {
        glm::dvec3 foot;
        double top;  // m above it
    };
    struct Box {
        Instance one;
        int bay, row;
        double top;
    };
    std::map<std::pair<int, int>, Stack> stacks;  // by bay and row
    std::vector<Box> boxes;

    void add(int bay, int row, glm::dvec3 foot, double top, const Instance&);
    void put(Containers& to, const glm::dmat3& turned) const;
};

// A pier with axes of its own, m: u across, toward the side where its cranes and ships are; y up; z along it,
// from -length / 2 at its head to length / 2 on land.
struct PierFrame {
    int number;  // from 1
    Pose pose;
    double length, width, side;
    double gauge;  // half of it, of the crane's rails

    double sea_rail() const { return width / 2 - 3; }
    double land_rail() const { return sea_rail() - 2 * gauge; }
    double crane_line() const { return sea_rail() - gauge; }
    double last_station() const { return length / 2 - 40; }  // of cranes and fenders, toward land
    bool berthed() const { return number % 2 == 0; }         // a ship lies there
    dvec3 at(double u, double y, double z) const { return pose * dvec3(u * side, y, z); }
    dvec3 out() const { return pose.basis * dvec3(side, 0, 0); }
};
std::vector<PierFrame> pier_frames(const PortWorld&);

// A container crane. Its axes: x along the rails, y up from the water, -z over the ship.
struct CraneRecord {
    Pose at;
    int pier, number;          // both from 1; cranes are counted over the whole port
    double gauge;              // half of it, m
    bool up, works;            // the boom; over the ship that lies there
    double trolley, spreader;  // z of the one and y of the other at rest, m
};
std::vector<CraneRecord> crane_list(const PortWorld&);

// Ground that a building takes up. No containers stand there, and no other building.
struct Plot {
    Pose at;
    dvec2 half;  // m, along its x and z

    bool holds(dvec3 p, double clear = 0) const
    {
        dvec3 q = abs(inverse(at) * p);
        return q.x < half.x + clear && q.z < half.y + clear;
    }
    bool meets(const Plot&, double clear = 0) const;
};

// Concrete on the land behind a port's piers, in strips from the shore inland.
struct BackYard {
    static constexpr double WIDE = 25, LONG = 300;  // m, of a strip

    Pose frame;                 // the first pier's
    std::vector<dvec2> strips;  // x and z where each begins
    double top = DECK_Y - 0.03;

    bool holds(dvec3 p) const;
};
BackYard back_yard(const PortWorld&);

// What the steps of building a harbour share. Each fills its own part.
struct Yard {
    const HarbourLooks& looks;
    const PortWorld& port;
    Node& root;
    std::vector<CraneRecord> cranes = crane_list(port);
    BackYard behind = back_yard(port);
    District district{port};
    Wheel wheel;
    std::vector<Plot> plots;                           // of buildings; they come before the containers
    Batch structures;                                  // breakwaters, piers, tanks, light towers
    Batch quays;                                       // what stands on the piers
    Boxes armour{.side = 150}, blocks, houses, roofs;  // roofs: what is small on them
    Boxes tanks;
    std::vector<dvec3> streets, warnings;       // lamps in town; red ones on high roofs
    std::vector<dvec3> masts, floods, beacons;  // lamps over the piers; under cranes; red ones on these

    dvec3 at(dvec2 m, double y = 0) const { return {m.x, y, -m.y}; }
    double floor(dvec3) const;          // ashore: what a building stands on
    static constexpr double APART = 4;  // m, between buildings
    bool room_for(const Plot&) const;
    bool room_for_stack(const Pose& foot) const;
};

void build_land(Yard&);
std::vector<float> hollows(
    const LandMesh&);  // each corner's depth between its neighbours, as a slope; ridges < 0
void build_surf(Yard&);
void build_breakwater(Yard&, const Breakwater&);
void build_tank(Yard&, const Tank&);
void tank_body(Batch&);
void build_piers(Yard&);
void build_bridges(Yard&);
void build_city(Yard&);
void build_quay_kit(Yard&);
std::vector<Node*> build_terminals(Yard&);  // the stacks of containers
void build_back_yard(Yard&, Containers&, Random&);
void build_reserve(Yard&);
void build_shore_buildings(Yard&);
std::vector<Node*> build_cranes(Yard&);
Lifts build_lifts(Yard&);  // trolleys with what hangs on them
std::vector<Node*> build_trees(Yard&);
Forest build_forest(Yard&);
void plant(Boxes& trees, Random&, dvec3 at, double size, Color leaves);  // one of `looks.leaves`
std::vector<PortMark> build_marks(Yard&);
Skyline build_skyline(
    const Yard&, dvec3 middle, dvec2 normal);  // of what stands about a place; normal: x and z
Node* build_town_lights(Yard&);                // null where there are none
Node& build_yard_lights(Yard&);
ShoreLamps build_shore_lamps(Yard&);

// Copies of one shape, a node for each square of the map: those out of view or range cost nothing, and all
// others are one draw.
std::vector<Node*> place(
    Node& root, const char* name, const Boxes&, const MeshPtr&, const MaterialPtr&, Node::Range);
Boxes in_squares(const Inst&, double side);

// 0 to 1: what follows the point, for buildings that differ by their place alone.
double part(double);

Color container_colour(Random&);
Color container_colour(int n);

// Of unit cards that face `out`; styles as in the program.
void number_board(Inst&, glm::dvec3 at, glm::dvec3 out, int number, double h, int style);

// What one knows a thing by from afar, and parts that only count near by.
struct Shape {
    Batch body, parts;
};

void moored_tug(Shape&);

using MarkShape = Shape;
void buoy_body(MarkShape&, MarkKind, std::string_view col);
double light_tower(MarkShape&, double h, LightColour);  // the lamp's height
void range_tower(MarkShape&, double h, glm::dvec3 facing);
