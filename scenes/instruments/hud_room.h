#pragma once
#include "scenes/instruments/hud_plan.h"
#include <optional>

// Half a plan of the bridge's panels: who stands where so far, and where there is still room.
struct HudRoom {
    static constexpr double HANDLE = 22;  // around a panel, for the tab that folds it
    static constexpr double LEAST = 0.8;  // scale at which a finger still hits keys of 36 units

    const HudState& s;
    HudPlan p{};
    Rect ui{};           // the view without its insets
    double sidebar = 0;  // what the chart's takes of it
    std::optional<Rect> aimed_at{};

    explicit HudRoom(const HudState& state)
        : s(state)
    {
    }
    static constexpr bool has_handle(HudPanel i) { return i >= HudPanel::conning && i <= HudPanel::signals; }

    Rect scale_bar() const;  // the chart's, below its keys
    std::vector<Rect> occupied() const;
    // Where something may stand at this height, as near to the middle as can be.
    std::optional<double> free_x(const std::vector<Rect>& full, double y, dvec2 size, double middle) const;
    // As high as there is room, smaller when there is none.
    std::optional<HudPlace> free_place(dvec2 need, double top, double least = 0.62) const;
    HudPlace squeezed_in(dvec2 need, double top) const;  // or over others

    Rect middle() const;                                // between toolbar, helm and telegraph
    Rect beside_boards(double top, double foot) const;  // free above the wheel, between two heights

    // What one works with keeps a size for fingers, and whatever lies in its way is gone meanwhile: never
    // helm, telegraph and toolbar. `high`: 0 at the top of the free room, 1 at its foot.
    void in_hand(HudPanel, double high);
    void make_way(HudPanel);  // for it, where it stands

private:
    std::vector<HudPanel> in_the_way(HudPanel, const Rect& at) const;
};
