#pragma once
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"

// The row of readouts at the top right. A tap folds it to its first cells.
class ConningBar : public UIWidgets {
public:
    ConningBar();

    void show(const Readings&);
    dvec2 needs(double k) const;  // changes with what is folded, and with the stream

    bool folded = false;
    bool clear_mode = false;  // in the layout CLEAR: more cells when folded, and a chevron
    Signal<> tapped;          // folded or unfolded

protected:
    void paint(const Dial&) override;
    void release(dvec2) override;
    void mark(Mark& m) const override { m.add(folded, clear_mode); }

private:
    struct Cell {
        const char* label = "";
        std::string value;
        Color color{};
        double width = 1;  // in cells
        bool operator==(const Cell&) const = default;
    };
    static constexpr int CELLS = 7;

    bool shows(int cell) const;

    std::array<Cell, CELLS> cells;
    bool stream = false;
};
