#include "scenes/instruments/radar_controls.h"
#include "base/text.h"
#include "scenes/instruments/radar_keys.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"
#include <glm/geometric.hpp>

using namespace SimMath;

namespace {

constexpr double PAD = 5, KEY_W = 64, KEY_H = 40, GAP = 4, TAB_H = 32;
constexpr Color TEAL = hex(0x4FC7C2), AMBER = hex(0xF4B24A), ALARM = hex(0xE2392C);
const Color LIT = TEAL.lit(0.4);  // red light leaves little of it

struct Tab {
    const char* text;
    double w;
};
constexpr Tab TABS[] = {{"DISP", 37}, {"EBL·VRM", 55}, {"ARPA", 41}, {"TRIAL·PI", 53}};

Control& layer(Control& parent)
{
    Control& c = parent.make<Control>();
    c.hand = Control::Hand::pass;
    return c;
}

}

RadarControls::RadarControls(BridgeWatch& w, RadarDisplay& m)
    : watch(w)
    , arpa(w.arpa)
    , main(m)
    , body(layer(*this))
{
    double x = PAD;
    auto top = [&](const char* text, double width, double size) {
        HudKey& k = body.make<HudKey>(text, dvec2(width, TAB_H), size);
        k.place({x, PAD, width, TAB_H});
        x += width + 3;
        return &k;
    };
    for (int i = 0; i < 4; ++i) {
        tabs[size_t(i)] = top(TABS[i].text, TABS[i].w, 10);
        tabs[size_t(i)]->accent = LIT;
        taps.push_back(tabs[size_t(i)]->tapped.connect([this, i] { show_page(Page(i)); }));
        add_keys(Page(i));
    }
    ack = top("ACK", 35, 10), ack->accent = ALARM, ack->solid = true;
    fold = top("◀", 32, 13);
    taps.push_back(ack->tapped.connect([this] { arpa.acknowledge(), refresh(), changed(); }));
    taps.push_back(fold->tapped.connect([this] { set_folded(!folded_); }));
    set_folded(false);
    show_page(DISP);
}

void RadarControls::add_keys(Page page)
{
    Control& grid = layer(body);
    pages[size_t(page)] = &grid;
    grid.place({PAD, PAD + TAB_H + GAP, OPEN.x - 2 * PAD, 3 * KEY_H + 2 * GAP});
    int i = 0;
    for (const RadarKeyRow& row : radar_keys(page)) {
        const Rect at{(i % 4) * (KEY_W + GAP), (i / 4) * (KEY_H + GAP), KEY_W, KEY_H};
        const bool adjusts = page == DISP && i < 8;
        HudKey& k = grid.make<HudKey>(adjusts ? "" : row.name, dvec2(KEY_W, KEY_H), 11);
        k.name = row.name, k.accent = LIT, k.solid = true;
        if (adjusts) k.tip = row.name;
        k.place(at);
        keys.push_back({&row, &k});
        taps.push_back(k.tapped.connect([this, &row] { row.press(*this, arpa), refresh(), changed(); }));
        ++i;
    }
    if (page != DISP) return;
    static constexpr const char* titles[] = {"RANGE", "GAIN", "SEA", "RAIN"};
    for (int n = 0; n < 4; ++n) {
        AdjustFace& f = grid.make<AdjustFace>(titles[n], n ? TEAL : AMBER);
        f.place({(n % 2) * 2 * (KEY_W + GAP), (n / 2) * (KEY_H + GAP), 2 * KEY_W + GAP, KEY_H});
        faces[size_t(n)] = &f;
    }
}

HudKey* RadarControls::key(std::string_view label) const
{
    for (const Entry& e : keys)
        if (e.row->name == label) return e.key;
    return nullptr;
}

void RadarControls::resized()
{
    body.scale = size().x / (folded_ ? FOLDED : OPEN).x;
    body.place({0, 0, OPEN.x, OPEN.y});
}

void RadarControls::set_folded(bool on)
{
    folded_ = on;
    double x = on ? PAD : OPEN.x - PAD - 35 - 3 - 32;
    ack->place({x, PAD, 35, TAB_H}), fold->place({x + 38, PAD, 32, TAB_H});
    fold->text = on ? "▶" : "◀";
    fold->tip = on ? "Show radar keys" : "Fold radar keys";
    for (size_t i = 0; i < 4; ++i) tabs[i]->visible = !on, pages[i]->visible = !on && int(i) == page_;
    refresh();
}

void RadarControls::show_page(Page p)
{
    page_ = p;
    for (size_t i = 0; i < 4; ++i) tabs[i]->lit = int(i) == p;
    set_folded(false);
}

void RadarControls::set_day_night(TimeOfDay t)
{
    UIWidgets::set_day_night(t);
    for (HudKey* k : tabs) k->set_day_night(t);
    for (const Entry& e : keys) e.key->set_day_night(t);
    for (AdjustFace* f : faces) f->set_day_night(t);
    ack->set_day_night(t), fold->set_day_night(t);
}

void RadarControls::refresh()
{
    for (const Entry& e : keys) {
        if (e.row->lit) e.key->lit = e.row->lit(arpa);
        if (e.row->text) e.key->text = e.row->text(arpa);
    }
    const double range = main.range();
    const std::string miles = fixed(range, range < 1 ? 2 : range < 3 ? 1 : 0) + " NM";
    faces[0]->show({miles, (main.range_idx + 1) / 6., main.range_idx == 0, main.range_idx == 5});
    auto percent = [](double v, double low) {
        return AdjustFace::Look{fixed(v * 100) + "%", v, v <= low + 0.001, v >= 0.999};
    };
    faces[1]->show(percent(arpa.gain, 0.2));
    faces[2]->show(percent(arpa.sea, 0));
    faces[3]->show(percent(arpa.rain, 0));
}

void RadarControls::step(double dt, bool is_dark, bool rests)
{
    dark = is_dark;
    waits = arpa.alarm_unacked() && !dark;
    clock = std::fmod(clock + dt, 1);  // the program's: it flashes in a pause, too
    lit = clock < 0.6;
    ack->lit = flash();
    beep_t = std::max(0., beep_t - dt);
    if (waits && !rests && beep_t <= 0) beep_t = 1, beep();
    if ((refresh_t -= dt) <= 0 && visible) refresh_t = 0.25, refresh();
}

void RadarControls::set_range(int index)
{
    main.range_idx = std::clamp(index, 0, int(Arpa::RANGES.size()) - 1);
    for (double& nm : arpa.vrm_nm) nm = std::min(nm, 0.95 * main.range());
}

void RadarControls::acquire_all()
{
    if (dark) return;
    const std::string before = arpa.selected;
    for (const Contact& s : watch.now.others)
        if (distance(s.pos, arpa.own_pos) <= main.range() && arpa.acquire(s) && !before.empty())
            arpa.selected = before;
}

void RadarControls::acquire(const std::string& id)
{
    if (arpa.find(id))
        arpa.selected = id;
    else if (const Contact* ship = watch.find(id))
        arpa.acquire(*ship);
    ShellUI::haptic();
}

void RadarControls::tap(const RadarPlot& plot, dvec2 at, double finger)
{
    if (dark || (page_ == EBL_VRM && !plot.inside(at))) return;
    if (page_ == EBL_VRM)
        measure(plot, at);
    else if (const std::string id = pick(plot, at, finger, main, arpa, watch.now.others); !id.empty())
        acquire(id);
    refresh();
    changed();
}

// Lays the active bearing line and range marker through the place.
void RadarControls::measure(const RadarPlot& plot, dvec2 at)
{
    const dvec2 place = plot.unproject(at);
    const auto e = size_t(arpa.active_ebl), v = size_t(arpa.active_vrm);
    arpa.ebl_on[e] = arpa.vrm_on[v] = true;
    const dvec2 way = place - arpa.ebl_origin[e].value_or(arpa.own_pos);
    arpa.ebl_brg[e] = norm360(std::round(course_of(way) * 10) / 10);
    arpa.vrm_nm[v] = std::round(distance(place, arpa.ebl_origin[v].value_or(arpa.own_pos)) * 100) / 100;
}

bool RadarControls::prepare(std::string_view s)
{
    const double hdg = arpa.own_hdg;
    if (s == "acq") {
        acquire_all();
        if (!arpa.tracks.empty()) arpa.selected = arpa.tracks[0].id;
    } else if (s == "ais")
        arpa.ais_on = true;
    else if (s == "hu")
        arpa.set_presentation(Presentation::head_up);
    else if (s == "cu")
        arpa.set_presentation(Presentation::course_up);
    else if (s == "tm")
        arpa.toggle_motion();
    else if (s == "true")
        arpa.true_vectors = true;
    else if (s == "trial")
        arpa.start_trial(), arpa.trial_crs = norm360(arpa.trial_crs + 40), arpa.trial_delay = 1;
    else if (s == "pi")
        arpa.pi_on = {true, true}, arpa.pi_brg = {hdg, hdg}, arpa.pi_off = {1.5, -1};
    else if (s == "ebl")
        arpa.ebl_on = arpa.vrm_on = {true, true}, arpa.ebl_brg = {80, 300}, arpa.vrm_nm = {2.5, 5};
    else if (s == "rain")
        arpa.rain_rate = 0.8, arpa.rain_cell = arpa.own_pos + vec_from_course(hdg + 40, 4);
    else
        return false;
    refresh();
    return true;
}

void RadarControls::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 7, hex(0x09151F, 0.92), hex(0x73838E, 0.8), 1);
}

AdjustFace::AdjustFace(std::string t, Color a)
    : title(std::move(t))
    , accent(a)
{
    font = ShellUI::display(650, 0.1);
    hand = Hand::ignore;
}

void AdjustFace::show(const Look& l)
{
    if (l == look) return;
    look = l;
    redraw();
}

void AdjustFace::paint(const Dial& d)
{
    const double w = size().x, h = size().y;
    d.rrect({w / 2 - 6, 0.5, 12, h - 4}, 0, hex(0x172B39));  // the gap between the keys
    d.rrect({28, 3, w - 56, h - 9}, 3, hex(0x08131C), hex(0x4A6172, 0.8), 1);
    Writing::fitted(d, {w / 2, 10}, title, 9, w - 64, hex(0xB9C7D1));
    const Color ink = d.mode == TimeOfDay::night ? Dial::INK : accent;  // red light swallows the difference
    Writing::fitted(d, {w / 2, 21.5}, look.reading, 14, w - 64, ink);

    const double part = (w - 70) / 12;
    const int lit = int(std::lround(look.level * 12));
    for (int i = 0; i < 12; ++i)
        d.rrect({35 + i * part, h - 10.5, part - 1, 2.5}, 0, i < lit ? ink : hex(0x2A3A46));

    const Color low = look.lowest ? hex(0x5B6973) : Dial::INK,
                high = look.highest ? hex(0x5B6973) : Dial::INK;
    const double y = h / 2 - 1.5;
    d.line({9, y}, {19, y}, low, 2);
    d.line({w - 19, y}, {w - 9, y}, high, 2), d.line({w - 14, y - 5}, {w - 14, y + 5}, high, 2);
}
