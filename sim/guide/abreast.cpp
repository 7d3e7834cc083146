#include "sim/guide/alongside.h"
#include "sim/guide/trial.h"

using namespace SimMath;

// The wind sets her along the berth, too: a touch of the engine brings her back. For who is slow to ring STOP
// it does more harm than good.
void TugPilot::keep_abreast(const Simulation& sim, const Berth& berth)
{
    constexpr double STEP = 2, SOON = 180, RUNS_ON = 100;  // s
    constexpr double FREE = 15;                            // m
    const double better = berth.landed ? 3 : 9;            // m, or it isn't worth an order
    if (asked[ENGINE] || stands(sim, ENGINE) != 0 || sim.time() < rang + RUNS) return;
    const auto strays = [&](double power, double lasts) {
        double sum = 0;
        for (SoftLanding::Hand hand : pace.takes()) {
            const double stops = hand.starts + std::max(lasts, 1.3 * hand.starts);
            Trial trial(sim);
            double along = dot(trial.ship.pos() * NM - berth.face.root, berth.face.along()) - berth.along,
                   runs = 0;
            for (double t = 0; t < pace.seconds + SOON; t += STEP) {
                trial.ship.telegraph = engine_order(t >= hand.starts && t < stops ? power : 0);
                if (berth.landed)  // where the fenders hold her back
                    trial.env.time += STEP, trial.ship.clear_forces(), trial.ship.step(trial.env, STEP);
                else
                    trial.step(STEP), trial.ship.update_velocity(trial.ship.cur);
                runs = dot(trial.ship.vel(), berth.face.along()) * KN;
                along += runs * STEP;
            }
            sum += std::max(0., std::max(std::abs(along), std::abs(along + runs * RUNS_ON)) - FREE) / 2;
        }
        return sum;
    };
    double least = strays(0, 0) - better;
    for (double power : {1., -1.})
        for (double lasts : {15., 30., 50.})
            if (const double m = least > 0 ? strays(power, lasts) : 0; m < least)
                least = m, plan[ENGINE] = {{sim.time(), power}, {lasts, 0, true}};
}
