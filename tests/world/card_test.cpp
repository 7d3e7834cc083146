#include "engine/render/gl.h"
#include "scenes/world/shelf.h"
#include "scenes/world/world.h"
#include "tests/engine/unseen.h"
#include <gtest/gtest.h>

namespace {

struct Picture : Application {
    World& world;
    bool sails = true;

    explicit Picture(World& w)
        : world(w)
    {
    }
    void update(double dt) override
    {
        if (sails) world.update(dt);
    }
    Scene* scene() override { return &world.scene; }
};

}

// Where a processor draws, programs leave out what isn't there. One sees no difference.
TEST(World, LooksTheSameWithACardAndWithout)
{
    std::string error;
    auto engine = Engine::start({.window = {.size = {480, 270}, .headless = true}, .phone = true}, error);
    ASSERT_TRUE(engine) << error;
    engine->frame.fixed_dt = 1e-4;
    Shelf shelf(engine->folders.data);
    Shell shell;
    World world(*engine, shelf, shell, {ShipType::bulk, Condition::loaded});
    Picture picture(world);
    auto pixels = [&] {
        engine->run_frame(picture);
        gl::BindFramebuffer(GL_FRAMEBUFFER, engine->view.picture);
        return gl::read_pixels(engine->view.size);
    };
    int in_port = 0;
    while (Scenarios::at(in_port).port.empty()) ++in_port;

    const struct {
        int exercise;
        TimeOfDay tod;
        Outlook::From from;
    } cases[] = {
        {0, TimeOfDay::day, Outlook::From::bridge},
        {in_port, TimeOfDay::night, Outlook::From::wing},
    };
    for (const auto& c : cases) {
        const ScenarioRecord& exercise = Scenarios::at(c.exercise);
        const auto port = exercise.port.empty() ? nullptr : load_port(engine->folders, exercise.port).port;
        ASSERT_EQ(world.load(exercise, {.tod = c.tod, .port = port}), "");
        world.set_quality({.preset = Preset::low, .scale = 1});  // a card sharpens what it enlarges
        Outlook o;
        o.from = c.from;
        world.look(o);
        picture.sails = true;
        for (int i = 0; i < 3; ++i) pixels();
        picture.sails = false;
        const auto processor = pixels();
        const WithCard with;
        const auto card = pixels();
        double off = 0;
        int other = 0;  // pixels that anyone could tell apart
        for (size_t i = 0; i < card.size(); ++i) {
            const int by = std::abs(int(card[i]) - int(processor[i]));
            off += by, other += by > 16;
        }
        EXPECT_LT(off / double(card.size()), 0.3) << exercise.title << ", " << int(c.from);
        EXPECT_LT(other, int(card.size() / 1000)) << exercise.title << ", " << int(c.from);
    }
}
