#include "scenes/instruments/radar_keys.h"
#include "base/text.h"

using namespace SimMath;

namespace {

using C = RadarControls;
using A = Arpa;

double tenth(double v)
{
    return std::round(v * 10) / 10;
}
void turn_knob(double& value, double by, double least = 0)
{
    value = std::clamp(tenth(value + by), least, 1.);
}

// In tenths up to a mile, in halves above.
void cpa_limit(Arpa& a, int by)
{
    const double step = by > 0 ? (a.cpa_lim < 1 - 1e-6 ? 0.1 : 0.5) : (a.cpa_lim <= 1 + 1e-6 ? 0.1 : 0.5);
    a.cpa_lim = std::clamp(tenth(a.cpa_lim + by * step), 0.1, 6.);
}
void tcpa_limit(Arpa& a, int by)
{
    a.tcpa_lim = std::clamp(a.tcpa_lim + by, 1., 60.);
}

void trial_course(Arpa& a, int by)
{
    a.trial_crs = norm360(a.trial_crs + by * (a.fine ? 1 : 5));
}
void trial_speed(Arpa& a, int by)
{
    a.trial_spd = std::clamp(a.trial_spd + by * (a.fine ? 0.5 : 1), 0., 30.);
}

void next_vector_time(Arpa& a)
{
    a.vect_min = a.vect_min == 3 ? 6 : a.vect_min == 6 ? 12 : 3;
}

// clang-format off
constexpr RadarKeyRow DISP[] = {
    {"RANGE −",  [](C& c, A&) { c.set_range(RadarKeyRow::range(c) - 1); }},
    {"RANGE +",  [](C& c, A&) { c.set_range(RadarKeyRow::range(c) + 1); }},
    {"GAIN −",   [](C&, A& a) { turn_knob(a.gain, -0.1, 0.2); }},
    {"GAIN +",   [](C&, A& a) { turn_knob(a.gain, 0.1, 0.2); }},
    {"SEA −",    [](C&, A& a) { turn_knob(a.sea, -0.1); }},
    {"SEA +",    [](C&, A& a) { turn_knob(a.sea, 0.1); }},
    {"RAIN −",   [](C&, A& a) { turn_knob(a.rain, -0.1); }},
    {"RAIN +",   [](C&, A& a) { turn_knob(a.rain, 0.1); }},
    {"pres",     [](C&, A& a) { a.cycle_presentation(); }, nullptr,
        [](const A& a) { return std::string(std::array{"H UP", "N UP", "C UP"}[size_t(a.presentation)]); }},
    {"motion",   [](C&, A& a) { a.toggle_motion(); }, nullptr,
        [](const A& a) { return std::string(a.true_motion ? "TM" : "RM"); }},
    {"TM RESET", [](C&, A& a) { a.tm_reset_n++; }},
    {"AIS",      [](C&, A& a) { a.ais_on = !a.ais_on; }, [](const A& a) { return a.ais_on; }},
};

constexpr RadarKeyRow EBL_VRM[] = {
    {"EBL 1",   [](C&, A& a) { a.toggle_ebl(0); }, [](const A& a) { return a.ebl_on[0]; }},
    {"EBL 2",   [](C&, A& a) { a.toggle_ebl(1); }, [](const A& a) { return a.ebl_on[1]; }},
    {"EBL ↺",   [](C&, A& a) { a.ebl_step(-1); }},
    {"EBL ↻",   [](C&, A& a) { a.ebl_step(1); }},
    {"VRM 1",   [](C&, A& a) { a.toggle_vrm(0); }, [](const A& a) { return a.vrm_on[0]; }},
    {"VRM 2",   [](C&, A& a) { a.toggle_vrm(1); }, [](const A& a) { return a.vrm_on[1]; }},
    {"VRM −",   [](C& c, A& a) { a.vrm_step(-1, RadarKeyRow::miles(c)); }},
    {"VRM +",   [](C& c, A& a) { a.vrm_step(1, RadarKeyRow::miles(c)); }},
    {"FLOAT",   [](C&, A& a) { a.toggle_float(); },
        [](const A& a) { return a.ebl_origin[size_t(a.active_ebl)].has_value(); }},
    {"FINE",    [](C&, A& a) { a.fine = !a.fine; }, [](const A& a) { return a.fine; }},
    {"EBL OFF", [](C&, A& a) { a.ebl_on = {}, a.ebl_origin = {}; }},
    {"VRM OFF", [](C&, A& a) { a.vrm_on = {}; }},
};

constexpr RadarKeyRow ARPA[] = {
    {"SELECT",   [](C&, A& a) { a.select_next(); }},
    {"DROP",     [](C&, A& a) { a.drop(a.selected); }},
    {"DROP ALL", [](C&, A& a) { a.drop_all(); }},
    {"AUTO ACQ", [](C&, A& a) { a.auto_acq = !a.auto_acq; }, [](const A& a) { return a.auto_acq; }},
    {"vect",     [](C&, A& a) { a.true_vectors = !a.true_vectors; }, nullptr,
        [](const A& a) { return std::string(a.true_vectors ? "VECT T" : "VECT R"); }},
    {"vtime",    [](C&, A& a) { next_vector_time(a); }, nullptr,
        [](const A& a) { return "VECT " + fixed(a.vect_min); }},
    {"PAST",     [](C&, A& a) { a.past_on = !a.past_on; }, [](const A& a) { return a.past_on; }},
    {"ACQ ALL",  [](C& c, A&) { c.acquire_all(); }},
    {"CPA −",    [](C&, A& a) { cpa_limit(a, -1); }},
    {"CPA +",    [](C&, A& a) { cpa_limit(a, 1); }},
    {"TCPA −",   [](C&, A& a) { tcpa_limit(a, -1); }},
    {"TCPA +",   [](C&, A& a) { tcpa_limit(a, 1); }},
};

constexpr RadarKeyRow TRIAL_PI[] = {
    {"TRIAL", [](C&, A& a) { a.start_trial(); }, [](const A& a) { return a.trial_on; }},
    {"CRS −", [](C&, A& a) { trial_course(a, -1); }},
    {"CRS +", [](C&, A& a) { trial_course(a, 1); }},
    {"delay", [](C&, A& a) { a.trial_delay = a.trial_delay >= 5 ? 0 : a.trial_delay + 1; }, nullptr,
        [](const A& a) { return "DELAY " + fixed(a.trial_delay); }},
    {"SPD −", [](C&, A& a) { trial_speed(a, -1); }},
    {"SPD +", [](C&, A& a) { trial_speed(a, 1); }},
    {"PI 1",  [](C&, A& a) { a.toggle_pi(0); }, [](const A& a) { return a.pi_on[0]; }},
    {"PI 2",  [](C&, A& a) { a.toggle_pi(1); }, [](const A& a) { return a.pi_on[1]; }},
    {"PI ↺",  [](C&, A& a) { a.pi_rotate(-1); }},
    {"PI ↻",  [](C&, A& a) { a.pi_rotate(1); }},
    {"PI ◄",  [](C& c, A& a) { a.pi_shift(-1, RadarKeyRow::miles(c)); }},
    {"PI ►",  [](C& c, A& a) { a.pi_shift(1, RadarKeyRow::miles(c)); }},
};
// clang-format on

}

std::span<const RadarKeyRow, 12> radar_keys(RadarControls::Page page)
{
    switch (page) {
    case RadarControls::EBL_VRM:
        return EBL_VRM;
    case RadarControls::ARPA:
        return ARPA;
    case RadarControls::TRIAL_PI:
        return TRIAL_PI;
    default:
        return DISP;
    }
}
