#include "base/folders.h"
#include "scenes/harbour/harbour.h"
#include <gtest/gtest.h>

// Two squares a frame come as one draws near; after an hour elsewhere the same trees stand there, and in
// every other harbour of that port.
TEST(Forest, GrowsTheSameAgain)
{
    const Folders folders = system_folders();
    const HarbourLooks looks(folders.data);
    const auto port = load_port(folders, "subic").port;
    ASSERT_TRUE(port);
    struct There {
        Node scene;
        Harbour harbour;
        Node* forest;

        There(const HarbourLooks& l, std::shared_ptr<const PortWorld> p)
            : harbour(l, std::move(p))
        {
            harbour.show(scene);
            forest = scene.children()[0]->find("Forest");
        }

        std::vector<glm::vec3> trees(dvec2 from)
        {
            Camera camera;
            camera.pose.position = {from.x, 40, -from.y};
            for (int frame = 0; frame < 40; ++frame) {
                const size_t before = forest->children().size();
                harbour.update(frame, camera, nullptr, TimeOfDay::day, 0);
                EXPECT_LE(forest->children().size(), before + 2);
            }
            std::vector<glm::vec3> found;
            for (auto& square : forest->children())
                for (auto& group : square->children())
                    for (const Instance& one : group->instances->list) found.push_back(one.transform[3]);
            return found;
        }
    };
    There here(looks, port), again(looks, port);
    const dvec2 bay{-1300, -7900};
    const auto seen = here.trees(bay);
    EXPECT_GT(seen.size(), 2000u);
    EXPECT_TRUE(here.trees({200'000, 0}).empty()) << "far off they go";
    EXPECT_EQ(here.trees(bay), seen);
    EXPECT_EQ(again.trees(bay), seen);
}
