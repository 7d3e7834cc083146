#pragma once
#include "sim/ship/contact.h"
#include <map>

enum class SoundKind { prolonged, brief, bell, gong, stroke };

inline constexpr Words<SoundKind> SOUND_KIND{{"prolonged", "short", "bell", "gong", "stroke"}};

// The sound signal that restricted visibility asks of a ship (Rule 35).
struct FogPattern {
    struct Event {
        double at, duration;  // s
        SoundKind kind;
    };

    std::string rule;
    double interval = 120;  // s
    std::vector<Event> events;
    std::string text;

    double end() const;  // s, of the last event
};

// One sound of another ship as it reaches the own ship.
struct FogSoundEvent {
    std::string id;  // a tow's sounds carry her tug's
    SoundKind kind;
    double t;      // s, when it arrives
    double dur;    // s
    double gain;   // 0 to 1
    double pitch;  // playback rate of the whistle clip; 1 for bells
    dvec2 pos;     // nm, where it comes from
};

// Decides when each other ship sounds her signal, and when and how loud the own ship hears it.
struct FogSignals {
    static constexpr double PROLONGED = 5, SHORT = 1;  // s
    static constexpr double SOUND_MS = 343;            // m/s
    static constexpr double WHISTLE_F0 = 138;          // Hz, of the packaged whistle clip

    static FogPattern pattern(NavStatus, bool making_way, double L, bool warn = false);
    static double whistle_range_nm(double L);
    static double bell_range_nm(double L);
    static double range_nm(SoundKind, double L);
    static double gain(double d_nm, double range_nm);
    static double whistle_pitch(double L, uint32_t key);
    static double first_at(const std::string& id, double now, double interval);

    std::map<std::string, double> next;  // s, each ship's next signal

    void reset();
    // The sounds of signals that begin now, in the order of the ships. Without fog nobody signals.
    std::vector<FogSoundEvent> update(double now, dvec2 listener, const Contacts&, bool fog);
};
