#include "scenes/sea/sea_scene.h"
#include "engine/scene/texture_file.h"
#include "scenes/sea/small_sea.h"
#include <algorithm>
#include <cstring>
#include <fmt/format.h>
#include <span>

using namespace SimMath;
using glm::vec4;

namespace {

constexpr size_t MOST_TRACK = 20;

// As the block `Rows` in shaders/sea.glsl.
struct Rows {
    WaveBlock waves;
    vec4 sea_now;
    vec4 foam_a[WaveField::COUNT], foam_b[WaveField::COUNT];
    vec4 ruffled;
    vec4 ripple[3], streak[3];
    vec4 ship_pose[SeaScene::MOST_SHIPS], ship_size[SeaScene::MOST_SHIPS];
    vec4 ship_count;
    vec4 track_a[MOST_TRACK], track_b[MOST_TRACK], track_box;
    vec4 race;
    vec4 quay_box[SeaScene::MOST_QUAYS], quay_axis[SeaScene::MOST_QUAYS];
    vec4 harbour;
};

constexpr double REACH = 60000;  // m, beyond the horizon of any bridge

// The slope tile lies on the sea in three sizes, each turned off the wind and drifting with it.
struct Ripple {
    double length, turn, speed;  // m, rad, m/s
};
constexpr Ripple RIPPLES[] = {{61, 0.18, 3.1}, {23, -0.31, 1.9}, {7.3, 0.07, 1.1}};

// Streaks of foam: m after which the pattern repeats along and across the wind.
constexpr dvec2 STREAKS[] = {{1100, 110}, {900, 170}, {150, 47}};

// In light airs: the rank of patchy noise above which the wind lies on the water, and how much of the ripples
// is left elsewhere.
struct Air {
    double kn, edge, left;
};
constexpr Air AIRS[] = {{0, 0.82, 0.004}, {2, 0.58, 0.03}, {5, 0.42, 0.12}, {9, 0.25, 0.45}, {13, 0, 1}};

Air air_at(double kn)
{
    for (size_t i = 1; i < std::size(AIRS); ++i)
        if (kn < AIRS[i].kn) {
            const Air &a = AIRS[i - 1], &b = AIRS[i];
            double f = (kn - a.kn) / (b.kn - a.kn);
            return {kn, std::lerp(a.edge, b.edge, f), std::lerp(a.left, b.left, f)};
        }
    return AIRS[std::size(AIRS) - 1];
}

double share(double x)
{
    return x - std::floor(x);
}

// Crests break where all waves lean over together; short ones count for less. Foam stays where that was so.
void fill_foam(const WaveField& f, Rows& r)
{
    auto weight = [&](const WaveField::Wave& w) {
        return w.k * w.a * (1 - 0.4 * smoothstep(f.brk_k0, f.brk_k1, w.k));
    };
    double variance = 1e-12;
    for (auto& w : f.waves) variance += square(weight(w)) / 2;
    for (size_t i = 0; i < WaveField::COUNT; ++i) {
        auto& w = f.waves[i];
        double part = weight(w) / std::sqrt(variance);
        auto ago = [&](double s) { return glm::vec2(part * std::cos(w.w * s), part * std::sin(w.w * s)); };
        r.foam_a[i] = {ago(0.4), ago(0.9)}, r.foam_b[i] = {ago(1.6), ago(2.6)};
    }
}

}

static void fill_track(std::span<const dvec2> track, dvec2 here, Rows& r)
{
    size_t n = std::min(track.size(), MOST_TRACK);
    r.ship_count.y = float(n);
    dvec2 low{1e9}, high{-1e9}, ahead{0, 1};
    double from_stem = 0;
    for (size_t i = 0; i < n; ++i) {
        dvec2 at = track[i] - here, step = i + 1 < n ? track[i + 1] - track[i] : dvec2(0);
        double length = glm::length(step);
        if (length > 0.001) ahead = step / length;
        r.track_a[i] = {at, ahead}, r.track_b[i] = {from_stem, length, 0, 0};
        from_stem += length, low = min(low, at), high = max(high, at);
    }
    r.track_box = {low - 450.0, high + 450.0};
}

SeaScene::SeaScene(Scene& s, const std::filesystem::path& data)
    : node(s.root.add("Sea"))
    , scene(s)
{
    auto material = std::make_shared<Material>();
    material->program = std::make_shared<Program>("sea/water");
    material->priority = 1;  // dear: not where a ship or a console hides it
    for (const char* name : {"slopes", "patches"})
        if (auto texture = load_texture(data / "sea" / fmt::format("{}.png", name), false))
            material->parameters[name] = texture;
    node.material = material;
    node.casts_shadow = false;
}

void SeaScene::set_hull(Image profile, vec4 shade)
{
    shade_geometry = shade;
    auto texture = std::make_shared<Texture>(std::move(profile));
    texture->color = texture->mipmaps = texture->repeat = false;
    node.material->parameters["section_width"] = texture;
}

void SeaScene::set_mesh(double size, int triangles)
{
    int n = int(std::sqrt(triangles / 2.0)) / 2 * 2;
    if (size == cell && n == cells) return;
    cell = size, cells = n;
    node.mesh = mesh(sea_grid(cells, cell, REACH));
}

void SeaScene::set_small()
{
    if (small) return;
    small = true, cell = SmallSea::STEP, cells = SmallSea::N;
    node.mesh = mesh(SmallSea::grid());
    node.material->program = std::make_shared<Program>("mobile_sea");
    node.material->parameters["shade_geometry"] = shade_geometry;
    counted_from = -1e9;
}

void SeaScene::set_waves(const WaveField& f, double foam)
{
    field = f, streaks = foam, counted_from = -1e9;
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
    dvec2 here{std::round(eye.x / 4096) * 4096, std::round(eye.z / 4096) * 4096};
    auto phase = [&](double kx, double kz, double w, double at_start) {
        return float(std::remainder(kx * here.x + kz * here.y - w * time + at_start, 2 * PI));
    };
    if (field) {
        for (size_t i = 0; i < WaveField::COUNT; ++i) {
            auto& w = field->waves[i];
            r.waves.B[i][0] = float(std::clamp(110 * w.k, 2.5, 8.0) * (i % 6 < 3 ? 1 : -1));
            r.waves.B[i][1] = phase(w.k * w.dx, w.k * w.dz, w.w, w.phase);
        }
        for (size_t i = 0; i < 3; ++i) {
            auto& g = field->gusts[i];
            r.waves.H[i][3] = phase(g.kx, g.kz, g.w, g.phase);
        }
        r.sea_now = {here.x, here.y, streaks, field->wind_kn};
        fill_foam(*field, r);
        dvec2 wind{r.waves.B[46][2], r.waves.B[46][3]}, across{-wind.y, wind.x};
        double downwind = std::atan2(wind.y, wind.x), gone = 0.6 * field->wind_kn * KN * time;
        Air air = air_at(field->wind_kn);
        r.ruffled = {std::fmod(gone * wind.x, 4096), std::fmod(gone * wind.y, 4096), air.edge, air.left};
        for (size_t i = 0; i < std::size(STREAKS); ++i) {
            dvec2 at{dot(here, wind), dot(here, across)};
            r.streak[i] = {
                share(at.x / STREAKS[i].x), share(at.y / STREAKS[i].y), 1 / STREAKS[i].x, 1 / STREAKS[i].y};
        }
        for (size_t i = 0; i < 3; ++i) {
            auto& p = RIPPLES[i];
            double a = downwind + p.turn, c = std::cos(a) / p.length, s = std::sin(a) / p.length;
            r.ripple[i] = {share(c * here.x + s * here.y - p.speed * time / p.length),
                share(-s * here.x + c * here.y), c, s};
        }
    }
    if (small && field) {
        if (here != counted_at || std::abs(time - counted_from) > 300)
            SmallSea::configure(*node.material, *field, counted_at = here, counted_from = time);
        node.material->parameters["clock_s"] = float(time - counted_from);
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
    fill_track(track, here, r);
    r.race = {wash.ahead, wash.astern, wash.rudder, std::fmod(wash.run, 4096)};
    size_t piers = std::min(quays.size(), MOST_QUAYS);
    r.harbour = {piers, murky, 0, 0};
    for (size_t i = 0; i < piers; ++i) {
        r.quay_box[i] = {quays[i].middle - here, quays[i].half_width, quays[i].half_length};
        r.quay_axis[i] = {quays[i].across, 0, 0};
    }
    std::memcpy(rows.data(), &r, sizeof r);
}
