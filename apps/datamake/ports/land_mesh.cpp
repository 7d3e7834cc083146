#include "apps/datamake/ports/land_mesh.h"
#include "apps/datamake/ports/delaunay.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"
#include "sim/port/port.h"
#include <bit>

namespace {

constexpr int MOST = 66'000;  // triangles, less what the houses of a town take
constexpr int HOUSE = 6;
constexpr double SQUARE = 60;  // m: where something is built, each holds a vertex
constexpr double WIDEST = SQUARE * 32;
constexpr double SEEN = 0.0012;  // a height error of this share of the distance is seen

using Colour = LandMesh::Colour;

// Chooses the places at which the ground is measured: squares are quartered until a flat one does.
class Surveyor {
public:
    Surveyor(const PortSource& source, const Relief& relief, const Passing& ships)
        : s(source)
        , r(relief)
        , away(ships)
    {
        for (auto& tank : structures_of<Tank>(s.data)) sites.push_back(tank.c);
        for (auto& light : s.data.lights) sites.push_back(light.c);
        Box all = s.cut;
        double x0 = std::floor(all.west / WIDEST) * WIDEST, y0 = std::floor(all.south / WIDEST) * WIDEST;
        std::vector<std::vector<Square>> rows(size_t((all.north - y0) / WIDEST) + 1);
        in_parallel(int(rows.size()), [&](int j) {
            for (double x = x0; x < all.east; x += WIDEST) look({x, y0 + j * WIDEST}, WIDEST, EVER, rows[j]);
        });
        for (auto& row : rows) squares.insert(squares.end(), row.begin(), row.end());
    }

    // As few as they must be, `most` at most.
    std::vector<dvec2> points(size_t most) const
    {
        std::vector<dvec2> found;
        for (double wrong = 1; found.empty() || (found.size() > most && wrong < EVER); wrong *= 1.05) {
            found.clear();
            for (auto& q : squares)
                if (q.wrong <= wrong && q.around > wrong && q.on_land) found.push_back(q.at);
        }
        return found;
    }

private:
    static constexpr double EVER = 1e9;

    struct Square {
        dvec2 at;
        bool on_land;
        double wrong;   // how far off a flat square would be, 1 the least that is seen from a ship
        double around;  // the least of the squares in which it lies
    };
    const PortSource& s;
    const Relief& r;
    const Passing& away;
    std::vector<dvec2> sites;  // of tanks and lighthouses
    std::vector<Square> squares;

    bool built(dvec2 middle, double size) const
    {
        return r.levelled(middle) < 0.72 * size || std::any_of(sites.begin(), sites.end(), [&](dvec2 site) {
            return glm::distance(site, middle) < 0.72 * size;
        });
    }

    void look(dvec2 corner, double size, double around, std::vector<Square>& found) const
    {
        dvec2 middle = corner + size / 2;
        double in = r.inland(middle);
        if (in < -0.8 * size) return;
        double d = away(middle) + std::max(in, 0.0);  // what lies behind a shore hides behind it
        Square square{middle, false, 0, around};
        if (size > SQUARE) {
            measure(square, corner, size, std::max(d, 400.0) * SEEN);
            square.wrong = std::max(
                square.wrong, size / std::clamp(0.1 * d, 130.0, 1000.0));  // flat ground has colours
            if (built(middle, size)) square.wrong = EVER;
        }
        square.on_land
            = s.cut.grown(-10).holds(square.at) && r.inland(square.at) > std::min(0.3 * size, 60.0);
        found.push_back(square);
        if (square.wrong <= 1) return;
        around = std::min(around, square.wrong);
        for (dvec2 k : {dvec2(0, 0), dvec2(1, 0), dvec2(0, 1), dvec2(1, 1)})
            look(corner + k * (size / 2), size / 2, around, found);
    }

    // Compares the ground with a flat square, and finds the ridge or the gully rather than the slope beside
    // it.
    void measure(Square& square, dvec2 corner, double size, double seen) const
    {
        constexpr int N = 5;
        double h[N + 1][N + 1], mean = 0, most = 0;
        for (int j = 0; j <= N; j++)
            for (int i = 0; i <= N; i++) {
                h[j][i] = r.height(corner + dvec2(i, j) * (size / N));
                mean += h[j][i] / ((N + 1) * (N + 1));
            }
        for (int j = 0; j <= N; j++)
            for (int i = 0; i <= N; i++) {
                double x = double(i) / N, y = double(j) / N;
                double flat
                    = (h[0][0] * (1 - x) + h[0][N] * x) * (1 - y) + (h[N][0] * (1 - x) + h[N][N] * x) * y;
                square.wrong = std::max(square.wrong, std::abs(h[j][i] - flat) / seen);
                bool inside = i > 0 && j > 0 && i < N && j < N;
                if (double off = std::abs(h[j][i] - mean); inside && off > most)
                    most = off, square.at = corner + dvec2(i, j) * (size / N);
            }
    }
};

struct Tone {
    double r, g, b;

    Tone operator*(double f) const { return {r * f, g * f, b * f}; }
    Tone operator+(Tone o) const { return {r + o.r, g + o.g, b + o.b}; }
};
Tone mixed(Tone a, Tone b, double t)
{
    return a * (1 - t) + b * t;
}

// As from a ship in the haze of noon; the woods are the darkest.
constexpr Tone WOOD{50, 76, 38}, SCRUB{78, 96, 50}, GRASS{142, 136, 84}, FIELD{118, 128, 66},
    STUBBLE{164, 148, 98}, ROCK{124, 114, 98}, CLIFF{152, 138, 118}, WALL{156, 152, 143}, SAND{212, 198, 158},
    TOWN{126, 123, 115}, QUAY{126, 126, 122};

class Painter {
public:
    Painter(const PortSource& source, const Relief& relief)
        : s(source)
        , r(relief)
        , seed(fnv1a(source.id) + 300)
    {
    }

    // At the water's edge the ground is sand or rock, and red enough to be told from a quay.
    Colour edge(dvec2 m) const
    {
        return bytes((r.walled(m) ? WALL : mixed(SAND, CLIFF, r.rocky(m))) * shade(m), 142);
    }
    Colour quay(dvec2 m) const { return bytes(QUAY * shade(m), 0, 138); }

    Colour ground(dvec2 m, double h) const
    {
        constexpr double D = 40;  // m to each side
        double fall_x = (r.height({m.x + D, m.y}) - r.height({m.x - D, m.y})) / (2 * D);
        double fall_y = (r.height({m.x, m.y + D}) - r.height({m.x, m.y - D})) / (2 * D);
        double slope = std::sqrt(fall_x * fall_x + fall_y * fall_y);

        // Small patches only by the shore: further inland the triangles are too large for them.
        double near = ramp(3500, 900, r.inland(m));
        double wet = slow(m, 2600, seed), patch = 0.5 + (slow(m, 420, seed + 1) - 0.5) * (0.3 + 0.7 * near);
        Tone wild = mixed(
            mixed(GRASS, SCRUB, 0.5 * patch), mixed(WOOD, SCRUB, 0.5 * patch), ramp(0.3, 0.46, wet + slope));
        // Fields lie on the plains, in squares that follow no compass.
        if (double plain = ramp(0.10, 0.03, slope) * ramp(60, 25, h) * ramp(150, 500, r.inland(m));
            plain > 0) {
            dvec2 f{0.8 * m.x + 0.6 * m.y, -0.6 * m.x + 0.8 * m.y};
            double crop = slow({std::floor(f.x / 260) * 977, std::floor(f.y / 170) * 977}, 700, seed + 2);
            Tone farm = mixed(FIELD, SCRUB, slow(m, 5200, seed + 3));
            farm = mixed(farm,
                crop < 0.4        ? STUBBLE
                    : crop < 0.62 ? FIELD
                    : crop < 0.72 ? GRASS
                                  : WOOD,
                0.65 * near);
            wild = mixed(wild, farm, 0.8 * plain);
        }
        wild = mixed(wild, ROCK, ramp(0.75, 1.2, slope) * (0.4 + 0.6 * patch));
        double beach = r.walled(m) ? 0 : ramp(32, 10, r.inland(m)) * (1 - r.rocky(m));
        wild = mixed(wild, SAND, beach);
        double town = r.town(m);
        if (town < 300 && s.towns.size()) wild = mixed(TOWN, wild, ramp(0, 300, town + 260 * (patch - 0.35)));
        return bytes(wild * shade(m), 0);
    }

private:
    const PortSource& s;
    const Relief& r;
    uint32_t seed;

    double shade(dvec2 m) const { return 0.93 + 0.14 * slow(m, 130, seed + 4); }

    static Colour bytes(Tone t, double least_red, double most_red = 255)
    {
        auto byte = [](double v) { return uint8_t(std::clamp(v, 0.0, 255.0)); };
        return {byte(std::clamp(t.r, least_red, most_red)), byte(t.g), byte(t.b), 1};
    }
};

// Beaches and cliffs end a few metres from the water; the further off ships pass, the fewer points say so.
std::vector<dvec2> tops_of_banks(const Coast& coast, const Relief& relief, const Passing& away)
{
    std::vector<dvec2> found;
    for (auto& polygon : coast.ground)
        for (size_t i = 0, n = polygon.size(); i < n; i++) {
            dvec2 a = polygon[i], way = polygon[(i + 1) % n] - a, in = glm::normalize(dvec2(-way.y, way.x));
            double off = away(a), wide = 22 + 0.006 * off, apart = 45 + 0.03 * off;
            if (off > 9000) continue;
            int parts = int(glm::length(way) / (3 * apart)) + 1;
            for (int k = 0; k < parts; k++) {
                dvec2 m = a + way * ((k + 0.5) / parts) + in * wide;
                if (relief.inland(m) > 0.8 * wide
                    && (found.empty() || glm::distance(found.back(), m) > apart))
                    found.push_back(m);
            }
        }
    return found;
}

}

LandMesh make_land(const PortSource& s, const Coast& coast, const Relief& relief, const Passing& away)
{
    Surveyor surveyor(s, relief, away);
    size_t corners = 0;
    for (auto& polygon : coast.ground) corners += polygon.size();
    std::vector<dvec2> huts;  // outside the towns, where squares may be wide
    for (auto& b : s.data.blocks)
        if (relief.levelled({b.x, b.y}) > 40) huts.push_back({b.x, b.y});
    auto banks = tops_of_banks(coast, relief, away);
    const size_t most = MOST - HOUSE * s.data.blocks.size();
    auto inner = surveyor.points((most - 3 * corners) / 2 - huts.size() - banks.size());
    inner.insert(inner.end(), huts.begin(), huts.end());
    inner.insert(inner.end(), banks.begin(), banks.end());

    Delaunay net(s.cut.grown(100));
    std::vector<std::vector<int>> shores, quays;
    for (auto& polygon : coast.ground) {
        auto& shore = shores.emplace_back();
        for (dvec2 p : polygon) shore.push_back(net.add(p));
    }
    int first_inner = net.size();
    for (dvec2 p : inner) net.add(p);
    for (auto& quay : coast.paved) {  // its edge against the ground runs straight
        std::vector<int> edge;
        for (size_t i = 0; i < quay.size(); i++) {
            dvec2 a = quay[i], way = quay[(i + 1) % quay.size()] - a;
            int parts = int(glm::length(way) / SQUARE) + 1;
            for (int k = 0; k < parts; k++) {
                dvec2 m = a + way * (double(k) / parts), out = glm::normalize(dvec2(way.y, -way.x));
                edge.push_back(relief.inland(m) > 5 ? net.add(m) : -1);
                if (dvec2 beside = m + out * 9.0; relief.inland(beside) > 15 && relief.paved(beside) > 5)
                    net.add(beside);
            }
        }
        quays.push_back(edge);
    }
    for (auto& edge : quays)
        for (size_t i = 0; i < edge.size(); i++)
            if (int next = edge[(i + 1) % edge.size()]; edge[i] >= 0 && next >= 0) net.join(edge[i], next);
    for (auto& shore : shores)
        for (size_t i = 0; i < shore.size(); i++) net.join(shore[i], shore[(i + 1) % shore.size()]);

    Painter painter(s, relief);
    auto on_quay = [&](dvec2 m) {
        return std::any_of(coast.paved.begin(), coast.paved.end(),
            [&](auto& quay) { return nearest_on(quay, m, true).d < 0.5; });
    };
    LandMesh land;
    land.pos.resize(net.size()), land.colour.resize(net.size());
    in_parallel(net.size(), [&](int i) {
        dvec2 m = net.point(i);
        double h = relief.height(m);
        Colour colour;
        if (relief.paved(m) < 0.5 || (i < first_inner && on_quay(m)))
            h = DECK_Y, colour = painter.quay(m), colour[3] = 0;
        else if (i < first_inner)
            h = 1.5, colour = painter.edge(m), colour[3] = 0;
        else
            colour = painter.ground(m, h);
        land.pos[i] = {float(m.x), float(h), float(-m.y)}, land.colour[i] = colour;
    });

    LandIndex inside(coast.ground);
    for (auto [a, b, c] : net.triangles())
        if (inside.holds((net.point(a) + net.point(b) + net.point(c)) / 3.0))
            land.index.insert(land.index.end(), {uint32_t(a), uint32_t(c), uint32_t(b)});

    // The skirt goes down into the water: 12 m out where waves run up, straight down at a quay.
    auto on_cut = [&](dvec2 p) { return !s.cut.grown(-1).holds(p); };
    for (size_t k = 0; k < shores.size(); k++) {
        auto& polygon = coast.ground[k];
        size_t n = polygon.size(), base = land.pos.size();
        for (size_t i = 0; i < n; i++) {
            dvec2 p = polygon[i], in = glm::normalize(p - polygon[(i + n - 1) % n]),
                  on = glm::normalize(polygon[(i + 1) % n] - p), out = dvec2(in.y + on.y, -in.x - on.x);
            double bend = glm::length(out), far = land.colour[shores[k][i]][0] < 140 ? 0.3 : 12;
            if (bend > 1e-6) p += out * (far / bend);
            land.pos.push_back({float(p.x), -9, float(-p.y)});
            land.colour.push_back({96, 92, 80, 0});
        }
        for (size_t i = 0; i < n; i++) {
            size_t j = (i + 1) % n;
            if (on_cut(polygon[i]) && on_cut(polygon[j])) continue;
            auto a = uint32_t(shores[k][i]), b = uint32_t(shores[k][j]);
            uint32_t c = uint32_t(base + i), d = uint32_t(base + j);
            land.index.insert(land.index.end(), {a, b, c, b, d, c});
        }
    }
    return land;
}

std::string land_bytes(const LandMesh& land)
{
    std::string bytes;
    auto put = [&](uint32_t v) {
        for (int k = 0; k < 4; k++) bytes += char(v >> 8 * k & 255);
    };
    put(uint32_t(land.pos.size())), put(uint32_t(land.index.size()));
    for (size_t i = 0; i < land.pos.size(); i++) {
        auto p = land.pos[i];
        auto c = land.colour[i];
        bool grey = c[0] < 140 && std::abs(c[0] - c[1]) < 12;
        if (c[3] == 0 && p.y > 0)
            p.y = 1.5f;  // a quay or the water's edge: its red says which
        else if (c[3] && p.y < 4.5f && !(grey && p.y >= 3.2f)) {
            p.y -= 2.2f;
            if (std::abs(p.y - 1.5f) < 0.02f) p.y = 1.53f;
        }
        for (float v : {p.x, p.y, p.z}) put(std::bit_cast<uint32_t>(v));
    }
    for (auto& c : land.colour)
        for (uint8_t v : c) bytes += char(v);
    for (uint32_t i : land.index) put(i);
    return bytes;
}
