#pragma once
#include "engine/mesh/batch.h"
#include "scenes/ships/hull_form.h"
#include <optional>
#include <span>

struct Slipway;

// All gear that a builder places on deck. Here it is plain, as on every ship of the traffic; the own ship's
// detail overrides what it knows better. Zones say what a builder has built there: a plain ship adds nothing.
// Points stand on the deck, angles turn about +y in degrees, `side` is 1 to starboard and -1 to port;
// a direction is the one in which a part opens or works.
struct Fittings {
    explicit Fittings(Slipway& s)
        : ship(s)
    {
    }
    virtual ~Fittings() = default;

    // Mooring and anchoring. `scale` shrinks the gear of small craft.
    virtual void bitt(glm::dvec3 at, double yaw = 0, double scale = 1);
    virtual void chock(glm::dvec3 at, glm::dvec3 outward, double scale = 1);  // at: its middle
    virtual void roller(glm::dvec3 at);
    virtual void windlass(glm::dvec3 at, double side, double scale = 1);
    virtual void mooring_winch(glm::dvec3 at, double yaw);
    virtual void chain(std::span<const glm::dvec3> way);
    virtual void chain_stopper(glm::dvec3 at, glm::dvec3 along);
    virtual void hawse_deck(glm::dvec3 at);                  // where the chain leaves the deck
    virtual void spurling(glm::dvec3 at, glm::dvec3 gypsy);  // where it goes down to its locker
    virtual void anchor(double xl, double yk, double side, double scale = 1);  // housed in its mouth

    // Deck.
    virtual void vent(glm::dvec3 at, Color, double height = 1.5);  // a mushroom
    virtual void gooseneck(glm::dvec3, double /*yaw*/, Color) { }
    virtual void airpipe(glm::dvec3 at, Color);
    virtual void hydrant(glm::dvec3, double /*yaw*/) { }
    virtual void hosebox(glm::dvec3, glm::dvec3 /*toward*/) { }
    virtual void floodlight(glm::dvec3 at);         // the head of a post
    virtual void cleat(glm::dvec3 at, double yaw);  // of a hatch cover; at: the coaming's top
    virtual void bell(glm::dvec3 at);
    virtual void lantern(glm::dvec3) { }  // around a navigation light
    virtual void breakwater(const struct DeckBreakwater&);

    // Tankers.
    virtual void catwalk_support(glm::dvec3 at, double height, Color);
    virtual void manifold_valve(glm::dvec3, double /*side*/) { }
    virtual void hose_crane(glm::dvec3 at);  // its jib stowed forward
    virtual void tank_hatch(glm::dvec3 at);
    virtual void tank_valve(glm::dvec3 at);  // pressure and vacuum

    // Container ships.
    virtual void container(const struct StowedContainer&);

    // Masthead.
    virtual void scanner(Batch&, double span);  // the aerial about its turning point
    virtual void mast(const struct RadarMast&) { }

    // Zones.
    virtual void hatch(const struct Hatch&) { }
    virtual void forecastle(const struct Forecastle&) { }
    virtual void after_deck(const struct AfterDeck&) { }
    virtual void tank_deck(const struct TankDeck&) { }
    virtual void container_bay(const struct ContainerBay&) { }
    virtual void container_deck(const struct ContainerDeck&) { }  // once, when all else stands

protected:
    Slipway& ship;
};

struct DeckBreakwater {
    double apex, ends;  // z
    double deck_y, half_width, height;
    Color color;
};

struct RadarMast {
    glm::dvec3 foot;
    double platform_y, yard_y;
};

struct Hatch {
    int number;                         // 1 is the foremost
    double half_width, length, middle;  // of the coaming; middle: z
    double deck_y, coaming, top;        // coaming: its height; top: y of the covers
    double panel_width;                 // of a cover, two a hatch
};

struct Forecastle {
    double deck_y, bow, front;  // bow: z of the stem, front: z of its after end
    double mast_z, masthead;    // masthead: y of the light
    Color breakwater;
};

struct AfterDeck {
    double deck_y, stern;           // stern: z of the transom
    double boat_deck, rescue_boat;  // y, z
    double scale;                   // of lateral places
};

struct TankDeck {
    double deck_y, from, to;  // z, forward first
    double catwalk_y;
    std::span<const double> mains;  // x of the cargo lines
};

struct StowedContainer {
    enum Face { top = 1, starboard = 2, port = 4, fore = 8, aft = 16 };

    glm::dvec3 centre;
    double length;  // 6.06 or 12.19 m
    Color color;
    unsigned open;  // its faces that one can see
};

struct ContainerBay {
    struct Stack {
        double x;
        int tiers;
    };
    double middle, bridge;  // z of the bay and of the lashing bridge forward of it
    double bridge_top;      // y of its upper walkway
    double base, width;     // y under the boxes, m across
    std::span<const Stack> stacks;
    bool reefers;
};

struct ContainerDeck {
    double deck_y, forecastle_y, bow, stern;
    double mast_z, masthead;
    Color deck;
};
