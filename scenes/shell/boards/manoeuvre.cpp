// How she moves at bow, middle and stern, and near her berth how far that is off the quay: what one comes
// alongside by, on a card that leaves the view free.
#include "sim/ship/manoeuvre.h"
#include "base/text.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/kit/ui_widgets.h"
#include "scenes/shell/boards/modules.h"
#include "scenes/shell/boards/overlay_rules.h"
#include "sim/guide/guide.h"
#include <fmt/format.h>

using fmt::format;

namespace {

constexpr Color PALE = hex(0xE4F2FF), AMBER = hex(0xFFD28B), MINT = hex(0x65EBE0), FAINT_INK = hex(0xA6BED0),
                FACE = hex(0x071C2D), RULE = hex(0x35536A);

// "+0.12", "-3.0", "0.0"
std::string plus(double value, int decimals)
{
    const std::string text = fixed(value, decimals);
    return text[0] == '-' || text.find_first_not_of("0.") == text.npos ? text : "+" + text;
}

// As rounded for the eye: it is drawn again when this differs.
struct Figures {
    struct Point {
        std::string where, speed;  // its distance, or the side it goes to
        int arrow = 0;             // design pixels to starboard
        bool fast = false;
        bool operator==(const Point&) const = default;
    };
    std::array<Point, 3> points;
    std::string caption, turn, status;
    bool quay = false, strained = false, pilot = false, folded = false, red = false;
    int side = 1, tilt = 0;  // design pixels
    bool operator==(const Figures&) const = default;
};

struct Card : UIWidgets {
    static constexpr double WIDE = 246, HIGH = 105, FOLDED = 29, PILOT_RIGHT = 68, KEYS_FROM = 26;

    Figures now;
    Signal<> pilot_requested, fold;

    Card() { fill_x = Fill::begin; }

    void show(Figures f)
    {
        least = {ShellUI::px(WIDE), ShellUI::px(f.folded ? FOLDED : HIGH)};
        if (f == now) return;
        now = std::move(f);
        redraw();
    }

protected:
    void release(dvec2 at) override
    {
        if (moved || !Rect{0, 0, size().x, size().y}.contains(at)) return;
        const dvec2 p = at / ShellUI::s;
        ShellUI::tapped();
        if (now.pilot && !now.folded && p.x < PILOT_RIGHT && p.y > KEYS_FROM)
            pilot_requested();
        else
            fold();
    }

    void paint(const Dial& d) override
    {
        const double k = ShellUI::s;
        const auto at = [k](double x, double y) { return dvec2(x, y) * k; };
        const auto text
            = [&](double x, double baseline, std::string_view t, double size, double width, Color ink) {
                  const double z = size * k;
                  d.txt({x * k, baseline * k - 0.36 * z}, cut(d.font, t, z, width * k), z, ink, Align::left);
              };
        d.rrect({0, 0, size().x, size().y}, 8 * k, FACE.at(238 / 255.), hex(0x476579), 1);
        text(10, 18, now.caption, 10, 143, AMBER);
        text(156, 18, now.turn + (now.folded ? "  +" : "  −"), 10, 88, PALE);
        if (now.folded) return;

        d.line(at(9, 24), at(237, 24), RULE, 1);
        const dvec2 hull[] = {at(35, 30), at(44, 39), at(44, 78), at(26, 78), at(26, 39)};
        d.poly(hull, hex(0x34637E), 0);
        d.outline(hull, PALE, 1);
        if (now.quay) {
            const double x = 35 + 28 * now.side;
            d.line(at(x + now.tilt, 30), at(x - now.tilt, 80), AMBER, 2 * k);
        }
        // By red light the colours are one: then the warning is the brighter figure.
        const Color calm = now.red ? FAINT_INK : MINT;
        constexpr const char* NAMES[] = {"FWD", "MID", "AFT"};
        for (size_t i = 0; i < now.points.size(); ++i) {
            const Figures::Point& p = now.points[i];
            const double y = 38 + 18 * double(i), head = 35 + p.arrow, back = p.arrow > 0 ? -4 : 4;
            if (p.arrow) {
                d.line(at(35, y), at(head, y), MINT, 2 * k);
                for (double side : {-3, 3}) d.line(at(head + back, y + side), at(head, y), MINT, 2 * k);
            }
            text(75, y + 4, NAMES[i], 10, 34, FAINT_INK);
            text(108, y + 4, p.where, 10, 62, PALE);
            text(169, y + 4, p.speed, 11, 76, p.fast ? AMBER : calm);
        }
        double x = 9;
        if (now.pilot) {
            d.rrect({5 * k, 84 * k, 58 * k, 17 * k}, 3 * k, hex(0x22465A));
            text(14, 96, "PILOT", 10, 46, AMBER);
            x = 69;
        }
        double size = 9;
        while (size > 7 && d.txt_w(now.status, size * k) > (241 - x) * k) --size;
        text(x, 96, now.status, size, 241 - x, now.strained ? AMBER : FAINT_INK);
    }
};

struct ManoeuvreCard : DeskModule {
    Handle<Control> panel;
    Card* card = nullptr;
    std::array<Connection, 2> taps;
    bool folded = false, shows = false, red = false;
    bool read = false;  // another message is on the banner

    using DeskModule::DeskModule;

    void start(const ExerciseStart&) override { folded = false; }

    void build(Overlay& overlay)
    {
        auto made = std::make_unique<Card>();
        card = made.get(), card->name = "manoeuvre", card->visible = false;
        taps = {card->pilot_requested.connect([this] { ask_pilot(); }),
            card->fold.connect([this] { folded = !folded, show(); })};
        panel = &overlay.put(Overlay::Slot::motion, std::move(made));
    }

    void tell(HudState& hud) override
    {
        shows = overlay_shows(hud, desk).card;
        read = hud.need(HudPanel::toast).x > 0;
        if (!panel) return;
        if (shows && !panel->visible) show();
        panel->visible = shows;
    }

    void place(const HudPlan&, bool in_red) override { red = in_red; }
    void refresh(Overlay& overlay) override
    {
        if (!panel) build(overlay);
        if (!shows) return;
        show();
        if (!read) desk.sim->order(CallDistance{});
    }

    const BerthFace* berth() const
    {
        const auto& mission = desk.sim->mission;
        return mission && mission->sc.mission == MissionKind::berth && mission->berthing.face
            ? &*mission->berthing.face
            : nullptr;
    }

    bool has_pilot() const
    {
        using enum MissionKind;
        const auto& mission = desk.sim->mission;
        if (!mission || desk.run.mode == Mode::assessment || !desk.settings.guide) return false;
        const MissionKind kind = mission->sc.mission;
        return desk.guide && desk.guide->active()
            && (kind == pilot || kind == pilot_entry || kind == MissionKind::berth || kind == anchor
                || kind == channel || kind == tss);
    }

    void ask_pilot() const
    {
        if (!has_pilot()) return;
        const Guide& guide = *desk.guide;
        const std::string advice = guide.warning.empty() ? guide.step_text() : guide.warning;
        desk.navigator.toast("Pilot  •  " + advice, 5);
        desk.sim->watch.say({{Speaker::vhf, "Pilot. " + advice, "Pilot. " + advice}});
    }

    void show()
    {
        const Simulation& sim = *desk.sim;
        const ManoeuvreSample s = sample(sim.own(), berth());
        Figures f{.quay = s.quay, .pilot = has_pilot(), .folded = folded, .red = red, .side = s.side};
        f.caption = s.quay
            ? format("QUAY  •  {}  {}°", s.side > 0 ? "STBD" : "PORT", plus(s.angle, 1))
            : format("MANOEUVRE  •  {}", sim.own().helm_mode == HelmMode::hand ? "HAND" : "AUTO");
        f.turn = plus(s.rot, 1) + "°/min";
        f.tilt = int(std::lround(std::clamp(0.55 * s.angle, -8., 8.) * s.side));
        for (size_t i = 0; i < s.points.size(); ++i) f.points[i] = point(s.points[i], s.quay);
        const double peak = sim.gear.moorings.fast ? sim.gear.moorings.worst_frac() : 0;
        f.strained = peak > 0.7;
        f.status = status(s, peak, f.pilot);
        card->show(std::move(f));
    }

    static Figures::Point point(const ManoeuvreSample::Point& p, bool quay)
    {
        const long way = std::lround(100 * p.lateral), closing = std::lround(100 * p.speed);
        double arrow = std::clamp(21 * p.lateral, -27., 27.);
        if (std::abs(arrow) > 1) arrow = std::copysign(std::max(7., std::abs(arrow)), arrow);
        Figures::Point out{.arrow = std::abs(arrow) > 1 ? int(std::lround(arrow)) : 0};
        if (quay) {
            out.where = fixed(p.gap, 1) + " m", out.speed = plus(p.speed, 2) + " kn";
            out.fast = closing > 20;
        } else {
            out.where = way > 0 ? "STBD" : way < 0 ? "PORT" : "—";
            out.speed = fixed(std::abs(p.lateral), 2) + " kn";
        }
        return out;
    }

    std::string status(const ManoeuvreSample& s, double peak, bool pilot) const
    {
        constexpr double TONNE = 9806.65;  // N
        const Simulation& sim = *desk.sim;
        const Gear& gear = sim.gear;
        const char* gap = pilot ? "  " : "    ";
        if (s.quay) {
            const auto force
                = [&](Tugs::Which w) { return plus(gear.tugs.force_of(w, sim.own().stw) / TONNE, 0); };
            return format("{}  {} / {} tf{}{}{}% MBL", pilot ? "TUG" : "TUG F/A", force(Tugs::FWD),
                force(Tugs::AFT), gap, pilot ? "L " : "LINES  ", std::lround(100 * peak));
        }
        const Anchor& anchor = gear.anchor;
        if (sim.mission && sim.mission->sc.mission == MissionKind::anchor && anchor.down)
            return format("{}   {} SH   {}   {} kN",
                anchor.drags()       ? "DRAG"
                    : anchor.heaving ? "HEAVE"
                                     : "CABLE",
                anchor.shackles_out(), cable_lead(anchor, sim.own()), fixed(anchor.tension / 1000));
        const Readings r = sim.readings();
        const std::string wind = r.anemometer == Reading::State::live
            ? format("{}°/{}", three_figures(r.wind.angle), fixed(r.wind.speed))
            : "—";
        const std::string set
            = r.set.live() ? format("{}°/{}", three_figures(r.set.value), fixed(r.drift.value, 1)) : "—";
        return format("R {}°/{}°{}W {}{}{}{}", plus(r.rudder_ordered, 0), plus(r.rudder, 0), gap, wind, gap,
            pilot ? "S " : "SET ", set);
    }
};

}

std::unique_ptr<ExerciseModule> manoeuvre_card(Desk& desk)
{
    return std::make_unique<ManoeuvreCard>(desk);
}
