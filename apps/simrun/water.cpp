#include "apps/simrun/water.h"
#include "base/text.h"
#include "sim/basin.h"

static double depth_of(std::string_view text)
{
    const double depth = number(text, "--depth");
    if (depth < 0 || depth > Waters::OPEN_SEA) throw Refusal("--depth lies between 0 and 4000 m");
    return depth;
}

// "18", or "-150:3,-60:17,60:17,150:3"
static std::vector<Basin::Sounding> soundings(std::string_view text)
{
    if (text.find(':') == text.npos) return {{0, depth_of(text)}};
    std::vector<Basin::Sounding> profile;
    for (auto part : split(text, ',')) {
        const auto pair = split(part, ':');
        if (pair.size() != 2)
            throw Refusal(fmt::format("--depth: \"{}\" isn't an x and a depth with a colon between", part));
        profile.push_back({number(pair[0], "--depth"), depth_of(pair[1])});
        if (profile.size() > 1 && profile.end()[-2].x >= profile.back().x)
            throw Refusal("--depth: its points must run from west to east");
    }
    return profile;
}

// The waves of a wind, a swell, or both
static WaveField waves(const Options& o)
{
    const auto sea = o.sea.empty() ? std::vector<double>(2) : numbers(o.sea, 2, "--sea");
    const auto swell = o.swell.empty() ? std::vector<double>(3) : numbers(o.swell, 3, "--swell");
    if (sea[0] < 0) throw Refusal("--sea is that of a wind of 0 kn or more");
    if (swell[0] < 0 || swell[0] > 15) throw Refusal("--swell is 0 to 15 m high");
    WaveField field(sea[0], SimMath::norm360(sea[1]));
    field.set_swell(swell[0], swell[1], SimMath::norm360(swell[2]));
    return field;
}

void pour(Simulation& sim, const Options& o)
{
    if (!o.depth.empty() || !o.quay.empty() || !o.current.empty()) {
        auto basin = std::make_shared<Basin>();
        if (!o.depth.empty()) basin->profile = soundings(o.depth);
        if (!o.quay.empty()) basin->build_quay(number(o.quay, "--quay"));
        if (!o.current.empty()) {
            const auto current = numbers(o.current, 2, "--current");
            basin->current = SimMath::vec_from_course(current[1], current[0]);
        }
        if (basin->profile.size() > 1) basin->dredge();
        sim.waters = basin;
    }
    if (!o.wind.empty()) {
        const auto wind = numbers(o.wind, 2, "--wind");
        if (wind[0] < 0) throw Refusal("--wind blows with 0 kn or more");
        sim.wind_speed = wind[0], sim.wind_dir = SimMath::norm360(wind[1]);
    }
    if (!o.sea.empty() || !o.swell.empty()) sim.sea = waves(o);
}
