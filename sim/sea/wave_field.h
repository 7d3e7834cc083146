#pragma once
#include "base/sim_math.h"
#include <array>
#include <cstdint>

// What the sea's shader needs of the wave field: as many vec4 rows as it counts, uploaded when the sea
// changes.
struct WaveBlock {
    using Row = std::array<float, 4>;
    static constexpr int WAVES = 32, DETAIL = 14, SLOTS = WAVES + DETAIL + 1;

    Row A[SLOTS];  // waves: direction x, z, amplitude, k · detail: kx, kz, slope, k · last: brk_z, whitecap,
                   // chop, micro
    Row B[SLOTS];  // ω, phase, slope variance from here to the group's end, k a · last: brk_sigma, hs,
                   // downwind x, z
    Row F[WAVES];  // phasors that turn the breaking index 1.2 s and 3.2 s back, weighted
    Row H[3];      // gusts: kx, kz, ω, phase
    Row breaking;  // brk_k0, brk_k1, gains for every second and every fourth wave
};
static_assert(sizeof(WaveBlock) == 130 * sizeof(WaveBlock::Row));

// The sea under a hull, summed over nine stations on two lines: enough for her loads and her motion.
struct HullSums {
    double height = 0;  // m, 18 elevations
    double trim = 0;    // the same, each times its station in lengths
    double list = 0;    // port less starboard
    double twist = 0;   // the same, each times its station
    double crest = 0;   // m, amidships over the mean of her ends
};

// A sea state as the wind raises it.
struct SeaState {
    double hs;        // m, significant height
    double tp;        // s, peak period
    double whitecap;  // share of the surface under breaking crests
};

// The sea of an exercise: wind sea and swell as long-crested waves, fixed once built. Every query takes the
// time. x east and z south in metres, as the scene has them.
class WaveField {
public:
    static constexpr double G = 9.81;
    static constexpr int N_WIND = 26, N_SWELL = 6, COUNT = N_WIND + N_SWELL, N_DETAIL = 14;
    static constexpr double DETAIL_TILE = 256;  // m after which the detail waves repeat
    static constexpr double DETAIL_LOOP = 512;  // s after which they repeat
    static constexpr double CHOP = 0.8;         // how far the drawn crests lean together

    struct Wave {
        double dx, dz;  // unit direction of travel
        double a, k, w, phase;
    };
    struct Detail {
        double kx, kz, slope, w, phase;
    };
    struct Gust {
        double kx, kz, w, phase;
    };

    explicit WaveField(double wind_kn = 17, double wind_from = 45, uint64_t seed = 7);

    // Until a swell is set, it comes from 70° to the right of the wind.
    void set_sea(double wind_kn, double wind_from, uint64_t seed = 7);
    void set_swell(double hs, double tp, double from);
    // Behind land and over shallows: the wind blows as before, but its waves are those that this many kn
    // raise in the open.
    void shelter(double kn);

    static SeaState sea_state(double wind_kn);
    static int beaufort_of(double wind_kn);
    int beaufort() const { return beaufort_of(wind_kn); }

    double height(double x, double z, double t) const;  // m
    double gust(double x, double z, double t) const;    // -1 to 1
    // fwd and stb are unit vectors in x and z; L is the length that the stations stand on
    HullSums hull_sums4(dvec2 centre, dvec2 fwd, dvec2 stb, double L, double B, double t) const;
    WaveBlock shader_params() const;

    double wind_kn, wind_from;
    double raised_by;  // kn: the wind that raises such waves in the open
    double hs, tp;     // wind sea
    double swell_hs = 0.6, swell_tp = 10.5, swell_from = 115;
    double hs_total;
    double whitecap;  // share of the surface under breaking crests
    double mss;       // mean square slope

    std::array<Wave, COUNT> waves;  // longest first
    std::array<Detail, N_DETAIL> detail;
    std::array<Gust, 3> gusts;

    double brk_k0, brk_k1;  // between these wave numbers a wave's weight in the breaking index fades out
    double brk_sigma;       // standard deviation of the breaking index
    std::array<double, 2> brk_gain;  // keeps the variance when only every second or fourth wave is summed
    double brk_z;                    // deviations above which crests break; 99: none do

private:
    bool swell_follows_wind = true;
    uint64_t seed;

    // The waves once more, to sum many at a time: wave vectors, frequencies and phases in half turns
    struct alignas(64) Flat {
        std::array<double, COUNT> kx, kz, w, phase, a;
    } flat;

    void build();
    void build_breaking(double kp);
    double breaking_weight(double k) const;
};
