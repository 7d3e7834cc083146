#pragma once
#include "base/random.h"
#include "sim/terms/spoken_line.h"
#include <deque>
#include <optional>
#include <span>

// What makes the crew's words heard. Does nothing by itself: then they are only read.
struct Mouth {
    virtual ~Mouth() = default;
    virtual bool say(const SpokenLine&) { return false; }  // begins, or false: it can't be heard
    virtual bool speaks() { return false; }                // still at it
    virtual void hush() { }
};

// The lines of the bridge team, one after the other, each with its subtitle. Runs on the program's time: a
// sentence that has begun is finished while the ship is paused.
class CrewVoice {
public:
    static constexpr size_t MOST = 6;  // lines that wait, each with its answers

    explicit CrewVoice(Mouth& m)
        : mouth(&m)
    {
    }
    bool echo = true;  // the officer's own orders are heard too

    void hear(std::span<const SpokenLine>);  // what the run's record has gained
    void tick(double dt);
    void drop(SpokenLine::Family);  // orders that have been taken back
    void stop();
    void hold(bool);  // silent while a microphone is open; who is cut off begins again

    const SpokenLine* line() const { return now ? &now->line : nullptr; }  // being said, or just said
    bool aloud() const { return now && now->aloud && gap <= 0; }
    bool busy() const { return now || !queue.empty(); }
    const std::deque<SpokenLine>& waiting() const { return queue; }

private:
    struct Spoken {
        SpokenLine line;
        bool aloud = false;
        double t = 0, lasts = 0;  // s
    };

    Mouth* mouth;
    std::deque<SpokenLine> queue;
    std::optional<Spoken> now;
    double gap = 0;  // s until the next one; the last subtitle stays meanwhile
    bool held = false;
    Random random{1};

    void add(const SpokenLine&);
    void shorten();
    void cut_off();
    void begin();
};

std::string_view role_label(Speaker);
