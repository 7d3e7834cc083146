#include "sim/port/ground.h"
#include <bit>
#include <gtest/gtest.h>

namespace {

struct Corner {
    float x, y, z;
    LandMesh::Colour colour;
};

std::string file(const std::vector<Corner>& corners, const std::vector<uint32_t>& index)
{
    std::string bytes;
    auto put = [&](uint32_t v) {
        for (int k = 0; k < 4; k++) bytes += char(v >> 8 * k & 255);
    };
    put(uint32_t(corners.size())), put(uint32_t(index.size()));
    for (auto& c : corners)
        for (float v : {c.x, c.y, c.z}) put(std::bit_cast<uint32_t>(v));
    for (auto& c : corners)
        for (uint8_t v : c.colour) bytes += char(v);
    for (uint32_t i : index) put(i);
    return bytes;
}

}

TEST(Ground, StandsAsHighAsThingsAreBuilt)
{
    constexpr LandMesh::Colour grey{120, 125, 118, 0}, green{60, 90, 40, 0}, sand{150, 140, 110, 0};
    struct Case {
        float stored;
        LandMesh::Colour colour;
        float stands;
        const char* what;
    };
    const Case cases[] = {
        {1.5f, grey, 3.0f, "quay"},
        {1.5f, sand, 1.5f, "beach"},
        {1.0f, grey, 3.2f, "low pavement"},
        {3.3f, grey, 3.3f, "pavement"},
        {2.0f, green, 4.2f, "low ground"},
        {2.4f, green, 2.4f, "ground"},
        {-9.0f, green, -9.0f, "skirt"},
    };
    for (auto& c : cases) {
        auto land = read_land("subic", file({{0, c.stored, 0, c.colour}}, {}));
        ASSERT_TRUE(land);
        EXPECT_FLOAT_EQ(land->pos[0].y, c.stands) << c.what;
    }
}

TEST(Ground, LiesLowUnderTheGreatCities)
{
    EXPECT_NEAR(ashore("singapore", {6760, 11170}, 104), 12, 1e-9);
    EXPECT_EQ(ashore("singapore", {6760, 11170}, 4), 4);
    EXPECT_EQ(ashore("singapore", {6760, 4800}, 104), 104);
    EXPECT_EQ(ashore("subic", {6760, 11170}, 104), 104);
}

TEST(Ground, IsMeasuredFromTheSquaresAround)
{
    GroundHeights heights(
        *read_land("subic", file({{30, 10, -30, {}}, {40, 12, -40, {}}, {90, 20, -30, {}}}, {})));
    EXPECT_EQ(heights.at({5, 5}), 12);
    EXPECT_EQ(heights.at({70, 30}), 20);
    EXPECT_EQ(heights.at({-70, 30}), 12);  // two squares west
    EXPECT_EQ(heights.at({-130, 30}), 0);
    EXPECT_EQ(GroundHeights().at({0, 0}), 0);
}

TEST(Ground, DamagedFilesAreNone)
{
    auto whole = file({{0, 5, 0, {}}, {0, 5, -9, {}}, {9, 5, 0, {}}}, {0, 1, 2});
    ASSERT_TRUE(read_land("subic", whole));
    EXPECT_FALSE(read_land("subic", whole.substr(0, 7)));
    EXPECT_FALSE(read_land("subic", whole.substr(0, whole.size() - 1)));
    EXPECT_FALSE(read_land("subic", file({{0, 5, 0, {}}}, {0, 0, 1}))) << "a corner that isn't there";
    EXPECT_FALSE(read_land("subic", std::string("\xff\xff\xff\xff\xff\xff\xff\xff", 8)));
}

// A roof of two slopes, its ridge written once for each.
TEST(Ground, NormalsAreSmoothWhereTrianglesMeet)
{
    const glm::vec3 pos[] = {{-1, 0, 0}, {0, 1, -1}, {0, 1, 1}, {0, 1, 1}, {0, 1, -1}, {1, 0, 0}};
    auto normals = land_normals(pos, std::vector<uint32_t>{0, 1, 2, 3, 4, 5});
    EXPECT_NEAR(normals[1].y, 1, 1e-6);
    EXPECT_EQ(normals[1], normals[4]);
    EXPECT_NEAR(normals[0].x, -std::sqrt(0.5), 1e-6);
}
