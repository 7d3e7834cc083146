#include "base/sim_math.h"
#include "engine/mesh/inst.h"
#include "engine/mesh/outlines.h"
#include "engine/mesh/sift.h"
#include <functional>
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using glm::dvec2;
using glm::dvec3;
using SimMath::PI;

// What the faces enclose: right only when nothing is missing, doubled or turned inside out.
static double volume(const MeshData& mesh)
{
    double sum = 0;
    for (const Surface& s : mesh.surfaces)
        for (size_t i = 0; i < s.indices.size(); i += 3) {
            dvec3 a = s.vertices[s.indices[i]].position, b = s.vertices[s.indices[i + 1]].position;
            dvec3 c = s.vertices[s.indices[i + 2]].position;
            sum -= dot(a, cross(b, c)) / 6;  // clockwise from outside
        }
    return sum;
}

TEST(Batch, SolidsAreClosedAndFaceOutwards)
{
    const dvec2 house[] = {{-2, 0}, {2, 0}, {2, 3}, {0, 4}, {-2, 3}};
    const Ring deck = rrect(1, 5, -3, 4, 6, 1), low = rrect(1, 2, -3, 4, 6, 1);
    const Ring skin[] = {low, deck};
    auto round
        = [](int seg) { return seg / 2.0 * std::sin(2 * PI / seg); };  // area of a polygon in a circle of 1 m
    struct Case {
        const char* what;
        std::function<void(Batch&)> build;
        double expected, coarse;
    };
    const Case cases[] = {
        {"box",
            [](Batch& b) {
                b.box({1, 2, 3}, {2, 3, 4});
            },
            24, 24},
        {"bevelled",
            [](Batch& b) {
                b.bbox({1, 2, 3}, {2, 3, 4}, 0.1);
            },
            23.82, 24},
        {"turned",
            [](Batch& b) {
                b.box({1, 2, 3}, {2, 3, 4}, yaw(35));
            },
            24, 24},
        {"cylinder",
            [](Batch& b) {
                b.cyl({0, 1, 0}, {3, 5, 0}, 1, 1, 16);
            },
            5 * round(16), 5 * round(8)},
        {"cone",
            [](Batch& b) {
                b.cyl({0, 1, 0}, {0, 4, 0}, 2, 1, 16);
            },
            7 * round(16), 7 * round(8)},
        {"drum",
            [](Batch& b) {
                b.bcyl({0, 1, 0}, {0, 4, 0}, 1, 1, 16, 0.1);
            },
            2.8 * round(16) + 0.2 * 0.90333 * round(16), 3 * round(8)},
        {"ball",
            [](Batch& b) {
                b.ball({0, 9, 0}, 1, 40, 40);
            },
            4.16, 4.06},
        {"ring",
            [](Batch& b) {
                b.torus({5, 0, 0}, {1, 1, 0}, 3, 1, 60, 40);
            },
            6 * PI * PI, 57.8},
        {"prism", [&](Batch& b) { b.prism(house, -3, 3, 0.05); }, 6 * 14, 6 * 14},
        {"prism backwards", [&](Batch& b) { b.prism(house, 3, -3, 0.05); }, 6 * 14, 6 * 14},
        {"skin", [&](Batch& b) { b.loft(skin, true, true); }, 3 * (96 - 4 + round(16)),
            3 * (96 - 4 + round(16))},
    };
    const Pose frames[] = {{}, {yaw(50), {10, -4, 200}}, {glm::dmat3(-1, 0, 0, 0, 1, 0, 0, 0, 1), {0, 0, 5}},
        {glm::dmat3(2, 0, 0, 0, 0.5, 0, 0, 0, 1), {}}};
    for (const Case& c : cases)
        for (const Pose& frame : frames)
            for (bool coarse : {false, true}) {
                Batch b;
                b.xf = frame, b.coarse = coarse;
                c.build(b);
                double expected = coarse ? c.coarse : c.expected;
                EXPECT_NEAR(volume(b.data()), expected, 0.02 * expected) << c.what << " " << coarse;
                for (const Vertex& v : b.surfs[0].vertices) ASSERT_NEAR(length(v.normal), 1, 1e-5) << c.what;
            }
}

TEST(Batch, BevelsWhatIsThickEnough)
{
    auto triangles = [](std::function<void(Batch&)> build) {
        Batch b;
        b.auto_bevel = 0.125;
        build(b);
        return b.surfs.empty() ? 0 : b.surfs[0].indices.size() / 3;
    };
    EXPECT_EQ(triangles([](Batch& b) { b.box({}, {1, 0.625, 1}); }), 44u);
    EXPECT_EQ(triangles([](Batch& b) { b.box({}, {1, 0.62, 1}); }), 12u);
    EXPECT_EQ(triangles([](Batch& b) { b.box({}, {1, 0.62, 1}, glm::dmat3(1), false); }), 10u);
    EXPECT_EQ(triangles([](Batch& b) { b.box({}, {1, 1, 1}, glm::dmat3(1), false); }), 30u);
    EXPECT_EQ(triangles([](Batch& b) { b.quad({0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {0, 1, 0}); }), 0u);

    Batch b;  // a bevel larger than the box allows; without a bottom its sides reach the ground
    b.bbox({0, 1, 0}, {2, 2, 2}, 5, glm::dmat3(1), false);
    float low = 9, widest = 0;
    for (const Vertex& v : b.surfs[0].vertices)
        if (v.position.y < 0.5f) low = std::min(low, v.position.y), widest = std::max(widest, v.position.x);
    EXPECT_EQ(low, 0);
    EXPECT_EQ(widest, 1);
}

TEST(Batch, MergesKeysOfOneMaterial)
{
    auto steel = std::make_shared<Material>(), glass = std::make_shared<Material>();
    Batch b;
    for (uint8_t key : {2, 0, 1, 2}) b.key = key, b.box({key * 3.0, 0, 0}, {1, 1, 1});
    const MaterialPtr materials[] = {steel, glass, steel};
    auto mesh = b.data(materials);
    ASSERT_EQ(mesh.surfaces.size(), 2u);
    EXPECT_EQ(mesh.surfaces[0].material, steel);
    EXPECT_EQ(mesh.surfaces[0].indices.size(), 108u);
    EXPECT_EQ(mesh.surfaces[0].vertices.front().role, 2);
    EXPECT_EQ(mesh.surfaces[0].vertices.back().role, 0);
    EXPECT_NEAR(volume(mesh), 4, 1e-5);
    EXPECT_TRUE(Batch().data().surfaces.empty());
}

TEST(Outlines, LieWhereTheyShould)
{
    Ring ring = circ({0, 2, 0}, {0, 1, 0}, 1, 4);
    EXPECT_NEAR(ring[0].z, -std::sqrt(0.5), 1e-9);
    EXPECT_NEAR(ring[0].x, -std::sqrt(0.5), 1e-9);
    ring = rrect(1, 5, -3, 4, 6, 1, 0.1);
    EXPECT_EQ(ring.size(), 20u);
    EXPECT_NEAR(distance(ring[0], dvec3(5, 5.5, 2)), 0, 1e-9);
    for (dvec3 p : ellipse_xy(7, 3, 2, 12, 1, 0)) EXPECT_GE(p.y, 1 - 1e-9);
    EXPECT_LT((yaw(90) * dvec3(0, 0, -1)).x, -0.99);  // the bow to port
}

TEST(Inst, LightsTheSamePanesEveryTime)
{
    Inst panes;
    int warm = 0, lit = 0;
    for (int i = 0; i < 3000; ++i) {
        dvec3 at{i % 40 * 1.7, i / 40 % 9 * 2.8, i / 360 * 31.0};
        panes.window(at, {1, 1, 0.1}, false);
        auto lamp = panes.list.back().data;
        lit += lamp.w > 0, warm += lamp.y == 0.74f;
    }
    EXPECT_NEAR(warm / 3000.0, 0.16, 0.03);
    EXPECT_NEAR(lit / 3000.0, 0.36, 0.04);
    EXPECT_NEAR(panes.list[0].data.w, 0.75 + 0.5 * 0.37, 1e-6);
    panes.window({0, 0, 0}, {1, 1, 0.1}, true);
    EXPECT_EQ(panes.list.back().data.w, 0);
    EXPECT_EQ(panes.instances()->list.size(), 3001u);

    auto box = unit_box();
    EXPECT_EQ(box, unit_box());
    EXPECT_NEAR(box->bounds.size().x, 1, 1e-6);
}

// A box has corners of its own on each side, and is one thing all the same.
TEST(Mesh, FromAfarWhatIsSmallIsLeftOut)
{
    Batch b;
    b.box({}, {0.1, 0.1, 2}), b.box({3, 0, 0}, {0.2, 0.2, 0.2}), b.cyl({6, 0, 0}, {6, 0.3, 0}, 0.1, 0.1, 8);
    const MeshData all = b.data();
    for (auto [metres, triangles] : {std::pair{0.1f, 56u}, {0.25f, 44u}, {0.5f, 12u}, {3.f, 0u}})
        EXPECT_EQ(mesh(without_small(all, metres))->triangles, triangles) << metres << " m";
    EXPECT_EQ(mesh(without_small(all, 0.5f))->bounds.size(), glm::vec3(0.1f, 0.1f, 2));
}
