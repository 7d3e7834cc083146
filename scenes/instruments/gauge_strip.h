#pragma once
#include "scenes/instruments/analog_gauge.h"

// One instrument over the whole screen, with six large figures beside it. A tap closes it.
class GaugeZoom : public UIWidgets {
public:
    explicit GaugeZoom(AnalogGauge::Kind);

    void show(const Readings&);
    void close();
    void set_day_night(TimeOfDay) override;

protected:
    void paint(const Dial&) override;
    void release(dvec2) override;
    void resized() override;

private:
    struct Cell {
        const char* title = "";
        std::string value, below;
        Color color{};
        bool operator==(const Cell&) const = default;
    };
    static constexpr int CELLS = 6;
    using Cells = std::array<Cell, CELLS>;

    static Cells cells_of(const Readings&);
    bool stacked() const { return size().x < 1.54 * size().y; }
    void paint_cell(const Dial&, const Rect&, const Cell&) const;

    AnalogGauge& gauge;
    Cells cells;
    Connection tap;
};

// The pill at the bottom left: gyro, log and wind side by side. A tap on one enlarges it.
class GaugeStrip : public UIWidgets {
public:
    GaugeStrip();

    void show(const Readings&);
    void set_day_night(TimeOfDay) override;
    static double width_for(double height);

    GaugeZoom* zoom() const { return open.get(); }
    void enlarge(AnalogGauge::Kind);  // over everything in the strip's parent

protected:
    void paint(const Dial&) override;
    void resized() override;

private:
    Table<AnalogGauge::Kind, AnalogGauge*> gauges;
    std::vector<Connection> taps;
    Handle<GaugeZoom> open;
};
