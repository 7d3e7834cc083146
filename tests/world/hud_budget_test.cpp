#include "tests/world/bridge.h"

TEST_F(AtTheHelm, DrawsLittleAndOnlyWhatChanges)
{
    for (int i = 0; i < 7; ++i) sim.watch.bearings.add(60 * i, "MV2", 123.5, 12.34);
    for (HudLayout layout : {HudLayout::full, HudLayout::clear, HudLayout::compact}) {
        hud.set_layout(layout);
        if (layout == HudLayout::clear) world.view.go(Outlook::From::wing);
        if (layout == HudLayout::compact) world.view.raise_glasses(true);
        sail(1);
        EXPECT_LE(ui.triangles(), 22500);
        EXPECT_LE(ui.draws(), 10);
        sim.paused.set(Pause::menu);
        sail(1);
        const int before = ui.drawings;
        for (int i = 0; i < 300; ++i) frame();
        EXPECT_EQ(ui.drawings, before) << "nothing blinks, so nothing is drawn again";
        sim.paused.set(Pause::menu, false);
    }
}
