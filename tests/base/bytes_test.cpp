#include "base/hash.h"
#include "base/job.h"
#include "base/noise.h"
#include "base/sha256.h"
#include "base/unpack.h"
#include <gtest/gtest.h>

TEST(Sha256, GivesThePublishedDigests)
{
    EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(sha256(std::string(1000000, 'a')),
        "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0");
    EXPECT_EQ(sha256("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
        "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1");
}

TEST(Unpack, GivesAllOrNothing)
{
    std::string bytes(300000, 'x');
    for (size_t i = 0; i < bytes.size(); i += 3) bytes[i] = char(i * i >> 5);
    auto packed = pack(bytes);
    EXPECT_EQ(unpack(packed, bytes.size()), bytes);
    EXPECT_FALSE(unpack(packed, bytes.size() - 1));
    EXPECT_FALSE(unpack(packed.substr(0, packed.size() - 5), 1 << 20));
    EXPECT_FALSE(unpack("no zstd at all", 1 << 20));
    EXPECT_FALSE(unpack("", 1 << 20));
    EXPECT_EQ(unpack(pack(""), 0), "");
}

TEST(Job, HandsItsResultOver)
{
    auto sum = job([n = 1000] {
        int s = 0;
        for (int i = 1; i <= n; ++i) s += i;
        return s;
    });
    EXPECT_EQ(sum.take(), 500500);
    EXPECT_FALSE(sum.alive());
    job([] {}).take();
}

// Ships and clouds are painted with it: the same bytes everywhere, and no seam.
TEST(Noise, IsTheSameEverywhereAndTiles)
{
    const std::pair<Noise, uint32_t> kinds[]
        = {{Noise::perlin, 915082184}, {Noise::simplex, 1680400109}, {Noise::cellular, 4255207962}};
    for (auto [kind, sum] : kinds) {
        Image image = noise_image(kind, 96, 64, 31, 0.07, 3);
        EXPECT_EQ(fnv1a({(char*)image.bytes.data(), image.bytes.size()}), sum) << int(kind);
        for (int i = 0; i < 200; ++i) {
            glm::dvec2 at{i * 0.137, i * 0.071};
            EXPECT_NEAR(
                noise_at(kind, at, {6, 4}, 9), noise_at(kind, at + glm::dvec2(-6, 8), {6, 4}, 9), 1e-9);
        }
    }
}
