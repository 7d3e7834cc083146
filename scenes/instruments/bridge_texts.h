#pragma once
#include "scenes/kit/frame_window.h"
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"

// Whom the readouts and the close-quarters warning are about.
struct KeyTarget {
    std::string id;
    double range = 0, bearing = 0;  // nm, degrees true
    double cpa = 0, tcpa = 0;       // nm, min
};

// Eight plain figures at the top left, for those who want them.
class DataReadouts : public UIWidgets {
public:
    DataReadouts();
    void show(const Readings&, const std::optional<KeyTarget>&);
    static constexpr dvec2 NEEDS{178, 152};

protected:
    void paint(const Dial&) override;

private:
    struct Line {
        std::string title, value;
        bool operator==(const Line&) const = default;
    };
    std::array<Line, 8> lines;
};

// A ship that comes too close, across the top; where others leave it little room, in several lines.
class CloseQuartersBanner : public UIWidgets {
public:
    CloseQuartersBanner();
    void show(const std::optional<KeyTarget>&);
    std::array<dvec2, 6> forms{};  // the widest first; {0, 0}: nobody is too close

protected:
    void paint(const Dial&) override;

private:
    std::array<std::string, 4> parts;
    std::vector<std::string> lines(int n) const;  // 1, 2 or 4
    double pulse = 0;
    void tick(double dt) override;
};

// All but what two lenses leave.
struct Binoculars : Control {
    Binoculars() { hand = Hand::ignore; }
    void draw(Canvas&) override;
};

// What this program is not. Always at the foot.
struct Disclaimer : Control {
    Disclaimer() { hand = Hand::ignore; }
    void draw(Canvas&) override;
};

// How fast pictures come, at the lower right.
struct FrameRate : Control {
    FrameRate();
    std::string settings;  // what they are drawn with: "HIGH · 100%"
    double took = 0;       // ms, the last frame, however long; 0: as the clock of the controls says

    void tick(double dt) override;
    void draw(Canvas&) override;

private:
    FrameWindow frames;
    double since = 0;
    std::string text;
};
