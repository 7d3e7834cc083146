#include "scenes/shell/boards/line_rows.h"
#include "base/text.h"
#include <fmt/format.h>

using namespace ShellUI;
using fmt::format;

constexpr double TONNE_FORCE = 9806.65;            // N
constexpr size_t FROM_BOW[] = {0, 4, 1, 2, 5, 3};  // of Moorings::lines

struct TensionBar : Control {
    double frac = 0;  // of the breaking load
    Color color = GOOD;

    TensionBar()
    {
        least = {px(50), px(4)};
        hand = Hand::ignore;
    }
    void draw(Canvas& c) override
    {
        c.box({0, 0, size().x, size().y}, box(DIM.at(0.18), CLEAR, 2, 0));
        if (frac > 0) c.box({0, 0, size().x * std::min(frac, 1.), size().y}, box(color, CLEAR, 2, 0));
    }

protected:
    void mark(Mark& m) const override { m.add(frac, color); }
};

void LineRows::build(Column& board)
{
    Column& column = board.add(vbox(small ? 2 : 3));
    all = &column, column.name = "lines";
    if (small)
        build_for_thumbs(column);
    else
        build_switches(column);
}

void LineRows::build_switches(Column& column)
{
    for (size_t i : FROM_BOW) {
        Row& row = column.add(hbox(5));
        LineRow& line = rows[i];
        line.name = &row.add(label("", 8.5));
        line.name->least.x = px(54), line.name->share_x = 1;
        Column& load = row.add(vbox(1));
        load.fill_y = Fill::middle;
        line.tension = &load.add(label("", 9));
        line.tension->align = Align::right;
        line.bar = &load.make<TensionBar>();
        line.next = nullptr;
        line.winch = &row.add(segmented<Winch>(
            {{Winch::heave, "HEAVE"}, {Winch::hold, "HOLD"}, {Winch::slack, "SLACK"}}, Winch::hold,
            [this, i](const Winch& to) {
                give(LineOrder{i, to});
            },
            38, 18));
        line.winch->gap = pxi(2);
        for (auto& [winch, key] : line.winch->buttons) tight(*key).text_size = pxi(8);
    }
    Row& ends = column.add(hbox(3));
    for (Station end : {Station::fwd, Station::aft}) {
        const std::string key(STATION(end));
        ends.add(label(upper(key) + " ALL", 7.5, DIM)).share_x = 1;
        for (auto [text, winch] :
            {std::pair("HV", Winch::heave), std::pair("HLD", Winch::hold), std::pair("SLK", Winch::slack)})
            tight(ends.add(button(
                      text,
                      [this, end, w = winch] {
                          give(WinchOrder{end, w}), refresh();
                      },
                      Kind::secondary, 26, 18, 7.5)))
                .name
                = key + '_' + std::string(WINCH(winch));
    }
}

// From HOLD to HEAVE, which takes power, to SLACK, and round again
Winch LineRows::after(Winch w) const
{
    if (w == Winch::slack) return Winch::hold;
    return w == Winch::hold && desk.sim->emergency.power() == Power::main ? Winch::heave : Winch::slack;
}

// Two in a row, a key each.
void LineRows::build_for_thumbs(Column& column)
{
    Grid& grid = column.make<Grid>(2, dvec2(px(6), px(2)));
    for (size_t i : {0, 3, 4, 5, 1, 2}) {  // the forward ones on the left
        Row& row = grid.add(hbox(4));
        LineRow& line = rows[i];
        Column& load = row.add(vbox(0));
        load.fill_y = Fill::middle;
        line.name = &load.add(label("", 7.5));
        line.name->least.x = px(60);
        line.tension = &load.add(label("", 9));
        line.bar = &load.make<TensionBar>();
        line.winch = nullptr;
        line.next = &tight(row.add(button(
            "",
            [this, i] {
                give(LineOrder{i, after(gear().moorings.lines[i].winch)}), refresh();
            },
            Kind::secondary, 48, 28, 8)));
    }
    Row& ends = column.add(hbox(6));
    for (Station end : {Station::fwd, Station::aft}) {
        const size_t first = end == Station::fwd ? 0 : 3;
        Button& key = tight(ends.add(button(
            "ALL " + upper(STATION(end)) + "  ·  NEXT",
            [this, end, first] {
                give(WinchOrder{end, after(gear().moorings.lines[first].winch)}), refresh();
            },
            Kind::secondary, 100, 28, 8.5)));
        key.share_x = 1;
    }
}

void LineRows::start_anew()
{
    fast = false;
    for (LineRow& r : rows) {
        if (!r.parted) forget(r.said);
        r.parted = r.near = r.render = false;
    }
}

void LineRows::refresh()
{
    const Moorings& moorings = gear().moorings;
    all->visible = moorings.fast && open(Which::lines);
    if (!moorings.fast) {
        if (fast && std::ranges::all_of(moorings.lines, &MooringLine::parted))
            alarm("The last line has PARTED — she is adrift! Take the tugs, or let go an anchor.");
        return start_anew();
    }
    fast = true;
    for (size_t i = 0; i < rows.size(); ++i) {
        show(rows[i], moorings.lines[i]);
        warn(rows[i], moorings.lines[i]);
    }
}

void LineRows::show(LineRow& row, const MooringLine& line)
{
    const double f = line.parted ? 0 : Moorings::frac(line);
    const Color color = f < 0.4 ? GOOD : f <= Moorings::WARN_FRAC ? WARN : BAD;
    row.name->text = upper(line.name), row.name->color = line.parted ? FAINT : INK;
    row.tension->text = line.parted ? "PARTED" : format("{:.1f} t", line.tension / TONNE_FORCE);
    row.tension->color = line.parted ? BAD : f < 0.4 ? INK : color;
    row.bar->frac = f, row.bar->color = color;
    const char *heave = line.stalled ? "STALL" : "HEAVE", *hold = line.rendering ? "RENDER" : "HOLD";
    if (row.next) {
        row.next->text = line.winch == Winch::heave ? heave : line.winch == Winch::hold ? hold : "SLACK";
        row.next->disabled = line.parted, row.next->selected = line.winch != Winch::hold;
        return;
    }
    row.winch->select(line.winch);
    for (auto& [winch, key] : row.winch->buttons) key->disabled = line.parted;
    row.winch->buttons[0].second->text = heave, row.winch->buttons[1].second->text = hold;
}

// Each report once, until the load has come well down again.
void LineRows::warn(LineRow& row, const MooringLine& line) const
{
    const double f = Moorings::frac(line);
    const std::string who
        = format("{} — {}", line.end == Station::fwd ? "Forecastle" : "Aft station", line.name);
    const int tonnes = int(std::lround(line.tension / TONNE_FORCE));
    if (line.parted) {
        if (!std::exchange(row.parted, true))
            alarm(row.said,
                who + " has PARTED! Stand clear of the snap-back zone. Heave up the remaining lines.");
        return;
    }
    if (f > Moorings::WARN_FRAC) {
        if (!std::exchange(row.near, true))
            alarm(row.said,
                format("{} near parting: {} t ({} % of breaking load). {}", who, tonnes, std::lround(f * 100),
                    line.winch == Winch::slack ? "It is slacked away already — stop her, or let all lines go."
                                               : "Ease it — SLACK."));
    } else if (line.rendering && !row.near) {
        if (!std::exchange(row.render, true))
            report(row.said, format("{} rendering on the brake at {} t.", who, tonnes));
    }
    if (f < 0.5) row.near = row.render = false;
}
