/*
 * Turns the state of a running simulation into strings and lays them out as a panel with one
 * button. handover() reads the ship, the traffic, the weather and the standing orders into a
 * HandoverData. The card's constructor builds its widgets from that data alone, so the card shows
 * the moment at which handover() was called and doesn't follow the ship afterwards. needs() gives
 * the sizes for several widths, so that a caller can choose among them.
 */
#include "scenes/crew/handover_card.h"
#include "base/text.h"
#include "sim/sea/beaufort.h"
#include "sim/ship/target_types.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace ShellUI;
using fmt::format;

namespace {

// Sight and radar are counted apart, so a vessel that is both seen and within detection range is
// in both numbers. The two can add up to more than the vessels there are.
std::string traffic(const Simulation& sim)
{
    const Situation& now = sim.watch.now;
    const OwnShip& own = now.own;
    const Contact* nearest = nullptr;
    int seen = 0, echoes = 0;
    for (const Contact& c : now.others) {
        if (!c.counts()) continue;
        const double range = distance(c.pos, own.pos);
        seen += Lookout::sees(c, own.pos, sim.tod, sim.vis_nm);
        // The range at which a ship of this length shows is cut at 24 nm: one that could be
        // detected at 30 nm is still no echo at 25.
        echoes += range <= std::min(TargetTypes::detect_nm(c.length_m), 24.);
        if (!nearest || range < distance(nearest->pos, own.pos)) nearest = &c;
    }
    // A contact may exist and yet be neither seen nor detected, so having a nearest one isn't
    // enough to report traffic.
    if (!nearest || (!seen && !echoes)) return "None in sight or on radar.";
    const dvec2 to = nearest->pos - own.pos;
    return format("{} in sight, {} on radar · nearest {}, {:.1f} nm", seen, echoes,
        Lookout::words(SimMath::off_bow(own.hdg, to)), length(to));
}

// The time to call the Master runs from now, and the radar takes a minute to show it: whoever comes that
// close within that minute counts, too.
bool comes_close(const Simulation& sim)
{
    const StandingOrders& orders = sim.watch.team.orders;
    std::vector<CloseVessel> near;
    find_close(sim.watch.now, orders.cpa_nm, orders.tcpa_min + 1, near);
    // A ship at rest gives no here, however close the others come.
    return !near.empty() && !at_rest(sim.status());
}

std::string visibility(double nm)
{
    // Zero or less means that no limit is set. It has to be caught first, or it would be printed
    // as a distance of 0.0 nm.
    if (nm <= 0) return "Good";
    return format("{:.1f} nm{}", nm, nm < StandingOrders::VIS_NM ? " — restricted visibility" : "");
}

BoxStyle look()
{
    BoxStyle b = box({0.027f, 0.075f, 0.155f, 0.94f}, GOLD.at(0.55), 14);
    b.shadow = BLACK.at(0.45), b.spread = pxi(14);
    return b;
}

}

HandoverData handover(const Simulation& sim, std::string_view exercise)
{
    constexpr Table<TimeOfDay, const char*> WATCH{{"08–12", "16–20", "20–24"}};
    const StandingOrders& orders = sim.watch.team.orders;
    const Vessel& own = sim.own();
    const bool officer = sim.watch.team.has_master();
    // Without a sea there is no force to read, and the weather row and the orders both go by force
    // 0.
    const int bf = sim.sea ? sim.sea->beaufort() : 0;
    const Smcp::Context c = sim.vhf_context();
    HandoverData d{.title = officer ? "WATCH HANDOVER" : "YOU HAVE THE CON",
        .sub = officer ? format("{} watch · {} · {}", WATCH[sim.tod], own.name, exercise)
                       : format("You are the Master · {}", exercise),
        .orders_head = officer
            ? format("MASTER'S {} ORDERS  ·  CALL ME IF", sim.tod == TimeOfDay::day ? "STANDING" : "NIGHT")
            : "IN COMMAND",
        .button = officer ? "I HAVE THE WATCH" : "I HAVE THE CON"};
    d.rows = {{"POSITION", c.pos_text},
        {"COURSE · SPEED",
            format("{}° · {} kn · {}", three_figures(own.hdg), fixed(own.stw, 1),
                own.helm_mode == HelmMode::autopilot ? "autopilot" : "hand steering")},
        {"TRAFFIC", traffic(sim)}, {"GYRO ERROR", "Nil — gyro and magnetic compass compared at the handover"},
        {"WEATHER",
            format("Wind {}° force {} ({})", three_figures(sim.wind_dir), bf, lower(Beaufort::name(bf)))},
        {"VISIBILITY", visibility(sim.vis_nm)},
        {"CPA LIMIT",
            format("{:.1f} nm within {:.0f} min ({}) · ARPA alarm set", orders.cpa_nm, orders.tcpa_min,
                orders.area)}};
    // Only an officer has somebody to call, so only he gets the call-me lines and the quote. For a
    // Master the quote stays empty, and the card leaves it out.
    if (officer) {
        d.orders = orders.call_me_lines(comes_close(sim), sim.vis_nm, bf);
        d.quote = "Master: \"Call me if you are in any doubt — I would rather be called early than late.\"";
    } else {
        d.orders = {"You are the Master: no one to call — the decisions are yours.",
            format(
                "The ARPA CPA alarm is set to {:.1f} nm within {:.0f} min.", orders.cpa_nm, orders.tcpa_min)};
    }
    return d;
}

HandoverCard::HandoverCard(const HandoverData& d, std::function<void()> accepted)
    : Panel(look(), px(12))
{
    name = "handover";
    Column& all = add(vbox(7));
    Row& head = all.add(hbox(8));
    head.add(dlabel(d.title, 12.5, GOLD_LIGHT, 700, 2));
    Label& sub = head.add(label(d.sub, 8.5, DIM, 0.3));
    // The subtitle holds the ship's and the exercise's names, whose length isn't known here, so it
    // is the part of the head that may be cut.
    sub.share_x = 1, sub.shortened = true;
    all.add(rule());

    Row& columns = all.add(hbox(16));
    Grid& grid = columns.make<Grid>(2, dvec2(px(10), px(3)));
    grid.share_x = 1.1, grid.fill_y = Fill::begin;
    for (const auto& [what, value] : d.rows) {
        Label& l = grid.add(label(what, 7.8, GOLD, 1, 0.25));
        l.upright = Fill::begin;
        grid.add(wrap_label(value, 9, INK, 240)).share_x = 1;
    }
    Column& right = columns.add(vbox(3));
    right.share_x = 1, right.fill_y = Fill::begin;
    right.add(label(d.orders_head, 8.5, GOLD, 1.6, 0.25));
    for (const std::string& line : d.orders) right.add(wrap_label("•  " + line, 8.8, INK, 290));
    if (!d.quote.empty()) right.add(wrap_label(d.quote, 8.6, TEAL, 290));

    Row& foot = all.add(hbox(8));
    foot.add(wrap_label("Training and familiarisation aid only. Not an approved STCW simulator and not for "
                        "navigation.",
                 7.4, FAINT, 200))
        .share_x
        = 1;
    foot.add(button(d.button, std::move(accepted), Kind::primary, 170, 34, 11)).name = "accept";
}

// Tries five widths, from the widest down to 60 % of it: with 700 to spend they are 700, 630, 560,
// 490 and 420. The sixth entry stays zero.
std::array<dvec2, 6> HandoverCard::needs(double view) const
{
    std::array<dvec2, 6> all{};
    const double most = std::min(view - px(28), px(760));
    for (size_t i = 0; i < 5; ++i) all[i] = natural(most * (1 - 0.1 * double(i)));
    return all;
}
