#include "sim/mission/berthing.h"
#include <algorithm>
#include <fmt/format.h>

using fmt::format;
using Mark = StatusLine::Mark;

void Berthing::find_berth(const MissionScene& scene)
{
    if (face || !scene.port) return;
    auto free = free_berths(scene.port->data);
    if (free.empty()) return;
    face = free[std::clamp(number - 1, 0, int(free.size()) - 1)];
    const HullRecord& hull = scene.own.hull();
    stop = berth_stop_along(*scene.port, *face, scene.own.length_m, scene.own.beam_m, hull.deepest());
}

std::optional<dvec2> Berthing::target(const MissionScene& scene) const
{
    if (!face) return {};
    return face->root + face->along() * stop + face->normal * (scene.own.beam_m / 2);
}

double Berthing::to_go(const MissionScene& scene) const
{
    const double out = dot(scene.pos() - face->root, face->along()) - stop;
    return std::abs(ang_diff(scene.own.hdg, face->hdg_in)) > 90 ? -out : out;  // bow out
}

bool Berthing::at_berth(const MissionScene& scene) const
{
    const BerthFace* here = Gear::berth_alongside(scene.own, scene.env);
    return here && face && here->pier == face->pier;
}

// One end touches first: the longer she is, the farther her middle is off then.
bool Berthing::touches_berth(const MissionScene& scene) const
{
    const Vessel& own = scene.own;
    const dvec2 from_root = scene.pos() - face->root;
    const double along = dot(from_root, face->along()), off = dot(from_root, face->normal) - own.beam_m / 2,
                 slant = own.length_m / 2 * std::sin(line_angle(own.hdg, face->hdg_in) * SimMath::DEG);
    return along > 0 && along < face->len && off > -3 && off < 3 + slant;
}

bool Berthing::can_make_fast(const MissionScene& scene) const
{
    return !fast && scene.gear.can_make_fast(scene.own, scene.env) && at_berth(scene);
}

// kn onto it
static double toward(const Vessel& own, const BerthFace& face)
{
    return std::max(-dot(own.vel(), face.normal), 0.0);
}

void Berthing::step(const MissionScene& scene, MissionLog& log)
{
    find_berth(scene);
    auto place = target(scene);
    if (!place) return;
    const Vessel& own = scene.own;
    if (!fast && distance(scene.pos(), *place) < SimMath::THREE_CABLES) {  // leaving is no approach
        max_sog_near = std::max(max_sog_near, own.sog());
        if (!came_near)
            log.say("Pilot",
                "Three cables to the berth. Keep her slow — under 3 knots — and have the tugs pushing gently "
                "when you stop abreast.");
        came_near = true;
    }
    tugs_used |= scene.gear.tugs.fast;

    const ContactReport* c = scene.contact;
    if (c && c->t != seen_contact) {
        seen_contact = c->t;
        // Once she has been made fast, and leaves again, only the ground still tells against her.
        if (!fast || c->kind == ContactReport::Kind::aground) touch(scene, *c, log);
    } else if (leant && !landing && own.at_pier && own.sog() < 0.1 && at_berth(scene)) {
        land(scene, toward(own, *face), log);  // pushed flat too gently for another report
    }
}

void Berthing::touch(const MissionScene& scene, const ContactReport& c, MissionLog& log)
{
    using Kind = ContactReport::Kind;
    const bool soft = c.kind == Kind::alongside;
    if (!landing && (soft ? at_berth(scene) : c.kind == Kind::heavy && touches_berth(scene))) {
        land(scene, c.kn, log);
    } else if (!soft) {
        contacts.push_back(c);
    } else if (!landing && touches_berth(scene)) {
        if (!leant || c.askew > leant->dh) leant = Landing{.kn = c.askew > 0 ? c.kn : 0, .dh = c.askew};
    }
}

Berthing::Landing Berthing::landed(const MissionScene& scene, double kn) const
{
    const Landing first = leant.value_or(Landing{});
    return {std::max(kn, first.kn), std::max(line_angle(scene.own.hdg, face->hdg_in), first.dh), to_go(scene),
        false, int(contacts.size())};
}

void Berthing::land(const MissionScene& scene, double kn, MissionLog& log)
{
    landing = landed(scene, kn);
    log.say("Forecastle",
        (landing->hard() ? format("That was a hard landing — {:.1f} kn on the fenders. ", landing->kn)
                         : format("Landed nicely on the fenders — {:.2f} kn. ", landing->kn))
            + (at_berth(scene) ? "Ready with the lines." : "Bring her parallel for the lines."));
}

std::string Berthing::make_fast(const MissionScene& scene, MissionLog& log)
{
    Vessel& own = scene.own;
    if (!scene.gear.can_make_fast(own, scene.env)) return Gear::NOT_ALONGSIDE;
    if (!at_berth(scene)) {
        log.say("Pilot", "This is not your berth, Captain — Pier 1, the crane berth.");
        return "";
    }
    if (!landing) {
        landing = landed(scene, toward(own, *face));
        landing->by_lines = !leant;
    }
    // She may have been shifted along the berth since.
    if (const double here = to_go(scene); std::abs(here) < std::abs(landing->along)) landing->along = here;
    scene.gear.moor_make_fast(own, scene.env);
    fast = true;
    const bool tugs = scene.gear.tugs.fast;
    if (tugs) scene.gear.tugs.let_go();
    log.say("Chief Officer",
        format("All fast fore and aft — head and stern lines, breasts and springs.{} Finished with engines.",
            tugs ? " Tugs let go." : ""));
    return "";
}

void Berthing::lines(const MissionScene& scene, std::vector<StatusLine>& out) const
{
    auto place = target(scene);
    if (!place) return;
    const Vessel& own = scene.own;
    dvec2 pos = scene.pos();
    double dd = distance(pos, *place), sog = own.sog();
    auto add = [&](std::string text, bool good, Mark otherwise = Mark::todo) {
        out.push_back({std::move(text), good ? Mark::ok : otherwise});
    };
    add(format("Pier 1 berthing position: {}",
            dd > 400 ? format("{:.2f} nm", dd / SimMath::NM) : format("{} m", int(dd))),
        dd < 30);
    add(format("Speed {:.1f} kn (≤ 3 within 3 cables)", sog), sog <= 3,
        dd < SimMath::THREE_CABLES ? Mark::bad : Mark::todo);
    const Tugs& tugs = scene.gear.tugs;
    const bool moored = scene.gear.moorings.fast;
    add(format("Tugs {}",
            tugs.all_fast() ? "fast"
                : tugs.fast ? "coming alongside"
                            : "not fast"),
        tugs.all_fast() || fast);
    if (dd < 400) {
        dvec2 d = pos - face->root;
        double gap = d.x * face->normal.x + d.y * face->normal.y - own.beam_m / 2,
               dh = line_angle(own.hdg, face->hdg_in);
        add(format("Off the face {} m · heading {:.0f}° off", int(gap), dh), gap < 12 && dh < 5);
        const double err = to_go(scene);
        add(format("Abreast: {}",
                std::abs(err) <= 10 ? "on the mark"
                    : err > 0       ? format("{} m to go", int(err))
                                    : format("{} m past{}", int(-err), fast ? "" : " — ease her back")),
            std::abs(err) <= 25, err < -60 ? Mark::bad : Mark::todo);
    }
    if (landing) add(format("Landed at {:.2f} kn", landing->kn), landing->kn <= 0.2, Mark::bad);
    add(format("Lines {}", moored ? "all fast" : "—"), moored);
}

// Each kind once: how often, and how hard
static std::string each_once(const std::vector<ContactReport>& contacts)
{
    using Kind = ContactReport::Kind;
    std::string all;
    for (Kind kind : {Kind::pier, Kind::heavy, Kind::aground}) {
        int times = 0;
        double kn = 0;
        for (auto& c : contacts)
            if (c.kind == kind) ++times, kn = std::max(kn, c.kn);
        if (!times) continue;
        all += format("{}{} at {:.1f} kn", all.empty() ? "" : ", ",
            kind == Kind::heavy ? "hard landing" : CONTACT_KIND(kind), kn);
        if (times > 1) all += format(" ({} times)", times);
    }
    return all;
}

std::vector<CheckRow> Berthing::rows() const
{
    std::vector<CheckRow> out;
    const double kn = shown(max_sog_near, 1);
    out.push_back({Check::berth_approach, 15,
        !came_near    ? 0
            : kn <= 3 ? 15
            : kn <= 4 ? 8
                      : 0,
        came_near ? format("Highest speed within 3 cables of the berth: {:.1f} kn (full marks ≤ 3 kn).", kn)
                  : "She did not come within 3 cables of the berth."});
    if (!landing) {
        out.push_back({Check::berth_landing, 30, 0, "She did not come alongside the berth."});
        out.push_back({Check::berth_alignment, 10, 0, "Not marked: she did not come alongside."});
        out.push_back({Check::berth_position, 15, 0, "Not marked: she did not come alongside."});
    } else {
        const Landing l{shown(landing->kn, 2), shown(landing->dh), std::trunc(landing->along),
            landing->by_lines, landing->prior};
        if (l.prior > 0) {
            out.push_back({Check::berth_landing, 30, 0,
                "She came alongside only after contact with the pier or the shore."});
            out.push_back({Check::berth_alignment, 10, 0, "Not marked: the landing followed a contact."});
        } else {
            out.push_back({Check::berth_landing, 30,
                l.kn <= 0.2       ? 30
                    : !l.hard()   ? 20
                    : l.kn <= 0.5 ? 8
                                  : 0,
                l.by_lines
                    ? format("Brought alongside within reach of the lines at {:.2f} kn toward the face, "
                             "without touching the fenders.",
                        l.kn)
                    : format(
                        "Landed on the fenders at {:.2f} kn (full marks ≤ 0.2 kn; a big ship lands at a few "
                        "centimetres a second).",
                        l.kn)});
            out.push_back({Check::berth_alignment, 10,
                l.dh <= 5        ? 10
                    : l.dh <= 10 ? 5
                                 : 0,
                format("Heading {:.0f}° off the line of the berth (parallel is best).", l.dh)});
        }
        double off = std::abs(l.along);
        out.push_back({Check::berth_position, 15,
            off <= 25       ? 15
                : off <= 60 ? 8
                            : 0,
            format("Midships {} m from her berthing position (full marks within 25 m).{}", int(off),
                off <= 25         ? ""
                    : l.along > 0 ? " She lay short of it."
                                  : " She had run past it.")});
    }
    out.push_back({Check::berth_contact, 20, contacts.empty() ? 20 : 0,
        !contacts.empty()                ? format("Contact: {}.", each_once(contacts))
            : landing && landing->hard() ? "No other contact with the pier, the shore or the bottom."
                                         : "No contact with the pier, the shore or the bottom."});
    out.push_back({Check::berth_lines, 10, fast ? 10 : 0,
        fast ? "Made fast fore and aft." : "The lines were not made fast."});
    return out;
}
