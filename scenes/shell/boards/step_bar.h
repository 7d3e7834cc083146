#pragma once
#include "scenes/kit/shell_ui.h"

// How far a plan is done: a segment a step.
struct StepBar : Control {
    size_t step = 0, of = 1;

    StepBar()
    {
        least = {ShellUI::px(70), ShellUI::px(10)};
        hand = Hand::ignore;
        fill_y = Fill::middle;
    }
    void draw(Canvas& c) override
    {
        using namespace ShellUI;
        const double n = double(std::max<size_t>(of, 1)), gap = px(2), h = px(4),
                     w = (size().x - gap * (n - 1)) / n;
        for (size_t i = 0; i < of; ++i) {
            const Color ink = i < step ? GOLD : i == step ? GOLD_LIGHT : DIM.at(0.25f);
            c.box({double(i) * (w + gap), (size().y - h) / 2, w, h}, box(ink, CLEAR, 1.5, 0));
        }
    }

protected:
    void mark(Mark& m) const override { m.add(step, of); }
};
