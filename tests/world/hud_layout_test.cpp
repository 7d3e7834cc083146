#include "tests/world/bridge.h"

using View = HudState::View;

namespace {

struct Window {
    const char* name;
    glm::ivec2 pixels;
    double unit;
};

constexpr Window WINDOWS[] = {
    {"a phone", {2400, 1080}, 1080 / 420.},
    {"the smallest phone", {900, 420}, 1},
    {"720 lines", {1280, 720}, 1},
    {"1080 lines", {1920, 1080}, 1},
    {"1440 lines", {2560, 1440}, 1440 / 1080.},
    {"a small window", {1000, 600}, 1},
};

// Which panels lie on each other, handles included.
std::string overlaps(const Hud& hud)
{
    std::vector<std::pair<std::string, Rect>> all;
    static constexpr const char* names[]
        = {"toolbar", "conning", "telegraph", "helm", "strip", "signals", "radar", "radar keys", "chart keys",
            "sidebar", "readouts", "close quarters", "emergency", "left column", "right column", "toast"};
    for (int i = 0; i < HUD_PANELS; ++i) {
        const HudPlace& p = hud.places.places[i];
        if (p.shown && !hud.autohide.is_hidden(HudPanel(i))) all.emplace_back(names[i], p.drawn());
    }
    for (const Rect& r : hud.autohide.handles()) all.emplace_back("a handle", r);
    std::string wrong;
    for (size_t i = 0; i < all.size(); ++i)
        for (size_t j = i + 1; j < all.size(); ++j) {
            const Rect both = all[i].second.within(all[j].second);
            if (both.w > 0.5 && both.h > 0.5)
                wrong += fmt::format(
                    "{} on {} by {:.0f} x {:.0f}\n", all[i].first, all[j].first, both.w, both.h);
        }
    return wrong;
}

}

// With all that other modules put there: boards on both sides, calls and weather among the signals' keys.
TEST_F(AtTheHelm, ThereIsRoomForTheOthers)
{
    using Line = SignalsPanel::Line;
    hud.signals.add("SIGNALS", 70, Line::signals);
    hud.signals.add("VHF", 60, Line::calls), hud.signals.add("CALL\nMASTER", 70, Line::calls);
    for (const char* key : {"RAIN", "FOG", "WIPERS", "CLEAR"}) hud.signals.add(key, 50, Line::weather);
    for (const Window& w : WINDOWS) {
        window(w.pixels, w.unit);
        for (HudLayout layout : {HudLayout::full, HudLayout::compact, HudLayout::clear})
            for (View view : {View::none, View::radar, View::chart}) {
                hud.set_layout(layout), hud.open(view);
                hud.state.need(HudPanel::left_column) = {200, 120};
                hud.state.need(HudPanel::right_column) = {180, 260};
                hud.state.need(HudPanel::radar_keys) = {278, 174};
                hud.state.need(HudPanel::chart_keys) = {414, 40};
                sail(0.5);
                const std::string where
                    = fmt::format("{}, {}, view {}", w.name, HUD_LAYOUT(layout), int(view));
                const std::string wrong = overlaps(hud) + unreadable(ui.layer(0), w.unit);
                if (!wrong.empty()) ADD_FAILURE() << where << ": " << wrong;
            }
    }
}

TEST_F(AtTheHelm, NoPanelCoversAnotherAndAllCanBeRead)
{
    for (const Window& w : WINDOWS) {
        window(w.pixels, w.unit);
        for (HudLayout layout : {HudLayout::full, HudLayout::compact, HudLayout::clear})
            for (View view : {View::none, View::radar, View::chart})
                for (bool data : {false, true}) {
                    hud.set_layout(layout), hud.open(view);
                    hud.data_on = data;
                    sail(0.5);
                    const std::string where = fmt::format(
                        "{}, {}, view {}, data {}", w.name, HUD_LAYOUT(layout), int(view), data);
                    const std::string wrong = overlaps(hud) + unreadable(ui.layer(0), w.unit);
                    if (!wrong.empty()) ADD_FAILURE() << where << ": " << wrong;
                }
    }
}
