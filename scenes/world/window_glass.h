#pragma once
#include "engine/scene/node.h"
#include "scenes/ships/ship_model.h"
#include "sim/gear/wipers.h"
#include <span>

// The wheelhouse's front windows: rain and spray on them, the blades that wipe them, the screens that spin.
class WindowGlass {
public:
    static constexpr double DISC = 0.175;  // m, radius of a clear-view screen
    static constexpr int LAMPS = 6;

    WindowGlass() = default;  // of a ship without windows: nothing is drawn
    // The ship's frame, and a blade for each wiped pane.
    WindowGlass(Node& ship, const WindowFront&, std::vector<Node*> blades);

    Wipers wipers;
    double water = 0, splash = 0;  // 0 to 1
    double impact_age = 12;        // s since spray last hit them

    struct Weather {
        double rain = 0;     // 0 to 1
        glm::dvec2 flow{0};  // how drops drift on the glass
        double time = 0;     // s
        bool seen = true;    // from within
        int detail = 2;      // 0 to 2
    };
    void update(double dt, const Weather&);
    void spray_hit(double strength);
    void dry();  // another exercise

    // Lights outside that the drops catch; `toward` from the eye.
    struct Glint {
        glm::vec3 toward{0};
        LinearColor color;
        float strength = 0;
    };
    void catch_lights(std::span<const Glint>);

private:
    Node* pane = nullptr;
    MaterialPtr look;
    TexturePtr mask;
    std::vector<Node*> blades;
    std::vector<double> homes, travel;  // m, of each blade
    double pattern = 0;
    glm::dvec2 run{0};
};
