#pragma once
#include "apps/datamake/ports/coast.h"

// How high the land lies: ridges and valleys as rain cuts them, low shores, and level ground where people
// build.
class Relief {
public:
    Relief(const PortSource&, const Coast&, const std::optional<Terminal>&);

    double height(dvec2 m) const;                       // m above the water; 1.5 at its edge
    double hill(dvec2 m) const { return hills.at(m); }  // the same without shores and details, and quicker
    double inland(dvec2 m) const;                       // m to the coast; negative over water
    double levelled(dvec2 m) const;                     // m to where people built; 0 there
    double town(dvec2 m) const;                         // the same for towns alone
    double paved(dvec2 m) const;                        // the same for quays
    double rocky(dvec2 m) const;                        // 0 a beach, 1 cliffs
    double soft(dvec2 m) const;                         // m to a spit, a delta or a reclaimed shore; 0 there
    bool walled(dvec2 m) const;                         // a shore drawn by a ruler: people built it of stone

private:
    const PortSource& s;
    const Coast& coast;
    uint32_t seed;
    std::vector<Shape> quays;
    std::vector<const Shape*> low;
    Field coarse, fine;  // the distance to the coast
    Grid hills;          // m, without shores and details

    void carve();
    double uplift(dvec2 m) const;
};
