#pragma once
#include "scenes/world/shelf.h"

// While the trainee reads, what he will probably need next is built in the background: the port that he is
// being briefed on, then the ships that ports are full of.
class Prewarm {
public:
    explicit Prewarm(bool enough_memory)
        : allowed(enough_memory)
    {
    }
    void touched() { quiet = 0; }

    // Each frame on a screen that is read. `port`: of the briefing, null for open sea.
    void frame(double dt, Shelf&, const std::shared_ptr<const PortWorld>& port);

private:
    bool allowed;
    double quiet = 0;  // s without a hand or a key
};
