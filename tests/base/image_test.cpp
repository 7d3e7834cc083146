#include "base/image.h"
#include <gtest/gtest.h>

static Image ramp(int channels)
{
    Image image(37, 21, channels);
    for (size_t i = 0; i < image.bytes.size(); ++i) image.bytes[i] = uint8_t(i * 7 + i / 37);
    return image;
}

TEST(Image, PngKeepsEveryPixel)
{
    for (int channels = 1; channels <= 4; ++channels) {
        Image image = ramp(channels);
        EXPECT_EQ(read_png(png(image)), image) << channels;
    }
}

TEST(Image, JpegIsClose)
{
    Image image(64, 48, 3, {200, 120, 40});
    auto back = read_jpeg(jpeg(image));
    ASSERT_TRUE(back && back->width == 64 && back->height == 48);
    for (int c = 0; c < 3; ++c) EXPECT_NEAR(back->at(20, 20)[c], image.at(20, 20)[c], 3);
}

TEST(Image, RefusesBadFiles)
{
    std::string whole = png(ramp(4)), huge = whole, wrong = whole;
    huge.replace(16, 8, "\x00\x01\x00\x00\x00\x01\x00\x00", 8);  // 65536 x 65536 pixels in the header
    wrong[60] ^= 1;
    const std::string photo = jpeg(Image(64, 64, 3));
    const std::string files[]
        = {"", "PNG", whole.substr(0, 40), whole.substr(0, whole.size() / 2), huge, wrong, photo};
    for (auto& file : files) EXPECT_FALSE(read_png(file)) << file.size();
    const std::string tables = photo.substr(0, photo.find("\xFF\xC0")) + "\xFF\xD9";  // and no picture
    for (auto& file : {std::string(), photo.substr(0, 100), tables, whole})
        EXPECT_FALSE(read_jpeg(file)) << file.size();
}

// A leaf's edge must not turn grey in the distance from the black behind its see-through pixels.
TEST(Image, HalvesByWhatIsSeen)
{
    Image leaf(3, 2, 4);
    for (int y : {0, 1}) std::ranges::copy(Image::Pixel{40, 160, 60, 255}, leaf.at(0, y));
    auto all = mipmaps(leaf);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1], Image(1, 1, 4, {40, 160, 60, 128}));
    EXPECT_EQ(halve(Image(2, 2, 1, {9})), Image(1, 1, 1, {9}));
}
