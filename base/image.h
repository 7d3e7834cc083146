#pragma once
#include <array>
#include <cstdint>
#include <glm/vec4.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Pixels of 1 to 4 channels of 8 bits, row by row from the top: grey, grey + alpha, RGB, RGB + alpha.
struct Image {
    using Pixel = std::array<uint8_t, 4>;  // as many as there are channels

    int width = 0, height = 0, channels = 4;
    std::vector<uint8_t> bytes;

    Image() = default;
    Image(int w, int h, int c, Pixel all = {});

    uint8_t* at(int x, int y) { return &bytes[(size_t(y) * width + x) * channels]; }
    const uint8_t* at(int x, int y) const { return &bytes[(size_t(y) * width + x) * channels]; }
    bool empty() const { return bytes.empty(); }
    bool operator==(const Image&) const = default;
};

// The same with four floats a pixel, for heights, waves and light.
struct FloatImage {
    int width = 0, height = 0;
    std::vector<glm::vec4> pixels;

    FloatImage() = default;
    FloatImage(int w, int h, glm::vec4 all = {});

    glm::vec4& at(int x, int y) { return pixels[size_t(y) * width + x]; }
    const glm::vec4& at(int x, int y) const { return pixels[size_t(y) * width + x]; }
};

// Half the size (at least 1), four pixels averaged; see-through pixels lend no colour to their neighbours.
Image halve(const Image& image);
FloatImage halve(const FloatImage& image);

// The image itself and its halves down to 1 x 1.
std::vector<Image> mipmaps(Image image);

// Images of more than 64 million pixels are refused before anything is allocated.
constexpr size_t MOST_PIXELS = 64 << 20;

// With the channels of the file; nothing when the bytes are no whole PNG.
std::optional<Image> read_png(std::string_view bytes);
std::string png(const Image& image);

std::optional<Image> read_jpeg(std::string_view bytes);  // RGB
std::string jpeg(const Image& image, double quality = 0.85);
