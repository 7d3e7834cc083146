#pragma once
#include "base/job.h"
#include "scenes/harbour/harbour.h"
#include "scenes/instruments/radar_land.h"
#include "scenes/ships/ship_view.h"
#include "scenes/ships/ships.h"
#include <deque>
#include <list>
#include <optional>

// A port as it is seen from the bridge, on the chart and by the radar. Made on any thread.
struct PortViews {
    PortViews(const HarbourLooks&, const std::filesystem::path& data, std::shared_ptr<const PortWorld>);

    PortChart chart;  // without the echoes
    RadarLand radar;
    Harbour harbour;

private:
    using Charted = std::pair<PortChart, RadarLand>;
    PortViews(const HarbourLooks&, std::shared_ptr<const PortWorld>, Job<Charted>);
};

class Simulation;

// What has been built once and outlives a world: ships to be shown any number of times, and
// the last port.
//
//     shelf.want(ships);                           // all that are missing are built on several threads
//     while (shelf.builds_ships()) …               // asked each frame
//     auto ship = shelf.ship(type, length, seed);  // at once if it stands there, else built now
class Shelf {
public:
    static constexpr size_t MOST = 64;

    // On a phone ships also get what its lowest preset draws of them.
    explicit Shelf(const std::filesystem::path& data, bool phone = false);
    ~Shelf();

    // Traffic shares a template with ships of about her length; the view scales it.
    std::shared_ptr<const ShipTemplate> ship(ShipType, double length, int seed);
    std::shared_ptr<const ShipTemplate> own(const HullRecord&);

    struct Wish {
        ShipType type;
        double length;
        int seed;
    };
    void want(const std::vector<Wish>&);
    void want(const Simulation&);  // the ships of its exercise
    bool builds_ships();           // takes what is done; false once all stand
    void wait_for_all();

    // While the trainee reads: what ports need most, one after another in the background. False once all
    // stand.
    bool prepare_next();

    void forget_port();       // unless a world shows it
    void trim(size_t limit);  // how many are kept; the longest unused go first
    size_t size() const { return kept.size(); }

    static double size_class(ShipType, double length);  // m

    // Null for open sea. Made here and now unless it was prepared: call that each frame until it returns
    // false, and a worker makes it.
    std::shared_ptr<PortViews> port(std::shared_ptr<const PortWorld>);
    bool prepare(const std::shared_ptr<const PortWorld>&);

    ShipLooks looks;
    HarbourLooks quays;

private:
    struct Key {
        ShipType type;
        int length, variant;
        bool operator==(const Key&) const = default;
    };
    struct Kept {
        Key key;
        std::shared_ptr<const ShipTemplate> ship;
    };
    using Built = std::shared_ptr<const ShipTemplate>;

    static Key key_of(ShipType, double length, int seed);
    Built find(const Key&);  // and makes it the latest used
    Built build(const Key&) const;
    void keep(const Key&, Built);
    void begin_next();

    std::list<Kept> kept;  // the longest unused first
    size_t limit = MOST;
    std::deque<Key> wanted;
    std::list<std::pair<Key, Job<Built>>> begun;
    size_t next = 0;  // of the list that prepare_next() follows

    std::filesystem::path folder;  // of the data
    const bool lightens;
    std::shared_ptr<PortViews> last;
    std::optional<Job<std::shared_ptr<PortViews>>> building;
};
