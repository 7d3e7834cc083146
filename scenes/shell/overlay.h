#pragma once
#include "engine/ui/containers.h"
#include "scenes/kit/exercise_module.h"
#include <array>

// The application's own panels over the bridge: a column on the left and one on the right.
class PlayOverlay : public Overlay {
public:
    explicit PlayOverlay(Control& sheet);

    Control& put(Slot, std::unique_ptr<Control>) override;
    std::vector<Rect> taken() const override;

    Control& root;

private:
    void build();

    std::array<Control*, 2> columns{};
    std::array<Control*, SLOTS> slots{};
};
