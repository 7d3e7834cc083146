#pragma once
#include "sim/simulation.h"

// What a coach makes of this moment; the guide advances the steps and chooses the warning.
struct Advice {
    struct Warning {
        const char* key;
        std::string text;
        bool holds;
    };

    std::vector<bool> done;  // a condition a step
    std::string hint;
    std::vector<Warning> warnings;            // the most important first
    std::span<const char* const> steps = {};  // in place of the plan's, once the trainee has chosen his way

    // The step that is current with these conditions: it only ever advances, several at once if they hold.
    size_t after(size_t step) const
    {
        while (step < done.size() && done[step]) ++step;
        return step;
    }
};

// Whether conditions have held without a break for so long.
struct Lasting {
    std::map<std::string_view, double> since;  // s

    bool operator()(std::string_view key, bool condition, double seconds, double now)
    {
        if (!condition) return since.erase(key), false;
        return now - since.try_emplace(key, now).first->second >= seconds;
    }
};

// Knows one kind of exercise.
struct Coach {
    virtual ~Coach() = default;
    virtual Advice advise(const Simulation&, size_t step) = 0;
};

// Coaches through one exercise. Reads the run and changes nothing in it.
struct Guide {
    static constexpr double SHOWN = 6, GAP = 20;  // s: a warning stays at least, and stays away at least

    std::vector<std::string> steps;  // none: this exercise has no guide
    size_t step = 0;
    std::string hint, warning;

    void start(const Simulation&, const ScenarioRecord&);
    void update(const Simulation&);

    bool active() const { return !steps.empty(); }
    bool finished() const { return active() && step >= steps.size(); }
    std::string progress() const;          // "STEP 2 OF 4", "COMPLETE"
    const std::string& step_text() const;  // of an active guide
    // Whether the hint begins with what to do now, before the figures to judge by
    bool asks() const { return !finished() && hint.find(" — ") != hint.npos; }

private:
    std::unique_ptr<Coach> coach;
    std::string done_text;
    const char* key = nullptr;  // of the warning on show
    double shown = 0;           // s, since when
    std::map<std::string_view, double> dismissed;

    void warn(const std::vector<Advice::Warning>&, double now);
};
