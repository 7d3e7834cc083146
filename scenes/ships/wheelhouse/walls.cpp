#include "scenes/ships/wheelhouse/walls.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"

using namespace RoomSize;

std::span<const Wall> walls()
{
    static constexpr double AFT[] = {-6, -2, 2, 6}, DOOR[] = {1.75}, SIDES[] = {3.6, 5.3, 7};
    constexpr double X = WIDTH / 2 + 0.07;
    // clang-format off
    static constexpr Wall list[] = {
    //   across  at     from   to     windows width low   high  inward
        {true,   DEPTH, -SIDE, SIDE,  AFT,    1.4,  1.25, 2.4,  -1},
        {false,   X,    0,     2.3,   DOOR,   0.6,  1.2,  1.95, -1},
        {false,   X,    2.3,   DEPTH, SIDES,  1.3,  1.25, 2.4,  -1},
        {false,  -X,    0,     2.3,   DOOR,   0.6,  1.2,  1.95,  1},
        {false,  -X,    2.3,   DEPTH, SIDES,  1.3,  1.25, 2.4,   1},
    };
    // clang-format on
    return list;
}

std::vector<Piece> pieces(const Wall& w)
{
    std::vector<Piece> list{{w.from, w.to, 0, w.low}, {w.from, w.to, w.high, HEIGHT}};
    double from = w.from;
    auto pier = [&](double to) {
        if (to - from > 0.02) list.push_back({from, to, w.low, w.high});
    };
    for (double c : w.windows) pier(c - w.width / 2), from = c + w.width / 2;
    pier(w.to);
    return list;
}
