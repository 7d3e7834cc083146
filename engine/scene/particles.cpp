#include "engine/scene/particles.h"
#include "base/sim_math.h"
#include <glm/geometric.hpp>

Particles::Particles(Node& parent, const ParticleKind& k, MeshPtr card, MaterialPtr material, uint64_t seed)
    : count(k.count)
    , node(parent.add("Particles", std::move(card)))
    , kind(k)
    , random(seed)
    , all(size_t(k.count))
{
    node.material = std::move(material);
    node.free = true, node.visible = false, node.casts_shadow = false;
    node.instances = std::make_shared<Instances>();
    node.instances->list.resize(all.size());
    node.instances->drawn = 0;
}

void Particles::start(One& one)
{
    auto within = [&](float r) { return float(random.real(-r, r)); };
    glm::vec3 off(within(kind.box.x), within(kind.box.y), within(kind.box.z));
    if (kind.radius > 0) do
            off = {within(1), within(1), within(1)};
        while (dot(off, off) > 1);
    // evenly over the cap of directions
    float low = float(std::cos(kind.spread * SimMath::DEG)), c = float(random.real(low, 1)),
          s = std::sqrt(std::max(1 - c * c, 0.f)), turn = float(random.real(0, 2 * SimMath::PI));
    glm::vec3 d = normalize(kind.direction),
              u = normalize(cross(d, std::abs(d.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
    one.at = place + glm::dvec3(off * (kind.radius > 0 ? kind.radius : 1));
    one.speed = (d * c + (u * std::cos(turn) + cross(d, u) * std::sin(turn)) * s)
        * float(random.real(kind.slow, kind.fast));
    one.size = float(random.real(kind.small, kind.large));
    one.age = 0;
}

void Particles::burst()
{
    clear();
    to_come = count;
    due = count * std::max(kind.at_once, 0.01f);
}

void Particles::clear()
{
    for (One& one : all) one.age = 1e9f;
    due = to_come = 0;
    node.visible = false;
}

void Particles::step(double dt)
{
    if (dt <= 0) return;
    bool bursts = to_come > 0;
    if (emitting || bursts) due += dt * count / kind.life;
    if (bursts) due = std::min(due, to_come);
    if (!emitting && !bursts) due = 0;
    int drawn = 0;
    for (size_t i = 0; i < all.size(); ++i) {
        One& one = all[i];
        if (one.age >= kind.life && due >= 1 && int(i) < count) {
            start(one);
            due -= 1, to_come = std::max(to_come - 1, 0.);
        }
        if (one.age >= kind.life) continue;
        one.speed += acceleration * float(dt);
        one.at += glm::dvec3(one.speed) * dt;
        one.age += float(dt);
        float t = std::min(one.age / float(kind.life), 1.f);
        float size = one.size * (kind.size_from + (kind.size_to - kind.size_from) * t);
        Instance& shown = node.instances->list[size_t(drawn++)];
        shown.transform = glm::mat4x3(size, 0, 0, 0, size, 0, 0, 0, size, 0, 0, 0);
        shown.transform[3] = glm::vec3(one.at - place);
        shown.color = rgba8(WHITE.at(kind.alpha_from + (kind.alpha_to - kind.alpha_from) * t));
    }
    due = std::min(due, double(count));  // a stream that can't start more doesn't save them up
    node.pose.position = place;
    node.visible = drawn > 0;
    node.instances->drawn = drawn;
    ++node.instances->version;
}
