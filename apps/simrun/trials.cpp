#include "sim/ship/trials.h"
#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/ships.h"
#include "apps/simrun/water.h"

using R = TrialResult;

static const struct {
    const char* key;
    std::optional<double> R::*value;
    int decimals;
} KEYS[] = {
    {"advance", &R::advance, 0},
    {"transfer", &R::transfer, 0},
    {"tactical", &R::tactical, 0},
    {"t90", &R::t90, 1},
    {"t180", &R::t180, 1},
    {"t360", &R::t360, 1},
    {"speed_end", &R::speed_end, 1},
    {"track_reach", &R::track_reach, 0},
    {"head_reach", &R::head_reach, 0},
    {"lateral", &R::lateral, 0},
    {"overshoot1", &R::overshoot1, 1},
    {"overshoot2", &R::overshoot2, 1},
    {"init_turn", &R::init_turn, 0},
    {"t_exec2", &R::t_exec2, 1},
    {"time", &R::time, 1},
};

// Each trial with a fresh ship, running steadily at sea speed.
int trials(const Options& options)
{
    constexpr TrialKind ALL[] = {TrialKind::turn_s, TrialKind::turn_p, TrialKind::stop, TrialKind::zigzag,
        TrialKind::zigzag20, TrialKind::coast};
    constexpr double TOO_LONG = 7200;  // s
    bool all_done = true;
    for (const ShipChoice& s : chosen_ships(options))
        for (TrialKind kind : ALL) {
            Simulation sim(Vessel("OWN", s.model, 0, s.model->speed(Telegraph::NAV)));
            pour(sim, options);
            sim.order(TrialOrder{kind});
            while (sim.trials.running && sim.time() < TOO_LONG) sim.step();

            const ShellTrials& t = sim.trials;
            Line line = {{"ship", s.ship}, {"condition", CONDITION(s.condition)}, {"L", t.L}};
            put(line, "kn", s.model->h.kn, 1);
            line["trial"] = TRIAL_KIND(kind);
            put(line, "approach", t.approach, 1);
            line["done"] = t.done;
            put(line, "elapsed", t.res.elapsed, 1);
            for (const auto& key : KEYS) put(line, key.key, t.res.*key.value, key.decimals);
            print(line);
            all_done &= t.done;
        }
    return all_done ? 0 : 1;
}
