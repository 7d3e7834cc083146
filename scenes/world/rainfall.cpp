#include "scenes/world/rainfall.h"
#include "base/random.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"
#include <glm/common.hpp>

using glm::dvec3;

namespace {

constexpr dvec3 BOX{52, 30, 52};          // m, as in its program
constexpr int DROPS[] = {0, 3000, 8000};  // by detail
constexpr double GLASSES = 10;            // degrees: they see no wider, and what is near them is a blur

MeshPtr streaks()
{
    MeshData data;
    Surface& s = data.surface();
    Random random(11);
    for (int i = 0; i < DROPS[2]; ++i) {
        const glm::vec3 at{random.real(), random.real(), random.real()};
        const uint32_t first = uint32_t(s.vertices.size());
        for (glm::vec2 corner : {glm::vec2(0, 0), {1, 0}, {1, 1}, {0, 1}})
            s.vertices.push_back({.position = at, .uv = corner, .uv2 = {(i + 0.5f) / float(DROPS[2]), 0}});
        for (uint32_t k : {0u, 1u, 2u, 0u, 2u, 3u}) s.indices.push_back(first + k);
    }
    data.margin = 60;
    return mesh(std::move(data));
}

}

Rainfall::Rainfall(Node& parent)
    : node(parent.add("Rain", streaks()))
    , drops(std::make_shared<Material>())
{
    drops->program = std::make_shared<Program>("sea/rain");
    drops->blend = Material::Blend::alpha, drops->two_sided = true;
    drops->priority = -1;  // the windows stand before it
    for (auto [name, at] : {std::pair{"house_low", dvec3(-RoomSize::SIDE, -14, -0.5)},
             {"house_high", dvec3(RoomSize::SIDE, RoomSize::ROOF, RoomSize::DEPTH)}})
        drops->parameters[name] = glm::vec3(at);
    node.material = drops;
    node.free = true, node.visible = false, node.casts_shadow = false;
}

void Rainfall::update(double span, const Air& air, const Camera& camera, int detail)
{
    const dvec3 eye = camera.pose.position, fall = 0.8 * air.wind + dvec3(0, -8, 0);
    way = glm::mod(way + fall * span, BOX);
    node.visible = air.rain > 0.03 && DROPS[detail] > 0 && camera.fov > GLASSES;
    if (!node.visible) return;
    node.pose.position = eye;
    const Pose in = inverse(air.room);
    const dvec3 at = in * eye;
    glm::mat4 house{glm::mat3(in.basis)};
    house[3] = glm::vec4(glm::vec3(at), 1);
    const double most = double(DROPS[detail]) / DROPS[2];
    drops->parameters["house"] = house;
    drops->parameters["fallen"] = glm::vec3(glm::fract((way - eye) / BOX));
    drops->parameters["fall"]
        = glm::vec4(glm::vec3(fall - air.ship), most * std::clamp(0.15 + air.rain, 0., 1.));
    drops->albedo.a = float(0.12 + 0.22 * air.rain);
}
