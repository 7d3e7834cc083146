#include "scenes/instruments/sight_line.h"
#include <gtest/gtest.h>

using namespace SimMath;

namespace {

Contact at(const char* id, double bearing, double nm, double length = 100)
{
    return {.id = id, .pos = vec_from_course(bearing, nm), .length_m = length};
}

}

// The eye is in the middle of the chart, the own ship heads north.
TEST(SightLine, WhomHeHasBeforeHim)
{
    struct Case {
        const char* what;
        SightLine sight;
        Contacts ships;
        const char* found;  // an id, or a part of the reason
    };
    const Case cases[] = {
        {"nobody", {.bearing = 90}, {at("A", 100, 2)}, "No vessel"},
        {"the nearer one to the line, whatever her range", {.bearing = 90},
            {at("A", 91, 1), at("B", 89.5, 8)}, "B"},
        {"long and close: far off the line, and still on it", {.bearing = 90}, {at("A", 95.7, 1, 300)}, "A"},
        {"but no further", {.bearing = 90}, {at("A", 96, 1, 300)}, "No vessel"},
        {"a boat too far off for the glasses is in nobody's way", {.bearing = 90},
            {at("A", 90, 12.9, 16), at("B", 90.8, 8)}, "B"},
        {"nor are lights beyond theirs", {.bearing = 90, .tod = TimeOfDay::night}, {at("A", 90, 15, 300)},
            "No vessel"},
        {"without a cross-hair, whom he looks at", {.bearing = 90, .glasses = false},
            {at("A", 98, 5), at("B", 81, 5)}, "A"},
        {"with the glasses on the sun", {.bearing = 90, .lower = 47}, {at("A", 90, 2)}, "No vessel"},
        {"across north", {.bearing = 359.5}, {at("A", 0.3, 3)}, "A"},
        {"beyond the fog", {.bearing = 90, .vis_nm = 1}, {at("A", 90, 1.1)}, "visibility"},
        {"in a fog bank", {.bearing = 90}, {{.id = "A", .pos = {3, 0}, .veiled = true}}, "visibility"},
        {"behind the house", {.bearing = 270}, {at("A", 270, 3)}, "port wing"},
        {"behind it from the port wing", {.bearing = 90, .wing = -1}, {at("A", 90, 3)}, "starboard wing"},
        {"over the bow", {.bearing = 295}, {at("A", 295, 3)}, "A"},
        {"over the other quarter", {.bearing = 200}, {at("A", 200, 3)}, "A"},
        {"fog and house: the last reason", {.bearing = 270, .vis_nm = 2}, {at("A", 270, 3), at("B", 270, 1)},
            "port wing"},
        {"hidden by a larger one", {.bearing = 90}, {at("A", 90, 4), at("B", 90.6, 0.5, 330)}, "B"},
        {"over a smaller one", {.bearing = 90}, {at("A", 90, 2, 330), at("B", 90.3, 0.5, 60)}, "A"},
        {"alongside the eye", {.bearing = 90}, {at("A", 90, 0.0004)}, "No vessel"},
    };
    for (const Case& c : cases) {
        const Sighted seen = find_target(c.sight, c.ships);
        const std::string got = seen.ship ? seen.ship->id : seen.why;
        EXPECT_NE(got.find(c.found), std::string::npos) << c.what << ": " << got;
    }
}
