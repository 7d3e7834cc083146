#include "sim/exercise/scenarios_parts.h"
#include <algorithm>
#include <glm/geometric.hpp>

using SimMath::vec_from_course;

std::string_view ScenarioRecord::whom(Duty duty) const
{
    const auto ship = std::ranges::find(targets, duty, &ScenarioTarget::duty);
    return ship == targets.end() ? std::string_view() : ship->id;
}

namespace Scenarios {

std::span<const ScenarioRecord> list()
{
    static const std::vector<ScenarioRecord> all = [] {
        std::vector<ScenarioRecord> list;
        for (auto* part : {encounters, free_sailing, missions, emergencies})
            for (ScenarioRecord& sc : part()) list.push_back(std::move(sc));
        return list;
    }();
    return all;
}

const ScenarioRecord& at(int index)
{
    return list()[std::clamp(index, 0, int(list().size()) - 1)];
}

const ScenarioRecord& of(Encounter encounter)
{
    return *std::ranges::find(list(), encounter, &ScenarioRecord::encounter);
}

TidePhase tide(const ScenarioRecord& sc, TimeOfDay tod)
{
    return sc.tide ? *sc.tide : TidalStream::phase_for(sc.id, start_hour(tod));
}

dvec2 place(dvec2 ov, dvec2 tv, double cpa_nm, double tcpa_min, bool ahead)
{
    dvec2 rv = tv - ov;
    double own = length(ov), rel = length(rv);
    if (rel < 0.000001) return own > 0 ? ov / own * 3.0 : dvec2{};  // never closer: 3 nm ahead
    dvec2 p = dvec2{-rv.y, rv.x} / rel;
    if ((dot(p, ov) < 0) == ahead) p = -p;
    return p * cpa_nm - rv * (tcpa_min / 60);
}

TrafficRole role(const ScenarioTarget& t)
{
    const bool hers = t.duty == Duty::stand_on || t.duty == Duty::overtaken;
    return t.role.value_or(hers    ? TrafficRole::giveway
            : t.duty == Duty::meet ? TrafficRole::headon
                                   : TrafficRole::standon);
}

double target_kn(const ScenarioTarget& t, double own_kn)
{
    if (t.kn_fixed) return t.kn;
    return std::min(t.kn * own_kn / 14, std::max(27.0, t.kn));
}

std::vector<PlacedTarget> initial_targets(
    const ScenarioRecord& sc, double own_kn, double own_hdg, std::optional<double> own_stw)
{
    dvec2 ov = vec_from_course(own_hdg, own_stw.value_or(own_kn));
    // One factor brings all starts within radar range and keeps the ships' order in time.
    double f = 1;
    for (const ScenarioTarget& t : sc.targets) {
        double run = length(vec_from_course(t.hdg, target_kn(t, own_kn)) - ov) * t.tcpa / 60;
        double room = std::sqrt(std::max(START_MAX_NM * START_MAX_NM - t.cpa * t.cpa, 0.0));
        if (run > room) f = std::min(f, room / run);
    }
    std::vector<PlacedTarget> placed;
    for (const ScenarioTarget& t : sc.targets) {
        double kn = target_kn(t, own_kn), tcpa = t.tcpa * f;
        dvec2 tv = vec_from_course(t.hdg, kn);
        placed.push_back({t.id, t, place(ov, tv, t.cpa, tcpa, t.ahead), tv, kn, t.hdg, t.cpa, tcpa});
    }
    return placed;
}

}
