#pragma once
#include "scenes/shell/app.h"

// Drives the whole program without a hand, and writes a picture at each stop.
//
//     tarne --tour=FOLDER [--only=menu,debrief] [--mobile]
class Tour {
public:
    Tour(App& a, std::filesystem::path f, std::vector<std::string> o)
        : app(a)
        , folder(std::move(f))
        , only(std::move(o))
    {
    }
    Task run();
    bool failed = false;   // a picture is missing, or may be wrong
    bool looking = false;  // the next frame becomes one

    // For the stops
    bool wants(const struct TourStop&) const;
    Task snap(std::string name, int after = 3);  // frames
    Task photograph(std::string name);           // a small JPEG of the middle
    // Not a Where: GCC 12 destroys what stands in braces behind co_await twice.
    Task show(Screen, int exercise = 0, Mode = Mode::scenario);
    Task start(ExerciseStart);  // until the bridge shows
    void sail(double seconds);  // simulated, at once
    void turn(double degrees);  // by autopilot, to starboard positive
    Simulation& sim() { return app.world->sim; }
    template <class T> T& part(std::string_view name)  // of what stands over the bridge
    {
        return static_cast<T&>(*app.overlay.root.find(name));
    }

    App& app;

private:
    Task look(Image& to, int after);
    void keep(const std::string& name, const std::string& bytes);

    std::filesystem::path folder;
    std::vector<std::string> only;
};

// The world alone, seen from there: without panels and track aid, until this ends.
struct ClearView {
    ClearView(Tour&, const Outlook&);
    ~ClearView();

    Tour& tour;
};

// Whence: degrees off the bow and up, metres off, degrees off right astern
Outlook from_wing(double yaw, double pitch);
Outlook from_orbit(double dist, double pitch, double yaw);
Outlook through_glasses(double yaw = 0);

// A stop is an entry in the list of stops.cpp. It ends where it likes: the next begins on the menu.
struct TourStop {
    std::string_view name;
    Task (*run)(Tour&);
    bool asked_for = false;  // only when it is named
};
std::span<const TourStop> tour_stops();

// Returns the program's exit code.
int run_tour(Engine&, const std::filesystem::path& folder, const std::vector<std::string>& only);
