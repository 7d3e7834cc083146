// The navigator's tools on the radar: presentation, bearing lines, range markers, index lines, trial
// manoeuvre.
#include "sim/watch/arpa.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;

double Arpa::screen_up(Presentation p, double hdg, double cu_ref)
{
    return p == Presentation::head_up ? norm360(hdg) : p == Presentation::course_up ? norm360(cu_ref) : 0;
}

void Arpa::set_presentation(Presentation p)
{
    presentation = p;
    if (p == Presentation::course_up) cu_ref = own_hdg;
    if (p == Presentation::head_up) true_motion = false;
    tm_reset_n++;
}

void Arpa::cycle_presentation()
{
    set_presentation(Presentation((int(presentation) + 1) % 3));
}

void Arpa::toggle_motion()
{
    true_motion = !true_motion;
    if (true_motion && presentation == Presentation::head_up) presentation = Presentation::north_up;
    tm_reset_n++;
}

Approach Arpa::cpa_tcpa(dvec2 rel, dvec2 vrel)
{
    double speed2 = dot(vrel, vrel);
    if (speed2 < 1e-9) return {length(rel), 0};
    double hours = -dot(rel, vrel) / speed2;
    return {length(rel + vrel * hours), 60 * hours};
}

std::optional<BowCrossing> Arpa::bow_crossing(dvec2 rel, dvec2 vrel, dvec2 own_dir)
{
    dvec2 starboard{own_dir.y, -own_dir.x};
    double across = dot(vrel, starboard);
    if (std::abs(across) < 1e-6) return {};
    double hours = -dot(rel, starboard) / across;
    if (hours < 0) return {};
    return BowCrossing{dot(rel + vrel * hours, own_dir), 60 * hours};
}

// The active line's key switches it on and off; the other's makes it the active one, and shows it.
static void press(std::array<bool, 2>& on, int& active, int i)
{
    on[size_t(i)] = active != i || !on[size_t(i)];
    active = i;
}

void Arpa::toggle_ebl(int i)
{
    press(ebl_on, active_ebl, i);
}
void Arpa::toggle_vrm(int i)
{
    press(vrm_on, active_vrm, i);
}
void Arpa::toggle_pi(int i)
{
    press(pi_on, active_pi, i);
}

static double turn_step(bool fine)
{
    return fine ? 0.5 : 5;
}  // degrees
static double shift_step(bool fine, double range)
{
    return (fine ? 0.01 : 0.1) * std::max(1.0, range / 3);
}  // nm

void Arpa::ebl_step(int sign)
{
    auto i = size_t(active_ebl);
    ebl_on[i] = true;
    ebl_brg[i] = norm360(ebl_brg[i] + sign * turn_step(fine));
}

void Arpa::pi_rotate(int sign)
{
    auto i = size_t(active_pi);
    pi_on[i] = true;
    pi_brg[i] = norm360(pi_brg[i] + sign * turn_step(fine));
}

void Arpa::vrm_step(int sign, double range_nm)
{
    auto i = size_t(active_vrm);
    vrm_on[i] = true;
    vrm_nm[i] = std::clamp(vrm_nm[i] + sign * shift_step(fine, range_nm), 0.01, range_nm);
}

void Arpa::pi_shift(int sign, double range_nm)
{
    auto i = size_t(active_pi);
    pi_on[i] = true;
    pi_off[i] = std::clamp(pi_off[i] + sign * shift_step(fine, range_nm), -range_nm, range_nm);
}

// Floated, the line starts from a fixed place at sea: it follows neither the track nor the own ship.
void Arpa::toggle_float()
{
    auto i = size_t(active_ebl);
    if (ebl_origin[i]) return ebl_origin[i].reset();
    ebl_on[i] = true;
    auto* tr = find(selected);
    ebl_origin[i] = tr ? tr->pos : own_pos;
}

std::optional<std::array<dvec2, 2>> Arpa::pi_chord(double brg, double off, double rng)
{
    if (std::abs(off) >= rng) return {};
    dvec2 d = vec_from_course(brg, 1), p = dvec2{d.y, -d.x} * off;
    dvec2 half = d * std::sqrt(rng * rng - off * off);
    return std::array{p - half, p + half};
}

// Starts from what she does now, until the trainee has set a course and speed of his own.
void Arpa::start_trial()
{
    trial_on = !trial_on;
    if (!trial_on || trial_spd > 0) return;
    double sog = length(own_vel);
    trial_crs = sog > 0.3 ? course_of(own_vel) : own_hdg;
    trial_spd = std::round(2 * sog) / 2;
}

// The least distance from now on: as she goes during the delay, then with the trial velocity at once.
Approach Arpa::trial_cpa(dvec2 rel, dvec2 v_tgt, dvec2 v_own, dvec2 v_trial, double delay_min)
{
    double delay = std::max(delay_min, 0.0) / 60;  // h
    Approach best{length(rel), 0};
    auto before = cpa_tcpa(rel, v_tgt - v_own);
    if (before.tcpa > 0 && before.tcpa / 60 < delay) best = before;
    dvec2 then = rel + (v_tgt - v_own) * delay;
    if (length(then) < best.cpa) best = {length(then), 60 * delay};
    auto after = cpa_tcpa(then, v_tgt - v_trial);
    if (after.tcpa > 0 && after.cpa < best.cpa) best = {after.cpa, after.tcpa + 60 * delay};
    return best;
}
