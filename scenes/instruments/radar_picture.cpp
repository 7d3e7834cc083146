#include "scenes/instruments/radar_picture.h"
#include "base/text.h"
#include "engine/scene/material.h"
#include "scenes/kit/shell_ui.h"
#include <glm/geometric.hpp>

using namespace SimMath;

namespace {

// Where each speck of clutter may light up. Which of them do changes with every turn of the antenna.
struct Specks {
    struct Cell {
        double bearing, reach;  // rad, true; share of the clutter's radius
    };
    std::array<Cell, 340> sea;
    std::array<dvec2, 260> disk;  // evenly over a circle of radius 1

    Specks()
    {
        Random random(21);
        for (Cell& c : sea) {
            c.bearing = random.real(0, 2 * PI);
            c.reach = std::pow(random.real(), 1.6);
        }
        for (dvec2& p : disk) {
            const double a = random.real(0, 2 * PI);
            p = dvec2(std::sin(a), std::cos(a)) * std::sqrt(random.real());
        }
    }
};

const Specks& specks()
{
    static const Specks s;
    return s;
}

}

RadarPicture::RadarPicture(Canvas& canvas, const Picture& picture, const RadarDisplay& display, dvec2 s)
    : c(canvas)
    , p(picture)
    , d(display)
    , arpa(picture.arpa)
    , size(s)
    , at(s, canvas.pixel(), display, picture.arpa, picture.own.pos, picture.own.hdg)
    , own(at.s(picture.own.pos))
    , blink(std::fmod(picture.own.time, 1) < 0.6)
    , font(ShellUI::font(0, 0.35).tabular())
{
}

// Each lies over those before it.
void RadarPicture::draw()
{
    const auto within = c.clip({0, 0, size.x, size.y});
    c.rect({0, 0, size.x, size.y}, K(GROUND));
    c.disc(at.c, at.R, K(PPI));
    land();
    Random random(uint64_t(d.scan) * 7919 + 3);  // clutter rests until the next turn
    if (arpa.hs > 0.05) sea_clutter(random);
    if (arpa.rain_rate > 0) rain_clutter(random);
    if (arpa.gain > 0.85) noise(random);
    surround();
    rings();
    scale();
    c.line(own, at.to_rim(own, own + at.towards(p.own.hdg) * (4 * at.R)), K(VALUE, 0.9), 1.4);
    trails();
    index_lines();
    echoes();
    if (arpa.ais_on) ais();
    tracks();
    own_vectors();
    bearing_lines();
    range_markers();
    antenna();
    own_ship();
    data();
    levels();
    corner();
}

void RadarPicture::land()
{
    const RadarLand& l = p.kept.land;
    const double g = std::clamp(1.25 * arpa.gain, 0.25, 1.15);
    if (l.area.levels.empty()) {
        const Affine nm{at.east, at.north, at.s({0, 0})};
        for (const Canvas::Shape& s : l.shapes) {
            c.shape(s, nm, K(ECHO, 0.35 * g));
            for (size_t i = 0; i < s.points.size(); ++i) {
                const dvec2 a = nm(s.points[i]), b = nm(s.points[(i + 1) % s.points.size()]);
                if (at.inside(a, -4) || at.inside(b, -4)) c.hair(a, b, K(ECHO, std::min(0.85 * g, 1.)), 2);
            }
        }
        return;
    }
    land(l.area, g);
    const double pixel = c.pixel() / at.k;  // nm
    if (!l.harbour.levels.empty() && l.area.cell.x > 2 * pixel) land(l.harbour, g);
}

// Only the cells on the screen: the whole area may be a hundred times as wide.
void RadarPicture::land(const RadarLand::Echoes& echoes, double gain)
{
    // None may be so small that it gets lost between two pixels.
    const size_t i = echoes.level(0.9 * c.pixel() / at.k);
    const TexturePtr& cells = echoes.levels[i];
    const dvec2 cell = echoes.cell * double(1 << i);
    const dvec2 middle = (at.centre - echoes.corner) / cell * dvec2(1, -1), reach = at.R / at.k / cell + 2.;
    const dvec2 all{cells->image.width, cells->image.height};
    const dvec2 from = glm::clamp(glm::floor(middle - reach), dvec2(0), all),
                to = glm::clamp(glm::ceil(middle + reach), dvec2(0), all);
    const Rect part{from.x, from.y, to.x - from.x, to.y - from.y};
    if (part.empty()) return;
    const auto texels = c.place({at.east * cell.x, -at.north * cell.y, at.s(echoes.corner)});
    c.rect(part, K(PPI));  // finer echoes take the place of the coarse ones
    const Color e = K(ECHO);
    c.image(cells, part, part, Color{e.r * float(gain), e.g * float(gain), e.b * float(gain), 1});
}

// Strongest to windward, gone before the sweep is round.
void RadarPicture::sea_clutter(Random& random)
{
    const double extent = Arpa::sea_extent(arpa.hs);
    for (const auto& cell : specks().sea) {
        const double u = random.real(), r = cell.reach * extent, deg = cell.bearing / DEG;
        const double fresh = std::clamp(1 - d.since_sweep(cell.bearing) / 2.2, 0., 1.);
        const double strength = fresh * (0.35 + 0.65 * u) * arpa.sea_clutter(r, deg - arpa.wind_from)
            * arpa.sea_att(r, Arpa::Signal::clutter) * 1.4;
        if (strength <= 0.05) continue;
        const dvec2 q = own + at.towards(deg) * (r * at.k);
        if (at.inside(q))
            smear(q, std::clamp(r * at.k * 0.014, 1.3, 5.), 1.3, K(ECHO, std::min(strength, 0.9)));
    }
}

// Close to, a shower is wool with grains in it.
void RadarPicture::rain_clutter(Random& random)
{
    const double wool = std::min(0.16 * at.k, 20.);
    for (dvec2 speck : specks().disk) {
        const double u = random.real();
        auto drop = [&](dvec2 where, bool shower) {
            const double strength = arpa.rain_clutter(where) * (0.3 + 0.7 * u);
            const dvec2 q = at.s(where);
            if (strength <= 0.06 || !at.inside(q)) return;
            if (shower && wool > 3)
                c.speck(q, wool * (0.6 + 0.8 * u), K(ECHO, std::min(0.3 * strength, 0.25)));
            c.speck(q, 1.6, K(ECHO, std::min(0.8 * strength, 0.7)));
        };
        if (arpa.rain_cell) drop(*arpa.rain_cell + speck * arpa.rain_cell_r, true);
        drop(p.own.pos + speck * 6., false);
    }
}

void RadarPicture::noise(Random& random)
{
    const int n = int((arpa.gain - 0.85) / 0.15 * 160 + 1e-6);
    const auto& disk = specks().disk;
    for (int i = 0; i < n; ++i) {
        const double u = random.real();
        const dvec2 q = at.c + disk[size_t(37 * i + 11 * d.scan) % disk.size()] * at.R;
        c.speck(q, 1, K(ECHO, 0.25 + 0.35 * u));
    }
}

// Covers what of the land lies outside of the picture.
void RadarPicture::surround()
{
    constexpr int N = 96;
    const Color ground = K(GROUND);
    const double far = size.x + size.y;
    auto out = [&](int i) { return at.towards(360. * i / N); };
    for (int i = 0; i < N; ++i) {
        const dvec2 a = out(i), b = out(i + 1), in = at.c + a * at.R, end = at.c + b * far;
        c.triangle(in, at.c + a * far, end, ground, ground, ground);
        c.triangle(in, end, at.c + b * at.R, ground, ground, ground);
    }
}

void RadarPicture::rings()
{
    const int n = int(std::lround(d.range() / Arpa::RINGS[size_t(d.range_idx)]));
    for (int i = 1; i <= n; ++i) hoop(at.c, at.R * i / n, K(RING), 1);
}

void RadarPicture::scale()
{
    const Color ink = K(SCALE);
    for (int a = 0; a < 360; a += at.R < 150 ? 5 : 1) {
        const dvec2 out = at.towards(a);
        const double length = a % 10 == 0 ? 9 : a % 5 == 0 ? 5 : 2.5;
        c.hair(at.c + out * at.R, at.c + out * (at.R + length), a % 10 ? ink.faded(0.6) : ink, 1);
        if (a % 30 == 0) {
            const dvec2 q = at.c + out * (at.R + 12 + 0.6 * at.sfs);
            txt({q.x, q.y + 0.36 * at.sfs}, three_figures(a), at.sfs, ink, Align::centre);
        }
    }
    hoop(at.c, at.R, ink, 1.2);
    if (at.up == 0) return;
    const dvec2 north = at.towards(0), side = right_of(north) * 4., base = at.c + north * (at.R + 9);
    c.polygon({at.c + north * (at.R + 1), base + side, base - side}, K(CYAN));
}

// In relative motion they show how each ship moves against the own one: what lies still leaves one too.
void RadarPicture::trails()
{
    const Color e = K(ECHO);
    const size_t n = d.trails.size();
    for (size_t i = 0; i < n; ++i) {
        const auto& then = d.trails[i];
        const dvec2 by = arpa.true_motion ? dvec2(0) : p.own.pos - then.own;
        const double opacity = (0.18 + 0.4 * double(i) / double(n)) * arpa.gain;
        for (dvec2 ship : then.ships)
            if (const dvec2 q = at.s(ship + by); at.inside(q))
                c.speck(q, 1.4, Color{e.r * 0.55f, e.g * 0.5f, e.b * 0.6f, float(opacity)});
    }
}

void RadarPicture::index_lines()
{
    for (size_t i = 0; i < 2; ++i) {
        if (!arpa.pi_on[i]) continue;
        const auto chord = Arpa::pi_chord(arpa.pi_brg[i], arpa.pi_off[i], 3 * d.range());
        if (!chord) continue;
        const dvec2 a = own + at.sv((*chord)[0]), b = own + at.sv((*chord)[1]), middle = (a + b) / 2.;
        dashed(at.to_rim(middle, a), at.to_rim(middle, b), K(INDEX, int(i) == arpa.active_pi ? 0.95 : 0.7),
            1.3, 3, 4);
    }
}

void RadarPicture::echoes()
{
    for (const Contact& ship : p.ships) echo(ship);
}

// As wide as the beam is there, as deep as the pulse; it rests where the sweep has left it.
void RadarPicture::echo(const Contact& ship)
{
    const dvec2 where = d.echo_of(ship), rel = where - p.own.pos, q = at.s(where);
    if (!at.inside(q)) return;
    const double r = length(rel), level = arpa.echo_level(ship.length_m, r);
    if (level <= 0) return;
    const double b = course_of(rel), light = std::clamp(1 - d.since_sweep(b * DEG) / 2.4, 0.5, 1.);
    const double fade = std::pow(light, 1 / 2.2);  // half the light
    const double a = (ship.hdg - b) * DEG, sin = std::abs(std::sin(a)), cos = std::abs(std::cos(a));
    const double L = ship.length_m, B = ship.beam_m;
    const double width
        = std::clamp((sin * L + cos * B) / NM * at.k, 1.2, 5.) + std::clamp(r * at.k * 0.02, 0.5, 6.);
    const double depth = std::clamp((cos * L + sin * B) / NM * at.k, 0., 4.) + 0.8;
    const double dot = 2.2 * std::clamp(0.55 + L / 150, 0.6, 1.);
    smear(q, 0.99 * width + dot, 0.5 * depth + dot, K(ECHO, fade * level));
}

// A soft spot, half as wide and half as deep as this. It is bent round the antenna when it is wide.
void RadarPicture::smear(dvec2 q, double across, double along, Color ink)
{
    const dvec2 out = distance(q, own) < 0.5 ? dvec2(0, -1) : normalize(q - own), side = right_of(out);
    c.speck(q, side * (1.25 * across), out * (1.25 * along), ink);
}

// What ships say of themselves: where they are now, not where the sweep left them.
void RadarPicture::ais()
{
    for (const Contact& ship : p.ships) {
        const dvec2 q = at.s(ship.pos);
        if (ship.barge() || !Arpa::carries_ais(ship.type, ship.length_m) || !at.inside(q, 2)) continue;
        const dvec2 ahead = at.towards(ship.hdg), side = right_of(ahead) * 5.;
        outline(std::array{q + ahead * 9., q - ahead * 5. + side, q - ahead * 5. - side}, K(AIS), 1.3);
        if (length(ship.vel) > 0.5)
            dashed(q, at.to_rim(q, q + at.sv(ship.vel * (arpa.vect_min / 60.))), K(AIS), 1.1, 4, 3);
    }
}

void RadarPicture::tracks()
{
    std::vector<Rect> taken;
    for (const ArpaTrack& t : arpa.tracks)
        if (const dvec2 q = at.s(t.pos); at.inside(q)) taken.push_back(Rect{q.x, q.y, 0, 0}.grown(8));
    for (const ArpaTrack& t : arpa.tracks)
        if (at.inside(at.s(t.pos))) track(t), name(t, taken);
}

void RadarPicture::track(const ArpaTrack& t)
{
    const dvec2 q = at.s(t.pos);
    const Color ink = ink_of(t);
    if (arpa.past_on)
        for (int i = 0; i < t.past_n; ++i) {
            const dvec2 then
                = t.past[size_t(i)] + (arpa.true_motion ? dvec2(0) : p.own.pos - t.past_own[size_t(i)]);
            if (const dvec2 o = at.s(then); at.inside(o)) c.speck(o, 1.8, ink.faded(0.8 - 0.07 * i));
        }
    symbol(t, q, ink);
    if (arpa.has_vector(t) && !t.lost)
        vector(q, arpa.true_vectors ? t.vel : t.vel - (arpa.trial_on ? arpa.trial_vel() : p.own.vel),
            arpa.vect_min, ink, 1.5);
    if (t.id == arpa.selected)
        for (dvec2 corner : {dvec2(-1, -1), dvec2(1, -1), dvec2(1, 1), dvec2(-1, 1)}) {
            const dvec2 tip = q + corner * 12.;
            c.hair(tip - dvec2(corner.x * 5, 0), tip, K(VALUE), 1.3);
            c.hair(tip, tip - dvec2(0, corner.y * 5), K(VALUE), 1.3);
        }
}

Color RadarPicture::ink_of(const ArpaTrack& t) const
{
    const bool alarm = (t.lost && !t.lost_acked) || (t.danger && !t.danger_acked);
    return K(t.danger || t.lost ? DANGER : ARPA, alarm && !blink ? 0.3 : 1);
}

// Beside her symbol, on the side where no other symbol or name stands: a tug and her tow lie close together.
void RadarPicture::name(const ArpaTrack& t, std::vector<Rect>& taken)
{
    const std::string id = cut(font, t.id, at.sfs, 8 * at.sfs);
    const dvec2 q = at.s(t.pos), all{font.width(id, at.sfs), 0.8 * at.sfs};
    const double left = -12 - all.x, low = 9 + all.y;
    const dvec2 above{12, -9};
    const dvec2 places[] = {above, {12, low}, {left, -9}, {left, low}, {14, all.y / 2}, {left - 2, all.y / 2},
        {-all.x / 2, -14}, {-all.x / 2, 14 + all.y}, {12, -21}, {12, low + 12}, {left, -21},
        {left, low + 12}};
    auto room = [&](dvec2 by) { return Rect{q.x + by.x, q.y + by.y - all.y, all.x, all.y}; };
    dvec2 best = above;
    double covers = INFINITY;
    for (dvec2 by : places) {
        double area = 0;
        for (const Rect& r : taken)
            if (const Rect both = room(by).grown(2).within(r); both.w > 0 && both.h > 0)
                area += both.w * both.h;
        if (area < covers) covers = area, best = by;
    }
    taken.push_back(room(best));
    txt(q + best, id, at.sfs, ink_of(t));
}

void RadarPicture::symbol(const ArpaTrack& t, dvec2 q, Color ink)
{
    if (t.lost) {
        c.hair(q + dvec2(-7, -7), q + dvec2(7, 7), ink, 1.5);
        c.hair(q + dvec2(-7, 7), q + dvec2(7, -7), ink, 1.5);
        hoop(q, 8, ink, 1.4);
    } else if (t.danger)
        outline(std::array{q + dvec2(0, -11), q + dvec2(10, 7), q + dvec2(-10, 7)}, ink, 1.6);
    else if (arpa.state(t) == TrackState::acq)
        dashed_circle(q, 8, 4, ink, 1.4);
    else
        hoop(q, 8, ink, 1.4);
}

void RadarPicture::own_vectors()
{
    if (arpa.true_vectors) vector(own, p.own.vel, arpa.vect_min, K(VALUE), 1.5);
    if (arpa.trial_on)
        dashed(own, at.to_rim(own, own + at.sv(arpa.trial_vel() * (arpa.vect_min / 60.))),
            K(DANGER, blink ? 0.9 : 0.5), 2, 5, 3);
}

void RadarPicture::bearing_lines()
{
    for (size_t i = 0; i < 2; ++i) {
        if (!arpa.ebl_on[i]) continue;
        const dvec2 from = arpa.ebl_origin[i] ? at.s(*arpa.ebl_origin[i]) : own;
        const Color ink = K(CYAN, int(i) == arpa.active_ebl ? 1 : 0.7);
        dashed(
            from, at.to_rim(from, from + at.towards(arpa.ebl_brg[i]) * (8 * at.R)), ink, 1.3, i ? 2 : 8, 5);
        if (arpa.ebl_origin[i] && at.inside(from)) c.disc(from, 2.5, ink);
    }
}

void RadarPicture::range_markers()
{
    for (size_t i = 0; i < 2; ++i) {
        if (!arpa.vrm_on[i] || arpa.vrm_nm[i] > 1.6 * d.range()) continue;
        const dvec2 from = arpa.ebl_origin[i] ? at.s(*arpa.ebl_origin[i]) : own;
        const Color ink = K(CYAN, int(i) == arpa.active_vrm ? 0.95 : 0.7);
        if (i)
            dashed_circle(from, arpa.vrm_nm[i] * at.k, 48, ink, 1.2);
        else
            hoop(from, arpa.vrm_nm[i] * at.k, ink, 1.2);
    }
}

// What it has just lit up fades behind it.
void RadarPicture::antenna()
{
    constexpr double WIDE = 0.22;  // rad
    constexpr int PARTS = 8;
    auto rim = [&](double bearing) { return at.to_rim(own, own + at.towards(bearing / DEG) * (4 * at.R)); };
    for (int i = 0; i < PARTS; ++i) {
        auto ink = [&](int part) { return K(ECHO, 0.16 * square(1 - part / double(PARTS))); };
        c.triangle(own, rim(d.sweep - WIDE * i / PARTS), rim(d.sweep - WIDE * (i + 1) / PARTS), ink(i),
            ink(i), ink(i + 1));
    }
    c.line(own, rim(d.sweep), K(ECHO, 0.4), 1);
}

void RadarPicture::own_ship()
{
    const double L = p.own.L / NM * at.k;
    if (L > 6) {
        const dvec2 ahead = at.towards(p.own.hdg) * L, side = right_of(ahead);
        const std::array outline{own + ahead * 0.5, own + ahead * 0.3 + side * 0.16,
            own - ahead * 0.5 + side * 0.16, own - ahead * 0.5 - side * 0.16,
            own + ahead * 0.3 - side * 0.16};
        c.polyline(outline, K(VALUE), 1.2, true);
    }
    c.disc(own, 2.2, K(VALUE));
}

void RadarPicture::vector(dvec2 from, dvec2 kn, double minutes, Color ink, double width)
{
    c.hair(from, at.to_rim(from, from + at.sv(kn * (minutes / 60))), ink, width);
}

void RadarPicture::dashed(dvec2 a, dvec2 b, Color ink, double width, double dash, double gap)
{
    const double whole = distance(a, b);
    if (whole < 0.5) return;
    const dvec2 way = (b - a) / whole;
    for (double t = 0; t < whole; t += dash + gap) {
        const dvec2 from = a + way * t, to = a + way * std::min(t + dash, whole);
        if (at.inside(from, -0.01) && at.inside(to, -0.01)) c.hair(from, to, ink, width);
    }
}

void RadarPicture::dashed_circle(dvec2 middle, double r, int n, Color ink, double width)
{
    const double share = 2 * PI / n;
    for (int i = 0; i < n; ++i) bow(middle, r, share * i, share * (i + 0.55), ink, width);
}

void RadarPicture::hoop(dvec2 middle, double r, Color ink, double width)
{
    bow(middle, r, 0, 2 * PI, ink, width);
}

// Chords that stay within a fifth of a pixel of the circle
void RadarPicture::bow(dvec2 middle, double r, double from, double to, Color ink, double width)
{
    const double step = 2 * std::acos(1 - std::min(0.2 * c.pixel() / std::max(r, 1e-3), 0.5));
    const int n = std::clamp(int(std::ceil((to - from) / step)), 1, 200);
    auto on = [&](int i) {
        const double a = from + (to - from) * i / n;
        return middle + dvec2(std::cos(a), std::sin(a)) * r;
    };
    for (int i = 0; i < n; ++i) c.hair(on(i), on(i + 1), ink, width);
}

void RadarPicture::outline(std::span<const dvec2> corners, Color ink, double width)
{
    for (size_t i = 0; i < corners.size(); ++i)
        c.hair(corners[i], corners[(i + 1) % corners.size()], ink, width);
}

static void draw_radar(Canvas& c, const Picture& p, Console id)
{
    RadarPicture(c, p, p.kept.radars[size_t(id)], instrument_page(id).size).draw();
}

void draw_radar_page(Canvas& c, const Picture& p)
{
    draw_radar(c, p, Console::radar);
}

void draw_radar2_page(Canvas& c, const Picture& p)
{
    draw_radar(c, p, Console::radar2);
}
