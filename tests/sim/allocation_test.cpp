#ifndef __SANITIZE_ADDRESS__  // which brings its own allocator
#include "sim/sea/basin.h"
#include "tests/sim/sailing.h"
#include <cstdlib>
#include <gtest/gtest.h>
#include <new>

static int allocations = 0;

// Counted for the whole test program.
void* operator new(size_t size)
{
    ++allocations;
    if (void* p = std::malloc(size ? size : 1)) return p;
    throw std::bad_alloc();
}
void operator delete(void* p) noexcept
{
    std::free(p);
}
void operator delete(void* p, size_t) noexcept
{
    std::free(p);
}

TEST(Simulation, AStepWithSixtyShipsAllocatesNothing)
{
    Simulation sim = under_way(ShipType::bulk);
    const auto model = sim.own().model;
    for (int i = 1; i < 60; ++i) {
        Vessel other("P" + std::to_string(i), model, 30 * i % 360, 12);
        other.pos_x = i % 8 * 0.4, other.pos_y = i / 8 * 0.4;
        sim.ships.push_back(other);
    }
    auto basin = std::make_shared<Basin>();
    basin->profile = {{0, 18}};
    sim.waters = basin;
    sim.wind_speed = 20;
    sail(sim, 2);
    const int before = allocations;
    sail(sim, 30);
    EXPECT_EQ(allocations, before);
}

// While nobody speaks, only the recorder takes a row every ten seconds.
TEST(Simulation, AnExerciseHardlyAllocates)
{
    Simulation sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    sim.watch.arpa.auto_acq = true;
    Moment moment;
    sail(sim, 120);
    sim.moment(moment);
    const int before = allocations;
    for (int i = 0; i < 600; ++i) sim.step(), sim.moment(moment);
    EXPECT_LE(allocations - before, 12);
}
#endif
