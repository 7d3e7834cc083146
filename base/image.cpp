#include "base/image.h"
#include <algorithm>
#include <cassert>

Image::Image(int w, int h, int c, Pixel all)
    : width(w)
    , height(h)
    , channels(c)
    , bytes(size_t(w) * h * c)
{
    assert(w >= 0 && h >= 0 && c >= 1 && c <= 4);
    for (size_t i = 0; i < bytes.size(); i += size_t(c)) std::copy_n(all.begin(), c, &bytes[i]);
}

FloatImage::FloatImage(int w, int h, glm::vec4 all)
    : width(w)
    , height(h)
    , pixels(size_t(w) * h, all)
{
}

Image halve(const Image& image)
{
    Image half(std::max(image.width / 2, 1), std::max(image.height / 2, 1), image.channels);
    int n = image.channels;
    bool alpha = n % 2 == 0;
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x) {
            int x1 = std::min(2 * x + 1, image.width - 1), y1 = std::min(2 * y + 1, image.height - 1);
            const uint8_t* from[]
                = {image.at(2 * x, 2 * y), image.at(x1, 2 * y), image.at(2 * x, y1), image.at(x1, y1)};
            uint8_t* to = half.at(x, y);
            int weight = 0;
            if (alpha)
                for (auto p : from) weight += p[n - 1];
            for (int c = 0; c < n; ++c) {
                int sum = 0;
                if (weight && c < n - 1) {
                    for (auto p : from) sum += p[c] * p[n - 1];
                    to[c] = uint8_t((sum + weight / 2) / weight);
                } else {
                    for (auto p : from) sum += p[c];
                    to[c] = uint8_t((sum + 2) / 4);
                }
            }
        }
    return half;
}

FloatImage halve(const FloatImage& image)
{
    FloatImage half(std::max(image.width / 2, 1), std::max(image.height / 2, 1));
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x) {
            int x1 = std::min(2 * x + 1, image.width - 1), y1 = std::min(2 * y + 1, image.height - 1);
            half.at(x, y)
                = (image.at(2 * x, 2 * y) + image.at(x1, 2 * y) + image.at(2 * x, y1) + image.at(x1, y1))
                * 0.25f;
        }
    return half;
}

std::vector<Image> mipmaps(Image image)
{
    std::vector<Image> all;
    all.push_back(std::move(image));
    while (all.back().width > 1 || all.back().height > 1) all.push_back(halve(all.back()));
    return all;
}
