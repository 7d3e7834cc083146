#include "scenes/instruments/hud_plan.h"
#include <gtest/gtest.h>

using View = HudState::View;

// The sizes that the widgets were drawn for.
TEST(HudPlan, SizesOfTheControls)
{
    struct Case {
        dvec2 view;
        Sides inset;
        dvec2 telegraph, helm, strip, toolbar;
    };
    const Case cases[] = {
        {{1280, 720}, {}, {254, 480.24}, {391.92, 193.2}, {302.64, 104.88}, {728, 51.52}},
        {{900, 420}, {14, 0, 14, 6}, {134, 253}, {284, 140}, {216, 76}, {650, 46}},
        {{1000, 360}, {0, 0, 0, 6}, {111, 210}, {284, 140}, {216, 76}, {650, 46}},
    };
    for (const Case& c : cases) {
        const HudPlan p = plan({.view = c.view, .inset = c.inset, .phone = hud_for_phone(false, c.view)});
        for (auto [panel, size] : {std::pair{HudPanel::telegraph, c.telegraph}, {HudPanel::helm, c.helm},
                 {HudPanel::strip, c.strip}, {HudPanel::toolbar, c.toolbar}}) {
            EXPECT_NEAR(p[panel].home.w, size.x, 0.01) << c.view.y << " " << int(panel);
            EXPECT_NEAR(p[panel].home.h, size.y, 0.01) << c.view.y << " " << int(panel);
        }
    }
}

TEST(HudPlan, ControlsMakeRoomForAnOpenView)
{
    struct Case {
        HudLayout layout;
        View open;
        double telegraph, helm;
        bool strip;
    };
    for (auto [layout, open, telegraph, helm, strip] : {
             Case{HudLayout::full, View::none, 1, 1, true},
             {HudLayout::full, View::radar, 0.78, 1, false},
             {HudLayout::full, View::chart, 0.72, 0.72, false},
             {HudLayout::compact, View::none, 0.72, 0.72, false},
             {HudLayout::compact, View::radar, 0.72, 0.72, false},
         }) {
        const HudPlan p = plan({.layout = layout, .open = open});
        EXPECT_EQ(p[HudPanel::telegraph].scale, telegraph);
        EXPECT_EQ(p[HudPanel::helm].scale, helm);
        EXPECT_EQ(p[HudPanel::strip].shown, strip);
    }
}
