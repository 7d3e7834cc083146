#include "scenes/world/shelf.h"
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
    return ship;
}

void Shelf::prepare(const std::vector<Wish>& wishes)
{
    std::vector<std::pair<Key, Job<Built>>> jobs;
    auto take_all = [&] {
        for (auto& [key, built] : jobs) keep(key, built.take());
        jobs.clear();
    };
    for (auto& w : wishes) {
        Key key = key_of(w.type, w.length, w.seed);
        bool begun = std::ranges::any_of(jobs, [&](auto& j) { return j.first == key; });
        if (begun || !builder_of(w.type) || find(key)) continue;
        jobs.emplace_back(key, job([this, key] { return build(key); }));
        if (jobs.size() >= 8) take_all();
    }
    take_all();
}

bool Shelf::prepare_next()
{
    if (ahead) {
        if (ahead->second.alive()) return true;
        keep(ahead->first, ahead->second.take());
        ahead.reset();
    }
    while (next < std::size(NEEDED)) {
        auto& n = NEEDED[next++];
        Key key = key_of(n.type, n.length, n.variant);
        if (!builder_of(n.type) || find(key)) continue;
        ahead.emplace(key, job([this, key] { return build(key); }));
        return true;
    }
    return false;
}

void Shelf::forget_port()
{
    if (last.use_count() == 1) last.reset();
}

PortViews::PortViews(
    const HarbourLooks& looks, const std::filesystem::path& data, std::shared_ptr<const PortWorld> port)
    : chart(port_chart({.data = data}, port))
    , radar(chart)
    , harbour(looks, std::move(port))
{
    chart.radar = chart.radar2 = {};  // 15 MB, of which the radar has its own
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
