#include "sim/guide/guide.h"
#include "sim/guide/plans.h"
#include "sim/guide/wording.h"
#include <fmt/format.h>

// Nothing else that the card might ask for can be done before she is off. The depth amidships tells nothing
// of it, nor does that under her keel: mostly a bilge touches first.
static void come_off(const Simulation& sim, Advice& now)
{
    const Vessel& own = sim.own();
    const SimEnv env = sim.env();
    const auto& points = own.model->points;
    const Clearances under = own.clearances(env, own.pos(), own.hdg);
    const auto least = std::min_element(under.m.begin(), under.m.begin() + long(points.size()));
    const double x = points[size_t(least - under.m.begin())].x,
                 draught = own.hull().d - own.hull().trim * x / own.length_m;
    // Whatever touches, she comes off to where the water is deeper. Where it isn't, she squats: less way.
    const auto water = [&](double metres) {
        const dvec2 there = own.pos() + SimMath::vec_from_course(own.hdg, metres / SimMath::NM);
        const Clearances c = own.clearances(env, there, own.hdg);
        return *std::min_element(c.m.begin(), c.m.begin() + long(points.size()));
    };
    const bool astern = water(-50) >= water(50);
    const std::string where = fmt::format("Aground by the {} — {:.1f} m of water there",
        x > 0 ? "bow" : "stern", std::max(0., *least + draught));
    now.warnings = {{"aground", where + ": engine " + (astern ? "astern" : "ahead"), true}};
    Asks asks{sim};
    asks.telegraph(astern ? Telegraph::FULL_AST : Telegraph::HALF);
    now.hint = asks.with("If she doesn't come off: END · DEBRIEF");
}

// Until the trainee ends the run she sails on, and what she touches still counts.
static Advice::Warning shoal_ahead(const Simulation& sim)
{
    constexpr double TO_STOP = 8, APART = 0.03;  // min, nm
    const Vessel& own = sim.own();
    const dvec2 way = SimMath::vec_from_course(own.cog(), 1);
    const double needs = own.hull().deepest() + 1, sees = own.sog() > 1 ? own.sog() * TO_STOP / 60 : 0;
    const dvec2 bow = own.pos() + way * (own.length_m / 2 / SimMath::NM);
    double nm = 0;
    while (nm < sees && sim.env().depth(bow + way * nm) > needs) nm += APART;
    return {"shoal",
        fmt::format("Shoal water {} ahead — take the way off, or DEBRIEF", distance_text(nm * SimMath::NM)),
        nm < sees};
}

// The orders, and that they are still worth it
static std::string still_counts(const std::string& hint)
{
    constexpr std::string_view THEN = " — ";
    const size_t orders = hint.find(THEN), figures = orders == hint.npos ? 0 : orders + THEN.size();
    return hint.substr(0, figures) + "Time is up, but it still counts · " + hint.substr(figures);
}

void Guide::start(const Simulation& sim, const ScenarioRecord& sc)
{
    *this = {};
    const StepPlan* plan = step_plan(sc);
    if (!plan) return;
    steps = plan_lines(sc, sim.own().hdg);
    done_text = sc.bridges ? "Clear of the channel" : plan->done;  // no terminal lies behind them
    coach = plan->coach(sc);
}

void Guide::update(const Simulation& sim)
{
    if (!active()) return;
    Advice now = coach->advise(sim, step);
    // What happens until the mission is over still counts.
    const bool may_finish = !sim.mission || sim.mission->done;
    step = std::min(now.after(step), may_finish ? steps.size() : steps.size() - 1);
    if (!now.steps.empty()) steps.assign(now.steps.begin(), now.steps.end());
    if (finished()) now.warnings.insert(now.warnings.begin(), shoal_ahead(sim));
    const auto moored
        = [&] { return sim.gear.moorings.fast || sim.gear.can_make_fast(sim.own(), sim.env()); };
    if (sim.own().aground_now && !moored()) come_off(sim, now);
    hint = std::move(now.hint);
    warn(now.warnings, sim.time());
    if (!sim.mission || !sim.mission->done) return;
    const Mission& mission = *sim.mission;
    const bool rests = mission.sc.mission == MissionKind::berth || mission.sc.mission == MissionKind::anchor;
    const bool rested = mission.berthing.fast || mission.anchoring.anchor;
    if (rests && rested && sim.status() == NavStatus::underway) {
        hint = "Under way again — DEBRIEF";
        return;
    }
    if (finished()) return;
    // Let go in the right place, or under control again, she is still to be seen to.
    const bool more_to_do = mission.sc.mission == MissionKind::emergency
        || (mission.sc.mission == MissionKind::anchor && !mission.sc.watch && mission.anchoring.in_place());
    const auto missed = mission.shortfalls();
    if (mission.late())
        hint = still_counts(hint);
    else if (mission.timed_out && !mission.achieved())
        hint = "Time is up — DEBRIEF";
    else if (!missed.empty() && !more_to_do)
        hint = missed.front().note + " — DEBRIEF";
}

// One at a time. It is never displaced while it holds, and doesn't come and go.
void Guide::warn(const std::vector<Advice::Warning>& all, double now)
{
    if (key) {
        const auto same
            = std::ranges::find_if(all, [&](auto& w) { return w.holds && std::string_view(w.key) == key; });
        if (same != all.end())
            warning = same->text;
        else if (now - shown >= SHOWN) {
            dismissed[key] = now;
            key = nullptr, warning.clear();
        }
    }
    if (key) return;
    for (const Advice::Warning& w : all) {
        const auto last = dismissed.find(w.key);
        if (!w.holds || (last != dismissed.end() && now - last->second < GAP)) continue;
        key = w.key, warning = w.text, shown = now;
        return;
    }
}

std::string Guide::progress() const
{
    return finished() ? "COMPLETE" : fmt::format("STEP {} OF {}", step + 1, steps.size());
}

const std::string& Guide::step_text() const
{
    return finished() ? done_text : steps[step];
}
