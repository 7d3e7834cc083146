/*
 * Rebuilds what the bridge's displays show at a moment of the film. show() derives the own ship's
 * readings from the pose it is given, then lets the radar replay the recorded track up to that
 * time, and adds route, chart and mode from the end picture. The plot is kept between calls and
 * moves only forward, so a call costs just the steps since the last one; an earlier time starts it
 * over.
 */
#include "scenes/shell/film_bridge.h"
#include <ranges>

using namespace SimMath;

FilmBridge::FilmBridge(const Simulation& s, std::shared_ptr<const TrackRecorder> t)
    : sim(s)
    , track(std::move(t))
{
}

Picture FilmBridge::show(double time, double clock, const ShipPose& own, const Picture& end)
{
    read(time, own, end.own);
    watch(time, end);
    for (RadarDisplay& r : kept.radars) {  // at the film's pace it would only flicker
        r.sweep = 2 * PI * std::fmod(clock / Arpa::SCAN_S, 1);
        for (const Contact& s : ships) r.painted[s.id] = s.pos;
    }
    return {now, ships, arpa, end.route, end.chart, end.mode, kept};
}

// Wind, draught and what is broken are as at the end.
void FilmBridge::read(double time, const ShipPose& own, const Readings& end)
{
    now = end;
    now.time = time;
    // Hours of the day, counted back from the end: three hours before 1.5 is 1.5 + 24 - 3 = 22.5.
    // The inner fmod takes out whole days, so the sum can't fall below zero.
    now.clock = std::fmod(end.clock + 24 - std::fmod((end.time - time) / 3600, 24), 24);
    now.pos = own.pos, now.vel = own.vel, now.hdg = own.hdg, now.rot = own.rot * 60;
    now.sog = length(own.vel);
    now.cog = {course_of(own.vel), now.sog >= 0.3 ? Reading::State::live : Reading::State::none};
    now.stw.value = own.stw;
    if (end.depth.live()) {
        now.depth.value = sim.env().depth(own.pos);
        // With the draught unchanged the clearance shifts as the depth does: 20 m with 8 m under
        // her at the end makes 3 m where it is 15 m deep.
        now.ukc.value = std::max(0., end.ukc.value + now.depth.value - end.depth.value);
    }
    now.wind = relative_wind(end.wind_from, end.wind_kn, own.hdg, own.vel);

    now.course = own.hdg;
    now.rudder = now.rudder_demand = now.rudder_ordered = own.rudder;
    // As ordered then, not as fast as she still ran: she carries her way for minutes after STOP.
    for (const Deed& a : std::views::reverse(sim.watch.conduct.actions))
        if (!a.course() && a.t > time) now.telegraph = a.from;
    now.rpm = now.rpm_target = sim.own().engine.target(now.telegraph);
    now.reversing = now.programme_cancelled = now.whistle = false, now.programme_min = 0;
}

void FilmBridge::place_ships(double time)
{
    // Column 0 of the track is the own ship, hence the + 1.
    for (size_t i = 0; i < ships.size(); ++i) {
        const auto p = track->pose(int(i) + 1, time);
        Contact& s = ships[i];
        s.pos = p.pos, s.hdg = p.hdg, s.vel = vec_from_course(p.hdg, p.sog), s.stw = p.sog;
    }
}

// From the start of the track, and again when the film is played again.
void FilmBridge::watch(double until, const Picture& end)
{
    constexpr double STEP = Arpa::SCAN_S / 2;
    if (!begun || until < arpa.t_now) {
        begun = true;
        ships.assign(end.ships.begin(), end.ships.end());
        arpa = end.arpa, kept = end.kept;
        arpa.reset(track->t_first());
        for (RadarDisplay& r : kept.radars) r.reset();
        kept.track.clear();
    }
    while (arpa.t_now < until) {
        const double t = std::min(arpa.t_now + STEP, until);
        const auto own = track->pose(0, t);
        place_ships(t);
        const OwnShip she{.pos = own.pos, .vel = vec_from_course(own.hdg, own.sog), .hdg = own.hdg};
        arpa.step(t, she, ships, end.arpa.hs, end.arpa.wind_from);
        // Only ships tracked at the end are acquired, each as soon as the plot lacks her.
        for (auto& tracked : end.arpa.tracks)
            for (const Contact& s : ships)
                if (s.id == tracked.id && !arpa.find(s.id)) arpa.acquire(s);
        kept.step(t, arpa, ships);
    }
    arpa.selected = arpa.find(end.arpa.selected) ? end.arpa.selected : "";
}
