#include "scenes/world/bow_spray.h"
#include "engine/scene/shapes.h"
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

using namespace SimMath;
using glm::dvec3;

BowSpray::BowSpray(Node& parent)
    : node(parent.add("BowSpray"))
{
    MeshData card;
    add_card(card.surface(), 1, 1);
    node.mesh = mesh(std::move(card));
    node.material = std::make_shared<Material>();
    node.material->program = std::make_shared<Program>("ships/spray");
    node.material->blend = Material::Blend::alpha, node.material->two_sided = true;
    node.free = true, node.visible = false, node.casts_shadow = false;
    node.instances = std::make_shared<Instances>();
    node.instances->list.resize(MOST), node.instances->drawn = 0;
    node.instances->bounds = Box{{-205, -55, -205}, {205, 95, 205}};
}

void BowSpray::clear()
{
    flying = 0, due = 0, since = -1, thrown = 0, aeration = 0;
    node.visible = false;
}

// Exact for any span: drag toward the wind, and gravity.
static void fly(dvec3& at, dvec3& speed, double drag, dvec3 wind, double dt)
{
    const double decay = std::exp(-dt * drag);
    const dvec3 final = wind + dvec3(0, -WaveField::G, 0) / drag, rest = speed - final;
    at += final * dt + rest * ((1 - decay) / drag);
    speed = final + rest * decay;
}

// The flare turns it outward; what comes down within the bulwark has landed.
void BowSpray::meet_hull(Parcel& p, const Bow& bow) const
{
    const HullForm& h = bow.hull;
    dvec3 q = bow.into * p.at;
    const double station = -q.z, keel = q.y + h.d;
    if (station < 0.18 * h.L || station > 0.56 * h.L || keel < 0) return;
    if (keel > h.D + (station > h.x_b ? h.fc_h + h.bw_h : 0)) {
        if (std::abs(q.x) > 0.001) p.side = q.x > 0 ? 1 : -1;
        p.over = true;
        return;
    }
    const double width = h.half(station, keel);
    if (width < 0.005 || p.side * q.x >= width + 0.15) return;
    if (p.over && std::abs(q.x) < width) {
        p.age = p.life;
        return;
    }
    q.x = p.side * (width + 0.18);
    p.at = bow.ship * q;
    dvec3 v = transpose(bow.ship.basis) * p.speed;
    v.x = p.side * std::max(0.65, p.side * v.x);
    p.speed = bow.ship.basis * v;
}

void BowSpray::start(Parcel& p, const Bow& bow, const BowSea::Burst& burst)
{
    const HullForm& h = bow.hull;
    const int lane = thrown / 2 % 10;
    const double side = thrown++ % 2 ? -1 : 1, hard = burst.strength, out = random.real(),
                 run = out * h.B * 0.113;
    p = {.seed = random.real(), .side = side};

    // from the shell, a little abaft the stem
    dvec3 q = bow.into
        * (bow.foot + bow.heading * dvec3(side * h.B * (0.048 + 0.177 * out), random.real(0, 0.7), run));
    const double keel = std::clamp(h.d + q.y, 0.05, h.D + h.fc_h),
                 station = h.stem_main(keel) - 0.42 - 1.52 * run;
    p.at = bow.ship * dvec3(side * (h.half(station, keel) + 0.29 + 0.48 * out), keel - h.d, -station);

    const double speed = burst.slow + (burst.fast - burst.slow) * random.real(0.06, 0.97),
                 rise = speed * (0.96 - 0.23 * out) * random.real(0.88, 1.08),
                 flare = side * (3.1 + speed * (0.225 + 0.39 * out));
    dvec3 v(flare, rise, speed * random.real(-0.13, 0.26));
    p.weight = (0.68 + 0.32 * hard) * std::clamp(1 + side * windward, 0.48, 1.4);
    if (lane < 3) {
        p.kind = Kind::sheet;
        p.drag = random.real(0.32, 0.62), p.life = random.real(0.86, 1.45);
        p.width = (2.4 + 3.7 * hard) * random.real(0.75, 1.22), p.length = 3.6 + 0.32 * rise;
    } else if (lane < 5) {
        p.kind = Kind::mist;
        p.drag = random.real(1.2, 2.25), p.life = random.real(1.3, 2.7);
        p.width = 3.4 + 3 * hard, p.length = 4 + 0.17 * rise;
        v.y *= 1.14;
    } else {
        p.kind = Kind::drop;
        p.drag = random.real(0.23, 0.96), p.life = random.real(1.3, 3.5);
        p.width = random.real(0.068, 0.24), p.length = random.real(0.38, 1.65);
        v += dvec3(side * random.real(-1, 2), random.real(-1, 3.5), random.real(-2, 2));
    }
    p.speed = 0.63 * bow.speed + bow.heading * v;
}

void BowSpray::update(const Simulation& sim, const HullForm& hull, const OwnFrames& frames, double now,
    double span, size_t most)
{
    const BowSea::Burst& burst = sim.bow.burst;
    const bool throws = burst.left > 0 && sim.sea;
    const double white = throws ? burst.strength : 0;
    aeration += (white - aeration) * (1 - std::exp(-span * (white > aeration ? 6.5 : 1.05)));
    if (span <= 0 || (!throws && flying == 0)) {
        if (!throws) since = -1;
        return;
    }
    const dvec2 over_ground = sim.own().vel() * KN,
                blow = vec_from_course(sim.wind_dir + 180, sim.wind_speed * KN);
    Bow bow{hull, frames.moving, inverse(frames.moving), frames.placed.basis,
        frames.moving * dvec3(0, 0, -0.503 * hull.L), {over_ground.x, 0, -over_ground.y},
        {blow.x, 0, -blow.y}};
    const double sea = sim.sea ? sim.sea->height(bow.foot.x, bow.foot.z, now) : 0;
    bow.foot.y = std::max(sea, sea - sim.bow.immersion - 0.85) + 0.42;

    most = std::min(most, MOST), flying = std::min(flying, most);
    for (size_t i = 0; i < flying;) {
        Parcel& p = all[i];
        fly(p.at, p.speed, p.drag, bow.wind, span);
        p.age += span;
        meet_hull(p, bow);
        const bool fallen = p.speed.y < 0 && p.age > 0.16 && p.at.y <= sim.sea->height(p.at.x, p.at.z, now);
        if (p.age >= p.life || fallen)
            p = all[--flying];
        else
            ++i;
    }

    if (throws) {
        if (since < 0) {
            since = 0, due = 2;
            windward = std::clamp(
                -dot(bow.heading[0], bow.wind - bow.speed) * 0.024 + random.real(-0.13, 0.13), -0.42, 0.42);
        }
        due += span * double(most) * (0.69 + 0.41 * burst.strength)
            * (1.6 - 0.9 * smoothstep(0, 0.65, since));
        const size_t n = std::min(size_t(due), most - flying);
        due -= std::floor(due);
        for (size_t k = 0; k < n; ++k) {  // spread over the span
            Parcel& p = all[flying++];
            start(p, bow, burst);
            p.age = span * (double(k) + 0.5) / double(n);
            fly(p.at, p.speed, p.drag, bow.wind, p.age);
            meet_hull(p, bow);
        }
        since += span;
    } else
        since = -1;
    draw(bow.foot, sim.weather.rain_at(sim.own().pos()));
}

// Rain beats it down.
void BowSpray::draw(dvec3 place, double rain)
{
    const double dense = 1 - 0.21 * rain;
    for (size_t i = 0; i < flying; ++i) {
        const Parcel& p = all[i];
        const double u = std::min(p.age / p.life, 1.0), speed = glm::length(p.speed);
        const bool drop = p.kind == Kind::drop, mist = p.kind == Kind::mist;
        const double growth = drop ? 1 : mist ? 0.52 + 1.55 * u : 0.48 + 0.94 * u;
        const double length = p.length
            * (drop        ? std::clamp(0.058 * speed, 0.34, 1.54)
                    : mist ? growth
                           : 0.58 + 0.52 * std::sin(PI * u));
        const dvec3 along = speed > 0.03 ? p.speed / speed : dvec3(0, 1, 0),
                    across
            = normalize(cross(along, std::abs(along.x) < 0.9 ? dvec3(1, 0, 0) : dvec3(0, 0, 1)));
        const double alpha
            = dense * p.weight * smoothstep(0, 0.064, p.age) * (1 - smoothstep(mist ? 0.24 : 0.48, 1, u));
        Instance& shown = node.instances->list[i];
        shown.transform = glm::mat4x3(glm::vec3(across * p.width * growth), glm::vec3(along * length),
            glm::vec3(cross(across, along)),
            glm::vec3(p.at - along * length * (p.kind == Kind::sheet ? 0.27 : 0.12) - place));
        shown.data = {float(p.kind) * 0.5f, float(p.seed), float(u), float(std::min(alpha, 1.0))};
    }
    node.pose.position = place;
    node.visible = flying > 0;
    node.instances->drawn = int(flying);
    ++node.instances->version;
}
