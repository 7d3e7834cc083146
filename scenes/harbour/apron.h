#pragma once
#include "scenes/harbour/yard.h"

// The decks of a port's piers, with soft shadows under all that stands on them. These are painted into one
// picture, in which each of the first four piers has a lane.
struct Apron {
    Image shadows{512, 1024, 1};

    // Under something `wide` x `along` m at u, z of a pier; it darkens by `weight` and softens over `feather`
    // m.
    void contact(
        const PierFrame&, double u, double z, double wide, double along, double weight, double feather);
    void put(Yard&);
};
