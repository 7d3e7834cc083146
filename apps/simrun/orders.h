#pragma once
#include "sim/simulation.h"
#include <string>
#include <vector>

struct TimedOrder {
    double t;  // s
    Order order;
};

// One order a line, the time in s first; # begins a comment. Every line is read before the ship moves.
std::vector<TimedOrder> read_orders(const std::string& file);

// Empty, or why it can't be carried out.
std::string give(Simulation&, Order);
