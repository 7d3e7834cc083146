#pragma once
#include "engine/ui/containers.h"
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/exercise_module.h"
#include <array>

// The application's own panels over the bridge: the way out, a column on the left and one on the right. The
// HUD's plan says where they stand.
class PlayOverlay : public Overlay {
public:
    explicit PlayOverlay(Control& sheet);

    Control& put(Slot, std::unique_ptr<Control>) override;
    Control& put(std::unique_ptr<Control> panel) override { return root.add(std::move(panel)); }

    void tell(HudState&);        // how much room they need
    void place(const HudPlan&);  // and where that is
    void light(bool red);        // by night
    void clear();                // of panels in another scale: their modules make them anew

    Control& root;

private:
    std::array<Control*, 3> columns{};
    std::array<Control*, SLOTS> slots{};
};
