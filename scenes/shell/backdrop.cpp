#include "scenes/shell/backdrop.h"
#include "base/image.h"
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

// Shrunk on the graphics processor first: reading a whole window back would take as long as a frame.
void Backdrop::take(const View& view)
{
    wanted = false;
    constexpr int MOST = 260;  // pixels across: the blur takes no more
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
    still = std::make_shared<Texture>(std::move(image));
    still->color = still->mipmaps = still->repeat = false;
}

void Backdrop::draw(Canvas& c)
{
    const Rect all{0, 0, size().x, size().y};
    c.rect(all, {0, 0}, hex(0x12303F), size(), NAVY_DEEP);
    if (still) c.blurred(still, all, 1.4);
    c.rect(all, NAVY_DEEP.at(float(dim)));
}
