#pragma once
#include "scenes/kit/world_api.h"
#include "scenes/shell/film_bridge.h"
#include <span>

// The run once more, in 15 s: a drone circles her up to the closest approach, then one looks from her bridge
// towards the ship that came closest. Everything goes along the recorded track; the simulation stays as it
// ended.
class Film : public Reel {
public:
    static constexpr double LENGTH = 15, DRONE = 9;               // s, and how much of it is the drone's
    static constexpr int RATE = 15, FRAMES = int(LENGTH) * RATE;  // of the saved one

    struct Shot {
        double from, to;      // s of the film
        double begins, ends;  // s of the run
    };
    using Plan = std::array<Shot, 2>;
    static Plan plan(const TrackRecorder&);
    static double time_at(const Plan&, double at);  // of the run

    Film(const Simulation&, std::shared_ptr<const TrackRecorder>);
    void rewind();
    void show(double dt, Moment&, Outlook&) override;

    double run_time() const override { return time_at(shots, at); }
    bool from_drone() const { return at < DRONE; }
    Picture picture(const Picture& end) { return bridge.show(run_time(), at, me, end); }  // of her displays

    double at = 0;  // s
    bool playing = true;
    bool saving = false;
    std::string status;  // of saving it

private:
    TrackRecorder::Pose pose(int column, double time) const;
    dvec2 velocity(int column, double time) const;  // kn
    void steer(double time, ShipPose&) const;
    void sail(double dt, Moment&);
    void lay_wake(double time);
    void from_above(Outlook&) const;
    void from_bridge(double dt, Outlook&);

    const Simulation& sim;
    std::shared_ptr<const TrackRecorder> track;
    Plan shots;
    int nearest;  // her column; -1: the own ship was alone
    double first_yaw;
    FilmBridge bridge;
    ShipPose me;  // as she is shown

    std::vector<Vessel> ships;  // copies: the sea moves them
    dvec2 water{};  // m east and south: where the own ship is in the water that goes along with her
    WakeHistory wake;
    double wake_at = 0;            // s of the run
    double side = 1;               // on which the other ship was last seen ahead of the beam
    std::optional<double> turned;  // degrees off the bow that one looks from the bridge
};
