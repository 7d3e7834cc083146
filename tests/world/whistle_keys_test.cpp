#include "tests/world/bridge.h"

// He opens the keys, picks a signal, and they are gone; BACK closes them too.
TEST_F(AtTheHelm, SoundsASignalFromItsKey)
{
    auto tap_on = [&](std::string_view name) {
        Control* key = hud.root.find(name);
        ASSERT_TRUE(key && key->shown()) << name;
        tap(1, key->on_screen().centre());
    };
    tap_on("Signals");
    frame();
    EXPECT_TRUE(hud.whistle_keys.visible);
    EXPECT_LT(hud.whistle_keys.on_screen().bottom(), hud.signals.on_screen().y);
    tap_on("Sig_doubt");
    EXPECT_FALSE(hud.whistle_keys.visible);
    sail(9);
    ASSERT_EQ(sim.watch.whistle.signals().size(), 1u);
    EXPECT_EQ(sim.watch.whistle.signals()[0].code, "sssss");

    tap_on("Signals");
    EXPECT_TRUE(hud.back());
    frame();
    EXPECT_FALSE(hud.whistle_keys.visible);
}
