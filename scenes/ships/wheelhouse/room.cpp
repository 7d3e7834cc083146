#include "scenes/ships/wheelhouse/room.h"
#include "base/sim_math.h"
#include "engine/mesh/sift.h"
#include <glm/geometric.hpp>

using glm::dvec3;
using namespace RoomSize;
using namespace RoomPaint;

Room::Room(bool plain)
{
    in.uvs = fine.uvs = 1, in.coarse = plain;
    envelope(*this), consoles(*this), furniture(*this), after_part(*this), ::trim(*this);
}

static Batch wheel()
{
    Batch b;
    b.key = RoomRole::matte, b.col = {0.035f, 0.035f, 0.04f};
    b.torus({}, {0, 0, 1}, 0.205, 0.019, 32, 8);
    b.key = RoomRole::metal, b.col = CHROME;
    for (double a : {0.0, 60.0, 120.0}) {
        dvec3 end{0.195 * std::cos(a * SimMath::DEG), 0.195 * std::sin(a * SimMath::DEG), 0};
        b.cyl(-end, end, 0.011, 0.011, 8, false);
    }
    b.bcyl({0, 0, -0.012}, {0, 0, 0.022}, 0.042, 0.036, 16, 0.006);
    return b;
}

static Batch lever()
{
    Batch b;
    b.key = RoomRole::metal, b.col = CHROME;
    b.cyl({}, {0, 0.31, 0}, 0.016, 0.013, 10, false);
    b.key = RoomRole::matte, b.col = {0.04f, 0.04f, 0.045f};
    b.bcyl({-0.075, 0.32, 0}, {0.075, 0.32, 0}, 0.026, 0.026, 12, 0.008);
    return b;
}

// The few that hide from the conn nearly as much as all. Behind floor and ceiling there is nothing to hide.
static MeshData large_faces(const MeshData& all)
{
    constexpr float LEAST = 0.001f;  // steradians that one covers
    MeshData out;
    for (const Surface& from : all.surfaces) {
        Surface& to = out.surface(from.material);
        for (size_t i = 0; i + 2 < from.indices.size(); i += 3) {
            auto corner = [&](size_t k) -> const Vertex& { return from.vertices[from.indices[i + k]]; };
            const glm::vec3 a = corner(0).position, b = corner(1).position, c = corner(2).position;
            const glm::vec3 way = (a + b + c) / 3.f - glm::vec3(CONN);
            const float covers
                = glm::dot(glm::cross(b - a, c - a), way) / 2 / std::pow(glm::length(way), 3.f);
            const uint8_t role = corner(0).role;
            if (covers < LEAST || role == RoomRole::floor || role == RoomRole::deckhead) continue;
            for (size_t k = 0; k < 3; ++k) {
                to.indices.push_back(uint32_t(to.vertices.size()));
                to.vertices.push_back(corner(k));
            }
        }
    }
    return out;
}

RoomModel build_room(const ProgramPtr& inside)
{
    // In the order of Aboard's bits. How far out the wings' ends are differs from ship to ship.
    const std::vector<glm::vec3> places[]
        = {{glm::vec3(CONN)}, {{-32, 1.8, 1.2}, {-12, 1.8, 1.2}, {12, 1.8, 1.2}, {32, 1.8, 1.2}}};
    // A part that moves has a frame of its own: its material knows where that stands.
    auto finish = [&](Batch b, dvec3 at = {}) {
        auto material = [&](bool printed, bool grained) {
            auto m = std::make_shared<Material>();
            m->program = inside;
            m->priority = -1;  // before all that it hides from the bridge
            m->fog = false;    // that stays outside
            m->parameters
                = {{"place", glm::vec3(at)}, {"printed", float(printed)}, {"grained", float(grained)}};
            return m;
        };
        std::vector<MaterialPtr> materials(RoomRole::COUNT, material(false, false));
        materials[RoomRole::floor] = materials[RoomRole::leather] = materials[RoomRole::wood]
            = material(false, true);
        materials[RoomRole::panel] = material(true, false);
        std::fill(materials.begin() + RoomRole::watch, materials.end(), materials[RoomRole::panel]);
        note_light(b, at);
        MeshData data = b.data(materials);
        if (at == dvec3(0)) cut(data, 2, places);
        return mesh(std::move(data));
    };
    Room r;
    RoomModel m;
    m.wheel_at.position = {0, 0.8, 2.425}, m.lever_at = r.lever;
    m.in = finish(std::move(r.in)), m.fine = finish(std::move(r.fine)), m.glass = mesh(r.glass.data());
    MeshData visible = without_small(m.fine->data, 0.15f);
    cut(visible, 2, places);
    m.light_in = finish(Room(true).in), m.light_fine = mesh(std::move(visible));
    m.large = mesh(large_faces(m.in->data));
    m.wheel = finish(wheel(), m.wheel_at.position), m.lever = finish(lever(), m.lever_at.position);
    m.screens = std::move(r.screens);
    return m;
}
