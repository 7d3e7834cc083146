#pragma once
#include "scenes/kit/shell_ui.h"
#include "sim/simulation.h"

// What is told at the handing over of the watch. For a Master it is his own ship's state.
struct HandoverData {
    std::string title, sub;
    std::vector<std::pair<std::string, std::string>> rows;
    std::string orders_head;
    std::vector<std::string> orders;
    std::string quote, button;
};
HandoverData handover(const Simulation&, std::string_view exercise);

// She waits while it is read.
class HandoverCard : public Panel {
public:
    HandoverCard(const HandoverData&, std::function<void()> accepted);
    std::array<dvec2, 6> needs(double view) const;  // the widest first
};
