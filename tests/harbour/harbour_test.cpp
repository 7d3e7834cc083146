#include "base/folders.h"
#include "scenes/harbour/harbour.h"
#include "scenes/harbour/port_looks.h"
#include "sim/port/ports.h"
#include <gtest/gtest.h>

static size_t triangles(const Node& n)
{
    size_t sum = n.mesh ? n.mesh->triangles * (n.instances ? n.instances->list.size() : 1) : 0;
    for (auto& child : n.children()) sum += triangles(*child);
    return sum;
}

// Every port stands, within its budget, the same each time; her marks flash and ride the waves.
TEST(Harbour, EveryPortStands)
{
    Folders folders = system_folders();
    HarbourLooks looks(folders.data);
    for (const PortEntry& entry : PORTS) {
        const std::string id(entry.id);
        auto port = load_port(folders, id).port;
        ASSERT_TRUE(port) << id;
        EXPECT_EQ(port_looks(id).port, id);
        Node scene, elsewhere;
        Harbour harbour(looks, port), again(looks, port);
        EXPECT_EQ(harbour.marks.size(), port->data.buoys.size() + port->data.lights.size()) << id;

        harbour.show(scene), again.show(elsewhere);
        for (auto& n : scene.children()[0]->children()) {
            Node* twin = elsewhere.children()[0]->find(n->name);
            ASSERT_TRUE(twin) << id << " " << n->name;
        }
        auto built = [](const Node& at) { return triangles(*at.children()[0]); };
        EXPECT_EQ(built(scene), built(elsewhere)) << id;
        EXPECT_GT(built(scene), 50'000u) << id;
        EXPECT_LT(built(scene), 600'000u) << id;

        const bool great = id == "manila" || id == "singapore";
        EXPECT_EQ(harbour.skyline.strip != nullptr, great) << id;
        if (great) {  // 74 and 207 m high, in its middle
            const uint8_t* hotel = harbour.skyline.strip->image.at(512, 0);
            EXPECT_NEAR(hotel[0] * 320 / 255.0, id == "manila" ? 76 : 200, 8) << id;
            EXPECT_EQ(hotel[3], 255) << id;
        }

        WaveField waves(25, 200);
        Camera camera;
        const PortMark& buoy = harbour.marks.front();
        camera.pose.position = {buoy.place.x + 800, 20, -buoy.place.y};
        bool dark = false, lit = false;
        for (double t = 0; t < 20; t += 0.1) {
            harbour.update(t, camera, &waves, TimeOfDay::night, 0);
            (buoy.node->lamps.empty() ? dark : lit) = true;
        }
        EXPECT_TRUE(lit && (dark || buoy.character.flashes.empty())) << id << " " << buoy.name;
        EXPECT_NE(buoy.node->pose.position.y, 0) << id;
        harbour.update(0, camera, &waves, TimeOfDay::day, 0);
        EXPECT_TRUE(buoy.node->lamps.empty()) << id;

        harbour.hide(elsewhere);
        EXPECT_EQ(scene.children().size(), 1u) << "shown elsewhere: stays";
        harbour.hide(scene);
        EXPECT_TRUE(scene.children().empty());
    }
}

// An anchorage off an empty shore: no piers, channel, town, marks or land.
TEST(Harbour, NothingBuiltThere)
{
    PortData data;
    DepthGrid water{.nx = 2, .ny = 2, .cell = 1000, .dm = {200, 200, 200, 200}};
    auto bare = std::make_shared<PortWorld>("bare", data, water, std::nullopt);
    HarbourLooks looks(system_folders().data);
    Node scene;
    Harbour harbour(looks, bare);
    harbour.show(scene);
    harbour.update(10, {}, nullptr, TimeOfDay::night, 1);
    EXPECT_EQ(triangles(scene), 0u);
    EXPECT_TRUE(harbour.quays().empty());
    EXPECT_EQ(harbour.murky(), 0);
}
