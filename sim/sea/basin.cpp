#include "sim/sea/basin.h"

using SimMath::NM;

double Basin::depth(dvec2 nm) const
{
    const double x = nm.x * NM;
    if (x >= quay) return 0;
    if (profile.empty()) return OPEN_SEA;
    const auto east
        = std::find_if(profile.begin(), profile.end(), [&](const Sounding& s) { return s.x > x; });
    if (east == profile.begin()) return profile.front().depth;
    if (east == profile.end()) return profile.back().depth;
    const Sounding west = east[-1];
    return std::lerp(west.depth, east->depth, (x - west.x) / (east->x - west.x));
}

void Basin::build_quay(double x)
{
    const double end = 20 * NM;
    quay = x;
    berth = {{x, -end}, {x, end}, {x, 0}, {-1, 0}, 180, 2 * end};
}

void Basin::dredge()
{
    const double end = 20 * NM;
    channel.emplace(std::vector<dvec2>{{0, -end}, {0, end}}, 160, [this](dvec2 nm) { return depth(nm); });
}

BankPull Basin::banks(dvec2 nm, double hdg, double beam, double under_her) const
{
    return channel ? channel->bank_f(nm, hdg, beam, under_her) : BankPull{};
}
