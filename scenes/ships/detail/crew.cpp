/*
 * Models a standing seaman from simple solids: the limbs first, one side after the other, then
 * trunk, head and helmet. The joints are fixed points in metres, and limb joins them with tapered
 * tubes. Only the arm on +x, the helmet's colour and the set itself, added last, depend on radio.
 */
#include "scenes/ships/detail/crew.h"

using glm::dvec3, glm::dmat3;

void rating(Batch& b, bool radio)
{
    constexpr Color COVERALL = hex(0xf0581c), BAND = hex(0xe5e7df), BOOT = hex(0x222d32),
                    SKIN = hex(0xaa6841), GLOVE = hex(0x483d35), YELLOW = hex(0xedb445);
    auto limb = [&](Color c, dvec3 from, dvec3 to, double r0, double r1) {
        b.col = c, b.cyl(from, to, r0, r1, 8, false);
    };
    for (double s : {-1.0, 1.0}) {
        // Looking toward -z he has +x on his right, so it is the right hand that lifts the radio.
        const bool speaks = radio && s > 0;
        const dvec3 foot{0.161 * s, 0.085, 0.082 * s}, knee{0.135 * s, 0.51, 0.034 * s - 0.051},
            hip{0.1 * s, 0.937, 0}, shoulder{0.204 * s, 1.419, -0.02},
            elbow = speaks ? dvec3(0.27, 1.26, -0.26) : dvec3(0.295 * s, 1.14, -0.08),
            wrist = speaks ? dvec3(0.135, 1.52, -0.215) : dvec3(0.204 * s, 0.978, -0.274);
        // The sole ends at y = 0: 0.085 - 0.015 - 0.07.
        b.col = BOOT, b.bbox(foot - dvec3(0, 0.015, 0.04), {0.157, 0.14, 0.294}, 0.03, dmat3(1), false);
        // Boot and trouser leg overlap between 0.35 and 0.42 of the shin, so no gap shows.
        limb(BOOT, foot, mix(foot, knee, 0.42), 0.087, 0.1);
        limb(COVERALL, mix(foot, knee, 0.35), knee, 0.095, 0.1), limb(COVERALL, knee, hip, 0.1, 0.118);
        limb(COVERALL, shoulder, elbow, 0.095, 0.078), limb(COVERALL, elbow, wrist, 0.082, 0.057);
        // The bands are slightly thicker than the limb, 0.105 over at most 0.1 m, or they would
        // vanish inside it.
        limb(BAND, mix(foot, knee, 0.56), mix(foot, knee, 0.69), 0.105, 0.106);
        limb(BAND, mix(shoulder, elbow, 0.4), mix(shoulder, elbow, 0.58), 0.098, 0.096);
        b.col = COVERALL, b.ball(shoulder, 0.096, 7, 4);
        b.col = GLOVE, b.ball(wrist, 0.066, 6, 4);
        b.col = BAND, b.box({0.12 * s, 1.36, 0.156}, {0.05, 0.24, 0.008}),
        b.box({0.12 * s, 1.36, -0.156}, {0.05, 0.24, 0.008});
    }
    b.col = COVERALL, b.bbox({0, 1.18, 0}, {0.42, 0.61, 0.311}, 0.07);
    b.col = BAND, b.bbox({0, 1.26, 0}, {0.432, 0.058, 0.322}, 0.02);
    b.col = BOOT, b.bbox({0, 1, 0}, {0.429, 0.06, 0.32}, 0.02);
    limb(SKIN, {0, 1.46, -0.03}, {0, 1.56, -0.05}, 0.06, 0.058);
    b.col = SKIN, b.ball({0, 1.614, -0.064}, 0.097, 8, 6);
    b.box({0, 1.6, -0.166}, {0.03, 0.04, 0.03});
    b.col = radio ? BAND : YELLOW;
    b.cyl({0, 1.69, -0.07}, {0, 1.715, -0.07}, 0.152, 0.145, 10),
        b.ball({0, 1.7, -0.055}, 0.135, 10, 3, 0, 1.5);
    if (!radio) return;
    b.col = BOOT, b.box({0.15, 1.56, -0.2}, {0.06, 0.159, 0.05}),
    b.bar({0.17, 1.62, -0.2}, {0.17, 1.83, -0.2}, 0.012);
}
