// All that the mesh kit builds: fine in front, behind it the same for a model seen from afar.
#include "engine/mesh/inst.h"
#include "engine/mesh/outlines.h"
#include "engine/scene/scene.h"
#include "pages.h"

static void solids(Batch& b)
{
    b.auto_bevel = 0.08;
    b.col = hex(0xe0e3e0), b.box({-10, 1, 0}, {2.4, 2, 2});
    b.col = hex(0xed5c12), b.cyl({-7, 0, 0}, {-7, 2.6, 0}, 0.9, 0.5, 16);
    b.col = hex(0x667073), b.bcyl({-4.3, 0, 0}, {-4.3, 1.6, 0}, 0.9, 0.9, 20, 0.15);
    b.col = hex(0x4c80cc), b.ball({-1.6, 1, 0}, 1, 20, 10);
    b.col = hex(0xd9ad1f), b.torus({1.2, 1.1, 0}, {0.3, 0.2, 1}, 0.85, 0.25, 28, 10);

    const glm::dvec2 roofed[] = {{-1, 0}, {1, 0}, {1, 1.4}, {0, 2.2}, {-1, 1.4}};
    const Color sides[] = {BLACK, hex(0x38566a), hex(0x9e1a14), hex(0x9e1a14), hex(0x38566a)};
    b.prism(roofed, 3, 5.4, 0.08, sides);

    b.col = hex(0xc8c9c5);
    const Ring house[] = {rrect(7.6, 0, 0, 1.4, 1, 0.5), rrect(7.6, 1.6, 0, 1.2, 0.9, 0.5, 0.1)};
    b.loft(house, true, true);

    b.col = hex(0xcccfcc);
    for (int i = 0; i < 6; ++i) b.bar({9.8 + i * 0.4, 0, 0}, {9.8 + i * 0.4, 1.1, 0});
    for (double y : {0.55, 1.1}) b.bar({9.8, y, 0}, {11.8, y, 0});
}

void page_solids(Gallery& gallery)
{
    Scene scene;
    Batch fine, far, ground;
    solids(fine);
    far.coarse = true, far.xf.position = {0, 0, -4};
    solids(far);
    ground.col = hex(0x6e3026), ground.box({0, -0.1, 0}, {200, 0.2, 200});
    for (const Batch* b : {&fine, &far, &ground}) scene.root.add("Solids", mesh(b->data()));

    Inst boxes;
    for (int i = 0; i < 24; ++i)
        boxes.box({-11 + i, 0.2 + 0.1 * (i % 4), -7}, {0.7, 0.4 + 0.2 * (i % 4), 0.7},
            hex(0x295c3d).lit(i / 30.0), yaw(i * 6));
    Node& row = scene.root.add("Boxes", unit_box());
    row.instances = boxes.instances();

    Camera camera;
    camera.pose.position = {0.5, 6, 12.5};
    camera.pose.basis = look(camera.pose.position, {0.5, 0.2, -1.6});
    gallery.show({.name = "solids", .scene = &scene, .camera = camera});
}
