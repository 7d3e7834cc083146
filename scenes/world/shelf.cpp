#include "scenes/world/shelf.h"
#include "sim/simulation.h"
#include <algorithm>
#include <cmath>

namespace {

// Some kinds look different from ship to ship.
bool has_variants(ShipType t)
{
    return t == ShipType::container || t == ShipType::general || t == ShipType::tug || t == ShipType::trawler;
}

// What ports need most comes first.
constexpr struct {
    ShipType type;
    double length;
    int variant;
} NEEDED[] = {
    {ShipType::tug, 32, 2},
    {ShipType::tug, 32, 0},
    {ShipType::pilot, 20, 0},
    {ShipType::tug, 32, 1},
    {ShipType::tanker, 280, 0},
    {ShipType::tanker, 240, 0},
    {ShipType::pctc, 200, 0},
    {ShipType::general, 190, 0},
    {ShipType::pctc, 235, 0},
    {ShipType::tanker, 200, 0},
    {ShipType::container, 320, 2},
    {ShipType::container, 200, 0},
    {ShipType::bulk, 160, 0},
    {ShipType::trawler, 36, 2},
    {ShipType::seiner, 28, 0},
    {ShipType::ropax, 160, 0},
    {ShipType::bulk, 280, 0},
    {ShipType::container, 240, 0},
    {ShipType::ropax, 200, 0},
    {ShipType::bulk, 200, 0},
    {ShipType::container, 320, 0},
    {ShipType::container, 320, 1},
    {ShipType::bulk, 240, 0},
    {ShipType::bulk, 320, 0},
    {ShipType::container, 160, 2},
    {ShipType::tanker, 320, 0},
    {ShipType::container, 160, 0},
    {ShipType::trawler, 36, 0},
    {ShipType::trawler, 32, 1},
    {ShipType::yacht, 16, 0},
    {ShipType::container, 280, 1},
    {ShipType::banca, 16, 0},
    {ShipType::banca, 12, 0},
    {ShipType::container, 200, 2},
    {ShipType::trawler, 28, 1},
    {ShipType::container, 160, 1},
    {ShipType::general, 160, 0},
    {ShipType::trawler, 36, 1},
    {ShipType::container, 240, 1},
    {ShipType::container, 200, 1},
    {ShipType::trawler, 32, 2},
    {ShipType::container, 240, 2},
    {ShipType::container, 280, 0},
    {ShipType::ropax, 130, 0},
    {ShipType::general, 190, 2},
    {ShipType::trawler, 32, 0},
    {ShipType::trawler, 28, 0},
    {ShipType::general, 160, 2},
};

}

Shelf::Shelf(const std::filesystem::path& data, bool phone)
    : looks(data)
    , quays(data)
    , folder(data)
    , lightens(phone)
{
}

Shelf::~Shelf() = default;

double Shelf::size_class(ShipType t, double L)
{
    bool large = t == ShipType::bulk || t == ShipType::tanker || t == ShipType::container;
    if (large) return std::clamp(std::round(L / 40) * 40, 120.0, 360.0);
    double step = L >= 120 ? 40 : L >= 50 ? 10 : 4;
    auto& type = TargetTypes::info(t);
    return std::clamp(std::round(L / step) * step, type.l_min, type.l_max);
}

Shelf::Key Shelf::key_of(ShipType t, double length, int seed)
{
    t = TargetTypes::info(t).model;
    return {t, int(size_class(t, length)), has_variants(t) ? std::abs(seed) % 3 : 0};
}

Shelf::Built Shelf::find(const Key& key)
{
    auto at = std::ranges::find(kept, key, &Kept::key);
    if (at == kept.end()) return nullptr;
    kept.splice(kept.end(), kept, at);
    return at->ship;
}

Shelf::Built Shelf::build(const Key& key) const
{
    ShipOrder order = traffic_ship(key.type, key.length, unsigned(key.variant));
    auto ship = std::make_shared<ShipTemplate>();
    ship->near = build_ship(looks, order);
    if (lightens) lighten(ship->near, looks, order);
    order.far = true;
    ship->far = build_ship(looks, order);
    return ship;
}

void Shelf::keep(const Key& key, Built ship)
{
    if (!find(key)) kept.push_back({key, std::move(ship)});
    trim(limit);
}

void Shelf::trim(size_t most)
{
    limit = std::clamp<size_t>(most, 1, MOST);
    while (kept.size() > limit) kept.pop_front();
}

Shelf::Built Shelf::ship(ShipType t, double length, int seed)
{
    if (!builder_of(t)) return nullptr;
    Key key = key_of(t, length, seed);
    if (auto ship = find(key)) return ship;
    auto ship = build(key);
    keep(key, ship);
    return ship;
}

Shelf::Built Shelf::own(const HullRecord& hull)
{
    if (!builder_of(hull.type)) return nullptr;
    auto ship = std::make_shared<ShipTemplate>();
    ship->near = build_ship(looks, own_ship(hull));
    if (lightens) lighten(ship->near, looks, own_ship(hull));
    return ship;
}

void Shelf::want(const std::vector<Wish>& wishes)
{
    for (const Wish& w : wishes) {
        const Key key = key_of(w.type, w.length, w.seed);
        const bool coming = std::ranges::find(wanted, key) != wanted.end()
            || std::ranges::find(begun, key, [](auto& b) { return b.first; }) != begun.end();
        if (!coming && builder_of(w.type) && !find(key)) wanted.push_back(key);
    }
    begin_next();
}

void Shelf::want(const Simulation& sim)
{
    std::vector<Wish> ships;
    for (size_t i = 0; i < sim.targets.size(); ++i)
        ships.push_back({sim.ships[i + 1].ship_type, sim.ships[i + 1].length_m, sim.targets[i].seed});
    want(ships);
}

void Shelf::begin_next()
{
    constexpr size_t AT_ONCE = 8;
    for (; !wanted.empty() && begun.size() < AT_ONCE; wanted.pop_front())
        begun.emplace_back(wanted.front(), job([this, key = wanted.front()] { return build(key); }));
}

bool Shelf::builds_ships()
{
    std::erase_if(begun, [this](auto& b) {
        if (b.second.alive()) return false;
        keep(b.first, b.second.take());
        return true;
    });
    begin_next();
    return !begun.empty();
}

void Shelf::wait_for_all()
{
    for (; !begun.empty(); begin_next()) {
        keep(begun.front().first, begun.front().second.take());
        begun.pop_front();
    }
}

bool Shelf::prepare_next()
{
    while (!builds_ships()) {
        if (next == std::size(NEEDED)) return false;
        const auto& n = NEEDED[next++];
        want({{n.type, n.length, n.variant}});
    }
    return true;
}

void Shelf::forget_port()
{
    if (last.use_count() == 1) last.reset();
}

// Chart and radar know nothing of what stands ashore: both are made at the same time.
PortViews::PortViews(
    const HarbourLooks& looks, const std::filesystem::path& data, std::shared_ptr<const PortWorld> port)
    : PortViews(looks, port, job([&] {
        PortChart c = port_chart({.data = data}, port);
        RadarLand land(c);
        return Charted(std::move(c), std::move(land));
    }))
{
}

PortViews::PortViews(const HarbourLooks& looks, std::shared_ptr<const PortWorld> port, Job<Charted> reading)
    : harbour(looks, std::move(port))
{
    std::tie(chart, radar) = reading.take();
}

std::shared_ptr<PortViews> Shelf::port(std::shared_ptr<const PortWorld> p)
{
    if (building) last = building->take(), building.reset();
    if (!p) return nullptr;
    if (!last || last->chart.port != p) last = std::make_shared<PortViews>(quays, folder, std::move(p));
    return last;
}

bool Shelf::prepare(const std::shared_ptr<const PortWorld>& p)
{
    if (building) {
        if (building->alive()) return true;
        last = building->take(), building.reset();
    }
    if (!p || (last && last->chart.port == p)) return false;
    building.emplace(job([this, p] { return std::make_shared<PortViews>(quays, folder, p); }));
    return true;
}
