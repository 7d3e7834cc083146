#pragma once
#include "scenes/instruments/hud_key.h"
#include "scenes/instruments/radar_display.h"
#include "sim/bridge_watch.h"

// What a pair of keys adjusts, drawn over both of them.
class AdjustFace : public UIWidgets {
public:
    struct Look {
        std::string reading;
        double level = 0;  // 0 to 1
        bool lowest = false, highest = false;
        bool operator==(const Look&) const = default;
    };

    AdjustFace(std::string title, Color accent);
    void show(const Look&);

protected:
    void paint(const Dial&) override;

private:
    std::string title;
    Color accent;
    Look look;
};

// The radar's keyboard, for the main screen and the ARPA that both screens share: four pages of twelve keys,
// and taps on the picture.
class RadarControls : public UIWidgets {
public:
    enum Page { DISP, EBL_VRM, ARPA, TRIAL_PI };
    static constexpr dvec2 OPEN{278, 174}, FOLDED{80, 42};  // units at scale 1

    RadarControls(BridgeWatch&, RadarDisplay& main);

    // Each frame, shown or not. `dark`: the radar has no power; `rests`: the ship's clock stands still.
    void step(double dt, bool dark, bool rests);
    Signal<> beep;     // once a second while an alarm waits
    Signal<> changed;  // the picture is another one

    Page page() const { return page_; }
    void show_page(Page);
    bool folded() const { return folded_; }
    void set_folded(bool);
    bool alarm() const { return waits; }         // somebody must acknowledge
    bool flash() const { return waits && lit; }  // in its bright part

    dvec2 needs(double k) const { return (folded_ ? FOLDED : OPEN) * k; }
    HudKey* key(std::string_view label) const;
    const HudKey& way_to(Page p) const { return folded_ ? *fold : *tabs[size_t(p)]; }

    void set_range(int index);
    void acquire_all();
    void tap(const RadarPlot&, dvec2 at, double finger = 0);  // on the picture; see pick()
    bool prepare(std::string_view setting);  // for pictures: "acq", "ais" …; false: there is none

    void set_day_night(TimeOfDay) override;

protected:
    void paint(const Dial&) override;
    void resized() override;

private:
    friend struct RadarKeyRow;
    void add_keys(Page);
    void refresh();
    void acquire(const std::string& id);
    void measure(const RadarPlot&, dvec2 at);

    BridgeWatch& watch;
    Arpa& arpa;
    RadarDisplay& main;

    struct Entry {
        const struct RadarKeyRow* row;
        HudKey* key;
    };
    std::vector<Entry> keys;
    Control& body;  // all below it in units of scale 1
    std::array<HudKey*, 4> tabs{};
    std::array<Control*, 4> pages{};
    std::array<AdjustFace*, 4> faces{};
    HudKey *ack, *fold;
    std::vector<Connection> taps;

    Page page_ = DISP;
    bool folded_ = false, dark = false, waits = false, lit = false;
    double clock = 0, beep_t = 0, refresh_t = 0;  // s
};
