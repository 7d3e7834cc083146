#pragma once
#include "base/signal.h"
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"

// A round instrument: gyro repeater, speed log or relative wind. Small ones have fewer figures. Reads from
// the same function in the HUD's strip and in the enlarged view.
class AnalogGauge : public UIWidgets {
public:
    enum class Kind { gyro, speed, wind };

    explicit AnalogGauge(Kind);

    const Kind kind;
    Signal<> tapped;

    void show(const Readings&);

protected:
    void paint(const Dial&) override;
    void release(dvec2) override;

private:
    // As shown
    struct Shown {
        double value = 0;  // degrees or knots
        bool dead = false;
        double top = 18;  // kn, end of the log's scale
        double rel_kn = 0, true_kn = 0, true_rel = 0;
        int bf = 0;
        bool operator==(const Shown&) const = default;
    };
    struct Face;

    void paint_gyro(const Face&) const;
    void paint_speed(const Face&) const;
    void paint_wind(const Face&) const;
    void paint_wind_readout(const Face&, double rel, Color side) const;

    Shown now;
};

// Where the log's scale ends: a quarter above her service speed, in threes.
double log_top(double service_kn);
