#include "scenes/world/weather_fx.h"
#include "tests/world/bridge.h"

// A heavy shower on a ship with three wiped panes; the blades go out and home for a minute.
TEST(WindowGlass, ShowerWetsAndBladesDry)
{
    Node ship{"Ship"};
    const WindowFront front{.sill = {0, 1.15, 0},
        .head = {0, 2.75, -0.42},
        .normal = {0, 0.25, 0.97},
        .width = 23,
        .pane = 1.75,
        .wiped = {{-4.26, -2.74}, {-0.76, 0.76}, {2.74, 4.26}},
        .clear_view = {-1.75, 1.75}};
    std::vector<Node*> blades;
    for (glm::dvec2 pane : front.wiped) {
        blades.push_back(&ship.add("Wiper"));
        blades.back()->pose.position.x = pane.x;
    }
    WindowGlass glass(ship, front, blades);
    Node& water = *ship.find("GlassRain");
    auto rain = [&](double seconds, double rate) {
        for (double t = 0; t < seconds; t += 0.1) glass.update(0.1, {.rain = rate, .time = t});
    };
    rain(1, 0);
    EXPECT_FALSE(water.visible);
    rain(4, 0.9);
    EXPECT_TRUE(water.visible);
    EXPECT_NEAR(glass.water, 0.57, 0.03);

    glass.wipers.set_mode(Wipers::Mode::on);
    rain(60.6, 0.9);  // the blades are on their way out
    const double blade = glass.wipers.blade();
    ASSERT_GT(blade, 0.2);
    const auto mask = glass.wipers.mask();
    auto wet_at = [&](double x) { return mask[size_t((x / front.width + 0.5) * Wipers::TEX_W)]; };
    EXPECT_NEAR(blades[1]->pose.position.x, -0.76 + 1.49 * blade, 1e-9);
    EXPECT_LT(wet_at(-0.76 + 1.52 * blade - 0.1), 5);
    EXPECT_EQ(wet_at(1.75), 255);  // no blade reaches there

    glass.spray_hit(0.8), glass.spray_hit(0.3);
    EXPECT_DOUBLE_EQ(glass.splash, 0.8);
    glass.update(0.1, {.rain = 0.9, .seen = false});
    EXPECT_FALSE(water.visible);
}

// In clear weather, too, for then the sea reaches the windows.
TEST_F(AtTheHelm, WipersCanBeStartedInAGale)
{
    for (auto [force, offered] : {std::pair{7, false}, {8, true}}) {
        ASSERT_EQ(sim.load(Scenarios::at(0), {.bf = force}), "");
        frame();
        EXPECT_EQ(hud.weather_keys.wipers.visible, offered) << "force " << force;
    }

    // Still at work in the next exercise, they can be stopped there.
    hud.weather_keys.wipers.tapped();
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    for (bool works : {true, true, false}) {
        frame();
        EXPECT_EQ(hud.weather_keys.wipers.visible, works);
        hud.weather_keys.wipers.tapped();
    }
}

// They repeat every 14 nm. From the bridge none is seen to vanish, or to stand there at once.
TEST(FogBanks, BeginAnewUnseen)
{
    Weather w;
    w.setup(WeatherKind::fog, {}, 45, 17, 1);
    std::vector<FogBank> before = fog_banks(w, {}, 1e-5);
    size_t anew = 0;
    for (double sailed = 0; sailed < Weather::BANK_TILE; sailed += 0.02) {
        const std::vector<FogBank> now = fog_banks(w, {0, sailed}, 1e-5);
        for (size_t i = 0; i < now.size(); ++i) {
            if (distance(now[i].place, before[i].place) < SimMath::NM) continue;
            ++anew;
            for (const FogBank& b : {before[i], now[i]}) EXPECT_LT(2 * b.radius * b.density, 0.02);
        }
        before = now;
    }
    EXPECT_EQ(anew, w.banks.size());
}

TEST(WeatherSounds, AreTheSameForTheSameSeedAndRainHasNoSeam)
{
    const Stream near = thunder_sound(true, 7), far = thunder_sound(false, 13), rain = rain_sound(3);
    EXPECT_EQ(near.samples, thunder_sound(true, 7).samples);
    EXPECT_EQ(far.samples, thunder_sound(false, 13).samples);
    EXPECT_EQ(rain.samples, rain_sound(3).samples);
    EXPECT_NE(near.samples, far.samples);
    EXPECT_NEAR(near.seconds(), 4.2, 0.001);

    // The hiss steps by so much from sample to sample; where the loop closes it steps no further, and is as
    // loud.
    auto loud = [&](size_t from, size_t to) {
        double sum = 0;
        for (size_t i = from; i < to; ++i) sum += double(rain.samples[i]) * rain.samples[i];
        return std::sqrt(sum / double(to - from));
    };
    const size_t n = rain.samples.size();
    int widest = 0;
    for (size_t i = 1; i < n; ++i) widest = std::max(widest, std::abs(rain.samples[i] - rain.samples[i - 1]));
    EXPECT_LE(std::abs(rain.samples[0] - rain.samples[n - 1]), widest);
    EXPECT_NEAR(loud(0, 500) / loud(n - 500, n), 1, 0.5);
}
