#include "scenes/kit/shell_ui.h"
#include "scenes/shell/screens/cards.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/shell/shell_data.h"

using namespace ShellUI;

// The encounters and free sailing; or the missions, with a filter, and the emergencies below them.
std::unique_ptr<Control> scenarios(Desk& desk, const Where&)
{
    ShellSession& session = desk.session;
    const bool missions = session.missions;
    auto screen = root();
    if (missions) shade(*screen, {0, 0}, {0.8, 1}, hex(0x102D3F), hex(0x050E1B));
    auto& column = fill(*screen);
    auto& head = column.add(header(
        missions ? "MISSIONS" : "SELECT SCENARIO", [&desk] { desk.navigator.back(); },
        label("★ 60    ★★ 75    ★★★ 90      ·      Best scores on this device", 9.5, DIM)));
    if (!missions)
        head.add(button(
                     "ASSESSMENT", [&desk] { desk.navigator.go({.screen = Screen::assess}); }, Kind::primary,
                     112, 34, 11))
            .name
            = "assessment";

    std::vector<std::pair<std::string, std::string>> groups;
    for (auto& g : ShellData::AREA_GROUPS) groups.emplace_back(g.id, g.label);
    groups.emplace_back("drill", "EMERGENCY");
    Row* filter_row = missions ? &column.add(hbox(0)) : nullptr;

    auto& list = column.add(scroll());
    list.name = "exercise_scroll";
    auto& content = list.add(vbox(10));
    const int columns = missions ? 3 : 4;
    const dvec2 gap{px(10), px(10)};
    auto& grid = content.make<Grid>(columns, gap);
    Label* heading = nullptr;
    Grid* emergencies = nullptr;
    std::vector<std::pair<ShellScenCard*, Grid*>> cards;

    auto best = desk.scores.all();
    for (int i = 0; i < int(Scenarios::list().size()); ++i) {
        const ScenarioRecord& sc = Scenarios::list()[size_t(i)];
        if ((sc.kind == ScenarioKind::mission) != missions) continue;
        if (sc.emergency_group && !emergencies) {
            heading = &content.add(label("EMERGENCIES", 11, hex(0xFFB185), 2.1));
            emergencies = &content.make<Grid>(columns, gap);
        }
        Grid& into = sc.emergency_group ? *emergencies : grid;
        auto mark = best.find(sc.id);
        auto open = [&desk, &list, i, missions] {
            desk.session.list_scroll = list.offset;
            desk.navigator.go({.screen = Screen::briefing,
                .exercise = i,
                .mode = missions ? Mode::mission : Mode::scenario});
        };
        auto& card = into.make<ShellScenCard>(
            desk, sc, i + 1, mark == best.end() ? std::nullopt : std::optional(mark->second), open);
        card.name = "scen_" + std::to_string(i);
        card.share_x = 1;
        cards.emplace_back(&card, &into);
    }

    auto show_group = [=, &grid](const std::string& key) {
        bool any_main = false, any_emergency = false;
        for (auto [card, into] : cards) {
            card->visible = key == "all" || ShellData::area_group(card->sc) == key
                || (key == "drill" && card->sc.emergency_group);
            if (card->visible) (into == &grid ? any_main : any_emergency) = true;
        }
        grid.visible = any_main;
        if (emergencies) emergencies->visible = heading->visible = any_emergency;
    };
    if (missions) {
        auto choose = [show_group, &session, &list](const std::string& key) {
            session.area = key;
            show_group(key);
            list.offset = 0;
        };
        filter_row->add(segmented<std::string>(groups, session.area, choose, 0, 30));
        show_group(session.area);
    }
    list.offset = std::exchange(session.return_scroll, 0);
    return screen;
}
