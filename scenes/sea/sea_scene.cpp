#include "scenes/sea/sea_scene.h"
#include "base/file.h"
#include <algorithm>
#include <cstring>

using namespace SimMath;
using glm::vec4;

namespace {

// As the block `Rows` in shaders/sea.glsl.
struct Rows {
    WaveBlock waves;
    vec4 sea_now;
    vec4 horses;
    vec4 ripple[3];
    vec4 ship_pose[SeaScene::MOST_SHIPS], ship_size[SeaScene::MOST_SHIPS];
    vec4 ship_count;
};

constexpr double REACH = 60000;  // m, beyond the horizon of any bridge

// The slope tile lies on the sea in three sizes, each turned off the wind and drifting with it.
struct Ripple {
    double length, turn, speed;  // m, rad, m/s
};
constexpr Ripple RIPPLES[] = {{61, 0.18, 3.1}, {23, -0.31, 1.9}, {7.3, 0.07, 1.1}};

double share(double x)
{
    return x - std::floor(x);
}

// Deviations that a normal number exceeds with probability p (Abramowitz and Stegun, 26.2.23)
double upper_quantile(double p)
{
    double t = std::sqrt(-2 * std::log(p));
    return t
        - (2.515517 + 0.802853 * t + 0.010328 * t * t)
        / (1 + 1.432788 * t + 0.189269 * t * t + 0.001308 * t * t * t);
}

// A white horse needs a long crest that leans over and a short one upon it, each as rare as the root of their
// share.
vec4 white_horses(const WaveField& f)
{
    double variance = 0;
    for (auto& w : f.waves) variance += square(w.k * w.a * smoothstep(f.brk_k0, f.brk_k1, w.k)) / 2;
    double limit = f.whitecap > 0 ? upper_quantile(std::clamp(std::sqrt(f.whitecap / 2), 1e-4, 0.45)) : 99;
    return {limit, std::sqrt(std::max(variance, 1e-10)), 0, 0};
}

}

SeaScene::SeaScene(Scene& s, const std::filesystem::path& data)
    : node(s.root.add("Sea"))
    , scene(s)
{
    auto material = std::make_shared<Material>();
    material->program = std::make_shared<Program>("sea/water");
    if (auto image = read_png(read_file(data / "sea/slopes.png").value_or(""))) {
        auto slopes = std::make_shared<Texture>(std::move(*image));
        slopes->color = false;
        material->parameters["slopes"] = slopes;
    }
    node.material = material;
    node.casts_shadow = false;
}

void SeaScene::set_mesh(double size, int triangles)
{
    int n = int(std::sqrt(triangles / 2.0)) / 2 * 2;
    if (size == cell && n == cells) return;
    cell = size, cells = n;
    node.mesh = mesh(sea_grid(cells, cell, REACH));
}

void SeaScene::set_waves(const WaveField& f, double foam)
{
    field = f, streaks = foam;
    block = f.shader_params();
}

void SeaScene::update(double time, glm::dvec3 eye)
{
    node.pose.position = {std::round(eye.x / cell) * cell, 0, std::round(eye.z / cell) * cell};

    auto& rows = scene.environment.rows;
    rows.resize(sizeof(Rows) / sizeof(vec4));
    Rows r{};
    r.waves = block;
    // Phases are counted where the eye is: there floats still tell a centimetre.
    dvec2 here{std::round(eye.x / 1024) * 1024, std::round(eye.z / 1024) * 1024};
    auto phase = [&](double kx, double kz, double w, double at_start) {
        return float(std::remainder(kx * here.x + kz * here.y - w * time + at_start, 2 * PI));
    };
    if (field) {
        for (size_t i = 0; i < WaveField::COUNT; ++i) {
            auto& w = field->waves[i];
            r.waves.B[i][1] = phase(w.k * w.dx, w.k * w.dz, w.w, w.phase);
        }
        for (size_t i = 0; i < 3; ++i) {
            auto& g = field->gusts[i];
            r.waves.H[i][3] = phase(g.kx, g.kz, g.w, g.phase);
        }
        r.sea_now = {here.x, here.y, streaks, field->wind_kn};
        r.horses = white_horses(*field);
        double downwind = std::atan2(r.waves.B[46][3], r.waves.B[46][2]);
        for (size_t i = 0; i < 3; ++i) {
            auto& p = RIPPLES[i];
            double a = downwind + p.turn, c = std::cos(a) / p.length, s = std::sin(a) / p.length;
            r.ripple[i] = {share(c * here.x + s * here.y - p.speed * time / p.length),
                share(-s * here.x + c * here.y), c, s};
        }
    }
    size_t n = std::min(ships.size(), MOST_SHIPS);
    r.ship_count.x = float(n);
    for (size_t i = 0; i < n; ++i) {
        auto& s = ships[i];
        double h = s.hdg * DEG, kn = std::abs(s.kn);
        double froude = kn * KN / std::sqrt(WaveField::G * std::max(s.length, 5.0));
        r.ship_pose[i] = {s.place - here, std::sin(h), -std::cos(h)};
        r.ship_size[i] = {s.length, s.beam, s.kn, 1 + std::clamp((froude - 0.22) / 0.25, 0.0, 0.9)};
    }
    std::memcpy(rows.data(), &r, sizeof r);
}
