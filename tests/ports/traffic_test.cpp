#include "sim/ship/placing.h"
#include "sim/ship/vessels.h"
#include "sim/simulation.h"
#include <gtest/gtest.h>

// Between shore and breakwater there is little room round a ship that lies in the harbour: craft pass her
// closer than at sea, and don't sail away from where they are bound.
TEST(Ports, CraftPassWhoLiesInTheHarbour)
{
    struct Case {
        const char* exercise;
        dvec2 m;
        double hdg;
    };
    const Case cases[] = {
        {"port_subic", {1135, 2190}, 232},
        {"port_subic", {-1826, -7825}, 234},
        {"port_manila", {16285, 9284}, 20},
    };
    for (const Case& c : cases) {
        const auto& sc
            = *std::ranges::find(Scenarios::list(), std::string_view(c.exercise), &ScenarioRecord::id);
        Simulation sim(Vessels::own_ship(ShipType::container, Condition::ballast));
        ASSERT_EQ(sim.load(sc, {.port = load_port(system_folders(), sc.port).port}), "");
        stop_at_once(sim.own());
        sim.own().place(c.m / SimMath::NM, c.hdg);
        sim.own().anchored = true;
        std::vector<int> away(sim.targets.size());  // s
        while (sim.time() < 9000) {
            sim.step();
            if (sim.steps % 10) continue;
            for (size_t i = 0; i < away.size(); ++i)
                if (const auto* craft = std::get_if<CraftPart>(&sim.targets[i].part))
                    away[i] += std::abs(craft->avoid) > 100 && sim.ships[i + 1].sog() > 2;
        }
        for (size_t i = 0; i < away.size(); ++i)
            EXPECT_LT(away[i], 120) << c.exercise << " " << c.m.x << " " << sim.ships[i + 1].id;
        EXPECT_TRUE(sim.watch.touching.empty()) << c.exercise << " " << c.m.x;
    }
}
