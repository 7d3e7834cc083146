#pragma once
#include "base/signal.h"
#include "scenes/kit/ui_widgets.h"

// The key to speak an order: held, or tapped. Knows nothing of speech; it shows what it is told.
class MicKey : public UIWidgets {
public:
    enum class State { idle, listening, thinking, asking, ok, again };

    static constexpr dvec2 SIZE{74, 28}, HANDS_FREE{84, 34};  // units

    MicKey();

    Signal<> pressed, released;
    Signal<> interrupted;  // the hand or the key was taken away while somebody listened

    State state() const { return now; }
    void set(State);  // "ok" and "again" go by themselves
    void interrupt();

    bool hands_free = false, armed = false;  // the setting, and whether it listens again and again
    bool ready = false;                      // he may speak
    double level = 0;                        // 0..1 of his voice

    bool hit(dvec2) const override;
    void tick(double dt) override;
    void cancel_pointer() override;

protected:
    void paint(const Dial&) override;
    void press(dvec2) override;
    void release(dvec2) override { released(); }
    void mark(Mark& m) const override { m.add(now, hands_free, armed, ready); }

private:
    struct Look;
    Look look() const;

    State now = State::idle;
    double t = 0, flash = 0;  // s, of which the second runs down
};
