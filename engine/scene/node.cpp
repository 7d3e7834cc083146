#include "engine/scene/node.h"
#include <algorithm>

namespace {

glm::mat4x3 narrow(const Pose& p)
{
    return {glm::vec3(p.basis[0]), glm::vec3(p.basis[1]), glm::vec3(p.basis[2]), glm::vec3(p.position)};
}

}

Node::Node(std::string name_)
    : name(std::move(name_))
{
}

Node::~Node() = default;

Node& Node::add(std::string child_name, MeshPtr m)
{
    auto n = std::make_unique<Node>(std::move(child_name));
    n->mesh = std::move(m);
    return add(std::move(n));
}

Node& Node::add(std::unique_ptr<Node> n)
{
    n->parent_ = this;
    return *children_.emplace_back(std::move(n));
}

std::unique_ptr<Node> Node::take(Node& n)
{
    auto at = std::find_if(children_.begin(), children_.end(), [&](auto& c) { return c.get() == &n; });
    if (at == children_.end()) return nullptr;
    std::unique_ptr<Node> taken = std::move(*at);
    children_.erase(at);
    taken->parent_ = nullptr;
    return taken;
}

void Node::clear()
{
    children_.clear();
}

Node* Node::find(std::string_view path)
{
    std::string_view first = path.substr(0, path.find('/'));
    for (auto& c : children_)
        if (c->name == first)
            return first.size() == path.size() ? c.get() : c->find(path.substr(first.size() + 1));
    return nullptr;
}

Material* Node::surface_material(size_t i) const
{
    if (i < overrides.size() && overrides[i]) return overrides[i].get();
    return material ? material.get() : mesh ? mesh->data.surfaces[i].material.get() : nullptr;
}

Pose Node::world() const
{
    return parent_ && !free ? parent_->world() * pose : pose;
}

Box Node::bounds() const
{
    Box all;
    if (mesh && !instances) all = mesh->bounds;
    if (mesh && instances) {
        if (instances->bounds)
            all = *instances->bounds;
        else
            for (const Instance& i : instances->list) all.add(mesh->bounds.moved(i.transform));
    }
    for (auto& c : children_)
        if (!c->free) all.add(c->bounds().moved(narrow(c->pose)));
    return all;
}
