#include "tests/sim/sailing.h"
#include <benchmark/benchmark.h>

// Simulated seconds a second, with so many ships about a mile apart.
static void sailing(benchmark::State& state)
{
    Simulation sim = under_way(ShipType::bulk);
    for (int i = 1; i < state.range(0); ++i) {
        Vessel other("P" + std::to_string(i), sim.own().model, 37 * i % 360, 12);
        other.pos_x = i % 8, other.pos_y = i / 8;
        sim.ships.push_back(other);
    }
    if (state.range(1)) sim.sea.emplace(23, 20);
    for (auto _ : state) sim.step();
    state.counters["simulated"]
        = benchmark::Counter(double(state.iterations()) / 10, benchmark::Counter::kIsRate);
}
BENCHMARK(sailing)->ArgsProduct({{1, 20, 60}, {0, 1}})->ArgNames({"ships", "waves"});

// The same with 60 ships that hold their courses, or follow routes a mile apart and keep a lookout.
static void lookout(benchmark::State& state)
{
    Simulation sim = under_way(ShipType::bulk);
    for (int i = 1; i < 60; ++i) {
        const double north = i % 2 ? 1 : -1;
        Vessel other("P" + std::to_string(i), sim.own().model, north > 0 ? 0 : 180, 12);
        other.place({i % 8, i / 8}, other.hdg);
        TargetRecord target{.part = EncounterPart{TrafficRole::standon, other.hdg}};
        if (state.range(0))
            target.part = RoutePart{.route = {other.pos(), other.pos() + dvec2(0, 1000 * north)}};
        sim.ships.push_back(other);
        sim.targets.push_back(std::move(target));
    }
    for (auto _ : state) sim.step();
    state.counters["simulated"]
        = benchmark::Counter(double(state.iterations()) / 10, benchmark::Counter::kIsRate);
}
BENCHMARK(lookout)->Arg(0)->Arg(1)->ArgName("routes");
