#include "sim/mission/near_ships.h"
#include <fmt/format.h>

CheckRow struck(Check check, int max, const RunFacts& run)
{
    return {check, max, 0, fmt::format("Collision with vessel {}.", run.collision_id)};
}

void NearShips::step(const Vessel& own, const Contacts& others, double min_L, double side_now)
{
    least_L = min_L;
    dvec2 f = SimMath::vec_from_course(own.hdg, 1);
    for (const Contact& ship : others) {
        if (!ship.moves() || ship.length_m < min_L || ship.dealing.since > met_by) continue;
        const StoodOn she = ship.left_alone();
        dvec2 rel = she.pos - own.pos();
        double r = std::hypot(rel.x, rel.y);
        if (ship.dealing.keeps_clear() && (!owed || r < owed->nm))
            owed = {ship.id, r, ship.dealing, ship.stood_on.has_value()};
        if (r < min_cpa) {
            min_cpa = r, on_side = side_now, left_to_her = ship.stood_on.has_value();
            double side = f.y * rel.x - f.x * rel.y;
            const bool meets = std::abs(ang_diff(own.hdg, she.hdg)) > 112.5;
            pass_side = meets * ((side > 0) - (side < 0));
        }
        dvec2 g = SimMath::vec_from_course(she.hdg, 1);
        double ahead = -(rel.x * g.x + rel.y * g.y), off = -(rel.x * g.y - rel.y * g.x);
        auto before = side_of.find(ship.id);
        if (before == side_of.end()) {
            side_of.emplace(ship.id, off);
            continue;
        }
        const bool crossed = before->second * off < 0 && ahead > 0 && ahead < 1;
        if (crossed && !ship.dealing.stands_on()) {
            cross_ahead = true;
            if (ship.dealing.wrong_way()) turned_ahead = std::min(turned_ahead, ahead);
        }
        before->second = off;
    }
}

std::string NearShips::distance(std::string off) const
{
    return left_to_her ? off + ", had she not acted herself" : off;
}

StatusLine NearShips::line(std::string what, std::string_view aim, double ok_nm, double bad_nm) const
{
    using Mark = StatusLine::Mark;
    if (!any()) return {what + " —", Mark::ok};
    return {fmt::format("{} {}{}", what, distance(fmt::format("{:.2f} nm", min_cpa)), aim),
        closest() >= ok_nm       ? Mark::ok
            : closest() < bad_nm ? Mark::bad
                                 : Mark::todo};
}

CheckRow NearShips::row(
    int max, std::string_view who, std::string_view aim, const RunFacts& run, Units units) const
{
    if (run.collision) return struck(Check::rule_8_16, max, run);
    if (!any()) return {Check::rule_8_16, max, max, fmt::format("No {} came close.", who)};
    return {Check::rule_8_16, max, share(max, closest() / 0.5),
        fmt::format("Closest {} {} ({} {} or more).", who, distance(dist(closest(), units)), aim,
            dist(0.5, units, 1))};
}
