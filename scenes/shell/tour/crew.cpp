#include "scenes/crew/vhf_panel.h"
#include "scenes/instruments/hud_key.h"
#include "scenes/shell/boards/order_panel.h"
#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"

// The bridge team: the watch is handed over, the Master called, orders given by key, a ship called.

namespace {

Task begin(Tour& t, std::string_view exercise, double seconds)
{
    co_await t.start({.exercise = ShellData::index_of(exercise)});
    t.sail(seconds);
    co_await frames(20);  // until the panels stand
}

Task say(Tour& t, std::string_view words, std::string picture)
{
    t.sim().order(SayOrder{*parse_order(words)});
    co_await t.snap(std::move(picture), 6);
}

}

Task stop_handover(Tour& t)
{
    for (auto [exercise, picture] :
        {std::pair("crossing_giveway", "30_handover"), {"m_berth", "30_handover_master"}}) {
        co_await begin(t, exercise, 0);
        t.app.action(ShellAction::handover);
        co_await frames(20);
        co_await t.snap(picture, 12);
        t.part<Press>("accept").pressed();
    }
}

Task stop_team(Tour& t)
{
    co_await begin(t, "crossing_giveway", 60);
    t.sim().order(CallMaster{});
    co_await t.snap("31_callmaster_subtitle", 6);
    t.app.settings.sub_lang = SubtitleLanguage::taglish;
    t.sail(61);
    co_await t.snap("31b_subtitle_taglish", 6);
    t.app.settings.sub_lang = SubtitleLanguage::english;
}

Task stop_orders(Tour& t)
{
    co_await begin(t, "crossing_giveway", 10);
    t.part<HudKey>("orders").tapped();
    co_await say(t, "starboard ten", "40_orders_helm_day");
    t.part<OrderPanel>("order_panel").turn_to(OrderPanel::Page::engine);
    co_await say(t, "half ahead", "41_orders_engine_day");
    t.part<OrderPanel>("order_panel").turn_to(OrderPanel::Page::more);
    co_await t.snap("41b_orders_more", 6);
    t.part<OrderPanel>("order_panel").turn_to(OrderPanel::Page::helm);

    // With everything else that may stand on the bridge
    co_await begin(t, "e_steering", 20);
    Random random(1);
    t.sim().emergency.arm(
        {.kind = EmergencyKind::steering, .cause = EmergencyCause::control}, t.sim().time() + 0.5, random);
    t.sail(15);
    co_await frames(20);
    t.part<HudKey>("orders").tapped();
    co_await say(t, "port ten", "42_orders_emergency");
    co_await begin(t, "m_berth", 5);
    t.sim().order(TugsOrder{1});
    t.part<HudKey>("orders").tapped();
    co_await say(t, "dead slow ahead", "43_orders_tugs");

    co_await t.start({.exercise = ShellData::index_of("traffic"), .conditions = {.tod = TimeOfDay::night}});
    t.sail(10);
    co_await frames(20);
    t.part<HudKey>("orders").tapped();
    co_await say(t, "steer one one zero", "44_orders_helm_night");
}

Task stop_vhf(Tour& t)
{
    co_await begin(t, "traffic", 60);
    t.app.action(ShellAction::vhf);
    co_await t.snap("32_vhf_station", 6);
    VhfPanel& panel = t.part<VhfPanel>("vhf");
    panel.choose_station(0);
    const auto right = [&](std::string_view marker = "") {
        const Smcp::Options& all = panel.options()[size_t(panel.step())];
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i].ok && (marker.empty() || all[i].marker == marker)) return panel.choose(i);
    };
    right();
    co_await t.snap("32_vhf_ident", 6);
    right();
    co_await t.snap("32_vhf_marker", 6);
    right("QUESTION");
    co_await t.snap("32_vhf_message", 6);
    right("QUESTION"), right();
    co_await t.snap("32_vhf_ready", 6);
    t.part<Press>("send").pressed();
    co_await t.snap("32_vhf_sent", 6);
}
