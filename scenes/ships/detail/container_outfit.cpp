/*
 * Lashes the containers of a ship and fits out her open decks. container_bay keeps a record of a
 * bay in bays; container_deck must come after the last of them, since the after face of one bay is
 * lashed from the bridge of the next. It also reads the hull's form and the house's tiers from the
 * ship's model, and needs at least one tier there.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/detail/machinery.h"
#include <algorithm>

// What the own container ship carries on deck besides what every ship of her kind has.

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

constexpr double HIGH = 2.6, ROW = 2.5, FACE = 6.1;  // m: a box, from stack to stack, half a bay

void OwnFittings::container_bay(const ContainerBay& b)
{
    bays.push_back({b.middle, b.bridge, b.bridge_top, b.base, {b.stacks.begin(), b.stacks.end()}});
    // The bay is already recorded, so it still counts for lashing; a bridge less than 2 m above
    // the base gets no reefer gear.
    if (!b.reefers || b.bridge_top < b.base + 2) return;
    for (auto [x, tiers] : b.stacks)
        put(SmallGear::reefer, {yaw(180), {x, b.bridge_top + 0.07, b.bridge + 0.42}});
    draw({}, [&](GearLayers& l) {
        l.fine.col = STEEL, l.fine.box({0, b.bridge_top + 1, b.bridge + 0.62}, {b.width, 0.06, 0.25});
    });
}

// Rods from a bridge to the bottom corners of the boxes one tier above it, crossed.
void OwnFittings::lash(const Bay& bay, double bridge, double top, double face)
{
    const double toward = face > bridge ? 1 : -1;
    for (auto [x, tiers] : bay.stacks) {
        // A stack must reach the tier that the rods hold. With base 10 and top 15.2, 3 tiers end
        // at 17.8, under 17.9, and get none; 4 end at 20.4 and do.
        if (bay.base + HIGH * tiers < top + 2.7) continue;
        for (double s : {-1.0, 1.0})
            put(SmallGear::lashrod,
                span({x + 0.55 * s, top + 0.1, bridge + 0.66 * toward},
                    {x - 1.08 * s, top + 2.58, face - 0.03 * toward}));
    }
}

// Between the aftmost boxes and the sky astern one sees what guides them down.
void OwnFittings::cell_guides(const Bay& bay)
{
    int tiers = 1;
    for (auto& stack : bay.stacks) tiers = std::max(tiers, stack.tiers);
    const double low = bay.base, top = low + HIGH * tiers + 0.3;
    draw({dmat3(1), {0, 0, bay.middle}}, [&](GearLayers& l) {
        Batch& b = l.gear;
        b.col = {0.3f, 0.33f, 0.35f};
        // Needs at least one stack, and the stacks in order of x.
        const double first = bay.stacks.front().x - ROW / 2, last = bay.stacks.back().x + ROW / 2;
        for (double z : {-6.25, 6.25}) {
            // The 0.1 keeps rounding from losing the last post: stacks at -2.5, 0 and 2.5 get
            // four, from -3.75 to 3.75.
            for (double x = first; x < last + 0.1; x += ROW) {
                b.box({x, (low + top) / 2, z}, {0.12, top - low, 0.12}, dmat3(1), false);
                b.box({x, top - 0.35, z * 0.985}, {0.3, 0.5, 0.08});
            }
            b.box({(first + last) / 2, top, z}, {last - first, 0.25, 0.2});
        }
    });
}

void OwnFittings::container_deck(const ContainerDeck& d)
{
    const HullForm& h = ship.model.hull;
    const HouseFigures& f = ship.model.house;
    for (const Bay& b : bays) {
        lash(b, b.bridge, b.bridge_top, b.middle - FACE);
        // A neighbour one bay aft has its middle about 14.6 m farther on. A wider gap, or the bay
        // itself, gives no match.
        for (const Bay& next : bays)
            if (std::abs(next.middle - b.middle - 14.6) < 0.6)
                lash(b, next.bridge, next.bridge_top, b.middle + FACE);
    }
    // z grows aft, so the greatest middle is the aftmost bay; with no bays there would be no
    // element to dereference.
    if (!bays.empty()) cell_guides(*std::ranges::max_element(bays, {}, &Bay::middle));

    const double y = d.deck_y, z = d.stern, fc = d.forecastle_y, front = -h.x_b;
    for (double side : {-1.0, 1.0}) {
        auto shell = [&](double ahead) { return h.half(h.x_tr + ahead, ship.D); };
        roller({10.5 * side, y, z - 2.6});
        put(SmallGear::ufair, {facing({side, 0, 0.7}), {(shell(2.5) - 0.9) * side, y, z - 2.5}});
        put(SmallGear::lifebuoy, {dmat3(1), {4.5 * side, y + 0.72, z - 0.45}});
        draw({dmat3(1), {11.5 * side, y, z - 7.4}}, [](GearLayers& l) { coil(l, 0.6, ROPE2); });
        hydrant({4.2 * side, y, z - 8.6}, -90 * side);
        draw({}, [&](GearLayers& l) {
            // The inner end moves in on a ship narrower than 28 m: B = 21 gives 0.75 and x = 6.5
            // m.
            rope(l, {(8 * std::min(1.0, ship.B / 28) + 0.5) * side, y + 0.6, z - 5.2},
                {(shell(6) - 0.1) * side, y + 0.4, z - 6}, ROPE);
        });

        put(SmallGear::flood, {yaw(90), {0.85 * side, fc + 7.55, d.mast_z + 0.15}});
        hydrant({7 * side, fc, front - 1.2}, -90 * side), hosebox({8.4 * side, fc, front - 0.8}, {0, 0, 1});
        draw({yaw(side > 0 ? 0 : 180), {5.9 * side, fc, d.bow + 15.1}}, ::mooring_winch);

        // Rafts beside the house; buoys on its after rails.
        const double wall = f.tiers.back().half_width, deck = y + 2 * f.tier_height,
                     aft = f.tiers.back().back;
        for (double at : {f.front + 2.05, f.front + 3.55})
            draw({dmat3(1), {(wall + 0.62) * side, deck + 0.75, at}}, raft);
        // A house of seven tiers takes buoys at 2 and 5; the one at 8 needs nine.
        for (int k : {2, 5, 8})
            if (k < int(f.tiers.size()))
                put(SmallGear::lifebuoy,
                    {dmat3(1), {(wall - 1) * side, y + f.tier_height * k + 0.72, aft + 0.8}});
    }
    for (int k = 0; k < 6; ++k)
        put(SmallGear::hoop, {dmat3(1), {0, fc + 2.4 + 0.9 * k, d.mast_z + 0.98}}, ENAMEL);
    draw({}, [&](GearLayers& l) { thruster_tunnel(l, h); });
}
