#include "engine/mesh/inst.h"
#include "base/same_math.h"
#include "engine/mesh/batch.h"
#include <mutex>

void Inst::box(glm::dvec3 center, glm::dvec3 size, Color c, const glm::dmat3& basis)
{
    add({{basis[0] * size.x, basis[1] * size.y, basis[2] * size.z}, center}, c);
}

void Inst::add(const Pose& t, Color c)
{
    list.push_back({{t.basis[0], t.basis[1], t.basis[2], t.position}, {}, rgba8(c)});
}

void Inst::window(glm::dvec3 center, glm::dvec3 size, bool faces_forward)
{
    box(center, size, GLASS);
    if (faces_forward) return;
    auto frac = [](double x) { return x - std::floor(x); };
    double h = frac(Same::sin(12.9898 * center.x + 78.233 * center.y + 37.719 * center.z) * 43758.5453);
    auto h2 = float(frac(7.31 * h + 0.37));
    if (h < 0.16)
        list.back().data = {1, 0.74f, 0.42f, 0.75f + 0.5f * h2};
    else if (h < 0.30)
        list.back().data = {1, 0.58f, 0.26f, 0.16f + 0.2f * h2};
    else if (h < 0.36)
        list.back().data = {0.86f, 0.92f, 1, 0.55f + 0.3f * h2};
}

InstancesPtr Inst::instances() const
{
    auto all = std::make_shared<Instances>();
    all->list = list;
    return all;
}

MeshPtr unit_box()
{
    static std::mutex lock;
    static std::weak_ptr<Mesh> shared;  // goes with its last user, while the renderer still stands
    std::lock_guard guard(lock);
    auto box = shared.lock();
    if (!box) {
        Batch b;
        b.box({}, {1, 1, 1});
        shared = box = mesh(b.data());
    }
    return box;
}
