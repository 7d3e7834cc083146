#include "scenes/instruments/displays.h"
#include "scenes/instruments/page.h"
#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// As wide as the figures get, in both directions, and with dead sensors.
std::vector<Readings> extremes()
{
    Readings r;
    r.L = 320, r.B = 58, r.dA = 20.8, r.service_kn = 15.5, r.rpm_full = 78;
    r.hdg = 359.96, r.cog = {200.4}, r.sog = 22.8, r.stw = {-6}, r.rpm = -78, r.rot = -118, r.rudder = -35;
    r.helm = HelmMode::hand, r.rudder_ordered = r.rudder_demand = -35;
    r.depth = {188.8}, r.wind_from = 288, r.wind_kn = 64, r.beaufort = 12, r.wind = {179, 88};
    std::vector<Readings> all{r};
    for (double from : {0., 95., 105., 250., 300.}) r.wind.angle = from, r.hdg -= 29, all.push_back(r);
    r.helm = HelmMode::autopilot, r.course = 359.7;
    r.stw.state = r.depth.state = r.anemometer = Reading::State::dead, r.cog.state = Reading::State::none;
    r.service_kn = 22, r.rpm_full = 104, r.rot = 118, r.rudder = 35;
    all.push_back(r);
    return all;
}

// The letters themselves, without the room that a line keeps for accents
Rect letters(const Canvas::Text& t)
{
    return {t.box.x, t.box.y + 0.26 * t.box.h, t.box.w, 0.48 * t.box.h};
}

}

TEST(Pages, FiguresCanBeReadWhateverTheyShow)
{
    const Arpa arpa;
    const RouteMonitor route;
    const PortChart chart;
    const BridgeDisplays kept;
    for (const InstrumentPage& page : instrument_pages()) {
        if (page.id == Console::radar || page.id == Console::radar2) continue;
        int n = 0;
        for (const Readings& own : extremes())
            for (double sharp : {page.sharp, page.sharp_light}) {
                Canvas c;
                c.begin(page.size, sharp);
                page.draw(c, {own, {}, arpa, route, chart, {}, kept});
                const auto texts = c.texts();
                const std::string where = fmt::format("{}, readings {}, sharp {}", page.name, n / 2, sharp);
                ++n;
                EXPECT_LE(c.indices.size() / 3, 15000u) << where;
                for (size_t i = 0; i < texts.size(); ++i) {
                    const Rect box = letters(texts[i]);
                    EXPECT_GE(texts[i].size * sharp, 7.99) << where << ": " << texts[i].text;
                    EXPECT_NEAR(box.within({0, 0, page.size.x, page.size.y}).w, box.w, 0.01)
                        << where << ": " << texts[i].text;
                    for (size_t j = 0; j < i; ++j) {
                        const Rect both = box.within(letters(texts[j]));
                        EXPECT_LE(std::min(both.w, both.h), 1)
                            << where << ": " << texts[i].text << " on " << texts[j].text;
                    }
                }
            }
    }
}
