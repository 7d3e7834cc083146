#include "scenes/instruments/displays.h"

void BridgeDisplays::begin(std::shared_ptr<const RadarLand> of_port, std::array<int, 2> ranges)
{
    land = std::move(of_port);
    for (size_t i = 0; i < radars.size(); ++i) radars[i].reset(), radars[i].range_idx = ranges[i];
    track.clear();
    last = -1;
}

void BridgeDisplays::step(double time, const Arpa& arpa, const Contacts& ships)
{
    const double dt = last < 0 ? 0 : std::clamp(time - last, 0., 2.);
    last = time;
    for (RadarDisplay& r : radars) r.step(dt, arpa, ships);
    track_t += dt;
    if (!track.empty() && track_t < TRACK_S) return;
    track_t = 0;
    track.push_back(arpa.own_pos);
    if (track.size() > TRACK) track.erase(track.begin());
}
