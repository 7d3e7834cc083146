#include "base/random.h"
#include "base/sim_math.h"
#include "base/triangulate.h"
#include <gtest/gtest.h>

// The triangles cover as much as the outline less its holes; none is turned over, so none covers another.
static void expect_filled(
    const std::vector<dvec2>& points, const std::vector<uint32_t>& holes, const char* what)
{
    double area = 0, expected = 0;
    for (size_t i = 0; i <= holes.size(); ++i) {
        size_t from = i ? holes[i - 1] : 0, to = i < holes.size() ? holes[i] : points.size();
        expected += (i ? -1 : 1) * std::abs(signed_area(std::span(points).subspan(from, to - from)));
    }
    auto triangles = triangulate(points, holes);
    ASSERT_EQ(triangles.size() % 3, 0u);
    for (size_t i = 0; i < triangles.size(); i += 3) {
        dvec2 corners[] = {points[triangles[i]], points[triangles[i + 1]], points[triangles[i + 2]]};
        double one = signed_area(corners);
        EXPECT_GE(one, 0) << what;
        area += one;
    }
    EXPECT_NEAR(area, expected, 1e-9 * std::max(expected, 1.0)) << what;
}

// A coast: the distance from the centre jumps from point to point.
static std::vector<dvec2> coast(int n, double wild, uint64_t seed)
{
    Random random(seed);
    std::vector<dvec2> points;
    for (int i = 0; i < n; ++i) {
        double a = 360.0 * i / n;
        points.push_back(SimMath::vec_from_course(a, 1000 * (1 + wild * random.real(-1, 1))));
    }
    return points;
}

TEST(Triangulate, FillsAnyOutline)
{
    const std::tuple<const char*, std::vector<dvec2>, std::vector<uint32_t>> cases[] = {
        {"nothing", {}, {}},
        {"a line", {{0, 0}, {1, 0}}, {}},
        {"a flat one", {{0, 0}, {1, 0}, {2, 0}}, {}},
        {"clockwise", {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, {}},
        {"doubled points", {{0, 0}, {0, 0}, {4, 0}, {4, 4}, {4, 4}, {4, 4}, {2, 1}, {0, 4}, {0, 0}}, {}},
        {"straight sides", {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3, 1}, {3, 2}, {1, 2}, {0, 2}, {0, 1}}, {}},
        {"a spike", {{0, 0}, {4, 0}, {4, 2}, {7, 2}, {4, 2}, {4, 4}, {0, 4}}, {}},
        {"touches itself", {{0, 0}, {4, 0}, {4, 4}, {2, 0}, {0, 4}}, {}},
        {"a U", {{0, 0}, {5, 0}, {5, 5}, {4, 5}, {4, 1}, {1, 1}, {1, 5}, {0, 5}}, {}},
        {"a hole", {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {1, 1}, {3, 1}, {3, 3}, {1, 3}}, {4}},
        {"holes in a row",
            {{0, 0}, {9, 0}, {9, 4}, {0, 4}, {1, 1}, {2, 1}, {2, 3}, {1, 3}, {4, 1}, {5, 3}, {4, 3}, {7, 1},
                {8, 1}, {7, 3}},
            {4, 8, 11}},
        {"a hole in the edge", {{0, 0}, {5, 0}, {5, 6}, {0, 6}, {5, 1.5}, {4.5, 1}, {4, 1.5}, {4.5, 2}}, {4}},
        {"holes that touch",
            {{0, 0}, {8, 0}, {8, 8}, {0, 8}, {1, 1}, {4, 1}, {4, 4}, {1, 4}, {4, 4}, {7, 4}, {7, 7}, {4, 7}},
            {4, 8}},
    };
    for (auto& [what, points, holes] : cases) expect_filled(points, holes, what);
}

TEST(Triangulate, FillsCoastsWithIslands)
{
    for (uint64_t seed = 1; seed <= 60; ++seed) {
        auto points = coast(40 + 20 * int(seed), 0.4, seed);
        std::vector<uint32_t> holes;
        for (int k = 0; k < 5; ++k) {
            holes.push_back(uint32_t(points.size()));
            for (dvec2 p : coast(30, 0.7, seed * 100 + k))
                points.push_back(p * 0.035 + dvec2(-300 + 130 * k, 60 * k));
        }
        expect_filled(points, holes, "a coast");
    }
    expect_filled(coast(20000, 0.3, 7), {}, "a long coast");
}

TEST(Triangulate, EndsWhenAnOutlineCrossesItself)
{
    std::vector<dvec2> bow = {{0, 0}, {4, 4}, {4, 0}, {0, 4}};
    EXPECT_LE(triangulate(bow).size(), 6u);
    Random random(3);
    std::vector<dvec2> tangle(200);
    for (dvec2& p : tangle) p = {random.real(), random.real()};
    EXPECT_LE(triangulate(tangle).size(), 3u * 198);
}
