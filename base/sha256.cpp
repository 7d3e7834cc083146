#include "base/sha256.h"
#include <array>
#include <bit>
#include <cstdint>
#include <fmt/format.h>

// FIPS 180-4
constexpr uint32_t K[64] = {
    // clang-format off
    0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
    0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
    0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
    0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
    0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
    0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
    0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
    0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2,
    // clang-format on
};

static void add_block(std::array<uint32_t, 8>& sum, const char* block)
{
    uint32_t w[64];
    for (int i = 0; i < 16; ++i) {
        w[i] = 0;
        for (int k = 0; k < 4; ++k) w[i] = w[i] << 8 | uint8_t(block[4 * i + k]);
    }
    for (int i = 16; i < 64; ++i) {
        uint32_t a = w[i - 15], b = w[i - 2];
        w[i] = w[i - 16] + (std::rotr(a, 7) ^ std::rotr(a, 18) ^ a >> 3) + w[i - 7]
            + (std::rotr(b, 17) ^ std::rotr(b, 19) ^ b >> 10);
    }
    auto [a, b, c, d, e, f, g, h] = sum;
    for (int i = 0; i < 64; ++i) {
        uint32_t t = h + (std::rotr(e, 6) ^ std::rotr(e, 11) ^ std::rotr(e, 25)) + ((e & f) ^ (~e & g)) + K[i]
            + w[i];
        uint32_t u = (std::rotr(a, 2) ^ std::rotr(a, 13) ^ std::rotr(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
        h = g, g = f, f = e, e = d + t, d = c, c = b, b = a, a = t + u;
    }
    const uint32_t add[] = {a, b, c, d, e, f, g, h};
    for (int i = 0; i < 8; ++i) sum[i] += add[i];
}

std::string sha256(std::string_view bytes)
{
    std::array<uint32_t, 8> sum{
        0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
    size_t whole = bytes.size() / 64 * 64;
    for (size_t i = 0; i < whole; i += 64) add_block(sum, &bytes[i]);

    std::string end(bytes.substr(whole));
    end += char(0x80);
    end.resize(end.size() <= 56 ? 56 : 120);
    for (int shift = 56; shift >= 0; shift -= 8) end += char(uint64_t(bytes.size()) * 8 >> shift);
    for (size_t i = 0; i < end.size(); i += 64) add_block(sum, &end[i]);

    std::string text;
    for (uint32_t word : sum) text += fmt::format("{:08x}", word);
    return text;
}
