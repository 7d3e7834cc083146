#include "scenes/ships/lettering.h"

using glm::dvec3;

void hold_number(Batch& b, dvec3 centre, int number)
{
    constexpr std::string_view lit[] = {"", "bc", "abdeg", "abcdg", "bcfg", "acdfg", "acdefg", "abc"};
    // Seven strokes, the foremost first, then clockwise; the last in the middle.
    constexpr double strokes[][4] = {
        // x, z, across, along
        {0, -0.52, 0.62, 0.14},
        {0.32, -0.26, 0.14, 0.46},
        {0.32, 0.26, 0.14, 0.46},
        {0, 0.52, 0.62, 0.14},
        {-0.32, 0.26, 0.14, 0.46},
        {-0.32, -0.26, 0.14, 0.46},
        {0, 0, 0.62, 0.14},
    };
    uint8_t key = b.key;
    b.key = Role::letters, b.col = hex(0xe2e2ce);
    for (char c : lit[number]) {
        auto [x, z, across, along] = strokes[c - 'a'];
        b.box(centre + dvec3(x, 0.006, z), {across, 0.012, along}, glm::dmat3(1), false);
    }
    b.key = key;
}
