#include "sim/mission/heave_to.h"
#include "base/phrase.h"
#include "base/text.h"
#include <fmt/format.h>

using fmt::format;
using Mark = StatusLine::Mark;

constexpr double STEADY = 12;  // degrees of roll that cost nothing
constexpr int GREENS = 8;      // a loaded ship takes as many on deck in the time asked, however well hove-to

// s between the waves that she meets, `rel` off her bow
static double meets(double wave_tp, double kn, double rel)
{
    const double w = 2 * SimMath::PI / std::max(wave_tp, 1.0);
    const double we = std::abs(w + w * w * kn * SimMath::KN * std::cos(rel * SimMath::DEG) / 9.81);
    return 2 * SimMath::PI / std::max(we, 0.01);
}

void HeaveTo::step(const MissionScene& scene, double t, double dt)
{
    const Vessel& own = scene.own;
    double rel = std::abs(scene.rel_wind());
    // With the engine stopped or astern nobody can ease her more.
    if (own.telegraph < Telegraph::STOP && scene.slams > felt) {
        if (!slams) slam_kn = own.stw;
        slams += scene.slams - felt;
    }
    felt = scene.slams;
    greens = scene.greens;
    if (t > BEGINS) {
        max_roll = std::max(max_roll, std::abs(own.motion.roll) / SimMath::DEG);
        const bool sea = rel >= 10 && rel <= 50, speed = own.stw >= 2.5 && own.stw <= 8;
        sea_t += sea * dt, speed_t += speed * dt, in_band_t += (sea && speed) * dt;
        if (rel > 65 && rel < 115 && own.stw > 8) beam_fast_t += dt;
    }
    // A ship that meets the waves at half her roll period, from ahead or astern, may begin to roll by
    // herself.
    const double Tr = own.hull().T_roll;
    const auto half = [&](double period) { return std::abs(period - Tr / 2) < 0.12 * Tr; };
    Te = meets(scene.wave_tp, own.stw, rel);
    in_step = half(Te);
    risk = in_step && (rel < 30 || rel > 150);
    slow_too = half(meets(scene.wave_tp, 8, 0));
    if (risk) risk_t += dt;
}

void HeaveTo::lines(const MissionScene& scene, std::vector<StatusLine>& out) const
{
    double rel = std::abs(scene.rel_wind()), stw = scene.own.stw;
    out.push_back({format("Wind and sea {:.0f}° on the bow (10–50)", rel),
        rel >= 10 && rel <= 50 ? Mark::ok : Mark::todo});
    out.push_back(
        {format("Speed {} kn (2.5–8)", fixed(stw, 1)), stw >= 2.5 && stw <= 8 ? Mark::ok : Mark::todo});
    out.push_back({format("Hove-to {} s of {}", int(in_band_t), int(want))});
    out.push_back({format("Max roll {}  ·  slams {}", max_roll ? format("{:.0f}°", max_roll) : "—", slams),
        shown(max_roll) <= STEADY && slams <= 1 ? Mark::ok : Mark::bad});
    if (rel > 65 && rel < 115 && stw > 8)
        out.push_back(
            {format("Beam-on to the sea at {:.1f} kn — head her up and ease the speed", stw), Mark::bad});
    if (risk)
        out.push_back(
            {format("PARAMETRIC ROLL RISK — Te {:.1f} s ≈ ½ Tr: change speed or course", Te), Mark::bad});
}

std::vector<CheckRow> HeaveTo::rows() const
{
    bool enough = in_band_t >= 0.25 * want;
    auto hove = [&](Check check, int max, double fraction, std::string text) {
        if (enough) return CheckRow{check, max, share(max, fraction), std::move(text)};
        CheckRow row{Check::heave_to, max, 0,
            text + format(" Not marked: she was hove-to for less than {} s.", int(0.25 * want))};
        row.rule = caption(check);
        return row;
    };
    const double rolled = shown(max_roll, 1);
    const int usual = int(GREENS * std::max(in_band_t / want, 1.0));
    return {
        {Check::heave_to, 30, share(30, in_band_t / want),
            format("Hove-to (sea 10–50° on the bow, 2.5–8 kn) for {} s (full marks {} s).{}", int(in_band_t),
                int(want),
                in_band_t >= want ? ""
                                  : format(" The sea was there for {} s, and her speed right for {} s.",
                                      int(sea_t), int(speed_t)))},
        {Check::beam_sea, 10, share(10, 1 - std::clamp((beam_fast_t - 60) / 240, 0.0, 1.0)),
            beam_fast_t <= 60
                ? "Not left beam-on to the sea at speed."
                : format("{} s beam-on to the sea at more than 8 kn — bring her head up to the sea and "
                         "ease the speed. Full marks up to 60 s.",
                    int(beam_fast_t))},
        {Check::roll, 20, share(20, 1 - (rolled - STEADY) / 8),
            format("Largest roll after the first 3 minutes {:.1f}° (full marks up to 12°, none from 20°).",
                rolled)},
        hove(Check::pounding, 15, 1 - (slams - 1) / 6.0,
            slams > 1
                ? format("Slams: {} (ease her: less speed into the sea). At the first she made {:.1f} kn.",
                    slams, slam_kn)
                : slams == 1 ? "She slammed once."
                             : "She didn't slam."),
        hove(Check::green_water, 10, 1 - (greens - usual) / double(GREENS),
            greens ? format("Green water on deck {} (full marks up to {}).",
                greens == 1 ? "once" : plural(greens, "time"), usual)
                   : "No green water on deck."),
        hove(Check::parametric_roll, 15, 1 - risk_t / 120,
            risk_t < 1
                ? "Never in the parametric-roll band (Te ≈ ½ roll period, head/following sea)."
                : format("In the parametric-roll band (Te ≈ ½ roll period, head/following sea) for {} s. {}",
                    int(risk_t),
                    slow_too
                        ? "Keep the sea 40–50° off her bow: when it is nearer than 45°, put the wheel hard "
                          "over, away from it, and under 5 kn give her a kick ahead, too (SLOW AHEAD)."
                        : "At 8 kn or less she is out of it.")),
    };
}
