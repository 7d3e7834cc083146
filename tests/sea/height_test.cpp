#include "tests/sea/sea_picture.h"
#include <gtest/gtest.h>

// The water that is drawn is the water that moves the ships: far from the origin and after hours too.
TEST(Sea, DrawnHeight)
{
    SeaPicture picture;
    WaveField field(28, 200);
    picture.sea->set_waves(field, 0);
    picture.sea->node.material = std::make_shared<Material>();
    picture.sea->node.material->program = std::make_shared<Program>("sea/height");
    picture.sea->node.material->fog = false;
    glm::dvec3 eye{26000, 300, -20400};
    double time = 12000, fov = 40, worst = 0;
    auto& pixels = picture.from_above(time, eye, fov);
    int side = picture.view.size.x;
    for (int y = 0; y < side; y += 5)
        for (int x = 0; x < side; x += 5) {
            auto p = pixels[size_t(y * side + x)];  // height, place from the eye
            worst = std::max(worst, std::abs(field.height(eye.x + p.g, eye.z + p.b, time) - p.r));
        }
    EXPECT_LT(worst, 0.02);
}
