#pragma once
#include "scenes/shell/boards/gear_board.h"

// The mooring lines on the board of tugs and lines: a row each, with its load and its winch.
struct LineRows : GearBoard {
    struct LineRow {
        Label *name, *tension;
        struct TensionBar* bar;
        ShellUI::Segmented<Winch>* winch = nullptr;
        Button* next = nullptr;                             // a phone's one key: to the next mode
        bool parted = false, near = false, render = false;  // reported
        std::string said;                                   // the last of it
    };
    std::array<LineRow, 6> rows{};
    Control* all = nullptr;
    bool fast = false;

    using GearBoard::GearBoard;

    void build(Column& board);
    void start_anew();
    void refresh();

private:
    void build_switches(Column&);
    void build_for_thumbs(Column&);
    Winch after(Winch) const;
    static void show(LineRow&, const MooringLine&);
    void warn(LineRow&, const MooringLine&) const;
};
