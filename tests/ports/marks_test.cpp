#include "sim/port/features.h"
#include "sim/ship/vessels.h"
#include "tests/ports/port_check.h"
#include "tests/sim/cadet.h"
#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

struct Mistake {
    const char* id;
    const char* forgets;        // the order that matters
    double off_the_middle = 0;  // m: on the wrong side of the channel
};

// He does all that the card asks, but for that.
DebriefRecord sail(const ScenarioRecord& sc, ShipType type, Condition condition, const Mistake* mistake)
{
    Simulation sim(Vessels::own_ship(type, condition));
    EXPECT_EQ(load(sim, sc), "");
    Cadet cadet(sim, sc);
    if (mistake) cadet.forgets = mistake->forgets;
    while (sim.time() < sc.time_limit + 60 && !sim.paused) {
        if (mistake && sim.steps % 5 == 0) cadet.look();
        if (mistake && mistake->off_the_middle && sim.steps % 100 == 0) {
            const ChannelOffset at = channel_offset(sim.port()->data, sim.own().pos() * SimMath::NM);
            const double back = std::clamp(0.15 * (mistake->off_the_middle - at.off), -35., 35.);
            if (std::isfinite(at.off)) sim.order(CourseOrder{SimMath::norm360(at.way + back)});
            if (sim.mission->done) break;
        }
        sim.step();
    }
    sim.watch.end();
    return sim.debrief();
}

}

// As an examiner sees it: whoever does all but what the exercise was for doesn't pass, nor does he who does
// nothing; and the sheet says why.
TEST(Marks, NobodyPassesWhoMissedThePurpose)
{
    constexpr Mistake MISTAKES[] = {
        {"m_pilot", "SET CRS"},
        {"m_anchor", "LET GO"},
        {"m_tss", "SET CRS"},
        {"m_channel", "SET CRS", -60},
        {"m_fog", "FOG SIG"},
        {"m_mob", "wheel"},
        {"m_heavy", "telegraph"},
        {"m_berth", "MAKE FAST"},
        {"e_steering", "PUMP"},
        {"e_blackout", "telegraph"},
        {"e_engine", "telegraph"},
        {"e_fire", "VENT"},
        {"e_mob_missing", "SET CRS"},
    };
    for (const Mistake& m : MISTAKES) {
        const ScenarioRecord& sc
            = *std::ranges::find(Scenarios::list(), std::string_view(m.id), &ScenarioRecord::id);
        const DebriefRecord without = sail(sc, ShipType::bulk, Condition::loaded, &m),
                            nothing = sail(sc, ShipType::container, Condition::ballast, nullptr);
        EXPECT_LE(without.score, 45) << m.id << " without " << m.forgets;
        EXPECT_LE(nothing.score, 45) << m.id << ", nothing done";
        for (const DebriefRecord& r : {without, nothing})
            EXPECT_FALSE(std::ranges::all_of(r.checks, &CheckRow::ok)) << m.id;
    }
}
