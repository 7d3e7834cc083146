// What stands on a pier under and behind its cranes: stacks of containers, the machines that serve them,
// masts with floodlights.
#include "base/hash.h"
#include "base/random.h"
#include "scenes/harbour/apron.h"
#include "scenes/harbour/yard_gear.h"

using namespace SimMath;
using Key = HarbourLooks;

namespace {

constexpr Color BOXES[] = {hex(0xa43825), hex(0xb1512d), hex(0x214575), hex(0x40789e), hex(0x9ca19d),
    hex(0xdfd9ca), hex(0x287354), hex(0xbc8738), hex(0x87533f), hex(0x177e85), hex(0xe77824), hex(0x565b63),
    hex(0xc6b391), hex(0x8c2733)};

constexpr double MAST = 30;  // m

void mast(Batch& b)
{
    b.col = {0.60f, 0.61f, 0.62f}, b.cyl({}, {0, MAST, 0}, 0.42, 0.2, 6, false);
    b.col = {0.42f, 0.43f, 0.44f}, b.box({0, MAST, 0}, {3.6, 0.35, 3.6});
}

void mast_parts(Batch& b)
{
    b.col = {0.60f, 0.61f, 0.62f}, b.box({0, 0.4, 0}, {1.1, 0.8, 1.1});
    b.col = {0.22f, 0.23f, 0.24f};
    for (int k = 0; k < 6; ++k) {
        glm::dmat3 turned = turn_y(k * PI / 3);
        dvec3 at = turned * dvec3(0, -0.35, 1.5) + dvec3(0, MAST, 0);
        turned *= turn_x(0.5);
        b.box(at, {0.7, 0.5, 0.45}, turned);
        b.key = Key::lens, b.col = {0.90f, 0.88f, 0.80f};
        b.box(at - turned[1] * 0.26, {0.6, 0.04, 0.36}, turned);
        b.key = Key::paint, b.col = {0.22f, 0.23f, 0.24f};
    }
}

struct Terminal {
    Yard& y;
    const PierFrame& f;
    Random& dice;
    YardGear& gear;
    Apron& apron;
    double back = -f.width / 2 + 6, front = f.land_rail() - 11;  // u of the stacks
    double lane = f.land_rail() + 6.5;                           // of the lorries under the hooks

    void stacks(Containers& all)
    {
        int rows = std::max(0, int((front - back) / 2.8)), count = 0, block = 0;
        auto fits = [&](double z) { return z + 78 < f.last_station(); };
        for (double z = -f.length / 2 + 30; fits(z); z += 90) ++count;
        for (double z = -f.length / 2 + 30; fits(z); ++block) {
            bool empty = count >= 3 && block == count - 1, cold = count >= 3 && block == 1;
            double pitch = cold ? 14 : 13, fill = empty || cold ? 0.92 : dice.real(0.55, 1);
            int most = empty ? 6 : cold ? 4 : dice.range(3, 5);
            Color lines[3];
            for (Color& c : lines) c = container_colour(dice);
            ContainerBlock stood;
            for (int bay = 0; bay < 6; ++bay) {
                const double middle = z + pitch * bay + 6.5;
                if (rows) apron.contact(f, back + 1.4 * rows, middle, 2.75 * rows, 11.9, 0.42, 2.15);
                for (int row = 0, tiers = 0; row < rows; ++row) {
                    if (dice.real() > fill) continue;
                    if (!tiers || dice.real() < 0.4) tiers = dice.range(empty ? most - 2 : 1, most);
                    bool pair = !empty && !cold && dice.real() < 0.2;
                    double h = cold || (!pair && dice.real() < 0.45) ? 2.9 : 2.59;
                    for (int t = 0; t < tiers; ++t) {
                        Color c = container_colour(dice);
                        if (cold && dice.real() < 0.85) c = {0.86f, 0.87f, 0.85f};
                        if (!cold && dice.real() < 0.55) c = lines[dice.range(0, empty ? 1 : 2)];
                        c = c.dark((0.79 + 0.21 * (t + 1) / tiers) * dice.real(0.94, 1.05));
                        dvec3 at = f.at(back + 1.4 + 2.8 * row, DECK_Y + h * (t + 0.5), middle);
                        for (double off : pair ? std::vector{-3.06, 3.06} : std::vector{0.0}) {
                            Inst one;
                            one.box(at + f.pose.basis * dvec3(0, 0, off), {2.44, h, pair ? 6.06 : 12.19}, c,
                                f.pose.basis * turn_y(dice.real() < 0.5 ? PI : 0));
                            one.list[0].data = {cold, dice.real(0.1, 1), 0, 0};
                            stood.add(bay, row, {at.x, DECK_Y, at.z}, h * (t + 1), one.list[0]);
                        }
                    }
                }
            }
            stood.put(all, f.pose.basis);
            if (cold)
                for (int i = 0; i < 3; ++i)
                    gear.reefer_rack(f, back, back + 2.8 * rows, z + (2 * i + 1) * pitch - 0.5, most);
            else
                gear.gantry(f, back - 1.4, front + 4.2, z + dice.real(12, 66), dice);
            z += 6 * pitch + 12;
        }
    }

    // A lorry waits under each crane; one that works has a second behind it.
    void lorries(const std::vector<double>& stations, const std::vector<CraneRecord>& cranes)
    {
        for (size_t n = 0; n < cranes.size(); ++n) {
            for (double z : {stations[n] - 9, stations[n] + 9})
                for (double rail : {f.land_rail(), f.sea_rail()})
                    apron.contact(f, rail, z, 2.25, 7.5, 0.85, 2.35);
            for (int i = 0; i <= cranes[n].works; ++i) {
                const bool hooked = cranes[n].works && i == 0, loaded = !hooked && dice.real() < 0.5;
                const double u = lane + 8.4 * i, z = stations[n] + (hooked ? -0.5 : dice.real(-12, 12));
                gear.tractor(f, u, z, loaded, dice);
                apron.contact(f, u, z - 1.1, 2.47, 15.24, 0.67, 1.65);
                apron.contact(f, u, z - 6.33, 2.48, 4.65, 0.92, 0.6);
                apron.contact(f, u, z + 5.22, 2.5, 2.5, 0.89, 0.53);
            }
        }
    }

    // One in each half of the pier, well clear of the cranes.
    void carriers(const std::vector<double>& cranes)
    {
        for (bool first : {true, false}) {
            const double wanted = dice.real(-0.4, 0.25) * f.length;
            double best = first ? 28 - f.length / 2 : f.length / 2 - 66, off = 1e9;
            for (double z = 24 - f.length / 2; z < f.length / 2 - 50; z += 10) {
                auto near = [&](double crane) { return std::abs(crane - z) < 35; };
                if ((first ? z > -12 : z < 12) || std::ranges::any_of(cranes, near)) continue;
                if (std::abs(z - wanted) < off) best = z, off = std::abs(z - wanted);
            }
            gear.straddle(f, lane, best, dice);
            apron.contact(f, lane, best, 4, 9, 0.46, 1.9);
        }
    }

    // Where a ship of the port lies, two tugs wait at the head: the one face where the trainee never does.
    void tugs()
    {
        if (!f.berthed()) return;
        for (double u : {-15.0, 13.0})
            gear.tug({f.pose.basis * turn_y(PI / 2), f.at(u, 0, -f.length / 2 - 8)});
    }

    void masts(Inst& all)
    {
        for (double u : {back - 3, front + 7.5})
            for (int i = 0; i < int(f.length / 70); ++i) {
                dvec3 foot = f.at(u, DECK_Y, -f.length / 2 + 35 + 70 * i);
                all.add({glm::dmat3(1), foot}, WHITE);
                y.masts.push_back(foot + dvec3(0, MAST - 0.8, 0));
            }
    }
};

}

Color container_colour(Random& dice)
{
    return container_colour(dice.range(0, std::size(BOXES) - 1));
}

Color container_colour(int n)
{
    return BOXES[size_t(n) % std::size(BOXES)];
}

void ContainerBlock::add(int bay, int row, dvec3 foot, double top, const Instance& one)
{
    boxes.push_back({one, bay, row, top});
    stacks[{bay, row}] = {foot, top};
}

void ContainerBlock::put(Containers& to, const glm::dmat3& turned) const
{
    constexpr double LEVEL = 0.5;  // m: heights differ a little from stack to stack
    auto over = [&](int bay, int row, double h) {
        auto found = stacks.find({bay, row});
        return found != stacks.end() && found->second.top > h;
    };
    for (const Box& b : boxes) {
        double level = b.top - LEVEL;
        bool hidden = over(b.bay, b.row, b.top + LEVEL) && over(b.bay - 1, b.row, level)
            && over(b.bay + 1, b.row, level) && over(b.bay, b.row - 1, level)
            && over(b.bay, b.row + 1, level);
        if (!hidden) to.seen.list.push_back(b.one);
    }
    for (auto first = stacks.begin(); first != stacks.end();) {  // neighbours of a height cast as one
        auto last = first, next = std::next(first);
        auto joins = [&] {
            return next != stacks.end() && next->first.first == first->first.first
                && next->first.second == last->first.second + 1
                && std::abs(next->second.top - first->second.top) < LEVEL;
        };
        for (; joins(); ++next) last = next;
        dvec3 a = first->second.foot, b = last->second.foot;
        double top = first->second.top;
        to.shadows.box(
            (a + b) / 2.0 + dvec3(0, top / 2, 0), {distance(a, b) + 2.44, top, 12.19}, WHITE, turned);
        first = next;
    }
}

std::vector<Node*> build_terminals(Yard& y)
{
    Random dice(fnv1a(y.port.id) + 11);
    Containers all;
    Inst masts;
    YardGear gear;
    Apron apron;
    for (const PierFrame& f : pier_frames(y.port)) {
        std::vector<CraneRecord> cranes;
        std::vector<double> stations;
        for (const CraneRecord& c : y.cranes)
            if (c.pier == f.number)
                cranes.push_back(c), stations.push_back((inverse(f.pose) * c.at.position).z);
        Terminal t{y, f, dice, gear, apron};
        t.stacks(all), t.carriers(stations), t.lorries(stations, cranes), t.tugs(), t.masts(masts);
    }
    gear.put(y), apron.put(y);
    build_back_yard(y, all, dice);
    Batch pole, lamps;
    mast(pole), mast_parts(lamps);
    place(
        y.root, "Masts", in_squares(masts, 100), mesh(pole.data()), y.looks.solid[Key::paint], {.end = 5000});
    place(y.root, "MastParts", in_squares(masts, 100), mesh(lamps.data()), y.looks.solid[Key::paint],
        {.end = 600});
    for (Node* n : place(y.root, "StackShadows", in_squares(all.shadows, 80), y.looks.standing,
             y.looks.solid[Key::paint], {.end = 1000}))
        n->casts_shadow = n->only_shadow = true;
    return place(y.root, "TerminalBoxes", in_squares(all.seen, 80), y.looks.standing, y.looks.box,
        {.end = 9000, .fade = 1200});
}
