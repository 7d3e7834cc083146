#pragma once
#include "sim/mission/near_ships.h"

struct BridgePass {
    std::string name;
    bool in_span = false;
    double under = 0, air = 0;  // m: clearance there, own air draught
    double t = 0;               // s
};

// A buoyed channel from the sea inward, on its starboard side and under a speed limit; in one port under two
// bridges.
struct ChannelPassage {
    double max_kn = 12;
    bool with_bridges = false;
    bool barred = false;     // she is too deep for it, or too high for its bridges
    bool stays_out = false;  // barred, she lies at anchor; large ships come to a stop in its mouth
    bool onward = false;     // on her way up it

    double chan_t = 0, stbd_t = 0, fast_t = 0;                   // s in it; on its starboard side; too fast
    double wrong_t = 0;                                          // s to port; astride the middle in part
    double craft_min = std::numeric_limits<double>::infinity();  // m to the nearest small craft
    std::vector<BridgePass> bridges;
    std::string strike;  // the bridge that the mast has struck

    void pass_bridges(const MissionScene& scene, MissionLog& log);
    void step(const MissionScene& scene, NearShips& ships, double dt);
    bool arrived(const MissionScene& scene, const std::string& goal) const;

    void lines(const MissionScene& scene, const NearShips& ships, std::vector<StatusLine>& out) const;
    CheckRow side_row(int max, bool advice) const;
    CheckRow speed_row() const;
    std::vector<CheckRow> bridge_rows(const PortWorld* port) const;

private:
    std::optional<dvec2> before;  // m, where she was
};

// In fog, how many degrees she heads to port of the channel for a vessel that closes her forward of the beam,
// other than one she overtakes (Rule 19(d)). 0: she doesn't.
double alters_to_port(const PortData&, const Vessel& own, const Contacts&);

// Where a channel passage ends: the exercise's goal, or the inner end of the channel
std::optional<dvec2> channel_goal(const PortData& port, const std::string& goal);
