#include "sim/ship/placing.h"
#include "sim/ship/vessels.h"
#include "sim/simulation.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// In a harbour a gale blows as hard as at sea, but lacks the miles to raise an ocean's waves: at anchor a
// laden container ship must not roll as she does out there. Up to a fresh breeze both are alike.
TEST(Ports, ShelterFromAnOceansSea)
{
    for (const auto& port : made_ports()) {
        const auto& sc = *std::ranges::find(Scenarios::list(), "port_" + port->id, &ScenarioRecord::id);
        for (int bf : {3, 5, 6, 9}) {
            Simulation sim(Vessels::own_ship(ShipType::container, Condition::loaded));
            ASSERT_EQ(sim.load(sc, {.bf = bf, .port = port}), "");
            const WaveField open(sim.wind_speed, sim.wind_dir);
            EXPECT_EQ(sim.sea->beaufort(), bf) << port->id;
            EXPECT_EQ(sim.sea->whitecap, open.whitecap) << port->id;
            if (bf <= 5) {
                EXPECT_EQ(sim.sea->hs, open.hs) << port->id;
                EXPECT_EQ(sim.sea->tp, open.tp) << port->id;
                continue;
            }
            EXPECT_LT(sim.sea->hs, 0.9 * open.hs) << port->id;
            if (bf < 9) continue;
            EXPECT_GT(sim.sea->hs, 2) << port->id;
            EXPECT_LT(sim.sea->hs, 4) << port->id;

            Vessel& own = sim.own();
            stop_at_once(own);
            own.place(own.pos(), sim.wind_dir + 20);
            own.anchored = true;
            double most = 0;  // degrees
            while (sim.time() < 1800) sim.step(), most = std::max(most, std::abs(own.motion.roll));
            EXPECT_LT(most / SimMath::DEG, 8) << port->id;
        }
    }
}

// Nor does it lift her off a quay that the wind presses her on, before she has lines ashore.
TEST(Ports, ShelterBehindTheQuay)
{
    const auto ports = made_ports();
    const auto port = *std::ranges::find(ports, "singapore", [](const auto& p) { return p->id; });
    const auto& sc = *std::ranges::find(Scenarios::list(), "port_singapore", &ScenarioRecord::id);
    for (Condition condition : {Condition::loaded, Condition::ballast}) {
        Simulation sim(Vessels::own_ship(ShipType::container, condition));
        ASSERT_EQ(sim.load(sc, {.bf = 6, .port = port}), "");
        const BerthFace& face = sim.waters->faces().front();
        lay_alongside(sim.own(), face);
        sim.wind_dir = SimMath::norm360(SimMath::course_of(face.normal) + 40);
        while (sim.time() < 300) sim.step();
        const double landed = sim.last_contact->t;
        while (sim.time() < 1500) sim.step();
        EXPECT_EQ(sim.last_contact->t, landed) << "and again at " << sim.last_contact->kn << " kn";
    }
}
