#pragma once
#include "base/job.h"
#include "scenes/harbour/harbour.h"
#include "scenes/instruments/radar_land.h"
#include "scenes/ships/ship_view.h"
#include "scenes/ships/ships.h"
#include <list>
#include <optional>

// A port as it is seen from the bridge, on the chart and by the radar. Made on any thread.
struct PortViews {
    PortViews(const HarbourLooks&, const std::filesystem::path& data, std::shared_ptr<const PortWorld>);

    PortChart chart;  // without the echoes
    RadarLand radar;
    Harbour harbour;
};

// What has been built once and outlives a world: ships to be shown any number of times, and
// the last port.
//
//     shelf.prepare(ships);             // all that are missing at once, on several threads
//     auto ship = shelf.ship(ships[0]); // at once if it stands there, else built now
class Shelf {
public:
    static constexpr size_t MOST = 64;

    explicit Shelf(const std::filesystem::path& data)
        : looks(data)
        , quays(data)
        , folder(data)
    {
    }

    // Traffic shares a template with ships of about her length; the view scales it.
    std::shared_ptr<const ShipTemplate> ship(ShipType, double length, int seed);
    std::shared_ptr<const ShipTemplate> own(const HullRecord&);

    struct Wish {
        ShipType type;
        double length;
        int seed;
    };
    void prepare(const std::vector<Wish>&);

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

    std::list<Kept> kept;  // the longest unused first
    size_t limit = MOST;
    std::optional<std::pair<Key, Job<Built>>> ahead;
    size_t next = 0;  // of the list that prepare_next() follows

    std::filesystem::path folder;  // of the data
    std::shared_ptr<PortViews> last;
    std::optional<Job<std::shared_ptr<PortViews>>> building;
};
