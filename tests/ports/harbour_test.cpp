/*
 * Holds the made ports against a table of rules and, in a second test, sets one ship against a
 * quay. A rule reads the finished PortWorld and appends a sentence to Faults for what it finds
 * wrong; it hands nothing to the next rule. The rules on piers and quay measure along and across a
 * pier instead of in the chart's x and y. The second test is a chain: load, lay alongside, make
 * fast, listen, slacken, and only then throw her at the berth.
 */
#include "sim/port/features.h"
#include "sim/port/light_character.h"
#include "sim/ship/placing.h"
#include "sim/ship/vessels.h"
#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// Piers, marks and what the chart prints: each rule adds a sentence for what breaks it.

namespace {

void piers(const PortWorld& port, Faults& faults)
{
    auto piers = structures_of<Pier>(port.data);
    if (piers.empty() || piers.size() > 6)
        faults.push_back(fmt::format("{} piers, may have 1 to 6", piers.size()));
    for (size_t k = 0; k < piers.size(); k++) {
        auto& p = piers[k];
        auto who = fmt::format("pier {}", k + 1);
        if (p.len < 150) faults.push_back(fmt::format("{} {} m long, needs 150", who, p.len));
        if (p.w < 47) faults.push_back(fmt::format("{} {} m wide, needs 47", who, p.w));
        if (p.hdg != piers[0].hdg) faults.push_back(who + " isn't parallel to the first");

        std::vector<double> cranes;  // along her
        int side = crane_side_of(port.data, p);
        for (auto& c : structures_of<Crane>(port.data)) {
            dvec2 r = c.c - p.c;
            double across = glm::dot(r, pier_right(p)), along = glm::dot(r, pier_axis(p));
            // A crane belongs to this pier within a full width of its centreline and 0.6 of its
            // length from its centre, so a little beyond the edges still counts. For a pier of 200
            // by 50 m that is 50 m across and 120 m along.
            if (std::abs(across) > p.w || std::abs(along) > 0.6 * p.len) continue;
            if (across * side < 0) faults.push_back(who + " has cranes on both sides");
            for (double other : cranes)
                if (std::abs(other - along) < 35)
                    faults.push_back(
                        fmt::format("{}: cranes {:.0f} m apart, need 35", who, std::abs(other - along)));
            cranes.push_back(along);
        }
        if (cranes.size() < 3 || cranes.size() > 5)
            faults.push_back(fmt::format("{} has {} cranes, needs 3 to 5", who, cranes.size()));
    }
}

// Behind the roots a straight quay with flat ground; before it only water.
void quay(const PortWorld& port, Faults& faults)
{
    auto piers = structures_of<Pier>(port.data);
    if (piers.empty()) return;
    dvec2 o = pier_axis(piers[0]), a = pier_right(piers[0]);
    // front becomes the root furthest out and heads the furthest head. While front is still -1e30
    // no pier has been measured, so the first one can't be out of line.
    double front = -1e30, heads = -1e30, left = 1e30, right = -1e30;
    for (auto& p : piers) {
        double root = glm::dot(p.c, o) - p.len / 2, across = glm::dot(p.c, a);
        if (front > -1e30 && std::abs(root - front) > 15)
            faults.push_back(
                fmt::format("pier roots {:.0f} m out of line at {}", std::abs(root - front), place(p.c)));
        front = std::max(front, root), heads = std::max(heads, root + p.len);
        left = std::min(left, across - p.w / 2), right = std::max(right, across + p.w / 2);
    }
    double yard_left = left - 200, yard_right = right + 200;
    if (piers.size() > 1) {
        // The piers may be listed either way across the quay, so the sign of the last step tells
        // on which side to go on. With piers 400 m apart and 50 m wide the point lies 220 + 60 =
        // 280 m past the last centre, beyond the 225 m of the plain margin, and the yard grows to
        // it.
        double last = glm::dot(piers.back().c, a), step = last - glm::dot(piers[piers.size() - 2].c, a);
        double station = last + 0.55 * step + (step > 0 ? 60 : -60);
        yard_left = std::min(yard_left, station), yard_right = std::max(yard_right, station);
    }
    for (double s = yard_left; s <= yard_right; s += 10)
        for (double t = front - 280; t <= front + 25; t += 20)
            if (dvec2 m = o * t + a * s; !port.is_land(m)) {
                faults.push_back("no land for the yard at " + place(m));
                // Ends the outer loop too, as break leaves only the inner one: the port gets one
                // fault, not one for each grid point.
                s = 1e30;
                break;
            }
    // Water is asked for from 35 m before the front, land up to 25 m, so the shore may run in the
    // strip between. The grid crosses the piers themselves and counts on is_land not taking them
    // for land.
    for (double s = left; s <= right; s += 10)
        for (double t = front + 35; t <= heads; t += 20)
            if (dvec2 m = o * t + a * s; port.is_land(m)) {
                faults.push_back("land before the quay at " + place(m));
                s = 1e30;
                break;
            }
}

void marks(const PortWorld& port, Faults& faults)
{
    // Takes "Fl(2) R 10s" apart into the word "Fl(2)" and the rhythm "Fl". A group in brackets
    // passes only with Q, VQ or Fl, and Mo only as Mo(A), so "Oc(2)" and "Mo(U)" are faults.
    auto light = [&](const std::string& name, const std::string& text) {
        auto word = text.substr(0, text.find(' '));
        auto rhythm = word.substr(0, word.find_first_of("(+"));
        bool known = false, grouped = word.find('(') != word.npos && word != "Mo(A)";
        for (auto r : {"F", "Q", "VQ", "Fl", "LFl", "Iso", "Oc", "Mo"}) known = known || rhythm == r;
        if (!known || (rhythm == "Mo" && word != "Mo(A)")
            || (grouped && rhythm != "Q" && rhythm != "VQ" && rhythm != "Fl"))
            faults.push_back(fmt::format("{}: the light \"{}\" isn't shown as written", name, text));
        LightCharacter c(text);
        // In a period of 10 s the last flash must be over by 9 s, or one group would run into the
        // next.
        if (c.flashes.size() > 1 && c.flashes.back()[1] > c.period - 1)
            faults.push_back(fmt::format("{}: no dark spell ends the group of \"{}\"", name, text));
        if (name.find(':') != name.npos) faults.push_back(name + ": a colon in the name");
    };
    for (auto& b : port.data.buoys) {
        light("buoy " + b.name, b.light);
        bool to_port = b.kind == MarkKind::lat_port;
        if (!to_port && b.kind != MarkKind::lat_stbd) continue;
        // In region A the port hand is red, in B green. Comparing the two truths gives this: for a
        // starboard mark in B it is false == false, so "R".
        std::string col = to_port == (port.data.iala == "A") ? "R" : "G";
        if (b.col != col || b.light.find(" " + col) == b.light.npos)
            faults.push_back(fmt::format(
                "buoy {}: {} \"{}\", needs {} in region {}", b.name, b.col, b.light, col, port.data.iala));
    }
    for (auto& l : port.data.lights) light("light " + l.name, l.character);
}

// Cardinal marks are passed on the side that they name; an isolated danger has its mark on it.
void dangers(const PortWorld& port, Faults& faults)
{
    for (auto& b : port.data.buoys) {
        const dvec2 at{b.x, b.y};
        // The shoalest water in a fan of courses 10 degrees apart, sounded each 50 m; land counts
        // as 0 m.
        auto least = [&](double way, double to_either_side, double reach) {  // m of water
            double depth = 1e30;
            for (double off = -to_either_side; off <= to_either_side; off += 10)
                for (double out = 50; out <= reach; out += 50) {
                    const dvec2 m = at + SimMath::vec_from_course(way + off, out);
                    depth = std::min(depth, port.is_land(m) ? 0 : port.depth_m(m));
                }
            return depth;
        };
        if (b.kind == MarkKind::isolated) {
            // The mark must stand in 10 m or less, and within 1 m of the shoalest water found up
            // to 400 m around. In 8 m with 6 m close by, 8 > 7 is a fault.
            if (const double here = port.depth_m(at); here > 10 || here > least(0, 180, 400) + 1)
                faults.push_back(fmt::format("buoy {} stands beside its danger", b.name));
        } else if (b.kind >= MarkKind::card_N && b.kind <= MarkKind::card_W) {
            // Needs the cardinal kinds numbered in a row as north, east, south, west, a quarter
            // turn each.
            const double safe = 90. * (int(b.kind) - int(MarkKind::card_N));
            // Compares the worst water of both sides. The named side must be deeper by at least 1
            // m, so a level bottom is a fault too.
            if (least(safe, 20, 1200) < least(safe + 180, 20, 1200) + 1)
                faults.push_back(fmt::format("buoy {} names the wrong side", b.name));
        }
    }
}

// Lit pairs just outside the edges, at most 1.5 nm apart.
void channel_marks(const PortWorld& port, Faults& faults)
{
    if (!port.data.channel || port.data.buoys.empty()) return;
    double half_w = port.data.channel->half_w.value_or(160), end = 0;
    for (dvec2 p : port.data.channel->pts) end = std::max(end, channel_offset(port.data, p).along);
    for (MarkKind side : {MarkKind::lat_port, MarkKind::lat_stbd}) {
        std::vector<double> along;
        for (auto& b : port.data.buoys) {
            if (b.kind != side) continue;
            auto at = channel_offset(port.data, {b.x, b.y});
            // Makes the offset positive on the side where the mark belongs. A starboard mark 150 m
            // to port, with half_w 160, gives -150 and is told as 310 m inside.
            double out = side == MarkKind::lat_stbd ? at.off : -at.off;
            if (std::abs(out) > half_w + 100) continue;
            if (out < half_w)
                faults.push_back(
                    fmt::format("buoy {} stands {:.0f} m inside the channel", b.name, half_w - out));
            along.push_back(at.along);
        }
        std::sort(along.begin(), along.end());
        // Added after the sort as a last mark, so that the stretch behind the real ones is
        // measured too. A mark beyond it only makes the gap negative, which passes; a side without
        // marks is one long gap.
        along.push_back(end - 1000);  // the last mile is the harbour's
        double last = 0;
        for (double s : along) {
            if (s - last > 1.55 * SimMath::NM)
                faults.push_back(fmt::format(
                    "no {} along {:.1f} nm of the channel", MARK_KIND(side), (s - last) / SimMath::NM));
            last = s;
        }
    }
}

void leading_lights(const PortWorld& port, Faults& faults)
{
    std::vector<PortLight> pair;
    for (auto& l : port.data.lights)
        if (l.range_light) pair.push_back(l);
    if (pair.empty()) return;
    if (pair.size() != 2) return faults.push_back("leading lights come in one pair");
    auto is_front = [](const PortLight& l) { return l.name.find("front") != l.name.npos; };
    // Now the front light comes first, if there is one. Two called front, or none, fail the next
    // test.
    if (is_front(pair[1])) std::swap(pair[0], pair[1]);
    if (!is_front(pair[0]) || is_front(pair[1]))
        return faults.push_back("one leading light must be called front");
    if (pair[1].h <= pair[0].h + 5) faults.push_back("the rear leading light isn't higher");
    double best = 1e30;  // m beside them where the channel begins its leg
    double away = 0;     // nm from there to the rear one
    for (size_t i = 0; port.data.channel && i + 1 < port.data.channel->pts.size(); i++) {
        // u points from the front light to the rear one, and the cross product with it is the
        // distance of a channel point from their line. A leg is as bad as its worse end: 10 m and
        // 40 m count as 40. The leg with the smallest such figure is the one they're taken to lead
        // along.
        dvec2 u = glm::normalize(pair[1].c - pair[0].c), worst{0};
        for (int k : {0, 1}) {
            dvec2 r = port.data.channel->pts[i + k] - pair[0].c;
            worst[k] = std::abs(r.x * u.y - r.y * u.x);
        }
        if (std::max(worst.x, worst.y) >= best) continue;
        best = std::max(worst.x, worst.y);
        away = glm::distance(port.data.channel->pts[i], pair[1].c) / SimMath::NM;
    }
    if (best > 25) faults.push_back(fmt::format("the leading lights lead {:.0f} m beside the channel", best));
    // Both lights must reach the start of the leg, as one alone gives no line; so the shorter
    // range decides.
    if (away > std::min(pair[0].range, pair[1].range))
        faults.push_back(
            fmt::format("the leading lights aren't seen {:.1f} nm off, where they lead in", away));
}

void breakwaters(const PortWorld& port, Faults& faults)
{
    for (auto& b : structures_of<Breakwater>(port.data)) {
        for (dvec2 m : points_along(b.pts, 10)) {
            bool end = std::min(glm::distance(m, b.pts.front()), glm::distance(m, b.pts.back())) < 2.5;
            if (!end && !port.is_land(m))
                return faults.push_back("breakwater not on the chart at " + place(m));
        }
    }
}

void chart(const PortWorld& port, Faults& faults)
{
    auto& d = port.data;
    std::vector<std::string> depths;
    for (auto& c : d.contours) depths.push_back(c.depth);
    if (depths != std::vector<std::string>{"5", "10", "20", "30"})
        faults.push_back("contours aren't 5, 10, 20 and 30 m");
    double last = 0;
    for (auto& s : d.soundings) {
        // A depth rounded to a tenth is off by up to 0.05 m, which this still lets pass.
        if (std::abs(s.depth - port.depth_m({s.x, s.y})) > 0.06)
            faults.push_back(fmt::format("sounding {} at {}, where she finds {:.1f}", s.depth,
                place({s.x, s.y}), port.depth_m({s.x, s.y})));
        if (s.depth < last) return faults.push_back("soundings not shoalest first");
        last = s.depth;
    }
    if (d.vhf.empty()) faults.push_back("no VHF call names the traffic service");
    size_t points = 0;
    for (auto& polygon : d.land) points += polygon.size();
    size_t bytes = 2 * (port.coarse.dm.size() + (port.fine ? port.fine->dm.size() : 0));
    if (points > 15000) faults.push_back(fmt::format("{} land points, may have 15000", points));
    if (d.soundings.size() > 1200)
        faults.push_back(fmt::format("{} soundings, may have 1200", d.soundings.size()));
    if (bytes > 700'000) faults.push_back(fmt::format("{} kB of grids, may have 700", bytes / 1000));
}

}

TEST(Ports, AreBuiltAndMarked)
{
    void (*const rules[])(const PortWorld&, Faults&)
        = {piers, quay, marks, dangers, channel_marks, leading_lights, breakwaters, chart};
    for (auto& port : made_ports())
        for (auto rule : rules) {
            // Each rule starts with an empty list, and ADD_FAILURE doesn't stop the test, so one
            // run tells the faults of all the ports. A new rule needs this signature and a place
            // in the table.
            Faults faults;
            rule(*port, faults);
            for (auto& fault : faults) ADD_FAILURE() << port->id << ": " << fault;
        }
}

// Made fast, she works against her fenders, which is no landing; but slack lines let her come back hard.
TEST(Ports, TellOfAHardBlowThoughHerLinesAreFast)
{
    Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
    const ScenarioRecord& sc
        = *std::ranges::find(Scenarios::list(), std::string_view("port_singapore"), &ScenarioRecord::id);
    ASSERT_EQ(load(sim, sc), "");
    const BerthFace face = free_berths(sim.port()->data).at(0);
    const auto sail = [&](double seconds) {
        for (const double until = sim.time() + seconds; sim.time() < until;) sim.step();
    };
    lay_alongside(sim.own(), face);
    ASSERT_EQ(sim.order(LinesOrder{true}), "");
    std::vector<ContactReport::Kind> told;
    // Connected only once she is fast, so that laying her alongside tells nothing. told is held by
    // reference and must outlive the connection.
    const auto listens
        = sim.landed.connect([&](const ContactReport& report) { told.push_back(report.kind); });
    sail(120);
    EXPECT_TRUE(told.empty());

    sim.order(WinchOrder{{}, Winch::slack});
    sail(60);
    sim.own().place(sim.own().pos() + face.normal * (5 / SimMath::NM), face.hdg_in);
    const dvec2 abeam = SimMath::right_of(SimMath::vec_from_course(face.hdg_in, 1));
    // Sway is positive to starboard. The normal points away from the quay, so if it lies to
    // starboard the quay is to port and she needs -1 to drive onto it.
    sim.own().sway = dot(abeam, face.normal) > 0 ? -1 : 1;  // kn
    sail(60);
    // The whole list is compared: one heavy contact, with nothing told before or after it.
    EXPECT_EQ(told, std::vector{ContactReport::Kind::heavy});
}
