#include "base/folders.h"
#include "engine/engine.h"
#include "engine/render/collector.h"
#include "engine/render/shadows.h"
#include "scenes/harbour/harbour.h"
#include "sim/port/ports.h"
#include <gtest/gtest.h>

using namespace SimMath;

namespace {

struct Cost {
    size_t triangles = 0, draws = 1;  // one for all lamps
};

// Of the picture and of the sun's shadows, without drawing them.
Cost cost(Collector& collector, Shadows& shadows, Scene& scene, const View& view)
{
    shadows.place(view, scene.environment.sun, {});
    std::array<Frustum, Collector::PASSES> seen{frustum(view.camera, double(view.size.x) / view.size.y)};
    std::ranges::copy(shadows.seen, seen.begin() + Collector::CASCADE);
    size_t passes = size_t(Collector::CASCADE + shadows.cascades);
    collector.begin(view.camera.pose.position, std::span(seen).first(passes));
    collector.add(scene.root);
    collector.finish();
    Cost c;
    auto count = [&](std::span<const DrawCall> calls) {
        c.draws += calls.size();
        for (const DrawCall& d : calls) c.triangles += d.triangles();
    };
    for (size_t pass = 0; pass < passes; ++pass) count(collector.opaque(int(pass)));
    count(collector.blended());
    return c;
}

}

// From the bridge off every berth and from above it, all round, by day with the sun's shadows and by night:
// what a harbour costs to draw.
TEST(Harbour, StaysWithinItsBudget)
{
    struct Preset {
        const char* name;
        Harbour::Reach reach;
        int cascades;
        double shadows;  // m
        size_t triangles, draws;
    };
    const Preset presets[] = {
        {"LOW", {7000, 3500, 2600, false}, 2, 250, 120'000, 80},
        {"MEDIUM", {11000, 6500, 4200}, 2, 400, 250'000, 100},
        {"HIGH", {16000, 9000, 5500}, 4, 600, 400'000, 150},
    };
    std::string error;
    auto engine = Engine::start({.window = {.size = {64, 64}, .headless = true}}, error);
    ASSERT_TRUE(engine) << error;
    HarbourLooks looks(engine->folders.data);
    Collector collector;
    Shadows shadows;

    for (const PortEntry& entry : PORTS) {
        const std::string id(entry.id);
        auto port = load_port(engine->folders, id).port;
        ASSERT_TRUE(port) << id;
        Scene scene;
        Harbour harbour(looks, port);
        harbour.show(scene.root);
        const Node& forest = *scene.root.children()[0]->find("Forest");
        for (const Preset& p : presets) {
            View view;
            view.quality.shadow_atlas = 64;
            view.quality.cascades = p.cascades, view.quality.shadow_distance = p.shadows;
            harbour.reach(p.reach);
            Cost most{0, 0};
            auto look = [&](dvec2 from, double height, double hdg, double down, TimeOfDay tod) {
                view.camera = {{turn_y(-hdg * DEG) * turn_x(-down * DEG), {from.x, height, -from.y}}};
                scene.environment.sun.shadows = tod == TimeOfDay::day;
                for (size_t grown = ~0ul; std::exchange(grown, forest.children().size()) != grown;)
                    harbour.update(0, view.camera, nullptr, tod, 0);
                const Cost c = cost(collector, shadows, scene, view);
                most = {std::max(most.triangles, c.triangles), std::max(most.draws, c.draws)};
                EXPECT_TRUE(c.triangles <= p.triangles && c.draws <= p.draws)
                    << p.name << ", " << id << ": " << c.triangles << " triangles, " << c.draws
                    << " draws from " << from.x << ", " << from.y << " at " << height << " m toward " << hdg
                    << (tod == TimeOfDay::day ? " by day" : " by night");
            };
            for (const BerthFace& f : port->faces())
                for (double hdg = 0; hdg < 360; hdg += 45) {
                    look(f.centre + f.normal * 20.0, 40, hdg, 5, TimeOfDay::day);
                    look(f.centre + f.normal * 300.0, 40, hdg, 5, TimeOfDay::day);
                    look(f.centre + f.normal * 1500.0, 40, hdg, 5, TimeOfDay::night);
                    look(f.centre - 400.0 * dvec2(std::sin(hdg * DEG), std::cos(hdg * DEG)), 120, hdg, 16,
                        TimeOfDay::day);
                }
            const Polyline& way = port->data.route;  // in from the sea
            for (size_t i = 1; i < way.size(); ++i)
                for (int k = 0; k < 32; ++k)
                    look(mix(way[i - 1], way[i], k / 4 / 8.0), 30, 45 * k, 3,
                        k % 2 ? TimeOfDay::night : TimeOfDay::day);
            EXPECT_GT(most.triangles, 40'000u) << p.name << ", " << id;
            std::printf(
                "%s, %s: at most %zu triangles, %zu draws\n", p.name, id.c_str(), most.triangles, most.draws);
        }
    }
}
