#include "scenes/shell/backdrop.h"
#include "base/image.h"
#include "engine/render/gl.h"
#include "engine/scene/material.h"
#include "scenes/kit/palette.h"

using namespace ShellUI;

Backdrop::Backdrop()
{
    cover();
    hand = Hand::ignore;
    visible = false;
}

void Backdrop::forget()
{
    still = nullptr;
}

// Each pixel the mean of those around it, along rows or columns.
static void smear(Image& image, int step, int lines, int length, int next)
{
    constexpr int REACH = 3;
    std::vector<uint8_t> line(size_t(length) * 4);
    for (int l = 0; l < lines; ++l) {
        uint8_t* at = image.bytes.data() + l * next * 4;
        for (int i = 0; i < length; ++i)
            for (int k = 0; k < 4; ++k) {
                int sum = 0;
                for (int d = -REACH; d <= REACH; ++d)
                    sum += at[std::clamp(i + d, 0, length - 1) * step * 4 + k];
                line[size_t(i * 4 + k)] = uint8_t(sum / (2 * REACH + 1));
            }
        for (int i = 0; i < length; ++i) std::copy_n(&line[size_t(i * 4)], 4, at + i * step * 4);
    }
}

// Shrunk on the graphics processor first: reading a whole window back would take as long as a frame.
void Backdrop::take(const View& view)
{
    wanted = false;
    constexpr int MOST = 260;  // pixels across: no more can be seen through the blur
    Image image;
    image.width = std::max(view.size.x / 4, 1), image.height = std::max(view.size.y / 4, 1);
    const gl::Texture small = gl::texture({image.width, image.height}, GL_RGBA8);
    const gl::Framebuffer target = gl::framebuffer(small);
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, view.picture);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    gl::BlitFramebuffer(
        0, 0, view.size.x, view.size.y, 0, 0, image.width, image.height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    gl::BindFramebuffer(GL_FRAMEBUFFER, target);
    image.bytes = gl::read_pixels({image.width, image.height});
    for (size_t a = 3; a < image.bytes.size(); a += 4) image.bytes[a] = 255;
    while (image.width > MOST) image = halve(image);
    for (int i = 0; i < 2; ++i) {
        smear(image, 1, image.height, image.width, image.width);
        smear(image, image.width, image.width, image.height, 1);
    }
    still = std::make_shared<Texture>(std::move(image));
    still->color = still->mipmaps = still->repeat = false;
}

void Backdrop::draw(Canvas& c)
{
    const Rect all{0, 0, size().x, size().y};
    c.rect(all, {0, 0}, hex(0x12303F), size(), NAVY_DEEP);
    if (still) c.image(still, all);
    c.rect(all, NAVY_DEEP.at(float(dim)));
}
