#include "tests/world/bridge.h"

TEST_F(AtTheHelm, DrawsLittleAndOnlyWhatChanges)
{
    for (HudLayout layout : {HudLayout::full, HudLayout::clear}) {
        hud.set_layout(layout);
        sail(1);
        EXPECT_LE(ui.triangles(), 25000);
        EXPECT_LE(ui.draws(), 10);
        sim.paused.set(Pause::menu);
        sail(1);
        const int before = ui.drawings;
        for (int i = 0; i < 300; ++i) frame();
        EXPECT_EQ(ui.drawings, before) << "nothing blinks, so nothing is drawn again";
        sim.paused.set(Pause::menu, false);
    }
}
