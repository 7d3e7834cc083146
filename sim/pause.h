#pragma once

enum class Pause { menu, photo, handover, collision, background, time_up };

// Why the simulation stands still; she sails when there is no reason left.
struct PauseReasons {
    void set(Pause why, bool on = true) { bits = on ? bits | bit(why) : bits & ~bit(why); }
    bool has(Pause why) const { return bits & bit(why); }
    explicit operator bool() const { return bits; }

private:
    unsigned bits = 0;
    static unsigned bit(Pause why) { return 1u << unsigned(why); }
};
