#pragma once
#include "sim/guide/steering.h"

// The engine order that stands on the card: whether the trainee has rung it yet, and what was rung before.
struct Bell {
    static constexpr double RESTS = 95;  // s between ahead and astern: an engine isn't turned round at once

    Pace pace;
    std::optional<Telegraph> order;
    double since = 0;                      // s, when it came on the card
    double ahead = -1000, astern = -1000;  // s, when she was last rung so

    void look(const Simulation&);  // at each update
    void choose(const Simulation&, Telegraph);
    bool waits(const Simulation&) const;                    // for him to ring it
    double rests(const Simulation&, Telegraph next) const;  // s, until that no longer turns the engine round
    bool may(const Simulation& sim, Telegraph next) const { return rests(sim, next) <= pace.seconds; }

private:
    std::optional<Telegraph> seen;
    bool given = true;
    int missed = 0;  // orders in a row that he didn't ring: the next one stands longer

    bool overlooked(const Simulation&) const;
};

// Brings her over the last mile to her anchor position and stops her there, head to wind. Wherever she is,
// short of it, past it or beside it, there is a way to it: each is sailed to its end on a copy of her.
struct AnchorPilot {
    static constexpr double CLOSE = 100;    // m off, where the anchor may go
    static constexpr double MAY_GO = 0.54;  // kn at which it may: the log shows 0.5

    Bell bell;
    double by = 1e9;      // s, when she should lie there
    double over = 1e9;    // s, when the time is up
    bool in_time = true;  // there is a way that ends before

    void bring(Asks&, CoursePilot&, dvec2 place);
    bool no_better(const Simulation&, dvec2 place) const;  // moment to let go will come
    void wait(Asks&);                                      // there, until the anchor is let go
    void lay_out(Asks&, bool brought_up);                  // the cable

private:
    // An order, for so long; then another, until it is time to stop her.
    struct Way {
        Telegraph first;
        double seconds;
        Telegraph then;
        double course;
        double turns = 0, up = 0;  // so many m off the position, to that course
    };
    // What becomes of her when way is taken off her
    struct Stop {
        double seconds = 0, ahead = 0, aside = 0, turned = 0;  // s, m, m to starboard, degrees
    };
    // Until she is slow enough for an anchor, and until she lies still
    struct Stops {
        Stop slow, still;
    };

    Telegraph brake = Telegraph::HALF_AST;
    std::array<double, TELEGRAPH_ORDERS> loses{};  // kn while nobody looks, on STOP and orders astern
    std::vector<Stops> stops;                      // from 0, 1, 2 … kn
    double learnt = -1000;                         // s, when that was tried
    Choice<Way> ways;
    Telegraph listed{};                  // the order that stood when they were
    double looked = -1000, updated = 0;  // s
    std::optional<double> course;        // as she is to head
    std::optional<Way> plan;
    double until = 0;    // s, for its first order
    double hopes = 1e9;  // what the best way costs

    void learn_to_stop(const Simulation&, dvec2 place);
    Telegraph eased(Telegraph, double kn) const;
    Stop stop_from(double kn, Stop Stops::*to) const;
    Telegraph follows(const Simulation&) const;
    double little() const;
    void think(const Simulation&, const CoursePilot&, dvec2 place);
    double drops(const Simulation&, dvec2 place, dvec2 at, double hdg, double kn, double later) const;
    double costs(const Simulation&, const Way&, dvec2 place) const;
};
