// What stands and is painted on a pier behind its cranes: lanes, stacks of containers, masts with
// floodlights.
#include "base/hash.h"
#include "base/random.h"
#include "scenes/harbour/yard.h"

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
        b.box(turned * dvec3(0, -0.35, 1.5) + dvec3(0, MAST, 0), {0.7, 0.5, 0.45}, turned * turn_x(0.5));
    }
}

struct Terminal {
    Yard& y;
    const PierFrame& f;
    Random& dice;
    double back = -f.width / 2 + 6, front = f.sea_rail() - 2 * f.gauge - 11;  // u of the stacks
    double land_rail = f.sea_rail() - 2 * f.gauge;

    // A flat strip on the deck.
    void strip(double u0, double u1, double z0, double z1, double up, Color c)
    {
        Batch& b = y.quays;
        b.col = c;
        b.quad(f.at(u0, DECK_Y + up, z0), f.at(u1, DECK_Y + up, z0), f.at(u1, DECK_Y + up, z1),
            f.at(u0, DECK_Y + up, z1), {0, 1, 0});
    }

    void ground()
    {
        double head = -f.length / 2, root = f.length / 2, edge = f.width / 2;
        Batch& b = y.quays;
        b.key = Key::concrete;
        strip(land_rail - 5, edge - 0.5, head + 0.5, root - 0.5, 0.015, {0.54f, 0.53f, 0.50f});
        strip(-edge + 0.5, land_rail - 5, head + 0.5, root - 0.5, 0.015, {0.30f, 0.30f, 0.31f});
        for (double rail : {f.sea_rail(), land_rail}) {
            b.key = Key::concrete,
            strip(rail - 0.45, rail + 0.45, head + 1, root - 1, 0.03, {0.70f, 0.69f, 0.66f});
            b.key = Key::paint,
            strip(rail - 0.08, rail + 0.08, head + 1, root - 1, 0.12, {0.33f, 0.32f, 0.31f});
        }
        b.key = Key::paint;
        for (double u : {edge - 2.2, -edge + 2.2})
            strip(u - 0.1, u + 0.1, head + 2, root - 2, 0.04, {0.85f, 0.66f, 0.10f});
        for (double u = land_rail + 4.5; u < f.sea_rail() - 3; u += 4.2)
            for (double z = head + 6; z < root - 6; z += 9)
                strip(u - 0.08, u + 0.08, z, z + 3, 0.045, {0.86f, 0.86f, 0.84f});
    }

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
            for (int bay = 0; bay < 6; ++bay)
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
                        dvec3 at
                            = f.at(back + 1.4 + 2.8 * row, DECK_Y + h * (t + 0.5), z + pitch * bay + 6.5);
                        for (double off : pair ? std::vector{-3.06, 3.06} : std::vector{0.0}) {
                            Inst one;
                            one.box(at + f.pose.basis * dvec3(0, 0, off), {2.44, h, pair ? 6.06 : 12.19}, c,
                                f.pose.basis * turn_y(dice.real() < 0.5 ? PI : 0));
                            one.list[0].data = {cold, dice.real(0.1, 1), 0, 0};
                            stood.add(bay, row, {at.x, DECK_Y, at.z}, h * (t + 1), one.list[0]);
                        }
                    }
                }
            stood.put(all, f.pose.basis);
            z += 6 * pitch + 12;
        }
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
    return BOXES[dice.range(0, std::size(BOXES) - 1)];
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
    for (const PierFrame& f : pier_frames(y.port)) {
        Terminal t{y, f, dice};
        t.ground(), t.stacks(all), t.masts(masts);
    }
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
