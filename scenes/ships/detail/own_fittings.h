#pragma once
#include "engine/mesh/inst.h"
#include "scenes/ships/detail/small_gear.h"
#include "scenes/ships/fittings.h"
#include "scenes/ships/slipway.h"
#include <array>

// The own ship's gear, which one sees from a few metres away. One object a ship, so ships may be built side
// by side. Machinery is drawn twice: as it is, and `light`, with half the segments and nothing fine.
//
//     gear.put(SmallGear::hydrant, {yaw(90), {7, deck, -80}});
//     gear.draw({yaw(20), {9, deck, 98}}, [](GearLayers& l) { mooring_winch(l); });
struct GearLayers {
    Batch machinery, gear, fine;
};

class OwnFittings : public Fittings {
public:
    explicit OwnFittings(Slipway&);

    void bitt(glm::dvec3 at, double yaw, double scale) override;
    void chock(glm::dvec3 at, glm::dvec3 outward, double scale) override;
    void roller(glm::dvec3 at) override;
    void windlass(glm::dvec3 at, double side, double scale) override;
    void mooring_winch(glm::dvec3 at, double yaw) override;
    void chain(std::span<const glm::dvec3> way) override;
    void chain_stopper(glm::dvec3 at, glm::dvec3 along) override;
    void hawse_deck(glm::dvec3 at) override;
    void spurling(glm::dvec3 at, glm::dvec3 gypsy) override;

    void vent(glm::dvec3 at, Color, double height) override;
    void gooseneck(glm::dvec3 at, double yaw, Color) override;
    void airpipe(glm::dvec3 at, Color) override;
    void hydrant(glm::dvec3 at, double yaw) override;
    void hosebox(glm::dvec3 at, glm::dvec3 toward) override;
    void floodlight(glm::dvec3 at) override;
    void cleat(glm::dvec3 at, double yaw) override;
    void bell(glm::dvec3 at) override;
    void lantern(glm::dvec3 at) override;
    void breakwater(const DeckBreakwater&) override;

    void catwalk_support(glm::dvec3 at, double height, Color) override;
    void manifold_valve(glm::dvec3 at, double side) override;
    void hose_crane(glm::dvec3 at) override;
    void tank_hatch(glm::dvec3 at) override;
    void tank_valve(glm::dvec3 at) override;

    void scanner(Batch&, double span) override;
    void mast(const RadarMast&) override;

    void hatch(const Hatch&) override;
    void forecastle(const Forecastle&) override;
    void after_deck(const AfterDeck&) override;
    void tank_deck(const TankDeck&) override;
    void container_bay(const ContainerBay&) override;
    void container_deck(const ContainerDeck&) override;

    void put(SmallGear, const Pose&, Color = WHITE);
    template <class F> void draw(const Pose& at, F&& f)
    {
        for (GearLayers* l : {&full, &light}) {
            for (Batch* b : {&l->machinery, &l->gear, &l->fine}) b->xf = at;
            f(*l);
        }
    }
    void man(const Pose& at, bool radio);  // he stands there by day in fair weather
    void finish();                         // adds the parts to the ship

    Slipway& on() { return ship; }

private:
    GearLayers full, light;
    Batch men, men_light;
    std::array<Inst, size_t(SmallGear::COUNT)> parts;

    struct Bay {
        double middle, bridge, bridge_top, base;
        std::vector<ContainerBay::Stack> stacks;
    };
    std::vector<Bay> bays;
    void lash(const Bay&, double bridge, double top, double face);
    void cell_guides(const Bay&);
};

// Basis whose -z looks along a direction.
glm::dmat3 facing(glm::dvec3);
// From a to b, for what is 1 m high.
Pose span(glm::dvec3 a, glm::dvec3 b);
