#include "scenes/ships/traffic/frame.h"
#include "base/sim_math.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/forecastle.h"
#include "scenes/ships/lettering.h"
#include <algorithm>
#include <glm/geometric.hpp>

using glm::dvec3, glm::dmat3;
using namespace Palette;
using std::clamp, std::max, std::min;

namespace {

// clang-format off
constexpr Livery LIVERIES[] = {
    // hull                house                 funnel                band
    {{0.08f, 0.13f, 0.24f}, ENAMEL,              {0.85f, 0.42f, 0.12f}, {0.08f, 0.13f, 0.24f}},
    {{0.12f, 0.25f, 0.17f}, ENAMEL,              {0.12f, 0.25f, 0.17f}, {0.85f, 0.85f, 0.8f}},
    {{0.3f,  0.09f, 0.08f}, ENAMEL,              {0.1f,  0.1f,  0.11f}, {0.8f,  0.7f,  0.2f}},
    {{0.1f,  0.1f,  0.11f}, {0.9f, 0.88f, 0.8f}, {0.2f,  0.32f, 0.55f}, {0.92f, 0.92f, 0.9f}},
    {{0.62f, 0.64f, 0.64f}, ENAMEL,              {0.3f,  0.09f, 0.08f}, {0.92f, 0.92f, 0.9f}},
};
// clang-format on

}

HullForm form_of(const Slipway& s, Trader::Form form)
{
    double L = s.L, k = L / 225;
    HullForm h
        = form == Trader::full ? HullForm::bulker(L, s.B, s.D, s.d) : HullForm::container(L, s.B, s.D, s.d);
    if (L >= 120) return h;
    h.bilge = min(h.bilge, 0.28 * h.d);
    h.fc_h = clamp(4.16 * k, 0.35, 2.6), h.bw_h = clamp(3 * k, 0.55, 1.2);
    h.forefoot = 0.04 * L, h.rake = 0.45;
    for (double* size : {&h.bulb_len, &h.bulb_w}) *size *= L < 60 ? 0 : 1.5 * k;
    h.x_tr = -L / 2 - 0.015 * L, h.x_sp = -L / 2 + 0.035 * L;
    h.y_k = 0.3 * h.d, h.y_tr = (L < 60 ? 0.82 : 1.02) * h.d;
    h.x_b = L / 2 - 0.1 * L, h.x_a = -L / 2 + 0.15 * L;
    return h;
}

static const Livery& livery_of(const Slipway& s, int livery)
{
    unsigned row = livery < 0 ? s.order.seed : unsigned(livery);
    return LIVERIES[row % std::size(LIVERIES)];
}

static Trader trader(Slipway& s, Fittings& gear, const Livery& paint, Color deck)
{
    return {.s = s, .gear = gear, .paint = paint, .deck = deck, .random = Random(s.order.seed * 7919 + 13)};
}

Trader lay_own_keel(Slipway& s, Fittings& gear, const HullForm& form, Color deck, int livery)
{
    const Livery& paint = livery_of(s, livery);
    s.model.hull = form, s.model.topsides = paint.hull;
    return trader(s, gear, paint, deck);
}

Trader lay_keel(Slipway& s, Fittings& gear, const HullForm& form, Color deck, int livery)
{
    const Livery& paint = livery_of(s, livery);
    s.lay(form,
        {.topsides = paint.hull,
            .deck = deck,
            .bulwark = {0.62f, 0.64f, 0.64f},
            .fore_wall
            = form.fc_h > 4 ? paint.hull : ENAMEL});  // a high one joins a house as broad as the hull
    if (s.L >= 60) hull_marks(s);
    if (s.L >= 120) s.fittings.coarse = true;  // nobody stands on her deck
    return trader(s, gear, paint, deck);
}

void fore_gear(Trader& t, double scale)
{
    double xl = t.L / 2 - 0.025 * t.L - 1.2, hx = clamp(0.16 * t.B, 0.6, 5.5);
    double k = min(scale, hx / 3.5);  // or two windlasses would run into each other
    anchor_gear(t.s, t.gear,
        {.xl = xl,
            .yk = t.s.D + max(0.2 * t.h.fc_h, t.h.fc_h - 2.1),
            .deck = {hx, t.fcy + 0.1, -xl + 0.8 * k},
            .gypsy = {hx + 0.6 * k, t.fcy + 1.9 * k, -xl + 5.5 * k}},
        k);
    bow_moorings(t.s, t.gear, k);
}

void deck_rails(Trader& t, double to)
{
    double height = t.L > 40 ? 1 : 0.8, step = clamp(0.03 * t.L, 2.0, 7.0);
    for (double side : {-1.0, 1.0}) {
        std::vector<dvec3> edge = deck_edge(t.h, side, 0.25, step, step / 2);
        std::erase_if(edge, [&](dvec3 p) { return p.z > to; });
        if (edge.empty()) continue;
        if (to < t.stern)
            edge.push_back({side * (t.h.half(-to, t.s.D) - 0.25), t.fb, to});
        else if (side > 0)
            edge.push_back({-edge.back().x, edge.back().y, edge.back().z});
        rail(t.s.lines, edge, RAIL, height);
    }
}

void after_gear(Trader& t, double deck, double k)
{
    for (double side : {-1.0, 1.0}) {
        double edge = t.h.half(t.h.x_tr + 5 * k, t.s.D);
        t.gear.mooring_winch({0.42 * edge * side, deck, t.stern - 5 * k}, 90);
        t.gear.bitt({0.78 * edge * side, deck, t.stern - 2.8 * k}, 15 * side, k);
        t.gear.chock({0.45 * edge * side, deck + 0.4 * k, t.stern - 0.1}, {0, 0, 1}, k);
        t.gear.chock({(edge - 0.1) * side, deck + 0.4 * k, t.stern - 5 * k}, {side, 0, 0}, k);
    }
}

void raised_deck(Trader& t, double from, double to, double top)
{
    Batch& b = t.s.hull;
    const HullForm& h = t.h;
    double end = min(to, -h.stern(h.D)), length = end - from;
    int n = t.s.order.far ? 3 : 12;
    auto edge = [&](int i, double y) {
        double z
            = from + length * (1 - (1 - double(i) / n) * (1 - double(i) / n));  // closer toward the stern
        return dvec3(h.half(min(-z, h.L / 2), h.D), y, z);
    };
    const dvec3 port{-1, 1, 1};
    for (double side : {1.0, -1.0}) {
        const dvec3 flip{side, 1, 1};
        b.key = Role::shell, b.col = t.paint.hull;
        uint32_t first = 0;
        for (int i = 0; i <= n; ++i)
            for (double y : {t.fb, top}) {
                dvec3 along = edge(min(i + 1, n), y) - edge(max(i - 1, 0), y);
                uint32_t v = b.vtx(edge(i, y) * flip, normalize(dvec3(along.z, 0, -along.x)) * flip);
                if (i == 0 && y == t.fb) first = v;
            }
        for (uint32_t i = 0; i < uint32_t(n); ++i) {
            uint32_t v = first + 2 * i;
            b.quad_i(v, v + 2, v + 3, v + 1);
        }
    }
    b.key = Role::deck, b.col = t.deck;
    for (int i = 0; i < n; ++i) {
        dvec3 p = edge(i, top), q = edge(i + 1, top);
        b.quad(p, q, q * port, p * port, {0, 1, 0});
    }
    b.key = Role::paint;
    for (auto [i, facing, c] : {std::tuple(0, -1.0, t.paint.house), std::tuple(n, 1.0, t.paint.hull)}) {
        dvec3 low = edge(i, t.fb), high = edge(i, top);
        b.col = c, b.quad(low, low * port, high * port, high, {0, 0, facing});
    }
    std::vector<dvec3> way;
    for (int i = 0; i <= n; ++i) way.push_back(edge(i, top) - dvec3(0.2, 0, i == n ? 0.2 : 0));
    for (int i = n; i >= 0; --i) way.push_back(way[size_t(i)] * port);
    rail(t.s.lines, way, RAIL, 1);
}

Ring hull_outline(const Trader& t, double y, double from, double to, double half, double round)
{
    int n = t.s.order.far ? 2 : 5;
    Ring ring;
    auto add = [&](double z) { ring.push_back({min(half, t.h.half(-z, t.s.D) - 0.1), y, z}); };
    add(to), add(to);  // twice: a sharp edge
    for (double u : {0.03, 0.07, 0.12}) add(to - u * t.L);
    for (int i = 0; i <= n; ++i) {
        double a = SimMath::PI / 2 * i / n;
        ring.push_back({half - round + round * std::cos(a), y, from + round - round * std::sin(a)});
    }
    for (size_t i = ring.size(); i-- > 0;) ring.push_back(ring[i] * dvec3(-1, 1, 1));
    return ring;
}

void lid(Batch& b, Ring ring)
{
    ring.erase(std::unique(ring.begin(), ring.end()), ring.end());  // its sharp corners stand there twice
    b.cap(ring, {0, 1, 0});
}

MastHeights mast_heights(
    const Slipway& s, double deck, double fore_z, double after_z, double side_y, MastHeights least)
{
    constexpr double APART = 0.0012;  // rad that one light stands above the other
    double fore = max({deck + clamp(s.B, 6.0, 12.0) + 0.4, deck + (side_y - deck) / 0.75 + 0.4, least.fore});
    double after = max(least.after, fore + 4.9);
    // From ahead the after light stands above the forward one, however she is laden: 1000 m off at sea level,
    // and nearer by from the bridge of a small ship.
    const TargetTypeRecord& kind = TargetTypes::info(s.order.type);
    double bow = kind.ballast_fore * s.d, stern = kind.ballast_aft * s.d;
    if (s.order.own && bow == 0) bow = Hulls::CONTAINER_BALLAST.dF, stern = Hulls::CONTAINER_BALLAST.dA;
    for (auto [dF, dA] : {std::pair(s.d, s.d), std::pair(bow, stern)}) {
        if (dF <= 0) continue;
        auto risen = [&](double z) { return s.d - (dF + dA) / 2 - (dA - dF) * z / s.L; };
        for (auto [away, eye] : {std::pair(1000.0, 0.0), {700.0, 12.0}}) {
            double ahead = away + s.L / 2, slope = (fore + risen(fore_z) - eye) / (ahead + fore_z) + APART;
            after = max(after, slope * (ahead + after_z) + eye - risen(after_z));
        }
    }
    return {fore, after};
}

dvec3 sidelights(Slipway& s, dvec3 p)
{
    Batch& b = s.fittings;
    for (double side : {-1.0, 1.0}) {
        auto at = [&](double x, double y, double z) { return dvec3((p.x + x) * side, p.y + y, p.z + z); };
        b.col = {0.02f, 0.02f, 0.02f};
        b.box(at(-0.2, 0, 0), {0.04, 0.45, 0.9}), b.box(at(0, 0, 0.3), {0.42, 0.45, 0.04});
        b.box(at(0, -0.2, 0), {0.42, 0.05, 0.64});
        b.key = Role::glass, b.col = side > 0 ? hex(0x168766) : hex(0xb32c28);
        b.cyl(at(0, -0.12, 0), at(0, 0.12, 0), 0.1, 0.1, 8), b.key = Role::paint;
    }
    return p;
}

dvec3 sternlight(Trader& t, double deck, double height)
{
    double z = -t.h.stern(t.s.D);
    Batch& b = t.s.fittings;
    b.col = ENAMEL, b.cyl({0, deck, z - 0.12}, {0, deck + height + 0.3, z - 0.12}, 0.05, 0.05, 6);
    b.box({0, deck + height - 0.12, z}, {0.2, 0.04, 0.26});
    t.s.lines.col = ENAMEL;  // the ensign's staff
    t.s.lines.line({0, deck + height, z - 0.12}, {0, deck + height + 2.4, z + 0.9}, 0.05);
    return {0, deck + height, z + 0.06};
}

LightRef lights(const Trader& t, double deck)
{
    return {.L = t.L, .B = t.B, .deck_y = deck, .stem_z = t.bow, .stern_z = t.stern};
}
