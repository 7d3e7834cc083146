#pragma once
#include "engine/ui/control.h"

// What shows from the first picture on: the dial alone while the first things load, then wordmark and a bar
// of the work done, at last the credits, until a press or 3.25 s.
class Intro : public Control {
public:
    static constexpr double LENGTH = 3.25;  // s

    Intro();

    enum class Phase { launching, loading, playing };
    Phase phase = Phase::launching;
    double progress = 0;  // 0..1, of loading
    std::string note;     // under the dial, while launching
    bool muted = false;

    Signal<> finished, mute_toggled;

    void play();
    void skip();  // finished(), once
    double left() const { return LENGTH - t; }
    void show_at(double);  // stands still at that time of the credits

    bool event(const Event&) override;
    void tick(double dt) override;
    void draw(Canvas&) override;

private:
    Rect mute_key() const;
    void writing(Canvas&, double y, std::string_view, const struct Font&, double size, Color) const;
    void credits(Canvas&, double y, double share) const;

    double elapsed = 0;  // s, of the sweep
    double risen = 0;    // s since the dial began to make room
    double drawn_progress = 0;
    double t = 0;  // s, of the credits
    bool still = false, done = false;
};
