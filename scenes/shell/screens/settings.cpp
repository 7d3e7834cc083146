#include "scenes/shell/screens/settings_rows.h"
#include "sim/speech/recogniser.h"

using namespace ShellUI;
using namespace SettingsRows;

Control& SettingsRows::section(Column& column, std::string name)
{
    Control& top = column.add(spacer(0, 4));
    column.add(label(std::move(name), 9.5, GOLD, 3, 0.5));
    column.add(rule());
    return top;
}

void SettingsRows::row(Column& column, std::string name, std::string hint, std::unique_ptr<Control> control)
{
    auto& line = column.add(hbox(12));
    line.least.y = px(44);
    if (control && control->name.empty()) control->name = name;
    auto& texts = line.add(vbox(1));
    texts.share_x = 1, texts.fill_y = Fill::middle;
    texts.add(dlabel(std::move(name), 11.5, INK, 620));
    if (!hint.empty()) texts.add(wrap_label(std::move(hint), 9, DIM));
    if (control) line.add(std::move(control)).fill_y = Fill::middle;
}

namespace {

Control& sound(Column& column, const Fields& f)
{
    Control& top = section(column, "SOUND");
    row(column, "Mute", "", f.on_off(&S::mute));
    row(column, "Master volume", "", f.share(&S::master_vol, "master_vol"));
    row(column, "Effects volume", "Engine, sea, wind, whistle", f.share(&S::effects_vol, "effects_vol"));
    row(column, "Menu music", "Quiet ambience under the menus", f.share(&S::music_vol, "music_vol"));
    return top;
}

// Switched in mid-exercise it acts there, and not only from the next one on.
using Act = std::function<void(Desk&, bool on)>;
std::unique_ptr<Control> at_once(const Fields& f, bool S::*field, Act act)
{
    auto write = [f, field, act = std::move(act)](bool on) {
        f.desk.settings.*field = on;
        if (f.desk.navigator.in_run() && f.desk.sim) act(f.desk, on);
        f.changed();
    };
    return segmented<bool>(OFF_ON, f.desk.settings.*field, write, 52, 32);
}

void sound_in_fog(Desk& desk, bool on)
{
    const bool was = std::exchange(desk.sim->fog_signal, on);
    if ((on || was) && Weather::restricted(desk.sim->vis_nm)) desk.sim->order(FogSignalOrder{on});
}

Control& bridge(Column& column, const Fields& f)
{
    Control& top = section(column, "BRIDGE");
    const Options<HudLayout> layouts
        = {{HudLayout::clear, "CLEAR"}, {HudLayout::full, "FULL"}, {HudLayout::compact, "COMPACT"}};
    row(column, "Bridge layout", "Clear keeps the engine lever full size.",
        f.choice(&S::hud_layout, layouts, 64));
    row(column, "Manoeuvring",
        "Live bow and stern motion. Tap the panel to fold. + means closing the berth line. W is wind, R is "
        "rudder.",
        f.on_off(&S::manoeuvre));
    row(column, "Auto-hide", "After 20 s, idle panels fade. Tap an arrow to reopen its panel.",
        f.choice(&S::auto_hide, {{false, "OFF"}, {true, "SECONDARY ONLY"}}, 64));
    row(column, "Radar brightness", "Display and console", f.share(&S::radar_light, "radar_light", 0.3));
    row(column, "Chart brightness", "Display and console", f.share(&S::chart_light, "chart_light", 0.3));
    row(column, "Mission guide", "Show steps, hints and route markers. Scoring stays the same.",
        f.on_off(&S::guide));
    row(column, "Track & turn predictor",
        "Orbit shows your track and 1–3 minute prediction. Auto hides it in Advanced.",
        f.choice(&S::track_aid_mode,
            {{TrackAid::automatic, "AUTO"}, {TrackAid::on, "ON"}, {TrackAid::off, "OFF"}}));
    row(column, "Auto fog signal",
        "In restricted visibility FOG SIG starts on: one prolonged blast at least every 2 minutes "
        "making way, two when stopped, the bell at anchor (Rule 35). Off: sound it yourself",
        at_once(f, &S::auto_fog, sound_in_fog));
    row(column, "Emergency drills",
        "Free sailing (open sea and port areas): one emergency comes at a random time. Never in the COLREG "
        "exercises. The Missions list has marked emergencies",
        at_once(f, &S::drills, [](Desk& desk, bool on) { desk.navigator.await_drill(on); }));
    row(column, "Invert swipe",
        "Off: drag the picture (finger or mouse). On: the view turns the way you drag. Mouse wheel: zoom",
        f.on_off(&S::invert_swipe));
    return top;
}

// Only a phone feels how it is turned.
void motion(Column& column, const Fields& f)
{
    Desk& desk = f.desk;
    auto live = [&](std::unique_ptr<Control> c) {
        c->input_off = !desk.motion;
        c->tint.a = desk.motion ? 1 : 0.4f;
        return c;
    };
    auto off = segmented<bool>(
        OFF_ON, false, [](bool) {}, 52, 32);
    row(column, "Gyro look",
        desk.motion ? "Turn and tilt the phone to look round the bridge; dragging still works"
                    : "No motion sensor",
        live(desk.motion ? f.on_off(&S::gyro_look) : std::move(off)));
    row(column, "Gyro sensitivity", "Middle: the view turns as far as the phone",
        live(f.share(&S::gyro_sens, "gyro_sens")));
    if (desk.motion && desk.world && desk.navigator.in_run())
        row(column, "Recenter view", "Hold the phone as you like, then tap: that becomes straight ahead",
            button("RECENTER", [&desk] { desk.world->recenter(); }));
}

// Of the exercise under way alone; not stored.
void display(Column& column, Navigator& to)
{
    if (!to.in_run()) return;
    section(column, "BRIDGE DISPLAY");
    auto toggle = [&](bool BridgeLook::*field) {
        auto write = [&to, field](bool on) {
            BridgeLook look = to.bridge_look();
            look.*field = on;
            to.set_bridge_look(look);
        };
        return segmented<bool>(OFF_ON, to.bridge_look().*field, write, 52, 32);
    };
    row(column, "Red night lighting", "", toggle(&BridgeLook::red));
    row(column, "Data panel", "HDG · STW · ROT · target CPA / TCPA", toggle(&BridgeLook::data));
}

void general(Column& column, const Fields& f)
{
    section(column, "GENERAL");
    row(column, "Units", "Applies to trials and debriefs. Bridge instruments keep nautical units.",
        f.choice(&S::units, {{Units::nautical, "nm · kn"}, {Units::metric, "km · km/h"}}, 72));
    row(column, "Skip intro", "Go straight to the notice and the main menu", f.on_off(&S::skip_intro));

    auto verse = [f](bool on) {
        f.desk.settings.daily_bread = on;
        if (on) f.desk.session.verse_closed = false;
        f.changed();
    };
    row(column, "Daily Bread at Sea",
        "One Bible verse a day on the main menu (King James Version). × on the card hides it until the app "
        "is opened again",
        segmented<bool>(OFF_ON, f.desk.settings.daily_bread, verse, 52, 32));
}

void scroll_to(Scroll& area, const Control& place)
{
    const double below = place.on_screen().y - area.on_screen().y;
    area.offset = std::clamp(area.offset + below, 0., area.most());
}

// To the top of the list, and its title stands out: it may be in view already.
void lead_to(Scroll& area, const Control& place)
{
    scroll_to(area, place);
    const auto& all = place.parent()->children();
    const auto at = std::ranges::find(all, &place, &std::unique_ptr<Control>::get);
    Handle<Control> title = (at + 1)->get();
    Ui* ui = area.ui();
    if (instant || !ui) return;
    title->pivot = {0, title->size().y};
    ui->start({title, 0.9, [title, lit = Color{0.52f, 1, 0.85f}](double t) {
                   title->tint = mix(lit, WHITE, float(t));
                   title->scale = 1 + 0.6 * (1 - t);
               }});
}

}

std::unique_ptr<Control> settings(Desk& desk, const Where& where)
{
    auto screen = root();
    auto& column = fill(*screen, 10, {22, 14, 22, 10});
    auto made = label(desk.graphics.summary(desk.engine.view.size), 10, DIM);
    const Fields fields{desk, *made};
    column.add(header(
        "SETTINGS", [&desk] { desk.navigator.back(); }, std::move(made)));

    auto& quick = column.add(hbox(6));
    quick.name = "quick_routes";
    auto& area = column.add(scroll());
    area.name = "settings_scroll";
    auto& sides = area.add(margin(4, 0, 12, 8)).add(hbox(26));
    auto& left = sides.add(vbox(4));
    auto& right = sides.add(vbox(4));
    left.share_x = right.share_x = 1;
    Control& picture = graphics(left, fields);
    device_support(left, desk);
    recent_frames(left, desk);
    engine_choice(left, desk);
    Control &loud = sound(left, fields), &team = crew(left, fields), &controls = bridge(right, fields);
    general(right, fields);
    motion(right, fields);
    display(right, desk.navigator);
    Control &tests = heat_test(right, desk), &orders = voice_orders(right, fields);
    const bool practises = desk.ears && desk.ears->available();
    if (practises) sample_orders(left);
    const std::pair<const char*, Control*> routes[]
        = {{"DISPLAY", &picture}, {"SOUND", &loud}, {"CREW", &team}, {"CONTROLS", &controls},
            {"PERFORMANCE", &tests}, {practises ? "MIC PRACTICE" : "ORDERS", &orders}};
    for (auto [title, place] : routes)
        quick
            .add(button(
                title, [&area, p = place] { lead_to(area, *p); }, Kind::secondary, 60, 30, 10))
            .share_x
            = 1;
    if (where.tests)  // once everything has its place
        desk.engine.frame.later([list = Handle<Scroll>(&area), to = Handle<Control>(&tests)] {
            if (list && to) scroll_to(*list, *to);
        });
    return screen;
}
