#include "sim/mission/boarding.h"
#include "base/text.h"
#include <fmt/format.h>

using SimMath::KN;
using SimMath::NM;

namespace {

constexpr double HOLD = 90;  // s

bool speed_good(double stw)
{
    return stw >= 5.5 && stw <= 8.5;
}

bool lee_good(double rel_wind)
{
    return rel_wind >= 20 && rel_wind <= 110;
}

// For who held it for less
const char* asked(double t)
{
    return t < HOLD ? " Full marks for 90 s." : "";
}

// Nobody climbs the ladder of a ship that swings round.
bool turns(const Vessel& own)
{
    return std::abs(own.rot) > 0.4;  // degrees a second
}

}

bool PilotBoarding::step(const MissionScene& scene, MissionLog& log, bool leaving, double dt)
{
    auto ground = scene.feature("pbg");
    if (!ground) return false;
    double off = distance(scene.pos(), *ground) / NM;
    bool speed = speed_good(scene.own.stw), lee = lee_good(scene.rel_wind());
    // Once he is on the ladder she may run on past the ground.
    const bool climbs = hold_t > 0 && speed && lee && off < 2 * NEAR_NM;
    if (off < (nearest ? nearest->nm : NEAR_NM)) nearest = {off, scene.own.stw, scene.rel_wind()};
    if (off < NEAR_NM || climbs) {
        if (speed) speed_ok_t += dt;
        if (lee) lee_t += dt;
        if (hold_t < HOLD)
            // With the pilot on board she may sail on.
            hold_t = !speed || !lee ? 0 : turns(scene.own) ? hold_t : hold_t + dt;
        held = std::max(held, hold_t);
        turned |= speed && lee && turns(scene.own);
    }
    move_launch(scene, log, off, leaving || (speed && lee), leaving, dt);
    return hold_t >= HOLD;
}

void PilotBoarding::move_launch(
    const MissionScene& scene, MissionLog& log, double off_nm, bool good, bool leaving, double dt)
{
    if (!launch && off_nm > 1.6) return;
    const Vessel& own = scene.own;
    dvec2 pos = scene.pos(), ahead = SimMath::vec_from_course(own.hdg, 1), port{-ahead.y, ahead.x};
    if (!launch) {
        launch = Launch{pos + ahead * 900.0 + port * 500.0, SimMath::norm360(own.hdg + 180)};
        log.say("VHF · Pilot boat (training)",
            "Pilot launch is proceeding to you. Make a lee on your port side, speed 6 to 8 knots. Rig the "
            "pilot ladder on the port side, 1 metre above the water.");
    }

    double abreast = own.beam_m / 2 + 2.88 + 0.72;  // her half beam, and the fenders
    dvec2 alongside = pos + port * abreast - ahead * 10.0, target = alongside;
    if (!good && hold_t <= 0) target = pos + port * 220.0 - ahead * 150.0;
    if (leaving) {
        if (!done_t) done_t = log.t;
        target = log.t - *done_t < 40 ? alongside : pos + port * 450.0 + ahead * 800.0;
    }

    dvec2 before = launch->pos, to = target - before;
    double dist = std::hypot(to.x, to.y), v = own.stw * KN;
    double speed = dist > 5 ? std::clamp(v + 0.02 * dist, 0.0, 10.0) : v;
    if (dist > 0.5) {
        launch->pos += to / dist * std::min(speed * dt, dist);
        double wanted = dist > 40 ? SimMath::course_of(to) : own.hdg;
        launch->hdg
            = SimMath::norm360(launch->hdg + std::clamp(ang_diff(launch->hdg, wanted), -25 * dt, 25 * dt));
    }
    // She never cuts through the hull.
    dvec2 r = launch->pos - pos;
    double least = abreast + 9.4 * std::abs(std::sin(ang_diff(own.hdg, launch->hdg) * SimMath::DEG));
    double along = r.x * ahead.x + r.y * ahead.y, out = r.x * port.x + r.y * port.y;
    if (std::abs(along) < 0.54 * own.length_m + 10 && out < least) launch->pos += port * (least - out);
    launch->kn = distance(before, launch->pos) / std::max(dt, 0.001) / KN;
}

void PilotBoarding::lines(const MissionScene& scene, std::vector<StatusLine>& out) const
{
    using enum StatusLine::Mark;
    auto ground = scene.feature("pbg");
    if (!ground) return;
    double off = distance(scene.pos(), *ground) / NM, rel = scene.rel_wind();
    out.push_back({fmt::format("Pilot boarding ground {:.2f} nm", off), off < NEAR_NM ? ok : todo});
    out.push_back(
        {fmt::format("Speed {} kn (6–8)", fixed(scene.own.stw, 1)), speed_good(scene.own.stw) ? ok : todo});
    out.push_back({fmt::format("Lee on port side: wind {}° rel ({} side)", three_figures(rel),
                       rel >= 0 ? "stbd" : "port"),
        lee_good(rel) ? ok : todo});
    out.push_back({fmt::format("Hold for 90 s: {} s{}", int(hold_t), turns(scene.own) ? " — steady her" : ""),
        hold_t >= HOLD ? ok : todo});
}

CheckRow PilotBoarding::speed_row(Check check, int max) const
{
    const std::string why = speed_ok_t >= HOLD ? ""
        : !nearest                             ? " She never came within half a mile of it."
        : speed_good(nearest->kn)              ? ""
                                               : fmt::format(" She passed it at {:.1f} kn.", nearest->kn);
    return {check, max, share(max, speed_ok_t / HOLD),
        fmt::format("Boarding speed 6–8 kn held for {} s at the boarding ground.{}{}", int(speed_ok_t),
            asked(speed_ok_t), why)};
}

CheckRow PilotBoarding::lee_row(Check check, int max) const
{
    const std::string why = lee_t >= HOLD || !nearest || lee_good(nearest->wind)
        ? ""
        : fmt::format(
            " At the ground the wind came from {:.0f}° to {}: have it 45° on the starboard bow before you "
            "come within half a mile.",
            std::abs(nearest->wind), nearest->wind < 0 ? "port" : "starboard");
    return {check, max, share(max, lee_t / HOLD),
        fmt::format("Lee on the port side (wind on the starboard side) for {} s.{}{}", int(lee_t),
            asked(lee_t), why)};
}
