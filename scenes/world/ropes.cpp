#include "scenes/world/ropes.h"
#include "engine/mesh/batch.h"

using glm::dvec3;

Ropes::Ropes(Node& parent, const MaterialPtr& thin, const Kind& k)
    : node(parent.add("Ropes"))
    , kind(k)
{
    Batch b;
    b.col = k.color;
    b.line({0, 0, 0}, {0, 1, 0}, 2 * k.radius);
    node.mesh = mesh(b.data());
    node.material = thin;
    node.casts_shadow = false;
    node.range.end = k.range;
    node.instances = std::make_shared<Instances>();
    node.instances->list.resize(size_t(k.count * k.parts), {.transform = glm::mat4x3(0)});
    node.instances->bounds = Box{glm::vec3(-600), glm::vec3(600)};
}

Ropes::~Ropes()
{
    node.parent()->take(node);
}

void Ropes::begin(dvec3 near)
{
    node.pose.position = origin = near;
}

void Ropes::hang(int rope, dvec3 from, dvec3 to, double sag, const Clear& clear)
{
    dvec3 last = from;
    for (int i = 0; i < kind.parts; ++i) {
        const double s = (i + 1.0) / kind.parts;
        dvec3 next = from + (to - from) * s - dvec3(0, 4 * sag * s * (1 - s), 0);
        if (clear && i + 1 < kind.parts) next = clear(next);
        const dvec3 y = next - last;
        const dvec3 x = glm::normalize(glm::cross(y, dvec3(0.1, 1, 0.2))),
                    z = glm::cross(x, glm::normalize(y));
        node.instances->list[size_t(rope * kind.parts + i)].transform
            = {glm::vec3(x), glm::vec3(y), glm::vec3(z), glm::vec3(last - origin)};
        last = next;
    }
}

void Ropes::hide(int rope)
{
    for (int i = 0; i < kind.parts; ++i)
        node.instances->list[size_t(rope * kind.parts + i)].transform = glm::mat4x3(0);
}

void Ropes::done()
{
    ++node.instances->version;
}
