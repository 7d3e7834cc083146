#include "scenes/sea/sky_rig.h"
#include <glm/exponential.hpp>
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::mix;

namespace {

// What the whole air takes away straight up, red, green and blue: by itself, as haze, by its ozone.
constexpr dvec3 TAU_R{0.0464, 0.108, 0.265}, TAU_M{0.02, 0.021, 0.023}, TAU_O{0.02, 0.034, 0.002};
constexpr double SUN = 1.6, MOON = 0.12, HAZE_G = 0.78;
constexpr dvec3 MOON_TINT{0.8, 0.88, 1};

// On the way to a light, mu the sine of its height
dvec3 tau(double mu, dvec3 haze)
{
    mu = std::max(mu, 0.0);
    return TAU_R / (mu + 0.0263 * std::exp(-9 * mu)) + haze / (mu + 0.022 * std::exp(-12 * mu))
        + TAU_O / std::sqrt(mu * mu + 0.0078);
}

double extinct(double x)
{
    return std::abs(x) < 0.001 ? 1 - x / 2 : (1 - std::exp(-x)) / x;
}

dvec3 scattered(dvec3 air, dvec3 haze, dvec3 all, double c, dvec3 e, dvec3 way)
{
    if (e == dvec3(0)) return {};
    constexpr double g = HAZE_G;
    double d = 1 + g * g - 2 * g * c;
    dvec3 x = all - way;
    return e * (air * (0.0596831 * (1 + c * c)) + haze * ((1 - g * g) / (12.566371 * d * std::sqrt(d))))
        * exp(-way) * dvec3(extinct(x.r), extinct(x.g), extinct(x.b));
}

Color screen(dvec3 light)
{
    return srgb({float(light.r), float(light.g), float(light.b)});
}

double brightness(dvec3 c)
{
    return glm::dot(c, dvec3(0.2126, 0.7152, 0.0722));
}

double most(dvec3 c)
{
    return std::max({c.r, c.g, c.b});
}

// Of the sky in a ring, at this height
dvec3 around(const SkyRig& rig, double level, double up)
{
    dvec3 sum{0};
    for (int i = 0; i < 8; ++i) {
        double a = i * PI / 4;
        sum += rig.sky_color(normalize(dvec3(level * std::cos(a), up, level * std::sin(a)))) / 8.0;
    }
    return sum;
}

}

SkyRig::SkyRig(const std::filesystem::path&)
    : material(std::make_shared<Material>())
{
    material->program = std::make_shared<Program>("sea/sky");
    material->parameters
        = {{"tau_r", glm::vec3(TAU_R)}, {"tau_o", glm::vec3(TAU_O)}, {"mie_g", float(HAZE_G)}};
}

dvec3 SkyRig::sky_color(dvec3 d) const
{
    double mu = std::max(d.y, 0.0);
    dvec3 gas = TAU_R / (mu + 0.0263 * std::exp(-9 * mu)),
          haze = air.tau_m / (mu + 0.022 * std::exp(-12 * mu));
    dvec3 all = gas + haze + TAU_O / std::sqrt(mu * mu + 0.0078), left = exp(-all);
    return air.fill * (1.0 - left) + air.night * (0.6 + 0.4 * (1 - left.g))
        + scattered(gas, 0.9 * haze, all, dot(d, sun_dir), air.sun_e, air.sun_tau)
        + scattered(gas, 0.9 * haze, all, dot(d, moon_dir), air.moon_e, air.moon_tau);
}

void SkyRig::apply(const SkyState& s, Environment& env)
{
    LatLon at = Celestial::offset_pos({s.epoch.lat, s.epoch.lon}, s.pos.x, s.pos.y);
    double jd = s.epoch.jd0 + s.time / 86400;
    auto bodies = Celestial::bodies(jd, at.lat, at.lon, false);
    sun_dir = Celestial::dir(bodies[0].alt_app, bodies[0].az);
    moon_dir = Celestial::dir(bodies[1].alt_app, bodies[1].az);
    double moon_lit = bodies[1].k;

    double fog = s.vis_nm <= 0 ? 0 : 1 - smoothstep(5, 12, s.vis_nm);
    bool fair = s.epoch.tod == TimeOfDay::day && s.vis_nm <= 0 && !s.cover;
    double cover
        = s.cover.value_or(std::lerp(std::clamp(0.3 + 0.016 * (s.wind_kn - 10), 0.18, 0.8), 1.0, fog));
    double overcast = smoothstep(0.55, 1, cover);
    double haze
        = 1 + 1.5 * smoothstep(0.5, 1, cover) + (s.vis_nm <= 0 ? 0 : 3 * (1 - smoothstep(2, 15, s.vis_nm)));
    air.tau_m = TAU_M * haze * (fair ? 0.68 : 1);

    double night = 1 - smoothstep(-0.17, -0.07, sun_dir.y);
    if (s.epoch.tod == TimeOfDay::night) night = std::max(night, 0.85);
    double twilight = std::exp(22 * std::min(sun_dir.y, 0.0)), e0 = PI * SUN;
    air.sun_tau = tau(std::max(sun_dir.y, 0.03), air.tau_m);
    air.sun_e = dvec3(e0 * twilight);
    dvec3 sun_t = exp(-tau(std::max(sun_dir.y, 0.012), air.tau_m));

    double moon_up = smoothstep(-0.02, 0.06, moon_dir.y) * night, moon_bright = 0.25 + 0.75 * moon_lit;
    air.moon_tau = tau(std::max(moon_dir.y, 0.03), air.tau_m);
    air.moon_e = MOON_TINT * (PI * MOON * moon_up * moon_bright);

    dvec3 scatter = TAU_R / (TAU_R + air.tau_m + TAU_O);
    double low = 1 - smoothstep(0, 0.25, sun_dir.y);
    air.fill = scatter * exp(-0.4 * tau(std::max(sun_dir.y, 0.0) + 0.14, air.tau_m))
            * mix(dvec3(1), dvec3(0.55, 0.8, 1.35), low)
            * (e0 * std::exp(13 * std::min(sun_dir.y, 0.0)) * 0.05)
        + scatter * exp(-0.4 * air.moon_tau) * air.moon_e * 0.05;
    air.night = dvec3(0.0011, 0.0016, 0.003) * night;

    dvec3 zenith = sky_color({0, 1, 0}), horizon = around(*this, 1, 0.012), middle = around(*this, 0.87, 0.5);
    dvec3 direct = exp(-tau(std::max(sun_dir.y, 0.03), air.tau_m) * std::lerp(0.45, 1.0, low))
        * (SUN * 0.95 * twilight * (1 - 0.55 * overcast));
    dvec3 from_sky = (0.5 * zenith + 0.35 * middle + 0.15 * horizon) * (1.15 - 0.45 * overcast)
        + direct * 0.1 * overcast;
    dvec3 grey = (direct * 0.42 * std::sqrt(std::max(sun_dir.y, 0.04)) + from_sky * 1.05) * 1.3;
    double level = glm::dot(grey, dvec3(0.25, 0.6, 0.15));
    dvec3 fog_light = mix(grey, dvec3(level, level, 1.04 * level), 0.55);
    dvec3 ground
        = dvec3(0.1, 0.17, 0.24) * (0.9 * horizon.g + 0.6 * zenith.g) + dvec3(0.0002, 0.0004, 0.0008);

    double peak = most(sun_t), seen = smoothstep(-0.012, 0, sun_dir.y);
    dvec3 disc = pow(sun_t / peak, dvec3(0.8)) * (40 * std::pow(peak, 0.35) * seen);
    auto& p = material->parameters;
    auto set = [&](const char* name, dvec3 v) { p[name] = glm::vec3(v); };
    set("tau_m", air.tau_m), set("sun_dir", sun_dir), set("sun_e", air.sun_e), set("sun_tau", air.sun_tau);
    set("moon_dir", moon_dir), set("moon_e", air.moon_e), set("moon_tau", air.moon_tau);
    set("fill_col", air.fill), set("night_col", air.night);
    set("sun_disc", disc), set("moon_disc", dvec3(1, 0.97, 0.9) * exp(-air.moon_tau) * 3.0 * moon_up);
    p["sun_radius"] = float(0.275 * DEG), p["moon_radius"] = float(0.31 * DEG);
    double density = 3.9 / (std::max(s.vis_nm, 0.05) * NM);
    set("fog_col", fog_light), set("ground_col", mix(ground, fog_light, fog));
    p["fog_amount"] = float(fog), p["fog_zenith"] = float(density * 250);

    double reference = brightness(exp(-tau(0.62, TAU_M)));
    env.sky = material;
    ++env.sky_version;
    env.sun.direction = sun_dir;
    env.sun.energy = float(
        SUN * std::pow(brightness(sun_t) / reference, 0.45) * seen * (1 - 0.8 * overcast) * (1 - 0.6 * fog));
    dvec3 tint = mix(pow(sun_t / std::max(peak, 1e-6), dvec3(0.45)), dvec3(1), 0.6 * overcast);
    env.sun.color = {float(tint.r), float(tint.g), float(tint.b)};
    env.moon.direction = moon_dir;
    env.moon.energy = float(MOON * moon_up * moon_bright * (1 - 0.75 * overcast) * (1 - 0.6 * fog));
    env.moon.color = {0.62f, 0.72f, 0.95f};
    env.fog.color = screen(mix(mix(horizon, middle, 0.35), fog_light, fog));
    env.fog.sky_share = float((fair ? 0.08 : 0.25) * (1 - fog));
    env.fog.aerial_share = float((fair ? 0.45 : 0.85) * (1 - fog));
}

void SkyRig::update(double, glm::dvec3, Environment&) { }
