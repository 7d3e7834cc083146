#include "engine/ui/ui.h"
#include "scenes/instruments/ecdis_view.h"
#include "sim/vessels.h"
#include <gtest/gtest.h>

namespace {

struct Chart : testing::Test {
    Simulation sim{Vessels::own_ship(ShipType::bulk, Condition::loaded)};
    Ui ui;
    EcdisView& view = ui.layer(0).make<EcdisView>(sim);
    Readings own = sim.readings();

    Chart()
    {
        view.cover();
        view.room = {{980, 58, 300, 662}, 0, 190, 600};
        own.pos = {2, 3}, own.vel = {6, 8}, own.sog = 10, own.hdg = 70;
        ui.resize({1280, 720}, 1);
        later(0);
    }
    void later(double seconds)
    {
        own.time += seconds;
        view.show(own, 1);
        ui.layout(), ui.compose();
    }
    void tap(dvec2 at)
    {
        view.event({.kind = Event::Kind::press, .at = at});
        view.event({.kind = Event::Kind::release, .at = at});
    }
    bool written(std::string_view text) const
    {
        for (const Canvas::Text& t : view.canvas().texts())
            if (t.text.find(text) != std::string::npos) return true;
        return false;
    }
};

}

TEST_F(Chart, ATapFindsItsPlaceOnTheGround)
{
    dvec2 found{0, 0};
    const Connection c = view.waypoint.connect([&](dvec2 nm) { found = nm; });
    view.edit_route = true;
    for (bool north_up : {true, false})
        for (int range = 0; range < 6; ++range) {
            view.north_up = north_up, view.range_idx = range;
            const dvec2 there = own.pos + dvec2(0.3, -0.2) * view.range();
            tap(view.plane().px(there));
            EXPECT_NEAR(glm::distance(found, there), 0, 1e-9);
        }
    found = {0, 0};
    tap({1100, 300});
    EXPECT_EQ(found, dvec2(0, 0)) << "the sidebar is no water";
}

TEST_F(Chart, AheadIsUpInCourseUpAndTheShipStandsAboveTheHelm)
{
    view.north_up = false;
    const ChartPlane p = view.plane();
    const dvec2 ahead = p.way(SimMath::vec_from_course(own.hdg, 1));
    EXPECT_NEAR(ahead.x, 0, 1e-9);
    EXPECT_NEAR(ahead.y, -1, 1e-9);
    view.room.floor = 250;
    EXPECT_NEAR(view.plane().px(own.pos).y, 224, 1e-9);
    view.room.floor = 100;
    EXPECT_NEAR(view.plane().px(own.pos).y, 0.42 * 720, 1e-9) << "no room above: it stays";
}

TEST(ChartTexts, PositionsAreRoundedToAThousandthOfAMinute)
{
    EXPECT_EQ(latitude_text(14.5), "14°30.000'N");
    EXPECT_EQ(latitude_text(-0.5), "00°30.000'S");
    EXPECT_EQ(longitude_text(119.99999), "119°59.999'E");
    EXPECT_EQ(longitude_text(119.999999), "120°00.000'E");
}

TEST(SafetyContour, FencesOffWhatIsTooShallowForHer)
{
    const struct {
        Condition condition;
        double draught, contour;
    } cases[] = {{Condition::loaded, 12, 20}, {Condition::loaded, 20.5, 30}, {Condition::ballast, 7.5, 10},
        {Condition::ballast, 3, 5}};
    for (const auto& c : cases) {
        HullRecord h;
        h.condition = c.condition, h.dF = h.dA = c.draught;
        EXPECT_EQ(EcdisView::safety_contour_for(h), c.contour) << c.draught;
    }
}

TEST_F(Chart, DrawsTenTimesASecondAtMostAndRestsWhenPaused)
{
    EXPECT_TRUE(written("FICTIONAL AREA"));
    EXPECT_TRUE(written("070.0°"));
    const int before = ui.drawings;
    for (int i = 0; i < 100; ++i) later(0);
    EXPECT_EQ(ui.drawings, before);
    later(0.2);
    EXPECT_EQ(ui.drawings, before + 1);
}
