#include "base/phrase.h"
#include "base/text.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/boards/tutorial.h"
#include "scenes/shell/graphics.h"
#include "scenes/shell/menu_world.h"
#include "scenes/shell/screens/cards.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/shell/shell_data.h"
#include "sim/ship/vessels.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

// Encounters passed, of how many; stars earned in missions, of how many missions.
struct Progress {
    int passed = 0, encounters = 0, earned = 0, missions = 0;

    explicit Progress(const Scores::All& best)
    {
        for (const ScenarioRecord& sc : Scenarios::list()) {
            auto mark = best.find(sc.id);
            int score = mark == best.end() ? 0 : mark->second.score;
            if (sc.kind == ScenarioKind::mission) ++missions, earned += stars(score);
            if (sc.kind == ScenarioKind::sea && sc.id != ShellData::FREE_ID)
                ++encounters, passed += score >= 60;
        }
    }
};

// Smaller than a button, in the corner of a card
struct CloseKey : Press {
    void draw(Canvas& c) override
    {
        c.text({size().x / 2, size().y / 2 + px(4)}, "×", font(0, 0.5), px(12), hovered() ? INK : GOLD_LIGHT,
            Align::centre);
    }
};

std::unique_ptr<Control> verse_card(Desk& desk, double width)
{
    auto card = std::make_unique<Panel>(box(NAVY_DEEP.at(0.68), DIM.at(0.2), 8), px(7));
    card->least.x = px(width), card->fill_x = Fill::begin;
    card->name = "daily_bread";
    auto& column = card->add(vbox(1));
    auto& head = column.add(hbox(7));
    head.add(small_cross()).fill_y = Fill::middle;
    head.add(label("DAILY BREAD AT SEA", 8, GOLD_LIGHT, 1.6, 0.5));
    head.add(spacer(0, 0, true));
    auto close = [&desk, c = card.get()] {
        tapped();
        desk.session.verse_closed = true;
        c->visible = false;
    };
    auto& x = head.make<CloseKey>();
    x.name = "close", x.pressed = close, x.least = {px(26), px(16)};
    x.tip = "Hide until the app is opened again";
    ShellData::Verse verse = ShellData::verse_of(desk.exercises.today());
    column.add(wrap_label("“" + std::string(verse.text) + "”", 9, INK, width - 24));
    column.add(label("— " + std::string(verse.reference) + "  ·  KJV", 7.5, DIM));
    return card;
}

// The own ship: her name between two arrows, her figures, how she is loaded.
std::unique_ptr<Control> vessel_plate(Desk& desk)
{
    OwnShipChoice ship = desk.ship();
    const Vessels::Entry& info = Vessels::info(ship.type);
    HullRecord hull = Vessels::hull(ship.type, ship.condition);
    auto turn = [&desk, ship](int by) {
        constexpr int n = int(std::size(Vessels::LIST));
        int at = 0;
        while (Vessels::LIST[at].type != ship.type) ++at;
        desk.navigator.choose_ship({Vessels::LIST[(at + by + n) % n].type, ship.condition});
    };
    auto plate = panel(0.78, 10);
    plate->name = "vessel_plate";
    plate->least.x = px(330);
    auto& column = plate->add(vbox(6));
    auto& top = column.add(hbox(8));
    top.add(button(
                "◀", [turn] { turn(-1); }, Kind::secondary, 34, 32, 12))
        .name
        = "vessel_prev";
    auto& names = top.add(vbox(0));
    names.share_x = 1;
    names.add(dlabel(std::string(info.name), 13.5, INK, 650, 0.6)).align = Align::centre;
    names.add(label(std::string(info.title), 8.5, GOLD, 1.6, 0.4)).align = Align::centre;
    top.add(button(
                "▶", [turn] { turn(1); }, Kind::secondary, 34, 32, 12))
        .name
        = "vessel_next";
    column.add(rule());

    bool ballast = ship.condition == Condition::ballast;
    std::string speed = fixed(hull.kn, 1);
    if (speed.ends_with(".0")) speed.resize(speed.size() - 2);
    auto& figures = column.add(hbox(4));
    for (auto& [caption, value] : std::initializer_list<std::pair<std::string, std::string>>{
             {"LOA", fixed(hull.L, 0) + " m"},
             {"BEAM", fixed(hull.B, 1) + " m"},
             {ballast ? "DRAUGHT F/A" : "DRAUGHT",
                 ballast ? fixed(hull.dF, 1) + "/" + fixed(hull.dA, 1) + " m" : fixed(hull.d, 1) + " m"},
             {"SERVICE", speed + " kn"},
         }) {
        auto& cell = figures.add(vbox(0));
        cell.share_x = 1;
        cell.add(label(caption, 7, FAINT, 1)).align = Align::centre;
        cell.add(label(value, 10.5, INK, 0.2, 0.3)).align = Align::centre;
    }
    auto& load = column.add(hbox(8));
    load.name = "condition_row";
    load.add(segmented<Condition>(
        {{Condition::loaded, "LOADED"}, {Condition::ballast, "BALLAST"}}, ship.condition,
        [&desk, ship](Condition c) {
            desk.navigator.choose_ship({ship.type, c});
        },
        66, 26));
    load.add(spacer(0, 0, true));
    load.add(label(Vessels::condition_text(ship.type, ship.condition), 9, DIM)).align = Align::right;
    return plate;
}

// Revealed one after the other.
void exercises(Column& left, Desk& desk, std::vector<Control*>& revealed)
{
    Progress done(desk.scores.all());
    auto open_list = [&desk](bool missions) {
        desk.session.missions = missions;
        desk.navigator.go({.screen = Screen::scenarios});
    };
    auto brief = [&desk](std::string_view id, Mode mode) {
        return [&desk, id, mode] {
            desk.navigator.go(
                {.screen = Screen::briefing, .exercise = ShellData::index_of(id), .mode = mode});
        };
    };
    auto row = [&](const char* icon, const char* title, std::string desc, std::function<void()> action,
                   bool large = false) {
        Control& r = left.make<ShellMenuRow>(icon, title, std::move(desc), large, std::move(action));
        r.name = std::string("card_") + icon, r.fill_x = Fill::begin;
        revealed.push_back(&r);
    };
    row(
        "scenario", "START SCENARIO",
        fmt::format("COLREGs   /   {} of {} passed", done.passed, done.encounters), [=] { open_list(false); },
        true);
    row("mission", "MISSIONS",
        fmt::format("{} missions   /   {} earned", done.missions, plural(done.earned, "star")),
        [=] { open_list(true); });
    row("sail", "FREE SAIL", "Build an open-water exercise", brief(ShellData::FREE_ID, Mode::free));
    row("trials", "MANOEUVRING TRIALS", "Turns · coasting · crash stop · zig-zag",
        brief(ShellData::FREE_ID, Mode::trials));
    row("radar", "RADAR TRAINER", "Track three contacts", brief(ShellData::TRAFFIC_ID, Mode::radar));
    auto& small = left.add(hbox(6));
    small.least.x = px(246), small.fill_x = Fill::begin;
    for (auto [title, where] : {std::pair{"SETTINGS", Screen::settings}, {"ABOUT", Screen::about}})
        small
            .add(button(
                title, [&desk, w = where] { desk.navigator.go({.screen = w}); }, Kind::secondary, 80, 30, 10))
            .share_x
            = 1;
}

// What one sees behind the menu.
void sea_keys(Row& foot, Desk& desk)
{
    Navigator& to = desk.navigator;
    auto& status = foot.add(vbox(4));
    status.fill_y = Fill::end;
    auto& cinema = status.add(button(
        "▶  CINEMA", [&to] { to.cinema(true); }, Kind::secondary, 87, 32, 10));
    cinema.tip = "Drag to orbit, pinch to zoom, tap to return.", cinema.name = "cinema";
    auto sea_name = [&desk] { return std::string(SEASCAPES[desk.session.seascape].name) + "  ›"; };
    Button& seascape = status.add(chooser(
        sea_name, [&to] { to.next_seascape(); }, 87, 30, 9));
    seascape.tip = "Change the light and sea on Home. Missions keep their own weather.";
    seascape.name = "seascape";
    status.add(label(std::string("V ") + ShellData::VERSION, 9, DIM));
}

}

std::unique_ptr<Control> menu(Desk& desk, const Where&)
{
    Navigator& to = desk.navigator;
    auto screen = root();
    shade(*screen, {0, 0}, {0.56, 0}, NAVY_DEEP.at(0.99), NAVY_DEEP.at(0));
    shade(*screen, {0, 0}, {0, 0.33}, NAVY_DEEP.at(0.6), NAVY_DEEP.at(0));
    shade(*screen, {0, 0.69}, {0, 1}, NAVY_DEEP.at(0), NAVY_DEEP.at(0.88));
    auto& frame = fill(*screen, 0, {18, 11, 18, 11});
    auto& sides = frame.add(hbox(12));
    sides.share_y = 1;
    std::vector<Control*> revealed;

    auto& left = sides.add(vbox(4));
    auto& brand = left.add(hbox(9));
    brand.add(logo(41));
    brand.add(wordmark());
    brand.add(spacer(0, 0, true));
    auto& guide = brand.add(button(
        "GUIDE", [&desk] { begin_tutorial(desk); }, Kind::ghost, 44, 30, 10));
    guide.name = "quick_tutorial", guide.tip = "Start the First Watch tutorial", guide.fill_y = Fill::middle;
    brand.least.x = px(246), brand.fill_x = Fill::begin;
    revealed.push_back(&brand);
    left.add(spacer(0, 4));

    exercises(left, desk, revealed);
    left.add(spacer(0, 0, true));
    if (desk.settings.daily_bread && !desk.session.verse_closed) {
        // A long verse in a low window gets a wider card, or waits for a shorter one.
        double room = desk.engine.size().y - insets.top - insets.bottom - px(22 + 5) - left.natural().y,
               wide = 246;
        auto card = verse_card(desk, wide);
        while (wide < 360 && card->natural(px(wide)).y > room) card = verse_card(desk, wide += 40);
        if (card->natural(px(wide)).y <= room) revealed.push_back(&left.add(std::move(card)));
    }

    auto& right = sides.add(vbox(8));
    right.share_x = 1;
    auto& cards = right.add(career_cards(desk));
    cards.fill_x = Fill::end;
    revealed.push_back(&cards);
    right.add(spacer(0, 0, true));
    auto& foot = right.add(hbox(10));
    revealed.push_back(&foot);
    foot.add(spacer(0, 0, true));
    sea_keys(foot, desk);
    if (desk.graphics.caps.device != DeviceClass::phone)
        foot.add(button(
                     "QUIT", [&to] { to.ask_quit(); }, Kind::ghost, 56, 30, 10))
            .fill_y
            = Fill::end;
    foot.add(vessel_plate(desk)).fill_y = Fill::end;

    for (size_t i = 0; i < revealed.size(); ++i) fade_in(*revealed[i], 0.29 + 0.013 * double(i), 0);
    return screen;
}
