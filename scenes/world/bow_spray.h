#pragma once
#include "base/random.h"
#include "engine/scene/node.h"
#include "scenes/ships/hull_form.h"
#include "scenes/world/camera.h"
#include "sim/simulation.h"

// The water that her bow throws up, for as long as `BowSea` has a burst: it leaves the flare in sheets, tears
// into mist and drops, goes with the wind and falls back. Only drawn: nothing in the simulation reads it.
class BowSpray {
public:
    static constexpr size_t MOST = 224;

    explicit BowSpray(Node& parent);
    void clear();
    // `most`: how many parcels of water may fly at once.
    void update(
        const Simulation&, const HullForm&, const OwnFrames&, double now, double span, size_t most = MOST);
    bool any() const { return flying > 0; }

    Node& node;
    double aeration = 0;  // 0..1: white water that she leaves at her stem

private:
    enum class Kind { sheet, mist, drop };
    struct Parcel {
        glm::dvec3 at{0}, speed{0};             // in the world; m, m/s
        double age = 0, life = 1;               // s
        double drag = 1;                        // 1/s, at which it takes up the wind's speed
        double width = 1, length = 1;           // m
        double weight = 1, seed = 0, side = 1;  // side: 1 thrown to starboard, -1 to port
        Kind kind = Kind::sheet;
        bool over = false;  // it has been above the deck's edge
    };
    struct Bow {  // what a frame's water leaves
        const HullForm& hull;
        Pose ship, into;               // her model in the world, and back
        glm::dmat3 heading;            // starboard, up, aft
        glm::dvec3 foot, speed, wind;  // where the stem cuts the sea; m/s
    };

    void start(Parcel&, const Bow&, const BowSea::Burst&);
    void meet_hull(Parcel&, const Bow&) const;
    void draw(glm::dvec3 place, double rain);

    std::array<Parcel, MOST> all;
    size_t flying = 0;  // the first of them
    Random random{734711};
    double due = 0;       // parcels that the burst owes
    double since = -1;    // s that it lasts; below 0: none
    double windward = 0;  // how much denser it is to starboard
    int thrown = 0;
};
