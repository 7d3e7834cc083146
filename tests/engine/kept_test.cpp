#include "base/random.h"
#include "engine/platform/window.h"
#include "engine/render/gl.h"
#include "engine/ui/ui.h"
#include "tests/engine/unseen.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr glm::ivec2 SIZE(320, 200);

struct Pane : Control {
    Color color;

    void draw(Canvas& c) override
    {
        c.box({0, 0, size().x, size().y},
            {.face = color,
                .border = WHITE,
                .width = 1.5,
                .radius = 7,
                .shadow = {0, 0, 0, 0.4f},
                .spread = 6});
        c.line({3, 3}, size() - 3., BLACK, 1.3);
    }
};

std::vector<uint8_t> picture(Ui& ui)
{
    const gl::Texture target = gl::texture(SIZE, GL_RGBA8);
    const gl::Framebuffer into = gl::framebuffer(target);
    const Color ground{0.2f, 0.5f, 0.7f};
    gl::ClearBufferfv(GL_COLOR, 0, &ground.r);
    ui.draw();
    return gl::read_pixels(SIZE);
}

}

// Panels come, go, move, change and lie on each other: what is kept of them looks as if all were drawn anew.
TEST(KeptPicture, ShowsWhatAllDrawingsMake)
{
    std::string error;
    auto window = Window::open({.size = SIZE, .headless = true}, error);
    ASSERT_TRUE(window) << error;
    Ui ui;
    ui.resize(SIZE, 1);
    Random random(7);
    std::vector<Pane*> panes;
    auto place = [&](Pane& p) {
        const double x = random.real(-20, 280), y = random.real(-20, 170);
        p.place({x, y, random.real(10, 90), random.real(10, 70)});
    };
    auto dye = [&](Pane& p) {
        p.color = {float(random.real(0, 1)), float(random.real(0, 1)), float(random.real(0, 1)),
            float(random.real(0.3, 1))};
        p.redraw();
    };
    for (int step = 0; step < 60; ++step) {
        if (panes.size() < 8 || step % 7 == 0) {
            Pane& p = ui.layer(step % 2).make<Pane>();
            panes.push_back(&p), place(p), dye(p);
        }
        Pane& one = *panes[size_t(random.range(0, int(panes.size()) - 1))];
        switch (step % 6) {
        case 0:
            place(one);
            break;
        case 1:
            dye(one);
            break;
        case 2:
            one.visible = !one.visible;
            break;
        case 3:
            one.to_front();
            break;
        case 4:
            one.opacity = random.real(0.2, 1);
            break;
        default:
            if (panes.size() > 8) std::erase(panes, &one), one.parent()->take(one);
        }
        ui.tick(0.1), ui.layout(), ui.compose();
        const auto held = picture(ui);
        const WithCard card;
        const auto drawn = picture(ui);
        int worst = 0;
        for (size_t i = 0; i < drawn.size(); ++i)
            worst = std::max(worst, std::abs(int(held[i]) - int(drawn[i])));
        ASSERT_LE(worst, 4) << "step " << step;  // colours are rounded once more on the way
    }
}
