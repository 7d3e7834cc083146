// What a debrief consists of. Each part follows from those above it.
#include "sim/debrief/debrief_report.h"
#include "sim/debrief/marking.h"
#include "sim/simulation.h"

DebriefRecord Simulation::debrief(Units units)
{
    // What was done, and what it has earned
    const ShellRecorder& run = watch.recorder;
    const auto& done = watch.done;
    const Conduct& conduct = done ? done->conduct : watch.conduct;
    const Rule34Watch& rule34 = done ? done->rule34 : watch.rule34;
    const Marks marks = mission ? mission->marks(mission_scene(), run, rule34, units)
                                : encounter_marks(run, conduct, watch.whistle, rule34, units, emergency.t0);
    DebriefRecord r{run, marks};
    if (mission) r.kind = mission->sc.mission, r.least_L = mission->ships.least_L;
    r.actions = watch.conduct.actions;
    if (const Deed* first = watch.conduct.first_action()) r.first_action_t = first->t;
    if (const TargetTally* nearest = run.nearest()) r.worst = nearest->min;

    // What else the bridge has noted. The Master's orders may cost marks.
    r.emerg = emergency.debrief();
    std::map<std::string, double> they_acted;
    for (const TargetTally& v : run.tg)
        if (v.acted_t > 0) they_acted[v.id] = v.acted_t;
    r.bearings = watch.bearings.debrief(r.first_action_t < 0 ? r.time : r.first_action_t, they_acted);
    r.spoken_log = watch.helmsman.given;
    r.track = watch.track;
    if (watch.team.active) r.team = watch.team.debrief(r.emerg.has_value());
    if (r.team && r.team->deduct > 0 && r.scored && r.grade != Grade::collision) {
        r.team->applied = true;
        r.deduct(r.team->deduct);
    }

    // What the trainee reads of it
    r.report = DebriefReport::build(r, units);
    return r;
}
